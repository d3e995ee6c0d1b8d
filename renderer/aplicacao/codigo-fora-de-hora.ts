import { useRef } from 'react';
import { numeroDoCodigoDoPedido } from '../../compartilhado/pedido-codigo';
import { escrever, estaNaFrente, useTeclas, useTriagemDeTeclas } from '../kit';
import { enterNoMeioDoCodigo, lerCodigo, MENOR_CODIGO_DE_BARRAS } from '../programa/codigo-lido';
import { type EstadoDaTela, listaOrcamentosVisivel } from '../programa/estado';
import { type Programa, usePrograma } from '../programa/programa';
import { abreOrcamentoLido } from './operacoes/codigo-lido';

/** Searches and documents are scanned into their fields; amounts, passwords, buttons and short fields get no codes. */
const recebeCodigo = (alvo: EventTarget | null, { length }: string) =>
  alvo instanceof Element &&
  alvo.matches(
    'input:not([inputmode="decimal"], [type="password"], [type="checkbox"], [type="radio"]), textarea',
  ) &&
  !alvo.closest('[data-sem-codigo]') &&
  length <= Number(alvo.getAttribute('maxlength') ?? length);

type CampoDeTexto = HTMLInputElement | HTMLTextAreaElement;

const ehCampo = (alvo: EventTarget | null): alvo is CampoDeTexto =>
  // A tick box holds no text.
  (alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement) && alvo.selectionStart !== null;

/** The list brings the order of a scanned receipt by itself. */
function ehDaLista({ overlayAberto }: EstadoDaTela, codigo: string): boolean {
  if (overlayAberto?.tipo !== 'pedidos') return false;
  const numero = numeroDoCodigoDoPedido(codigo);
  return overlayAberto.lista.some(pedido => pedido.numero === numero);
}

/** The fields of the sale go and come back with its screen; their texts stay. */
const TEXTO_DA_VENDA: Record<string, 'entrada' | 'quantidade'> = {
  'entrada-venda': 'entrada',
  'quantidade-venda': 'quantidade',
  'quantidade-balcao': 'quantidade',
};

/** What each field held before a digit of the code could reach it, and where the digits went. */
interface Caminho {
  venda: Pick<EstadoDaTela, 'entrada' | 'quantidade'>;
  /** Digits typed into the search let go of the chosen quote. */
  escolherDeNovo: (() => void) | undefined;
  antes: Map<CampoDeTexto, string>;
  tocados: Set<EventTarget | null>;
}

const comecarCaminho = ({ entrada, quantidade, listaDeOrcamentos }: EstadoDaTela): Caminho => ({
  venda: { entrada, quantidade },
  escolherDeNovo: listaDeOrcamentos?.guardarEscolha(),
  antes: new Map(),
  tocados: new Set(),
});

/** A digit may reach another field than the one it is pressed on, and others come up while the code arrives. */
function seguir({ antes, tocados }: Caminho, alvo: EventTarget | null): void {
  for (const campo of document.querySelectorAll<CampoDeTexto>('input, textarea')) {
    if (!antes.has(campo)) antes.set(campo, campo.value);
  }
  tocados.add(alvo);
}

/** A panel that opened or closed in the middle of the code left one half of it on each side. */
const temInteiro = (alvo: EventTarget | null, codigo: string) =>
  ehCampo(alvo) && alvo.value.replace(/\D/g, '').includes(codigo);

function devolver(p: Programa, { venda, escolherDeNovo, antes, tocados }: Caminho): void {
  for (const campo of tocados) {
    if (!ehCampo(campo)) continue;
    const daVenda = TEXTO_DA_VENDA[campo.id];
    const valor = daVenda ? venda[daVenda] : antes.get(campo)!;
    if (campo.isConnected) escrever(campo, valor);
    else if (daVenda) p.mudar({ [daVenda]: valor });
  }
  escolherDeNovo?.();
}

/**
 * A cashier scans on while a panel is open. The Enter at the end of the code must neither press the button
 * nor confirm the amount that has the focus: the field gets back what it held, and the product waits.
 */
export function CodigoForaDeHora(): null {
  const p = usePrograma();
  const caminho = useRef(comecarCaminho(p.ler()));
  useTriagemDeTeclas((evento, seguintes) =>
    p.ler().sessaoDoOperador ? enterNoMeioDoCodigo(evento, seguintes) : false,
  );
  useTeclas(
    evento => {
      const { key, target } = evento;
      const codigo = lerCodigo(evento);
      if (codigo === '') caminho.current = comecarCaminho(p.ler());
      seguir(caminho.current, target);
      if (key !== 'Enter' || codigo.length < MENOR_CODIGO_DE_BARRAS || !p.ler().sessaoDoOperador)
        return false;
      const [foco] = caminho.current.tocados;
      // The quotes list takes digits pressed anywhere for its search, which a code is not meant for.
      const foiParaOCampo =
        !abreOrcamentoLido(p.ler(), codigo) && (foco === target || !listaOrcamentosVisivel(p.ler()));
      const temLugar = foiParaOCampo && temInteiro(target, codigo) && recebeCodigo(target, codigo);
      if (temLugar || ehDaLista(p.ler(), codigo)) return false;
      devolver(p, caminho.current);
      if (ehCampo(target)) target.select();
      if (foco !== target && foco instanceof HTMLElement && estaNaFrente(foco)) foco.focus();
      // Once the seller is chosen its field only shows the name, and may have the focus for a moment more.
      const noVendedor = foco instanceof HTMLInputElement && foco.id === 'vendedor-balcao' && !foco.readOnly;
      p.receberCodigoLido(codigo, noVendedor);
      return true;
    },
    true,
    true,
  );
  return null;
}
