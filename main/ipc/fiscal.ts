/*
 * Serves the fiscal note screens: listing, details, reprinting, resending and cancelling. Requests
 * go to the fiscal service and its note repository, and stored notes are reshaped for the page on
 * the way back. Errors thrown inside protegido reach the page as a refusal with their message.
 * Reprinting and cancelling also look at the current operator's permissions, and a cancellation
 * may go ahead on a supervisor's release instead.
 */
import type { FiltroNotas, NotaUi, Resposta, StatusNfce } from '../../compartilhado/api';
import type { ServicoFiscal } from '../servicos/fiscal';
import { JA_EXISTE } from '../servicos/fiscal/envios';
import type { NotaListada, RepositorioNotas } from '../servicos/fiscal/repositorio-notas';
import type { ServicoLiberacao } from '../servicos/liberacao';
import type { ServicoSessao } from '../servicos/operadores/sessao';
import type { Tratadores } from './contrato';
import { mensagemDoErro, protegido } from './protegido';

export interface ContextoFiscal {
  fiscal: ServicoFiscal;
  sessao: Pick<ServicoSessao, 'atual'>;
  liberacao: Pick<ServicoLiberacao, 'usarAprovacao'>;
}

const NOTA_NAO_ENCONTRADA = 'Nota não encontrada neste caixa';

export function tratadoresFiscais(ctx: ContextoFiscal): Tratadores<'fiscal'> {
  const { fiscal, sessao } = ctx;
  const notas = fiscal.repositorioDeNotas();
  // Read anew at each use, so a change of operator takes effect at once.
  const operador = () => sessao.atual()?.operador;
  return {
    estado: () => fiscal.estado(),
    notas: (_, filtro) => notasParaTela(notas, filtro),
    detalhe: (_, notaId) =>
      protegido(() => {
        // A missing id becomes empty text and ends in the not found message below.
        const nota = notas.porId(String(notaId ?? ''));
        if (!nota) throw new Error(NOTA_NAO_ENCONTRADA);
        const eventos = notas.eventos(nota.id).map(evento => ({
          tipo: evento.tipo,
          codigoSefaz: evento.codigo_sefaz,
          mensagem: evento.mensagem_sefaz,
          protocolo: evento.protocolo,
          criadoEm: evento.criado_em,
        }));
        return { nota: paraNotaUi(nota), eventos };
      }),
    reimprimir: (_, notaId) =>
      protegido(() => {
        const id = String(notaId ?? '');
        // The latest issued note may be reprinted by anyone. For an older one the permission is
        // needed, and with nobody signed in it counts as absent.
        if (notas.ultimaEmitida()?.id !== id && !operador()?.podeReimprimirNfce)
          throw new Error(
            'Só a última nota do caixa pode ser reimpressa sem permissão. Chame o fiscal para as anteriores.',
          );
        const impressao = fiscal.reimprimir(id, operador()?.id ?? null);
        if (impressao === null) throw new Error('Esta nota ainda não tem cupom para reimprimir');
        return { impressao };
      }),
    reenviar: (_, notaId) =>
      protegido(async () => {
        const { status, mensagem } = await fiscal.reenviar(String(notaId ?? ''));
        return { status, mensagem };
      }),
    transmitirPendentes: () => protegido(() => fiscal.transmitirPendentes()),
    cancelar: (_, notaId, justificativa, liberacaoId) =>
      cancelarNfce(ctx, String(notaId ?? ''), String(justificativa ?? ''), liberacaoId),
  };
}

