import { PONTE } from './canais';
import type { ListaEnviada } from './itens-conhecidos';

/** Names under which the desktop layer offers its two ends inside the page. */
export const PEDIR = '__pdvPedir';
export const AVISAR = '__pdvAvisar';

/** What travels for one request: an absent argument is an empty list, so that it stays absent. */
export type PedidoDaPagina = [canal: string, argumentos: ([] | [unknown])[], listaConhecida?: number];
export type RespostaAPagina = { dados?: unknown; lista?: ListaEnviada } | { falha: string };

export function argumentosDoPedido(pedido: PedidoDaPagina): unknown[] {
  return pedido[1].map(([valor]) => valor);
}

/**
 * Runs in the page before its own scripts and builds `pdv` from the channel table. Plain text, because a
 * serialised function would carry whatever the build tools add to functions.
 */
export const SCRIPT_DA_PONTE = `(() => {
  if (window.top !== window) return;
  const ouvintes = new Map();
  let recebida = { numero: 0, itens: [] };
  const pedir = async (canal, argumentos) => {
    const presentes = argumentos.map(a => (a === undefined ? [] : [a]));
    const resposta = await window.${PEDIR}([canal, presentes, recebida.numero]);
    if (resposta && resposta.falha !== undefined) throw new Error(resposta.falha);
    if (resposta && resposta.lista) {
      const { numero, caminho, itens } = resposta.lista;
      recebida = { numero, itens: itens.map(item => (typeof item === 'number' ? recebida.itens[item] : item)) };
      // A list of its own for whoever asked: the kept one must stay as it was sent.
      caminho.reduce((dentro, nome) => dentro[nome], resposta.dados).itens = [...recebida.itens];
    }
    return resposta ? resposta.dados : undefined;
  };
  const assinar = canal => ouvinte => {
    const proprio = dados => ouvinte(dados);
    if (!ouvintes.has(canal)) ouvintes.set(canal, new Set());
    ouvintes.get(canal).add(proprio);
    return () => { ouvintes.get(canal).delete(proprio); };
  };
  const completar = {
    'balcao:iniciar-dav': ([vendedorId]) => [vendedorId ?? null],
    'pix:consultar': ([id, forcar]) => [id, forcar === true],
    'fiscal:notas': ([filtro]) => [filtro ?? 'HOJE'],
    'atualizacao:aplicar': ([forcar]) => [forcar ?? false],
  };
  const pdv = {};
  for (const [familia, membros] of Object.entries(${JSON.stringify(PONTE)})) {
    pdv[familia] = {};
    for (const [membro, canal] of Object.entries(membros)) {
      pdv[familia][membro] = /^ao[A-Z]/.test(membro)
        ? assinar(canal)
        : (...argumentos) => pedir(canal, completar[canal] ? completar[canal](argumentos) : argumentos);
    }
    Object.freeze(pdv[familia]);
  }
  Object.defineProperty(window, 'pdv', { value: Object.freeze(pdv) });
  Object.defineProperty(window, '${AVISAR}', {
    value: (canal, dados) => { for (const ouvinte of [...(ouvintes.get(canal) ?? [])]) ouvinte(dados); },
  });
})();`;
