// A counter's quote comes in: for the first time, edited, or once more because the answer was lost.

import { situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import { emTransacao, preparar } from '../../dados/conexao';
import { comoRegistro, inteiro, texto, textoOuNulo } from '../../util/leitura';
import {
  consumirNumeroDav,
  NumeroDavIndisponivel,
  pisoNumeroDav,
  validarNumeroDav,
} from '../pedidos/numeros-dav';
import { resumoDosItens } from '../pedidos/versoes';
import { ANOTAR_VISTO, type LinhaDav, lerLinha, type RegistroDeDavs, situacaoDaLinha } from './linhas';
import { type RespostaDaRede, recusar } from './resposta';

const RECUSAS = {
  FINALIZADO: 'Este DAV já virou venda no caixa',
  DESCARTADO: 'Este DAV foi cancelado',
  EM_USO: 'Este DAV está aberto num caixa agora',
};

const ALTERADO =
  'Este DAV foi alterado em outro terminal depois que este o abriu. Descarte a edição (F4) e abra de novo.';

export const recusarPelaSituacao = (situacao: keyof typeof RECUSAS) =>
  recusar(409, RECUSAS[situacao], { situacao });

type DavRecebido = ReturnType<typeof lerDav>;

export function aceitarDav(registro: RegistroDeDavs, corpo: unknown): RespostaDaRede {
  const { id, itensJson } = comoRegistro(corpo);
  if (typeof id !== 'string' || !id || typeof itensJson !== 'string' || !temItens(itensJson)) {
    return recusar(400, 'DAV inválido');
  }
  const dav = lerDav(comoRegistro(corpo), registro.agora().toISOString());
  const atual = lerLinha(registro, id);
  return atual ? atualizar(registro, atual, dav) : inserir(registro, dav);
}

/** Whatever else came would stand in every list here, with nothing to sell. */
export function temItens(itensJson: string): boolean {
  try {
    return Array.isArray(comoRegistro(JSON.parse(itensJson)).itens);
  } catch {
    return false;
  }
}

/** The terminal that edited it, or that wrote it. */
export function remetenteDe({ editadoPorTerminalId, terminalOrigemId }: Record<string, unknown>): string {
  return texto(editadoPorTerminalId) || texto(terminalOrigemId);
}

function lerDav(corpo: Record<string, unknown>, agora: string) {
  const criadoEm = texto(corpo.criadoEm);
  const itensJson = texto(corpo.itensJson);
  return {
    id: texto(corpo.id),
    numero: inteiro(corpo.numero),
    terminalOrigemId: texto(corpo.terminalOrigemId),
    terminalOrigemNome: textoOuNulo(corpo.terminalOrigemNome),
    remetente: remetenteDe(corpo),
    apelido: textoOuNulo(corpo.apelido),
    operadorId: texto(corpo.operadorId),
    operadorNome: textoOuNulo(corpo.operadorNome),
    clienteId: textoOuNulo(corpo.clienteId),
    itensJson,
    visto: resumoDosItens(itensJson),
    totalCentavos: inteiro(corpo.totalCentavos),
    criadoEm: Number.isNaN(Date.parse(criadoEm)) ? agora : criadoEm,
    observacao: textoOuNulo(corpo.observacao),
    entregaSituacao: situacaoEntregaDoBanco(corpo.entregaSituacao),
    numerado: typeof corpo.ordem === 'number',
    jaGravado: corpo.jaGravado === true,
    agora,
  };
}

/** Number, origin and date stay those of the first time. */
function atualizar(registro: RegistroDeDavs, atual: LinhaDav, dav: DavRecebido): RespostaDaRede {
  const situacao = situacaoDaLinha(registro, atual);
  // Not the one that wrote it, when another sends it: that one may have it on screen.
  const doDono = situacao === 'EM_USO' && atual.emUsoPorTerminalId === dav.remetente;
  if (situacao !== 'SALVO' && !doDono) return recusarPelaSituacao(situacao);
  const alterado = dav.numerado ? recusaDoAlterado(atual, dav.remetente) : null;
  if (alterado) return alterado;
  preparar(
    registro.banco,
    `UPDATE pedido_salvo SET apelido = @apelido, cliente_id = @clienteId, itens_json = @itensJson,
       total_centavos = @totalCentavos, observacao = @observacao,
       operador_id = iif(@operadorId = '', operador_id, @operadorId), operador_nome = @operadorNome,
       entrega_alterada_em = iif(entrega_situacao = @entregaSituacao, entrega_alterada_em, @agora),
       entrega_entregador = iif(@entregaSituacao = 'SEM_ENTREGA', NULL, entrega_entregador),
       entrega_observacao = iif(@entregaSituacao = 'SEM_ENTREGA', NULL, entrega_observacao),
       entrega_situacao = @entregaSituacao,
       status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL, ${ANOTAR_VISTO}
     WHERE id = @id`,
  ).run(dav);
  return [200, { ok: true }];
}

/** When the items are no longer those from which the terminal went on, as far as that is known. */
export function recusaDoAlterado({ vistos, itensJson }: LinhaDav, terminalId: string): RespostaDaRede | null {
  const visto = comoRegistro(JSON.parse(vistos ?? '{}'))[terminalId];
  return visto !== undefined && visto !== resumoDosItens(itensJson) ? recusar(409, ALTERADO) : null;
}

/** The number is spent in the same step: no other terminal can save under it. */
function inserir({ banco, agora }: RegistroDeDavs, dav: DavRecebido): RespostaDaRede {
  try {
    emTransacao(banco, () => {
      // The floor went up when this computer was paired again: what was saved below it is no new number.
      const piso = dav.jaGravado ? 0 : pisoNumeroDav(banco);
      validarNumeroDav(banco, dav.numero, dav.terminalOrigemId, agora(), piso);
      preparar(
        banco,
        `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, apelido, operador_id,
           operador_nome, cliente_id, itens_json, total_centavos, status, criado_em, origem, observacao,
           entrega_situacao, entrega_alterada_em, vistos)
         VALUES (@id, @numero, @terminalOrigemId, @terminalOrigemNome, @apelido, @operadorId, @operadorNome,
           @clienteId, @itensJson, @totalCentavos, 'SALVO', @criadoEm, 'BALCAO', @observacao, @entregaSituacao,
           iif(@entregaSituacao = 'SEM_ENTREGA', NULL, @agora), json_object(@remetente, @visto))`,
      ).run(dav);
      consumirNumeroDav(banco, dav.numero, dav.terminalOrigemId);
    });
    return [200, { ok: true }];
  } catch (erro) {
    if (!(erro instanceof NumeroDavIndisponivel)) throw erro;
    return recusar(409, erro.message, { numeroIndisponivel: true });
  }
}
