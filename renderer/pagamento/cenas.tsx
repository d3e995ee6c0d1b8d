/*
 * Lists scenes for the payment screen, the customer's credit book and the invoicing question, each
 * with the canned answers and keys it needs. cena serves the payment screen: it prefixes the name
 * and puts F5 before the other steps, while pagando supplies a fake sale that takes payments.
 * comPixNoBanco adds a PIX charge made at the bank, with a fixed outcome. caderneta mounts
 * ReceberCrediario directly, so its scenes need no sale.
 */
import type { CadernetaCliente, CobrancaPix, EstadoVenda } from '../../compartilhado/api';
import type { Cena, Passo } from '../apoio/cena';
import { CLIENTE_NA_VENDA, FINALIZADORAS, pagamento } from '../apoio/dados';
import type { Roteiro } from '../apoio/pdv-falso';
import { vendaQueRecebe } from '../apoio/venda-que-recebe';
import { PerguntaFaturar } from './perguntar-faturar';
import { ReceberCrediario } from './receber-crediario';

/**
 * Besides being an empty callback, this is the executor of the promise in the 'finalizando' scene.
 * As it never calls resolve, that promise stays pending and the screen is held while the sale is
 * being closed.
 */
const nada = () => {};

const CREDITO = pagamento();
/**
 * The amounts must agree: 10_000 received for 8743 leaves 1257 of change.
 */
const DINHEIRO = pagamento({
  id: 'pagamento-2',
  finalizadoraId: 'dinheiro',
  finalizadoraNome: 'Dinheiro',
  tipo: 'DINHEIRO',
  valorCentavos: 8743,
  valorRecebidoCentavos: 10_000,
  trocoCentavos: 1257,
  parcelas: 1,
  bandeira: null,
  nsu: null,
});

/**
 * inicial is spread after the customer, so a scene can add payments or replace the customer's own
 * fields.
 */
const pagando = (inicial: Partial<EstadoVenda> = {}) =>
  vendaQueRecebe({ inicial: { ...CLIENTE_NA_VENDA, ...inicial } });

/**
 * An empty name gives plain 'pagamento', since nome && … then yields the empty string; 'pix' gives
 * 'pagamento-pix'.
 */
const cena = (nome: string, passos: Passo[], roteiro: Roteiro = pagando()): Cena => ({
  nome: `pagamento${nome && `-${nome}`}`,
  roteiro,
  passos: ['F5', ...passos],
});
/** Picks a form by its number. */
const forma = (numero: number): Passo[] => [{ digitar: String(numero) }, 'Enter'];

const COBRANCA: CobrancaPix = {
  id: 'cobranca-1',
  status: 'PENDENTE',
  valorCentavos: 18_743,
  brcode:
    '00020101021226850014br.gov.bcb.pix2563qrcode.bancoexemplo.com.br/v2/cobv/9f1c2a7be04d4c6fa1d25204000053039865802BR5917MERCADO BOM PRECO6008CAMPINAS62070503***6304A1B2',
  txid: null,
  segundosRestantes: 118,
  pagoEm: null,
  pagadorNome: null,
  erro: null,
};

/**
 * Only the form with the id 'pix' is changed. Its fixed account is cleared as well, so a QR can
 * come from nowhere but the charge.
 */
const PIX_NO_BANCO = FINALIZADORAS.map(f => (f.id === 'pix' ? { ...f, pixDinamico: true, pix: null } : f));

/**
 * A string makes the bank refuse the charge with that text, while an object overrides fields of
 * COBRANCA. consultar is the same function as criar, so a status such as PAGA is there from the
 * first answer and stays the same at every query. recusa goes to the sale instead: the charge is
 * paid, but the payment is turned down.
 */
function comPixNoBanco(cobranca: Partial<CobrancaPix> | string, recusa?: string): Roteiro {
  const criar = async () =>
    typeof cobranca === 'string'
      ? ({ ok: false, erro: cobranca } as const)
      : ({ ok: true, dados: { ...COBRANCA, ...cobranca } } as const);
  return {
    ...vendaQueRecebe({
      inicial: CLIENTE_NA_VENDA,
      finalizadoras: PIX_NO_BANCO,
      recusar: () => (recusa ? { ok: false, erro: recusa } : null),
    }),
    pixDinamico: { disponivel: async () => true, criar, consultar: criar, cancelar: async () => OK },
  };
}
/**
 * It may stand below comPixNoBanco, which mentions it, because cancelar reads it only when it is
 * called, after this line has run.
 */
const OK = { ok: true, dados: null } as const;

/**
 * The balance is the sum of the open titles without their charges: 8210 + 6450 + 8750 = 23_410.
 * The 19 and 3 days late count to the same day, and the third title is not yet due. The rows mix
 * strings and numbers, so the fields taken out of them have a union type, which is why the result
 * is cast.
 */
const CADERNETA: CadernetaCliente = {
  clienteId: 'cliente-1',
  nome: 'Helena Prado',
  documento: null,
  saldoDevedorCentavos: 23_410,
  titulos: [
    ['1', 'Cupom 004812', 'Compra de 12/01/2026', '11/02/2026', 8210, 246, 19],
    ['2', 'Cupom 005127', 'Compra de 28/01/2026', '27/02/2026', 6450, 32, 3],
    ['3', 'Cupom 005533', 'Compra de 14/02/2026', '16/03/2026', 8750, 0, 0],
  ].map(([id, numero, descricao, vencimento, saldoCentavos, encargosCentavos, diasAtraso]) => ({
    id,
    numero,
    descricao,
    vencimento,
    saldoCentavos,
    encargosCentavos,
    diasAtraso,
  })) as CadernetaCliente['titulos'],
};

