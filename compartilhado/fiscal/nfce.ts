/*
 * Turns the data of one sale into the XML of a Brazilian consumer note (NFC-e), in two stages with
 * the signing between them. montarInfNfe checks the sale, builds the access key and joins the
 * groups of infNFe, each written by its own function as a string. The caller then gets the
 * signature and the QR code text, and montarNfeCompleta wraps them with that same infNFe into the
 * final document. Nothing is kept between calls: the key and the Id travel in the returned object.
 */
import { MODELO_NFCE, montarChaveAcesso } from './chave-acesso';
import { apenasDigitos } from './documento';
import type { DocumentoNfce, PagamentoNfce } from './documento-nfce';
import { grupoIbsCbsTotal, informaIbsCbs } from './ibs-cbs';
import { exigirCampos } from './nfce-exigencias';
import { AVISO_HOMOLOGACAO, grupoDet, ibsCbsDoItem } from './nfce-itens';
import { codigoIbgeDaUf } from './ufs';
import { bloco, dataHoraFiscal, decimal, NS_NFE, tag, tagTexto, textoFiscal } from './xml';

export const VERSAO_LEIAUTE = '4.00';
export const DESTINATARIO_HOMOLOGACAO = 'NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL';

/**
 * The tipoEmissao that makes grupoIde add the time and the reason of the contingency.
 */
const CONTINGENCIA = 9;
const JUSTIFICATIVA_PADRAO = 'Falha de comunicacao com a SEFAZ';
const PAGAMENTO_OUTROS = '99';
/** Credit, debit and PIX charged by the bank: some states refuse them without the group, however little it tells. */
const PAGAMENTOS_COM_CARD = ['03', '04', '17'];

export interface InfNfeMontada {
  chaveAcesso: string;
  /** The value of the Id attribute, which the signature points to. */
  identificador: string;
  xmlInfNfe: string;
}

/**
 * Keeps the first 14 digits at most, so a longer number loses its end.
 */
const telefone = (valor: string | null | undefined) => tag('fone', apenasDigitos(valor ?? '').slice(0, 14));

const ehHomologacao = (documento: DocumentoNfce) => documento.ambiente === 'HOMOLOGACAO';

function grupoIde(documento: DocumentoNfce, chave: string): string {
  const { emitente, emitidaEm, tipoEmissao } = documento;
  // A null offset becomes undefined, so both ways of leaving it out reach dataHoraFiscal alike.
  const fuso = documento.minutosDeFuso ?? undefined;
  // These two tags go only with emission type 9. Without a recorded start, the contingency is
  // dated from the emission itself.
  const contingencia =
    tipoEmissao === CONTINGENCIA
      ? tag('dhCont', dataHoraFiscal(documento.entrouEmContingenciaEm ?? emitidaEm, fuso)) +
        tagTexto('xJust', documento.justificativaContingencia ?? JUSTIFICATIVA_PADRAO, 256)
      : '';
  // The layout fixes the order of these tags, so a new one can't simply go at the end. cNF and cDV
  // are cut from the key instead of being worked out again, which keeps them equal to it: of its
  // 44 digits, 35 to 42 counting from zero are the numeric code and the last is the check digit.
  return bloco(
    'ide',
    tag('cUF', codigoIbgeDaUf(emitente.uf)) +
      tag('cNF', chave.slice(35, 43)) +
      tag('natOp', 'VENDA AO CONSUMIDOR') +
      tag('mod', MODELO_NFCE) +
      tag('serie', documento.serie) +
      tag('nNF', documento.numero) +
      tag('dhEmi', dataHoraFiscal(emitidaEm, fuso)) +
      tag('tpNF', 1) +
      tag('idDest', 1) +
      tag('cMunFG', emitente.codigoMunicipio) +
      tag('tpImp', 4) +
      tag('tpEmis', tipoEmissao) +
      tag('cDV', chave.slice(-1)) +
      tag('tpAmb', documento.ambiente === 'PRODUCAO' ? 1 : 2) +
      tag('finNFe', 1) +
      tag('indFinal', 1) +
      tag('indPres', 1) +
      tag('indIntermed', 0) +
      tag('procEmi', 0) +
      tagTexto('verProc', documento.versaoAplicativo, 20) +
      contingencia,
  );
}

