/*
 * Turns plain answer objects into the XML text that a client of the tax authority would receive
 * for authorisation, status, consultation, event and number voiding. Every exported function joins
 * its fields in a fixed order and lets `documento` add the root element, namespace and version.
 * The inner blocks are shared: `protNFe` serves authorisation and consultation, `retEvento` serves
 * event and consultation. Nothing is kept between calls; the clock is read for the dates that an
 * answer does not bring.
 */
import { dataHoraFiscal, NS_NFE, tag } from '../../compartilhado/fiscal/xml';
import type {
  RespostaAutorizacao,
  RespostaConsultaProtocolo,
  RespostaEvento,
  RespostaStatusServico,
} from '../../main/servicos/fiscal/sefaz';
import { texto } from './simulado';

/*
 * What the tax authority writes, in its official layouts.
 */

type Situacao = Pick<RespostaConsultaProtocolo, 'codigo' | 'mensagem' | 'protocolo' | 'autorizadoEm'>;

const APLICACAO = tag('verAplic', 'TESTE_1.0');
const AMBIENTE = tag('tpAmb', 2);
const UF = 35;
/** Answers about the service or the whole batch: no note is spoken of. */
const DO_LOTE = [103, 105, 106, 108, 109, 215, 225, 656];

const agora = () => dataHoraFiscal(new Date());
/**
 * Without a message the text belonging to the code is used. The cut at 255 characters keeps long
 * messages within the limit of `xMotivo`.
 */
const situacao = (codigo: number, mensagem = texto(codigo)) =>
  tag('cStat', codigo) + tag('xMotivo', mensagem.slice(0, 255));

const documento = (nome: string, versao: string, conteudo: string) =>
  `<${nome} xmlns="${NS_NFE}" versao="${versao}">${conteudo}</${nome}>`;

function protNFe(chave: string, { codigo, mensagem, protocolo, autorizadoEm }: Situacao): string {
  const conteudo =
    AMBIENTE +
    APLICACAO +
    tag('chNFe', chave) +
    tag('dhRecbto', autorizadoEm ?? agora()) +
    tag('nProt', protocolo) +
    situacao(codigo, mensagem);
  return `<protNFe versao="4.00"><infProt>${conteudo}</infProt></protNFe>`;
}

export function respostaDaAutorizacao(resposta: RespostaAutorizacao): string {
  const { codigo, chaveAcesso } = resposta;
  // Decides at which level the code is told. Code 108 stands alone in the outer `cStat`; code 100
  // with a key gives 104 outside and 100 inside `protNFe`. An answer without a key has no note to
  // attach, so it too is told for the batch.
  const doLote = DO_LOTE.includes(codigo) || !chaveAcesso;
  return documento(
    'retEnviNFe',
    '4.00',
    AMBIENTE +
      APLICACAO +
      (doLote ? situacao(codigo, resposta.mensagem) : situacao(104)) +
      tag('cUF', UF) +
      tag('dhRecbto', agora()) +
      (doLote ? '' : protNFe(chaveAcesso, resposta)),
  );
}

export function respostaDoStatus({ codigo, mensagem, tempoMedioEspera }: RespostaStatusServico): string {
  return documento(
    'retConsStatServ',
    '4.00',
    AMBIENTE +
      APLICACAO +
      situacao(codigo, mensagem) +
      tag('cUF', UF) +
      tag('dhRecbto', agora()) +
      tag('tMed', tempoMedioEspera),
  );
}

/** A cancelled note is answered as such, and still with the protocol of its authorisation. */
export function respostaDaConsulta(
  resposta: Situacao,
  chave: string,
  cancelamento?: { evento: string; protocolo: string; registradoEm: string } | null,
): string {
  const { codigo, mensagem, protocolo } = resposta;
  // The spread brings the protocol and time of the cancellation over the fixed code 135. Without a
  // cancellation this stays null or undefined, and nothing is appended below.
  const evento =
    cancelamento &&
    `<procEventoNFe versao="1.00">${cancelamento.evento}${retEvento(chave, { codigo: 135, mensagem: texto(135), ...cancelamento })}</procEventoNFe>`;
  // For a cancelled note the outer code is 101, while `protNFe` keeps the code of `resposta`, such
  // as 100.
  return documento(
    'retConsSitNFe',
    '4.00',
    AMBIENTE +
      APLICACAO +
      (cancelamento ? situacao(101) : situacao(codigo, mensagem)) +
      tag('cUF', UF) +
      tag('dhRecbto', agora()) +
      tag('chNFe', chave) +
      (protocolo ? protNFe(chave, resposta) : '') +
      (evento ?? ''),
  );
}

type Registro = Pick<RespostaEvento, 'codigo' | 'mensagem' | 'protocolo' | 'registradoEm'>;

/**
 * Type 110111 and sequence 1 are fixed, so this block fits cancellations and no other event.
 */
function retEvento(chave: string, { codigo, mensagem, protocolo, registradoEm }: Registro): string {
  const conteudo =
    AMBIENTE +
    APLICACAO +
    tag('cOrgao', UF) +
    situacao(codigo, mensagem) +
    tag('chNFe', chave) +
    tag('tpEvento', '110111') +
    tag('xEvento', 'Cancelamento registrado') +
    tag('nSeqEvento', 1) +
    tag('dhRegEvento', registradoEm ?? agora()) +
    tag('nProt', protocolo);
  return `<retEvento versao="1.00"><infEvento>${conteudo}</infEvento></retEvento>`;
}

/**
 * The outer 128 speaks of the batch; the outcome of the event, such as 135 or 573, is inside
 * `retEvento`.
 */
export function respostaDoEvento(resposta: RespostaEvento, idLote: string, chave: string): string {
  return documento(
    'retEnvEvento',
    '1.00',
    tag('idLote', idLote) +
      AMBIENTE +
      APLICACAO +
      tag('cOrgao', UF) +
      situacao(128) +
      retEvento(chave, resposta),
  );
}

export function respostaDaInutilizacao({
  codigo,
  mensagem,
  protocolo,
  registradoEm,
}: RespostaEvento): string {
  // There is no batch level here: the code of the answer goes straight into `infInut`.
  const conteudo =
    AMBIENTE +
    APLICACAO +
    situacao(codigo, mensagem) +
    tag('cUF', UF) +
    tag('dhRecbto', registradoEm) +
    tag('nProt', protocolo);
  return documento('retInutNFe', '4.00', `<infInut>${conteudo}</infInut>`);
}