/** Without the permission a supervisor may lift the refusal; the same call then comes back with the release. */
async function cancelarNfce(
  { fiscal, sessao, liberacao }: ContextoFiscal,
  notaId: string,
  justificativa: string,
  liberacaoId?: string | null,
): Promise<Resposta<{ mensagem: string; protocolo: string | null }>> {
  try {
    // The order matters: operator first, then the note, then the permission. A release is thus
    // never requested for a note that isn't there.
    const operador = sessao.atual()?.operador;
    if (!operador) return { ok: false, erro: 'Nenhum operador autenticado' };
    const nota = fiscal.repositorioDeNotas().porId(notaId);
    if (!nota) return { ok: false, erro: NOTA_NAO_ENCONTRADA };
    const acao = 'CANCELAR_NFCE_AUTORIZADA';
    // The release is looked up only if the operator lacks the permission. It is tied to this
    // action and this note, the same pair that the refusal below hands out as acao and alvoItemId.
    if (!operador.podeCancelarNfce && !liberacao.usarAprovacao(acao, notaId, liberacaoId)) {
      return {
        ok: false,
        erro: 'Cancelar cupom já emitido precisa da autorização do fiscal.',
        liberacao: {
          acao,
          titulo: `Cancelar a NFC-e ${nota.numero ?? ''}`,
          alvoItemId: notaId,
          clienteId: null,
          valorCentavos: nota.valorTotalCentavos,
          contexto: {
            numero: nota.numero,
            serie: nota.serie,
            chaveAcesso: nota.chaveAcesso,
            justificativa,
            // The legal deadline runs from here.
            autorizadaEm: nota.dhAutorizacao ?? nota.dhEmissao,
          },
        },
      };
    }
    // A refusal from the service is not thrown; its message becomes the error text.
    const { ok, mensagem, protocolo } = await fiscal.cancelar(notaId, justificativa, operador.id);
    return ok ? { ok, dados: { mensagem, protocolo } } : { ok, erro: mensagem };
  } catch (erro) {
    return { ok: false, erro: mensagemDoErro(erro) };
  }
}

/**
 * HOJE and TODAS have no entry, as they don't select by status.
 */
const STATUS_DO_FILTRO: Partial<Record<FiltroNotas, StatusNfce[]>> = {
  PENDENTES: ['EM_FILA', 'ENVIADA_SEM_RESPOSTA', 'CONTINGENCIA_PENDENTE'],
  REJEITADAS: ['REJEITADA', 'DENEGADA'],
};

function notasParaTela(notas: RepositorioNotas, filtro: FiltroNotas = 'HOJE'): NotaUi[] {
  // The 500 newest notes, plus older ones that still need attention, so the list can be longer
  // than 500.
  if (filtro === 'TODAS') return notas.listarComPendencias(500).map(paraNotaUi);
  const status = STATUS_DO_FILTRO[filtro];
  if (status) return notas.listar({ status }).map(paraNotaUi);
  // Midnight is taken in local time and then written as UTC. At three hours behind UTC the day
  // starts at 03:00Z, and notes of the local evening still belong to it. A filter without a status
  // entry ends up here too.
  const meiaNoite = new Date();
  meiaNoite.setHours(0, 0, 0, 0);
  return notas.listar({ desde: meiaNoite.toISOString() }).map(paraNotaUi);
}

/**
 * The stored refusal is passed on only while it still holds. A note refused with 778 shows that
 * code; once it was resent and waits for an answer, code and reason become null, unless the code
 * is in JA_EXISTE.
 */
function paraNotaUi(nota: NotaListada): NotaUi {
  const { status, codigoRejeicao, motivoRejeicao } = nota;
  // Once it was sent again, a refusal is over; that SEFAZ has the note already is not.
  const vale = status === 'REJEITADA' || status === 'DENEGADA' || JA_EXISTE.has(codigoRejeicao ?? 0);
  return {
    id: nota.id,
    vendaId: nota.vendaId,
    numeroVenda: nota.numeroVenda,
    serie: nota.serie,
    numero: nota.numero,
    chaveAcesso: nota.chaveAcesso,
    status: nota.status,
    tpEmis: nota.tpEmis,
    valorCentavos: nota.valorTotalCentavos,
    cpfCnpj: nota.cpfCnpjConsumidor,
    clienteNome: nota.clienteNome,
    emitidaEm: nota.dhEmissao ?? nota.criadaEm,
    autorizadaEm: nota.dhAutorizacao,
    atualizadaEm: nota.atualizadaEm,
    protocolo: nota.protocolo,
    codigoRejeicao: vale ? codigoRejeicao : null,
    motivoRejeicao: vale ? motivoRejeicao : null,
    ultimoErro: nota.ultimoErro,
    tentativas: nota.tentativas,
    horasEmContingencia: horasEmContingencia(nota),
    sincronizada: nota.sincronizadaEm !== null,
  };
}

function horasEmContingencia({ status, dhContingencia }: NotaListada): number | null {
  if (status !== 'CONTINGENCIA_PENDENTE' || !dhContingencia) return null;
  // 360,000 ms are a tenth of an hour, so the result is cut, not rounded, to one decimal: 95
  // minutes give 15.8 tenths, then 15, then 1.5 hours.
  return Math.floor((Date.now() - Date.parse(dhContingencia)) / 360_000) / 10;
}