function grupoEmit({ emitente }: DocumentoNfce): string {
  // The street number is cleaned before the fallback is chosen, so one that cleaning leaves empty
  // also becomes "S/N".
  const endereco = bloco(
    'enderEmit',
    tagTexto('xLgr', emitente.logradouro, 60) +
      tagTexto('nro', textoFiscal(emitente.numero ?? '', 60) || 'S/N', 60) +
      tagTexto('xCpl', emitente.complemento, 60) +
      tagTexto('xBairro', emitente.bairro, 60) +
      tag('cMun', emitente.codigoMunicipio) +
      tagTexto('xMun', emitente.municipio, 60) +
      tag('UF', emitente.uf.toUpperCase()) +
      tag('CEP', apenasDigitos(emitente.cep)) +
      tag('cPais', 1058) +
      tag('xPais', 'BRASIL') +
      telefone(emitente.telefone),
  );
  // A registration without digits, such as the word "ISENTO" itself, comes out empty here and is
  // written as ISENTO below.
  const inscricao = apenasDigitos(emitente.inscricaoEstadual);
  return bloco(
    'emit',
    tag('CNPJ', apenasDigitos(emitente.cnpj)) +
      tagTexto('xNome', emitente.razaoSocial, 60) +
      tagTexto('xFant', emitente.nomeFantasia, 60) +
      endereco +
      tag('IE', inscricao || 'ISENTO') +
      tag('CRT', emitente.codigoRegime),
  );
}

/**
 * Gives an empty string when there is no consumer or the document has neither 11 nor 14 digits,
 * and the note then goes out without this group. Only the length is looked at: "111.444.777-35"
 * leaves 11 digits and is written as CPF.
 */
function grupoDest(documento: DocumentoNfce): string {
  const { consumidor } = documento;
  if (!consumidor) return '';
  const numero = apenasDigitos(consumidor.documento);
  if (numero.length !== 11 && numero.length !== 14) return '';
  // In the test environment the fixed text replaces the name, even if the consumer gave none.
  const nome = ehHomologacao(documento) ? DESTINATARIO_HOMOLOGACAO : textoFiscal(consumidor.nome ?? '', 60);
  return bloco(
    'dest',
    tag(numero.length === 11 ? 'CPF' : 'CNPJ', numero) +
      // One character, as of a customer registered as ".", would refuse the whole note.
      (nome.length > 1 ? tagTexto('xNome', nome, 60) : '') +
      tag('indIEDest', 9) +
      tagTexto('email', consumidor.email, 60),
  );
}

function grupoTotal({ emitente, itens, totais: t }: DocumentoNfce): string {
  // The amounts come ready from totais; nothing is summed here. The list follows the order of the
  // layout, and the zeros are taxes this note doesn't work out.
  const valores: [string, number][] = [
    ['vBC', t.baseIcms],
    ['vICMS', t.valorIcms],
    ['vICMSDeson', 0],
    ['vFCP', t.valorFcp],
    ['vBCST', t.baseSt],
    ['vST', t.valorSt],
    ['vFCPST', t.valorFcpSt],
    ['vFCPSTRet', 0],
    ['vProd', t.valorProdutos],
    ['vFrete', t.valorFrete],
    ['vSeg', t.valorSeguro],
    ['vDesc', t.valorDesconto],
    ['vII', 0],
    // The consumer note has no IPI on its items, and its total must agree with them.
    ['vIPI', 0],
    ['vIPIDevol', 0],
    ['vPIS', t.valorPis],
    ['vCOFINS', t.valorCofins],
    ['vOutro', t.valorOutros],
    ['vNF', t.valorTotal],
  ];
  const icmsTot =
    valores.map(([nome, valor]) => tag(nome, decimal(valor))).join('') +
    (t.valorAproximadoTributos > 0 ? tag('vTotTrib', decimal(t.valorAproximadoTributos)) : '');
  // The same regime test decides in montarInfNfe whether the items get their IBS/CBS part, so
  // change both together or the total won't match the items.
  return bloco(
    'total',
    bloco('ICMSTot', icmsTot) +
      (informaIbsCbs(emitente.codigoRegime) ? grupoIbsCbsTotal(itens.map(ibsCbsDoItem)) : ''),
  );
}

