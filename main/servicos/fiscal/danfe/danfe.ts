/*
 * Builds the printed copy of a consumer note as one string, with a section per inner function and
 * the paper's width deciding every layout choice. Each section returns an array of finished lines,
 * and the closing return spreads them in print order and joins them with newlines. The sections
 * share the note and the width through the closure of montarDanfe and change neither, so their
 * order matters only for the paper. Texts of unknown length are wrapped before they are centred,
 * because centring cuts whatever is wider than the paper.
 */
import { chaveFormatada } from '../../../../compartilhado/fiscal/chave-acesso';
import type {
  ConsumidorNfce,
  DocumentoNfce,
  EmitenteNfce,
  ItemNfce,
  PagamentoNfce,
  TotaisNfce,
} from '../../../../compartilhado/fiscal/documento-nfce';
import { MARCADOR_QRCODE } from '../../../hardware/escpos';
import { esquerdaDireita } from '../../documentos/termico/texto-termico';
import {
  centralizar,
  formatarCnpj,
  formatarDataHora,
  formatarDocumento,
  moeda,
  quantidade,
  quebrar,
  regua,
} from './linhas';

type Tributos =
  'valorAproximadoTributosFederal' | 'valorAproximadoTributosEstadual' | 'valorAproximadoTributosMunicipal';

/** The part of the note that is printed; a stored XML holds no more than this. */
export interface DocumentoDanfe extends Pick<DocumentoNfce, 'ambiente' | 'numero' | 'serie' | 'emitidaEm'> {
  emitente: Pick<
    EmitenteNfce,
    'razaoSocial' | 'cnpj' | 'logradouro' | 'numero' | 'bairro' | 'municipio' | 'uf'
  >;
  /**
   * Without a document number the coupon says that the consumer isn't identified, and leaves out
   * the name too.
   */
  consumidor?: Pick<ConsumidorNfce, 'documento' | 'nome'> | null;
  itens: Pick<
    ItemNfce,
    'numero' | 'codigo' | 'descricao' | 'quantidade' | 'unidade' | 'valorUnitario' | 'valorTotal' | 'desconto'
  >[];
  /**
   * The three shares by sphere may be missing; esferas then prints none of them, while the overall
   * amount is required.
   */
  totais: Pick<TotaisNfce, 'valorProdutos' | 'valorDesconto' | 'valorTotal' | 'valorAproximadoTributos'> &
    Partial<Pick<TotaisNfce, Tributos>>;
  pagamentos: Pick<PagamentoNfce, 'meio' | 'valor'>[];
  troco: number;
}

export interface DadosDanfe {
  documento: DocumentoDanfe;
  chaveAcesso: string;
  /**
   * Goes to the printer behind the marker on a line of its own, so it is neither wrapped nor
   * centred.
   */
  qrCode: string;
  /** The state's page where the key is looked up. */
  urlChave: string;
  protocolo?: string | null;
  autorizadoEm?: string | null;
  /** Went out offline and isn't authorised yet. */
  contingencia: boolean;
  /**
   * Characters per line. Every fit test below compares string lengths with it.
   */
  larguraColunas: number;
  aviso?: string | null;
  mensagemRodape?: string | null;
}

const ROTULO_PAGAMENTO: Record<string, string> = {
  '01': 'Dinheiro',
  '02': 'Cheque',
  '03': 'Cartao de credito',
  '04': 'Cartao de debito',
  '05': 'Credito da loja',
  '17': 'PIX',
  '20': 'PIX',
};
/**
 * A code outside the table prints as Outros, so an unusual payment, such as 99, never stops the
 * coupon.
 */
const rotuloPagamento = (meio: string) => ROTULO_PAGAMENTO[meio] ?? 'Outros';

const TITULO = ['Documento Auxiliar da Nota Fiscal', 'de Consumidor Eletronica'];
const RECUO = '    ';
const COLUNAS = '    QTD UN  X  UNITARIO        TOTAL';

