import { XMLParser } from 'fast-xml-parser';
import { SERVICO_EM_OPERACAO } from '../../../../compartilhado/fiscal/rejeicoes';
import type {
  FalhaSefaz,
  RespostaAutorizacao,
  RespostaConsultaProtocolo,
  RespostaEvento,
  RespostaStatusServico,
} from './provedor';

const leitor = new XMLParser({
  ignoreAttributes: false,
  attributeNamePrefix: '@',
  removeNSPrefix: true,
  parseTagValue: false,
  // Accents may come as numbers: "Autoriza&#231;&#227;o".
  htmlEntities: true,
  ignoreDeclaration: true,
  ignorePiTags: true,
});

const falha = (erro: string): FalhaSefaz => ({ ok: false, fase: 'RESPOSTA', erro });
const SEM_CODIGO = 'Resposta da SEFAZ sem código de status.';

function ler<T>(xml: string, interpretar: (resposta: unknown) => T | FalhaSefaz): T | FalhaSefaz {
  let resposta: unknown;
  try {
    // No answer has a document type, which could define entities that grow without end.
    if (/<!DOCTYPE/i.test(xml)) throw new Error('DOCTYPE');
    resposta = leitor.parse(xml, true);
  } catch {
    return falha('A SEFAZ respondeu algo que não é XML.');
  }
  return interpretar(resposta);
}

/** The element or group of that name nearest to the top, an element's own children before any deeper one. */
function achar(elemento: unknown, nome: string): unknown {
  if (typeof elemento !== 'object' || elemento === null) return undefined;
  if (!Array.isArray(elemento) && Object.hasOwn(elemento, nome)) {
    return (elemento as Record<string, unknown>)[nome];
  }
  for (const filho of Object.values(elemento)) {
    const achado = achar(filho, nome);
    if (achado !== undefined) return achado;
  }
  return undefined;
}

function texto(elemento: unknown, nome: string): string | null {
  const achado = achar(elemento, nome);
  return typeof achado === 'string' ? achado.trim() || null : null;
}

function numero(elemento: unknown, nome: string): number | null {
  const valor = Number(texto(elemento, nome) ?? Number.NaN);
  return Number.isFinite(valor) ? valor : null;
}

/** Cut from the text that came: what is stored as proof is what the tax authority sent. */
function recortar(xml: string, nome: string): string | null {
  const fechamento = `</${nome}>`;
  const inicio = xml.indexOf(`<${nome}`);
  const fim = xml.indexOf(fechamento);
  return inicio < 0 || fim < 0 ? null : xml.slice(inicio, fim + fechamento.length);
}

const protocoloDe = (alvo: unknown, xml: string) => ({
  protocolo: texto(alvo, 'nProt'),
  autorizadoEm: texto(alvo, 'dhRecbto'),
  xmlProtocolo: recortar(xml, 'protNFe'),
  xmlBruto: xml,
});

/** Without a protocol the code is the batch's: the service may be down, or may not have come to the note yet. */
export function lerAutorizacao(xml: string): RespostaAutorizacao | FalhaSefaz {
  return ler(xml, resposta => {
    const alvo = achar(resposta, 'protNFe') ?? resposta;
    const codigo = numero(alvo, 'cStat');
    if (codigo === null) return falha(texto(resposta, 'xMotivo') ?? SEM_CODIGO);
    return {
      ok: true,
      codigo,
      mensagem: texto(alvo, 'xMotivo') ?? '',
      chaveAcesso: texto(alvo, 'chNFe'),
      ...protocoloDe(alvo, xml),
    };
  });
}

export function lerStatus(xml: string): RespostaStatusServico | FalhaSefaz {
  return ler(xml, resposta => {
    const codigo = numero(resposta, 'cStat');
    if (codigo === null) return falha(SEM_CODIGO);
    return {
      ok: true,
      codigo,
      mensagem: texto(resposta, 'xMotivo') ?? '',
      emOperacao: codigo === SERVICO_EM_OPERACAO,
      tempoMedioEspera: numero(resposta, 'tMed'),
    };
  });
}

/** The note's own status wins over the query's, which for a cancelled note tells of the cancellation. */
export function lerConsulta(xml: string): RespostaConsultaProtocolo | FalhaSefaz {
  return ler(xml, resposta => {
    const codigoDaConsulta = numero(resposta, 'cStat');
    if (codigoDaConsulta === null) return falha(SEM_CODIGO);
    const alvo = achar(resposta, 'protNFe') ?? resposta;
    return {
      ok: true,
      codigo: numero(alvo, 'cStat') ?? codigoDaConsulta,
      mensagem: texto(alvo, 'xMotivo') ?? '',
      ...protocoloDe(alvo, xml),
    };
  });
}

export function lerEvento(xml: string): RespostaEvento | FalhaSefaz {
  return ler(xml, resposta => {
    const alvo = achar(resposta, 'retEvento') ?? achar(resposta, 'infInut') ?? resposta;
    const codigo = numero(alvo, 'cStat');
    if (codigo === null) return falha(SEM_CODIGO);
    return {
      ok: true,
      codigo,
      mensagem: texto(alvo, 'xMotivo') ?? '',
      protocolo: texto(alvo, 'nProt'),
      registradoEm: texto(alvo, 'dhRegEvento') ?? texto(alvo, 'dhRecbto'),
      xmlBruto: xml,
    };
  });
}