function grupoDetPag(pagamento: PagamentoNfce): string {
  // "3" becomes "03"; the comparisons with "99" and with the card list below need both digits.
  const meio = pagamento.meio.padStart(2, '0');
  const { bandeira, autorizacao, credenciadoraCnpj } = pagamento;
  // A payment of the kind "other" without its description is refused, and so is one of a single letter.
  const nome = textoFiscal(pagamento.descricao ?? '', 60);
  const descricao = meio === PAGAMENTO_OUTROS ? tagTexto('xPag', nome.length > 1 ? nome : 'Outros', 60) : '';
  // Any card detail brings the group in, whatever the means of payment. For 03, 04 and 17 it is
  // written even with no detail at all.
  const cartao =
    credenciadoraCnpj || autorizacao || bandeira || PAGAMENTOS_COM_CARD.includes(meio)
      ? bloco(
          'card',
          tag('tpIntegra', 2) +
            tag('CNPJ', apenasDigitos(credenciadoraCnpj ?? '')) +
            tag('tBand', bandeira) +
            tagTexto('cAut', autorizacao, 20),
        )
      : '';
  return bloco(
    'detPag',
    tag('indPag', pagamento.indicadorPagamento ?? 0) +
      tag('tPag', meio) +
      descricao +
      tag('vPag', decimal(pagamento.valor)) +
      cartao,
  );
}

function grupoPag({ pagamentos, troco }: DocumentoNfce): string {
  return bloco(
    'pag',
    pagamentos.map(grupoDetPag).join('') + (troco > 0 ? tag('vTroco', decimal(troco)) : ''),
  );
}

function grupoInfRespTec(documento: DocumentoNfce): string {
  const responsavel = documento.responsavelTecnico;
  return bloco(
    'infRespTec',
    tag('CNPJ', apenasDigitos(responsavel.cnpj)) +
      tagTexto('xContato', responsavel.contato, 60) +
      tagTexto('email', responsavel.email, 60) +
      telefone(responsavel.telefone),
  );
}

/**
 * Throws instead of returning an incomplete note. The returned xmlInfNfe is the text to sign, and
 * montarNfeCompleta must later receive it unchanged.
 */
export function montarInfNfe(documento: DocumentoNfce): InfNfeMontada {
  const { emitente, itens } = documento;
  if (itens.length === 0) throw new Error('NFC-e sem item não existe.');
  // Written as a negation so that NaN is refused along with zero and negative totals.
  if (!(documento.totais.valorTotal > 0)) {
    throw new Error('NFC-e com total zerado não é emitida (RN29).');
  }
  const chaveAcesso = montarChaveAcesso({
    codigoUf: codigoIbgeDaUf(emitente.uf),
    emitidaEm: documento.emitidaEm,
    minutosDeFuso: documento.minutosDeFuso,
    cnpj: emitente.cnpj,
    modelo: MODELO_NFCE,
    serie: documento.serie,
    numero: documento.numero,
    tipoEmissao: documento.tipoEmissao,
    codigoNumerico: documento.codigoNumerico,
  });
  // The result isn't used, so a missing field can stop the note only by an exception, before any
  // group is written.
  exigirCampos(documento);
  const comIbsCbs = informaIbsCbs(emitente.codigoRegime);
  // In the test environment the first item alone has its description replaced by the notice; the
  // others keep theirs.
  const detalhes = itens.map((item, i) => {
    const descricao = i === 0 && ehHomologacao(documento) ? AVISO_HOMOLOGACAO : item.descricao;
    return grupoDet(item, descricao, comIbsCbs);
  });
  const conteudo =
    grupoIde(documento, chaveAcesso) +
    grupoEmit(documento) +
    grupoDest(documento) +
    detalhes.join('') +
    grupoTotal(documento) +
    bloco('transp', tag('modFrete', 9)) +
    grupoPag(documento) +
    bloco('infAdic', tagTexto('infCpl', documento.informacoesComplementares, 5000)) +
    grupoInfRespTec(documento);
  // The namespace is declared once, on the whole note; the signature brings it into what it signs.
  const identificador = `NFe${chaveAcesso}`;
  // The Id is "NFe" followed by the key, because an XML identifier can't begin with a digit.
  const xmlInfNfe = `<infNFe Id="${identificador}" versao="${VERSAO_LEIAUTE}">${conteudo}</infNFe>`;
  return { chaveAcesso, identificador, xmlInfNfe };
}

/**
 * Puts the parts in the order the schema asks for: infNFe, supplement, signature. The first and
 * the last are inserted as they come, so they must already be well-formed XML, and a change to
 * infNFe after signing would invalidate the signature.
 */
export function montarNfeCompleta(
  xmlInfNfe: string,
  qrCode: string,
  urlChave: string,
  assinatura: string,
): string {
  const suplemento = bloco('infNFeSupl', tag('qrCode', qrCode) + tag('urlChave', urlChave));
  return (
    '<?xml version="1.0" encoding="UTF-8"?>' +
    `<NFe xmlns="${NS_NFE}">${xmlInfNfe}${suplemento}${assinatura}</NFe>`
  );
}