/** The consumer's copy, laid out here to the last blank: the printer adds the QR code alone. */
export function montarDanfe(dados: DadosDanfe): string {
  const { documento, larguraColunas: largura } = dados;
  const centro = (texto: string) => centralizar(texto, largura);
  // Wraps first, so that centralizar has nothing to cut. A missing text becomes one blank line,
  // not none, since quebrar returns at least one.
  const centroQuebrado = (texto: string | null | undefined) => quebrar(texto ?? '', largura).map(centro);
  const par = (esquerda: string, direita: string) => esquerdaDireita(esquerda, direita, largura);
  const linha = regua(largura);

  function emitente(): string[] {
    const { razaoSocial, cnpj, logradouro, numero, bairro, municipio, uf } = documento.emitente;
    return [
      ...centroQuebrado(razaoSocial),
      centro(`CNPJ ${formatarCnpj(cnpj ?? '')}`),
      ...centroQuebrado(`${logradouro ?? ''}, ${numero ?? ''} - ${bairro ?? ''}`),
      centro(`${municipio ?? ''} - ${uf ?? ''}`),
      linha,
    ];
  }

  function titulo(): string[] {
    // The first title line has 33 characters. From 33 columns up both stand as written; on
    // narrower paper they are joined and wrapped anew, as centring alone would cut them.
    const cabe = TITULO.every(texto => texto.length <= largura);
    const homologacao = [
      regua(largura, '='),
      centro('AMBIENTE DE HOMOLOGACAO'),
      centro('SEM VALOR FISCAL'),
      regua(largura, '='),
    ];
    return [
      centro('DANFE NFC-e'),
      ...(cabe ? TITULO.map(centro) : centroQuebrado(TITULO.join(' '))),
      ...(documento.ambiente === 'HOMOLOGACAO' ? homologacao : []),
    ];
  }

  function itens(): string[] {
    // The fixed heading is 36 characters long, so 32-column paper gets the shorter one, laid out
    // to the width by par.
    const colunas = COLUNAS.length <= largura ? COLUNAS : par('    QTD UN X UNITARIO', 'TOTAL');
    return [
      linha,
      'COD DESCRICAO',
      colunas,
      linha,
      ...documento.itens.flatMap(item => [
        ...quebrar(
          `${String(item.numero).padStart(3, '0')} ${item.codigo ?? ''} ${item.descricao ?? ''}`,
          largura,
        ),
        ...contaDoItem(item),
        ...(item.desconto > 0 ? [par('    Desconto', `-${moeda(item.desconto)}`)] : []),
      ]),
    ];
  }

  /** Past the paper's edge the printer would break the amount: it takes a line of its own instead. */
  function contaDoItem({
    quantidade: quantos,
    unidade,
    valorUnitario,
    valorTotal,
  }: DocumentoDanfe['itens'][0]) {
    // One kilo at ten reais gives "1,000 KG x 10,00", 16 characters. With the indent of 4, one
    // blank and the 5 of "10,00" that makes 26, which fits in 32 columns.
    const conta = `${quantidade(quantos)} ${unidade ?? ''} x ${moeda(valorUnitario)}`;
    const total = moeda(valorTotal);
    if (RECUO.length + conta.length + 1 + total.length <= largura) return [par(RECUO + conta, total)];
    // Wrapping to the width less the indent leaves room for putting the indent back on each part.
    // The total then stands alone at the right.
    return [...quebrar(conta, largura - RECUO.length).map(parte => RECUO + parte), par('', total)];
  }

  // The item count is the number of entries, not of units: three of the same product sold as one
  // entry count as 1. Discounts and change appear only above zero.
  function valores(): string[] {
    const { totais, pagamentos, troco } = documento;
    return [
      linha,
      par('QTD. TOTAL DE ITENS', String(documento.itens.length)),
      par('Subtotal', moeda(totais.valorProdutos)),
      ...(totais.valorDesconto > 0 ? [par('Descontos', `-${moeda(totais.valorDesconto)}`)] : []),
      par('VALOR TOTAL R$', moeda(totais.valorTotal)),
      linha,
      'FORMA DE PAGAMENTO',
      ...pagamentos.map(({ meio, valor }) => par(rotuloPagamento(meio), moeda(valor))),
      ...(troco > 0 ? [par('Troco', moeda(troco))] : []),
    ];
  }

  function identificacao(): string[] {
    const { consumidor } = documento;
    return [
      linha,
      centro(`Numero ${documento.numero}  Serie ${documento.serie}`),
      centro(`Emissao ${formatarDataHora(documento.emitidaEm)}`),
      centro('Consulte pela chave de acesso em'),
      ...centroQuebrado(dados.urlChave),
      centro('CHAVE DE ACESSO'),
      ...centroQuebrado(chaveFormatada(dados.chaveAcesso)),
      linha,
      ...(consumidor?.documento
        ? [
            centro(`CONSUMIDOR: ${formatarDocumento(consumidor.documento)}`),
            ...(consumidor.nome ? centroQuebrado(consumidor.nome) : []),
          ]
        : [centro('CONSUMIDOR NAO IDENTIFICADO')]),
    ];
  }

  function autorizacao(): string[] {
    const { contingencia, protocolo, autorizadoEm } = dados;
    // Contingency is tested first, so a protocol isn't printed while that flag is set.
    if (contingencia) return ['EMITIDA EM CONTINGENCIA', 'Pendente de autorizacao'].map(centro);
    if (!protocolo) return [centro('Aguardando autorizacao da SEFAZ')];
    // An instant that can't be read gives an empty text here, and so a blank line under the
    // protocol.
    const quando = autorizadoEm ? [formatarDataHora(new Date(autorizadoEm))] : [];
    return ['Protocolo de Autorizacao', protocolo, ...quando].map(centro);
  }

  function esferas(): string[] {
    const {
      valorAproximadoTributosFederal: federal,
      valorAproximadoTributosEstadual: estadual,
      valorAproximadoTributosMunicipal: municipal,
    } = documento.totais;
    // Compares with undefined because zero is a real share: a federal 0 still prints as 0,00. One
    // missing share drops all three.
    if (federal === undefined || estadual === undefined || municipal === undefined) return [];
    const partes = [`Federal R$ ${moeda(federal)}`, `Estadual R$ ${moeda(estadual)}`];
    // A municipal share of zero is left out, but it has to be present for the other two to print.
    if (municipal > 0) partes.push(`Municipal R$ ${moeda(municipal)}`);
    const juntas = partes.join('   ');
    // "Federal R$ 1,34   Estadual R$ 1,80" takes 34 characters: one line on 48 columns, a line for
    // each share on 32.
    return juntas.length <= largura ? [juntas] : partes.flatMap(parte => quebrar(parte, largura));
  }

  function tributos(): string[] {
    const total = `Valor aproximado R$ ${moeda(documento.totais.valorAproximadoTributos)} - Fonte: IBPT`;
    return [
      linha,
      ...quebrar('Tributos Totais Incidentes (Lei Federal 12.741/2012)', largura),
      ...esferas(),
      ...quebrar(total, largura),
    ];
  }

  // The marker must begin its own line, directly followed by the content of the code.
  return [
    ...emitente(),
    ...titulo(),
    ...itens(),
    ...valores(),
    ...identificacao(),
    linha,
    ...autorizacao(),
    linha,
    MARCADOR_QRCODE + dados.qrCode,
    centro('Consulta pela leitura do QR Code'),
    ...tributos(),
    ...(dados.mensagemRodape ? [linha, ...centroQuebrado(dados.mensagemRodape)] : []),
    ...(dados.aviso ? [linha, centro(dados.aviso)] : []),
  ].join('\n');
}
