/*
 * Runs a shop's day on a register that issues notes, with the keys typed at a steady pace and
 * hardly a look at the screen. Tax service, back end and printer are test servers that answer
 * late, so the keys run ahead of the program. Each helper draws one way to do its step, types it,
 * and returns what the sale should hold because of it. These expectations pile up beside a running
 * sum of the cash drawer, and both are compared with the database and the register after the last
 * sale.
 */
import { setTimeout as esperar } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { formatarQuantidade, valorBruto } from '../../compartilhado/dinheiro';
import { documentoFormatado } from '../../compartilhado/fiscal/documento';
import { CLIENTES, PRODUTOS } from '../../main/dados/seed-linhas';
import { gravarConfiguracao } from '../../main/hardware/configuracao';
import { ID_IMPRESSORA } from '../../main/hardware/dispositivos';
import { abrirPareado, type ProgramaAberto } from '../apoio/programa';
import { criarSorteio } from '../apoio/sorteio';
import { criarTeclado } from '../apoio/teclado';
import { pacoteDeTeste, snapshotDeTeste } from '../fiscal/loja';
import { ImpressoraDeTeste } from '../impressora/impressora-de-teste';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';
import { iniciarSefaz, type SefazDeTeste } from '../sefaz';
import { criarCertificados } from '../sefaz/certificados';
import { CNPJ_DA_LOJA } from '../sefaz/terminal';

/** VENDAS=200 for a long day. */
const VENDAS = Number(process.env.VENDAS ?? 15);
/**
 * One minute to set up and 15 seconds a sale: the 15 sales of a plain run get 285 seconds.
 */
const ATE_TERMINAR_MS = 60_000 + VENDAS * 15_000;
const FUNDO = 10_000;
/**
 * In thousandths, like the quantities of the sale: 1,250 of the product.
 */
const PESO = 1250;
const CPF_SEM_CADASTRO = '11144477735';
/** Of what is weighed bananas alone, as each weight that is typed calls the supervisor. */
const CODIGOS = PRODUTOS.flatMap(({ codigoBalanca = 1 }, i) => (codigoBalanca === 1 ? i + 1 : []));

const sortear = criarSorteio(11);
/**
 * The delays draw from a sequence of their own. They are drawn whenever a request comes in, and
 * that order varies; from a shared sequence they would change which sales are made from run to
 * run.
 */
const sortearDemora = criarSorteio(12);
/**
 * With `ref: false`, an answer still waiting does not keep the process alive after the tests.
 */
const demora = (minimo: number, maximo: number) => () =>
  esperar(minimo + sortearDemora(maximo - minimo), undefined, { ref: false });

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
let sefaz: SefazDeTeste;
let impressora: ImpressoraDeTeste;
afterEach(async () => {
  await programa.fechar();
  await Promise.all([retaguarda.fechar(), sefaz.fechar(), impressora.desligar()]);
});

/** A register that issues notes, where all that answers takes the time that it takes in a shop. */
async function abrirLoja(): Promise<void> {
  sefaz = await iniciarSefaz({ certificados: criarCertificados(CNPJ_DA_LOJA) });
  retaguarda = await iniciarRetaguarda();
  impressora = await ImpressoraDeTeste.ligar();
  const catalogo = retaguarda.sincronizacao.catalogo('org-1');
  // Done before the register is paired, so that it receives products with their tax data and
  // customers with their new codes.
  for (const produto of catalogo.itens('produto'))
    catalogo.mudar('produto', { ...produto, fiscalSnapshotJson: snapshotDeTeste() });
  for (const cliente of catalogo.itens('cliente'))
    catalogo.mudar('cliente', { ...cliente, codigo: numeroDoCliente(Number(cliente.codigo)) });
  retaguarda.fiscal.pacote = {
    ...pacoteDeTeste({ ambiente: 'HOMOLOGACAO' }),
    // Read again in the middle of a long day, an old time would stop the notes.
    get horaDoServidor() {
      return new Date().toISOString();
    },
  };
  const { pfx, senha } = sefaz.certificados;
  retaguarda.fiscal.credenciais = {
    ambiente: 'HOMOLOGACAO',
    pfxBase64: pfx.toString('base64'),
    senha,
    idCsc: '1',
    tokenCsc: 'CSC-DE-TESTE',
    validoAte: '2049-01-01',
  };
  programa = await abrirPareado(retaguarda);
  const { banco, fiscal, dispositivos } = programa.ctx;
  fiscal.usarProvedor(sefaz.novoProvedor());
  await fiscal.baixarConfiguracao();
  await fiscal.garantirNumeracao();
  const rede = { host: '127.0.0.1', porta: impressora.porta };
  gravarConfiguracao(banco, ID_IMPRESSORA, 'IMPRESSORA_TERMICA', 'REDE', rede, true);
  await dispositivos.reconfigurar();
  // Slow only from here on: what comes before is preparation, and gains nothing from waiting.
  sefaz.antesDeResponder = demora(300, 2000);
  retaguarda.falhar({ antesDeResponder: demora(100, 800) });
  impressora.antesDeResponder = demora(200, 1500);
}

