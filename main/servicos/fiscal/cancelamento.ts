import {
  conferirPrazoCancelamento,
  montarCancelamento,
  montarEventoCompleto,
  validarJustificativa,
} from '../../../compartilhado/fiscal/eventos';
import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao } from '../../dados/conexao';
import { assinarElemento } from './certificado/assinatura';
import { abrirPasse, type Passe } from './construcao';
import { consultaDizCancelada } from './existencia';
import type { NucleoFiscal } from './nucleo';
import type { EventoDaNota, NotaNfce } from './repositorio-notas';

export interface ResultadoCancelamento {
  ok: boolean;
  mensagem: string;
  protocolo: string | null;
}

const REGISTRADO: ReadonlySet<number> = new Set([135, 155]);
/** SEFAZ says that it has the cancellation already: an earlier answer was lost. */
const JA_REGISTRADO: ReadonlySet<number> = new Set([218, 420, 573]);

const recusa = (mensagem: string): ResultadoCancelamento => ({ ok: false, mensagem, protocolo: null });

/** Who may cancel was settled before; what is fiscal is settled here, and refused before SEFAZ would. */
export async function cancelar(
  nucleo: NucleoFiscal,
  notaId: string,
  justificativaBruta: string,
  operadorId: string | null,
): Promise<ResultadoCancelamento> {
  const nota = nucleo.notas.porId(notaId);
  if (!nota) return recusa('Nota não encontrada neste caixa.');
  if (nota.status === 'CANCELADA')
    return { ok: true, mensagem: 'Esta nota já estava cancelada.', protocolo: nota.protocolo };
  if (nota.status === 'CONTINGENCIA_PENDENTE')
    return recusa(
      'Esta nota está pendente de contingência e ainda não foi autorizada. Só dá para cancelar depois que a SEFAZ autorizar.',
    );
  const { chaveAcesso, protocolo } = nota;
  if (nota.status !== 'AUTORIZADA' || !chaveAcesso || !protocolo)
    return recusa('Só nota autorizada pode ser cancelada.');
  const justificativa = validarJustificativa(justificativaBruta);
  if (!justificativa.ok) return recusa(justificativa.erro);
  const passe = abrirPasse(nucleo);
  if (!passe) return recusa('Este caixa está sem configuração fiscal.');
  const { pacote } = passe;
  const agora = nucleo.agora();
  const prazo = conferirPrazoCancelamento({
    autorizadaEm: new Date(nota.dhAutorizacao ?? nota.criadaEm),
    prazoEmMinutos: pacote.configuracao.prazoCancelamentoMin,
    agora,
  });
  if (!prazo.dentroDoPrazo) return recusa(prazo.motivo ?? 'Prazo de cancelamento vencido.');

  const { xmlInfEvento, identificador } = montarCancelamento({
    chaveAcesso,
    protocolo,
    cnpjEmitente: pacote.emitente.cnpj,
    ambiente: pacote.ambiente,
    justificativa: justificativa.texto,
    ocorridoEm: agora,
  });
  const { assinatura } = assinarElemento(xmlInfEvento, identificador, passe.material());
  const resposta = await passe.provedor.enviarEvento(
    montarEventoCompleto(xmlInfEvento, assinatura),
    String(nota.numero ?? 1),
  );
  const evento: EventoDaNota = { operadorId, justificativa: justificativa.texto };
  if (!resposta.ok) {
    nucleo.notas.registrarEvento(notaId, 'CANCELAMENTO', { ...evento, mensagemSefaz: resposta.erro });
    if (resposta.fase === 'RESPOSTA' && (await estaCancelada(nucleo, passe, nota)))
      return concluir(nucleo, nota, null);
    return recusa(`Não foi possível falar com a SEFAZ agora (${resposta.erro}). A nota continua válida.`);
  }
  const { codigo, mensagem } = resposta;
  const registro = { ...evento, codigoSefaz: codigo, mensagemSefaz: mensagem, protocolo: resposta.protocolo };
  if (REGISTRADO.has(codigo)) return concluir(nucleo, nota, resposta.protocolo, registro);
  nucleo.notas.registrarEvento(notaId, 'CANCELAMENTO', registro);
  if (JA_REGISTRADO.has(codigo) && (await estaCancelada(nucleo, passe, nota)))
    return concluir(nucleo, nota, null);
  const { mensagemOperador, acaoSugerida } = traduzirRejeicao(codigo, mensagem);
  return recusa(`${mensagemOperador} ${acaoSugerida}`.trim());
}

async function estaCancelada(
  { notas }: NucleoFiscal,
  { provedor }: Passe,
  { id, chaveAcesso }: NotaNfce,
): Promise<boolean> {
  const resposta = await provedor.consultarProtocolo(chaveAcesso!);
  notas.registrarEvento(id, 'CONSULTA_PROTOCOLO', {
    codigoSefaz: resposta.ok ? resposta.codigo : null,
    mensagemSefaz: resposta.ok ? resposta.mensagem : resposta.erro,
  });
  return resposta.ok && consultaDizCancelada(resposta);
}

function concluir(
  { banco, notas }: NucleoFiscal,
  nota: NotaNfce,
  protocolo: string | null,
  evento?: EventoDaNota,
): ResultadoCancelamento {
  emTransacao(banco, () => {
    notas.atualizar(nota.id, { status: 'CANCELADA', sincronizadaEm: null });
    if (evento) notas.registrarEvento(nota.id, 'CANCELAMENTO', evento);
  });
  return { ok: true, mensagem: `Nota ${nota.numero ?? ''} cancelada.`, protocolo };
}