/**
 * The name is joined without a separator, so callers pass the hyphen themselves: '-vazio' gives
 * 'crediario-vazio', and '' gives 'crediario'.
 */
const caderneta = (nome: string, crediario: Roteiro['crediario'], passos: Passo[] = []): Cena => ({
  nome: `crediario${nome}`,
  roteiro: { crediario },
  passos,
  elemento: () => (
    <ReceberCrediario
      clienteId="cliente-1"
      clienteNome="Helena Prado"
      finalizadoras={FINALIZADORAS}
      sessaoCaixaId="caixa-1"
      onRecebido={nada}
      onFechar={nada}
    />
  ),
});

/**
 * The number passed to forma is a position, counted from 1, in the list of forms that the sale
 * offers. Reordering that list makes these scenes open other forms.
 */
export const cenas: Cena[] = [
  cena('', [...forma(1), { digitar: '100' }], pagando({ pagamentos: [CREDITO] })),
  cena('aberto', []),
  cena('bandeiras', [...forma(3), 'Tab', 'Tab', 'Space', 'ArrowDown']),
  cena('cartao', [
    ...forma(3),
    'F7',
    { digitar: '3' },
    'Enter',
    { digitar: '120' },
    'Tab',
    'Tab',
    'Tab',
    { digitar: '004519' },
  ]),
  cena('boleto', forma(7)),
  cena('varios', [
    ...forma(2),
    { digitar: '50' },
    'Enter',
    ...forma(5),
    { digitar: '30' },
    'Enter',
    ...forma(3),
    { digitar: '60' },
    'F7',
    { digitar: '2' },
    'F8',
  ]),
  cena('pix', forma(4)),
  cena('pix-dividido', forma(4), pagando({ pagamentos: [CREDITO] })),
  cena('pix-banco', [...forma(4), 'F8'], comPixNoBanco({})),
  cena('pix-banco-sem-rede', [...forma(4), 'F8'], comPixNoBanco({ erro: 'sem resposta da retaguarda' })),
  cena('pix-banco-antes', [...forma(4)], comPixNoBanco({})),
  cena(
    'pix-banco-recusado',
    [...forma(4), 'F8'],
    comPixNoBanco(
      'Não foi possível gerar o PIX: sem resposta da retaguarda. Receba por outra forma de pagamento.',
    ),
  ),
  cena('pix-banco-expirado', [...forma(4), 'F8'], comPixNoBanco({ status: 'EXPIRADA' })),
  cena('pix-pago', [...forma(4), 'F8'], comPixNoBanco({ status: 'PAGA', pagadorNome: 'Helena Prado' })),
  cena(
    'pix-pago-recusado',
    [...forma(4), 'F8'],
    comPixNoBanco({ status: 'PAGA' }, 'Não foi possível concluir a operação.'),
  ),
  cena('quitado', [], pagando({ pagamentos: [CREDITO, DINHEIRO] })),
  cena('erro', ['F10'], pagando({ pagamentos: [CREDITO] })),
  cena(
    'liberacao',
    forma(6).concat('Enter'),
    vendaQueRecebe({
      inicial: CLIENTE_NA_VENDA,
      // The figures have to match the message: a limit of 500 less 400 owed leaves 100, and a sale
      // of 187.43 exceeds that by 87.43. valorCentavos holds the same sale in cents, while
      // contexto is in reais.
      recusar: () => ({
        ok: false,
        erro: 'Limite disponível de R$ 100,00 insuficiente. Estouro de R$ 87,43.',
        liberacao: {
          acao: 'LIMITE_CREDITO_EXCEDIDO',
          titulo: 'Venda a prazo acima do limite',
          alvoItemId: null,
          clienteId: 'cliente-1',
          valorCentavos: 18_743,
          contexto: {
            cliente: 'Helena Prado',
            limiteCredito: 500,
            saldoDevedor: 400,
            valorVenda: 187.43,
            totalCupom: 187.43,
          },
        },
      }),
    }),
  ),
  cena('finalizando', ['F10'], {
    venda: { ...pagando({ pagamentos: [CREDITO, DINHEIRO] }).venda, finalizar: () => new Promise(nada) },
  }),
  {
    ...cena('', [...forma(1), { digitar: '100' }, 'Enter'], pagando({ pagamentos: [CREDITO] })),
    nome: 'troco',
  },
  {
    ...cena(
      '',
      [...forma(1), { digitar: '100' }, 'Enter', { digitar: '50' }],
      pagando({ pagamentos: [CREDITO] }),
    ),
    nome: 'troco-menor',
  },
  { nome: 'faturar', elemento: () => <PerguntaFaturar padraoSim onEscolher={nada} onFechar={nada} /> },
  caderneta('', { consultar: async () => CADERNETA }),
  caderneta('-parcial', { consultar: async () => CADERNETA }, [{ digitar: '150' }]),
  caderneta('-vazio', { consultar: async () => ({ ...CADERNETA, saldoDevedorCentavos: 0, titulos: [] }) }, [
    'Enter',
  ]),
  caderneta(
    '-sem-resposta',
    {
      consultar: async () => CADERNETA,
      // Only the receipt fails here; consultar still answers, so the titles are on the screen when
      // the refusal arrives.
      receber: async () => ({
        ok: false,
        erro: 'A retaguarda não respondeu. O recebimento pode ter sido gravado: fique com o dinheiro e não receba de novo.',
        talvezFeito: true,
      }),
    },
    ['Enter'],
  ),
  caderneta('-fora-do-ar', {
    // A failed query is an object with erro and no ok flag, unlike the refusal that receber gives.
    consultar: async () => ({
      erro: 'A retaguarda não respondeu. Sem conexão, o recebimento da caderneta é feito no escritório.',
    }),
  }),
];