/** Long enough to be searched for, and in nobody's document. */
const numeroDoCliente = (codigo: number) => 500 + codigo;

/**
 * One JSON text for each sale, in the shape and the key names of `Venda`, so that it can be
 * compared whole. The inner queries sort first, because items and payments are compared in order.
 */
const VENDIDAS = `SELECT json_object(
    'itens', (SELECT json_group_array(json_array(codigo_produto, quantidade_milesimos))
      FROM (SELECT * FROM venda_item WHERE venda_id = v.id ORDER BY sequencia)),
    'cliente', (SELECT codigo FROM cliente WHERE id = v.cliente_id),
    'cpf', cpf_na_nota,
    'pago', (SELECT json_group_array(json_array(tipo, valor_centavos, troco_centavos))
      FROM (SELECT * FROM venda_pagamento WHERE venda_id = v.id ORDER BY rowid)),
    'nota', (SELECT status FROM nota_fiscal_consumidor WHERE venda_id = v.id))
  FROM venda v ORDER BY numero_local`;

interface Venda {
  itens: [codigo: number, milesimos: number][];
  /**
   * The customer's code and not the id, which the test doesn't know.
   */
  cliente: number | null;
  cpf: string | null;
  pago: [forma: string, valor: number, troco: number][];
  nota: 'AUTORIZADA';
}

