/*
 * Reprints a note from its stored XML instead of the sale. The text is validated, parsed and
 * matched against the access key, then mapped to the document that the ordinary DANFE layout
 * takes; protocol, status and emission type come from the stored columns. The small path readers
 * turn a missing element into an empty text, a zero or an empty list, so the refusal of an
 * unsuitable text rests on the checks made before the mapping.
 */
import { XMLParser, XMLValidator } from 'fast-xml-parser';
import type { StatusNfce } from '../../../../compartilhado/api';
import { type DocumentoDanfe, montarDanfe } from './danfe';

/** What the copy takes from the stored note. */
export interface NotaDoHistorico {
  xmlAssinado: string | null;
  /**
   * Used when `xmlAssinado` is null or empty; the note may then sit inside an `nfeProc`.
   */
  xmlProtocolo: string | null;
  chaveAcesso: string | null;
  protocolo: string | null;
  dhAutorizacao: string | null;
  tpEmis: number | null;
  status: StatusNfce;
}

const leitor = new XMLParser({
  ignoreAttributes: false,
  attributeNamePrefix: '@',
  removeNSPrefix: true,
  // Codes and documents keep their leading zeros.
  parseTagValue: false,
  htmlEntities: true,
  // Without this a note with a single item or payment would parse to an object, and `map` would
  // fail on it.
  isArray: nome => nome === 'det' || nome === 'detPag',
});

type Elemento = Record<string, unknown>;

/**
 * Walks one name per step: 'dest/CPF' reads `dest`, then `CPF`. A missing step gives undefined,
 * and so do the steps after it.
 */
function achar(elemento: unknown, caminho: string): unknown {
  return caminho.split('/').reduce((atual, nome) => (atual as Elemento | undefined)?.[nome], elemento);
}

/**
 * An element that has children, attributes or repetitions is no string, and reads as empty too.
 */
function texto(elemento: unknown, caminho: string): string {
  const valor = achar(elemento, caminho);
  return typeof valor === 'string' ? valor : '';
}

/**
 * `|| 0` also catches NaN, so an unreadable amount prints as zero.
 */
const numero = (elemento: unknown, caminho: string) => Number(texto(elemento, caminho)) || 0;

const lista = (elemento: unknown, caminho: string) => (achar(elemento, caminho) ?? []) as unknown[];

/** The text may be of another note, or hold the protocol alone. */
function acharNota(xml: string, chaveAcesso: string): unknown {
  // The validator answers an error object, which is truthy, when it fails: hence the comparison
  // with true. The parser alone can accept a text that was cut short.
  if (XMLValidator.validate(xml) !== true) return null;
  const raiz = leitor.parse(xml);
  const nota = achar(raiz, 'nfeProc/NFe') ?? achar(raiz, 'NFe');
  // The `Id` is the key with 'NFe' before it. When no note was found the text is empty and can't
  // match.
  return texto(nota, 'infNFe/@Id') === `NFe${chaveAcesso}` ? nota : null;
}

function lerDocumento(nota: unknown): DocumentoDanfe {
  const info = achar(nota, 'infNFe');
  const emitente = achar(info, 'emit');
  const endereco = achar(emitente, 'enderEmit');
  const totais = achar(info, 'total/ICMSTot');
  const documento = texto(info, 'dest/CPF') || texto(info, 'dest/CNPJ');
  // Items are numbered by their place in the list. The XML total gives one approximate tax amount,
  // so the federal, state and municipal shares stay out.
  return {
    ambiente: texto(info, 'ide/tpAmb') === '2' ? 'HOMOLOGACAO' : 'PRODUCAO',
    numero: numero(info, 'ide/nNF'),
    serie: numero(info, 'ide/serie'),
    emitidaEm: new Date(texto(info, 'ide/dhEmi')),
    emitente: {
      razaoSocial: texto(emitente, 'xNome'),
      cnpj: texto(emitente, 'CNPJ'),
      logradouro: texto(endereco, 'xLgr'),
      numero: texto(endereco, 'nro'),
      bairro: texto(endereco, 'xBairro'),
      municipio: texto(endereco, 'xMun'),
      uf: texto(endereco, 'UF'),
    },
    consumidor: documento ? { documento, nome: texto(info, 'dest/xNome') } : null,
    itens: lista(info, 'det').map((item, i) => ({
      numero: i + 1,
      codigo: texto(item, 'prod/cProd'),
      descricao: texto(item, 'prod/xProd'),
      quantidade: numero(item, 'prod/qCom'),
      unidade: texto(item, 'prod/uCom'),
      valorUnitario: numero(item, 'prod/vUnCom'),
      valorTotal: numero(item, 'prod/vProd'),
      desconto: numero(item, 'prod/vDesc'),
    })),
    totais: {
      valorProdutos: numero(totais, 'vProd'),
      valorDesconto: numero(totais, 'vDesc'),
      valorTotal: numero(totais, 'vNF'),
      valorAproximadoTributos: numero(totais, 'vTotTrib'),
    },
    pagamentos: lista(info, 'pag/detPag').map(pagamento => ({
      meio: texto(pagamento, 'tPag'),
      valor: numero(pagamento, 'vPag'),
    })),
    troco: numero(info, 'pag/vTroco'),
  };
}

/** The copy of a restored note, with nothing computed anew; null when its stored text can't serve. */
export function montarDanfeHistorico(nota: NotaDoHistorico, larguraColunas: number): string | null {
  const { chaveAcesso, status } = nota;
  const xml = nota.xmlAssinado || nota.xmlProtocolo;
  if (!xml || !chaveAcesso) return null;
  const guardada = acharNota(xml, chaveAcesso);
  if (!guardada) return null;
  // Type 9 counts as contingency just until the note is authorised or cancelled; after that the
  // copy shows the protocol.
  return montarDanfe({
    documento: lerDocumento(guardada),
    chaveAcesso,
    qrCode: texto(guardada, 'infNFeSupl/qrCode'),
    urlChave: texto(guardada, 'infNFeSupl/urlChave'),
    protocolo: nota.protocolo,
    autorizadoEm: nota.dhAutorizacao,
    contingencia: nota.tpEmis === 9 && status !== 'AUTORIZADA' && status !== 'CANCELADA',
    larguraColunas,
    aviso: status === 'CANCELADA' ? 'CANCELADA - REIMPRESSÃO' : 'REIMPRESSÃO',
  });
}