test(
  'sells to each customer what was typed, through a day at which nobody waits for the screen',
  async () => {
    await abrirLoja();
    const { apertar, bipar, ver, abrirCaixa } = await criarTeclado(programa);
    const { pagina, ctx } = programa;
    await abrirCaixa();
    await ver('Venda vazia');

    /** Named keys, codes that are scanned, and text. */
    const teclar = async (teclas: string) => {
      // In "3* 7891000100103 Enter", the "3*" goes key by key, the 13 digits go as one scan, and
      // Enter is one key. The pause after each is 100 to 149 ms, whatever the screen is doing.
      for (const parte of teclas.split(' ')) {
        const codigo = /^\d{13}$/.test(parte);
        const inteira = codigo || /^(Enter|Tab|F\d+|Ctrl.+)$/.test(parte);
        for (const tecla of inteira ? [parte] : parte) {
          await (codigo ? bipar(tecla) : apertar(tecla));
          await esperar(100 + sortear(50));
        }
      }
    };

    // Launches one product and returns the code and the thousandths that the sale must show for
    // it. A product without a barcode goes by weight and needs the supervisor's password; the
    // others go by one of five ways.
    const lancar = async (codigo: number): Promise<Venda['itens'][number]> => {
      const { descricao, codigosBarras } = PRODUTOS[codigo - 1]!;
      if (!codigosBarras) {
        await teclar(`${codigo} Enter ${formatarQuantidade(PESO)} Enter`);
        // The supervisor comes when called: to read the question is his part.
        await expect
          .poll(() => pagina.evaluate(() => document.activeElement?.getAttribute('type')), {
            message: `o peso do produto ${codigo} não pediu o fiscal`,
          })
          .toBe('password');
        await teclar('9517 Enter');
        return [codigo, PESO];
      }
      // The first word of the name, without accents or signs: NFD parts a letter from its accent,
      // and the accent is then dropped, so "Açúcar" is searched for as "acucar".
      const nome = descricao.split(' ')[0]!.normalize('NFD').replace(/\W/g, '').toLowerCase();
      const quantos = 2 + sortear(8);
      const [barras] = codigosBarras;
      const jeitos = [
        [`${codigo} Enter`, 1],
        [`${barras}`, 1],
        [`${quantos}* ${barras}`, quantos],
        [`${codigo} Enter F6 ${quantos} Enter`, quantos],
        [`F7 ${nome} Enter ${quantos} Enter`, quantos],
      ] as const;
      const [teclas, unidades] = jeitos[sortear(jeitos.length)]!;
      await teclar(teclas);
      return [codigo, unidades * 1000];
    };

    // Found by code or by document, the customer is linked and no CPF is expected on the note.
    // With Tab before Enter it is the reverse: the document alone goes to the note, even when it
    // belongs to a known customer.
    const identificar = async (): Promise<Pick<Venda, 'cliente' | 'cpf'>> => {
      const cliente = 1 + sortear(CLIENTES.length);
      const { documento } = CLIENTES[cliente - 1]!;
      const jeitos = [
        [`F2 ${numeroDoCliente(cliente)} Enter`, numeroDoCliente(cliente), null],
        [`F2 ${documento} Enter`, numeroDoCliente(cliente), null],
        [`F2 ${documento} Tab Enter`, null, documento],
        [`F2 ${CPF_SEM_CADASTRO} Tab Enter`, null, CPF_SEM_CADASTRO],
      ] as const;
      const [teclas, codigo, cpf] = jeitos[sortear(jeitos.length)]!;
      await teclar(teclas);
      return { cliente: codigo, cpf: cpf && documentoFormatado(cpf) };
    };

    const pagar = async (total: number): Promise<Venda['pago']> => {
      // The next multiple of R$ 10 above the total: 4690 gives 50, with 310 of change. The added
      // cent makes 5000 give 60, so that this way always has change to give.
      const nota = 10 * Math.ceil((total + 1) / 1000);
      // About a third of the total, in whole reais: of 4690 it is 16, so 1600 go to the card and
      // 3090 to cash.
      const parte = Math.ceil(total / 300);
      const jeitos: [string, Venda['pago']][] = [
        [`F5 1 Enter ${nota} Enter Enter`, [['DINHEIRO', total, nota * 100 - total]]],
        ['F5 1 Enter Enter F10', [['DINHEIRO', total, 0]]],
        ['F5 2 Enter Enter F10', [['CARTAO_DEBITO', total, 0]]],
        ['F5 3 Enter Enter F10', [['CARTAO_CREDITO', total, 0]]],
        [
          `F5 2 Enter ${parte} Enter 1 Enter Enter F10`,
          [
            ['CARTAO_DEBITO', parte * 100, 0],
            ['DINHEIRO', total - parte * 100, 0],
          ],
        ],
      ];
      const [teclas, pago] = jeitos[sortear(jeitos.length)]!;
      await teclar(teclas);
      return pago;
    };

    const feitas: Venda[] = [];
    let gaveta = FUNDO;
    for (let vez = 1; vez <= VENDAS; vez++) {
      // A fresh copy for each sale, from which each drawn product is taken out: no product comes
      // twice in a sale, so each launch is an item of its own.
      const codigos = [...CODIGOS];
      const itens: Venda['itens'] = [];
      let dono: Pick<Venda, 'cliente' | 'cpf'> = { cliente: null, cpf: null };
      const antes = sortear(6) === 0;
      if (antes) dono = await identificar();
      for (let faltam = 1 + sortear(4); faltam > 0; faltam--)
        itens.push(await lancar(codigos.splice(sortear(codigos.length), 1)[0]!));
      if (!antes && sortear(4) === 0) dono = await identificar();
      const total = itens.reduce((soma, item) => soma + bruto(item), 0);
      const pago = await pagar(total);
      feitas.push({ itens, ...dono, pago, nota: 'AUTORIZADA' });
      // The value is what the sale keeps, with the change already off, so it is just what stays in
      // the drawer.
      for (const [forma, valor] of pago) if (forma === 'DINHEIRO') gaveta += valor;
      // About one sale in ten is followed by R$ 50 put into the drawer, counted here as 5000
      // cents.
      if (sortear(10) > 0) continue;
      await teclar('Ctrl+F4 F6 50 Enter');
      gaveta += 5000;
    }

    const vendidas = () =>
      ctx.banco
        .prepare<[], string>(VENDIDAS)
        .pluck()
        .all()
        .map(linha => JSON.parse(linha));
    // Polled, as the typing ends before the slow servers have answered for the last sales.
    await expect.poll(vendidas).toEqual(feitas);
    expect(ctx.caixa.saldoDinheiro()).toBe(gaveta);
  },
  ATE_TERMINAR_MS,
);

const bruto = ([codigo, milesimos]: Venda['itens'][number]) =>
  valorBruto(milesimos, PRODUTOS[codigo - 1]!.preco);
