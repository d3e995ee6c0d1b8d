/*
 * Checks what a typed or scanned text turns into, and that codes entered in quick succession reach
 * the sale in order. Each test builds a program over a fake pdv, scripts its answers, enters texts
 * and then compares the recorded calls and the program's state. The tests about order hold back
 * one answer with a promise and release it once later codes have been entered.
 */
import { describe, expect, test, vi } from 'vitest';
import type { EntradaLancada, Resposta } from '../../../compartilhado/api';
import { criarPrograma } from '../../aplicacao/criar-programa';
import { ITENS_DA_VENDA, produto, vendaCom } from '../../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../../apoio/pdv-falso';

/**
 * The default answer to a launch. ITENS_DA_VENDA holds nine items, which a later test counts to
 * see that the answer was taken in.
 */
const lancado: Resposta<EntradaLancada> = {
  ok: true,
  dados: { estado: vendaCom(ITENS_DA_VENDA), itemId: 'item-9', descricao: 'Leite' },
};

/**
 * The launch succeeds unless the test's own script, applied afterwards, says otherwise.
 */
function montar(roteiro: Roteiro = {}) {
  const falso = criarPdvFalso({ venda: { lancarEntrada: async () => lancado } });
  falso.roteirizar(roteiro);
  const p = criarPrograma(falso.pdv);
  // A recorded call is the method's name followed by its arguments; this keeps the text of each
  // launch, in order.
  const lancadas = () =>
    falso.chamadas.filter(([nome]) => nome === 'venda.lancarEntrada').map(([, texto]) => texto);
  // Returns the promise without waiting, so that several codes can be started in a row before the
  // first is done.
  const bipar = (texto: string) => {
    p.mudarEntrada(texto);
    return p.enviarEntrada();
  };
  return { ...falso, p, lancadas, bipar };
}

const PEDIDO = { id: 'pedido-12', numero: 12 } as never;
const PESAVEL = { ...produto({ pesavel: true }), codigosBarras: [] } as never;

describe('meaning of an entered text', () => {
  // The last column is the one call expected, or null when the text must stay in the field. A
  // quantity of " 3 " loses its blanks and goes in front as "3*"; "2*15" brings its own, so the 9
  // in the field is dropped.
  test.each<[texto: string, quantidade: string, roteiro: Roteiro, chamada: unknown[] | null]>([
    ['7891000100103', '', {}, ['venda.lancarEntrada', '7891000100103', null, null, null]],
    ['7891000100103', ' 3 ', {}, ['venda.lancarEntrada', '3*7891000100103', null, null, null]],
    ['2*15', '9', {}, ['venda.lancarEntrada', '2*15', null, null, null]],
    ['15', '1,2345', {}, null],
    ['15', '12345678', {}, null],
    [
      '2001234005673',
      '',
      { catalogo: { etiquetaBalanca: async () => true, detalheProdutoPorCodigo: async () => PESAVEL } },
      ['venda.lancarEntrada', '2001234005673', null, null, null],
    ],
    ['ped12', '', { pedidos: { listar: async () => [PEDIDO] } }, ['pedidos.recuperar', 'pedido-12']],
    ['9900000000012', '', { pedidos: { listar: async () => [PEDIDO] } }, ['pedidos.recuperar', 'pedido-12']],
    [
      '9900000000012',
      '',
      {
        catalogo: {
          // The same digits stand for order 12 in the row above. Here a product has them as a
          // barcode, and the product wins.
          detalheProdutoPorCodigo: async () => produto({ codigosBarras: ['9900000000012'] }) as never,
        },
      },
      ['venda.lancarEntrada', '9900000000012', null, null, null],
    ],
  ])('handles %s with the quantity "%s"', async (texto, quantidade, roteiro, chamada) => {
    const recuperar = async () => ({ ok: true, dados: vendaCom([]) }) as const;
    // The row's pedidos are merged over recuperar; a plain spread of the row would replace the
    // whole group and lose it.
    const { p, bipar, chamadas } = montar({ ...roteiro, pedidos: { recuperar, ...roteiro.pedidos } });
    p.mudar({ quantidade });
    await bipar(texto);
    // Lookups in the catalogue and the order list are left out, as only these two calls bring
    // something into the sale.
    const feitas = chamadas.filter(
      ([nome]) => nome === 'venda.lancarEntrada' || nome === 'pedidos.recuperar',
    );
    expect(feitas).toEqual(chamada ? [chamada] : []);
    // What wasn't launched is still there to be corrected.
    expect(p.ler()).toMatchObject({ entrada: chamada ? '' : texto, quantidade: chamada ? '' : quantidade });
  });

  // A search needs two characters, a letter in front and a text that can't become an order code.
  // "ped" with up to nine digits still can, so the ten digits of "ped1234567890" open the search.
  test.each([
    ['a', null],
    ['ab', 'ab'],
    ['ped', null],
    ['PED12', null],
    ['ped1234567890', 'ped1234567890'],
    ['pedr', 'pedr'],
    ['pe', null],
    ['pei', 'pei'],
    ['789', null],
  ])('answers the typed text "%s" with a search for %s', (texto, termo) => {
    const { p } = montar();
    p.mudarEntrada(texto);
    expect(p.ler()).toMatchObject(
      termo
        ? { entrada: '', overlayAberto: { tipo: 'pesquisa', termo } }
        : { entrada: texto, overlayAberto: null },
    );
  });

  test('asks which one, when an order of this register and a quote of the store share the number', async () => {
    // The expected list has the five-minute-old order first although the fake returns it last, and
    // the entry without a number is dropped.
    const antigo = { id: 'pedido-12', numero: 12, idadeMinutos: 9000 } as never;
    const lista = [{ id: 'dav-12', numero: 12, idadeMinutos: 5 } as never, antigo];
    const { p, bipar, chamadas } = montar({
      pedidos: { listar: async () => [antigo, {} as never, lista[0]!] },
    });
    await bipar('9900000000012');
    expect(p.ler().overlayAberto).toEqual({ tipo: 'pedidos', lista });
    expect(chamadas.filter(([nome]) => nome === 'pedidos.recuperar')).toEqual([]);
  });

  test('asks for the weight of a weighed product typed by its code', async () => {
    const { p, bipar, lancadas } = montar({ catalogo: { detalheProdutoPorCodigo: async () => PESAVEL } });
    // Digits alone with an empty quantity field lead to the weight question; a quantity given
    // beforehand would launch the code directly.
    await bipar('15');
    expect(p.ler().overlayAberto).toMatchObject({ tipo: 'peso-produto', codigo: '15' });
    expect(lancadas()).toEqual([]);
  });
});

test('reports no error for an entered product when another reading fails', async () => {
  const { p, bipar } = montar({ sync: { status: async () => Promise.reject(new Error('ocupado')) } });
  await bipar('7891000100103');
  // Waiting for the items first proves that the launch went through, so the missing notice isn't
  // just read too early.
  await vi.waitFor(() => expect(p.ler().estadoDaVenda.itens).toHaveLength(9));
  expect(p.ler().aviso).toBeNull();
});

describe('scans in a row', () => {
  test('enters them all in order, even with the first still on its way', async () => {
    let responder = () => {};
    const espera = new Promise<void>(pronto => {
      // A promise runs this function at once, so responder is already the real one when the test
      // calls it.
      responder = pronto;
    });
    const { p, bipar, lancadas } = montar({
      catalogo: {
        detalheProdutoPorCodigo: async codigo => {
          // Only the first code waits. The other two are answered immediately and would overtake
          // it without the queue.
          if (codigo === '111') await espera;
          return null;
        },
      },
    });
    const bipes = ['111', '222', '333'].map(bipar);
    // Checked before any lookup is answered: the field is emptied in the same step that confirms a
    // code.
    expect(p.ler().entrada).toBe('');
    responder();
    await Promise.all(bipes);
    expect(lancadas()).toEqual(['111', '222', '333']);
  });

  test('holds the next one until the repeated product is decided, and carries on after one that fails', async () => {
    // Used up one per launch: 111 is refused as repeated, 111 succeeds after the decision, 222
    // throws and 333 succeeds.
    const respostas: (() => Resposta<EntradaLancada>)[] = [
      () => ({ ok: false, erro: 'Repetido', produtoRepetido: { descricao: 'Leite' } }),
      () => lancado,
      () => {
        throw new Error('ponte caiu');
      },
      () => lancado,
    ];
    const { p, bipar, chamadas } = montar({
      venda: { lancarEntrada: async () => respostas.shift()!(), decidirProdutoRepetido: async () => {} },
    });
    const bipes = ['111', '222', '333'].map(bipar);
    await vi.waitFor(() => expect(p.ler().overlayAberto?.tipo).toBe('produto-repetido'));
    const pergunta = p.ler().overlayAberto;
    if (pergunta?.tipo === 'produto-repetido') await pergunta.escolher('SOMAR');
    // allSettled is needed because the failure of 222 is expected; Promise.all would reject there
    // and hide what became of 333.
    expect((await Promise.allSettled(bipes)).map(({ status }) => status)).toEqual([
      'fulfilled',
      'rejected',
      'fulfilled',
    ]);
    // The pattern picks both the launches and the decision, so the list shows SOMAR between the
    // two attempts at 111, and 222 only after them.
    expect(chamadas.filter(([nome]) => /lancarEntrada|Repetido/.test(nome)).map(([, dado]) => dado)).toEqual([
      '111',
      'SOMAR',
      '111',
      '222',
      '333',
    ]);
  });
});

test('enters products on the counter in the order of their codes, also when the first takes longer to look up', async () => {
  const [arroz, leite] = ['7891000100103', '7891000600108'];
  let responder = () => {};
  const demora = new Promise<void>(pronto => {
    responder = pronto;
  });
  const detalheProdutoPorCodigo = async (codigo: string) => {
    if (codigo === arroz) await demora;
    return { ...produto(), id: codigo, codigosBarras: [codigo] } as never;
  };
  const { p, bipar, lancadas } = montar({ catalogo: { detalheProdutoPorCodigo } });
  // A quote number is already set, so the first code goes straight to confirmation instead of
  // starting a quote.
  p.mudar({ configRede: { modo: 'BALCAO' } as never, numeroDav: 7 });
  // One code comes through the entry line and the other from beside it; both have to share the
  // same queue.
  const bipados = [bipar(arroz), p.lancarCodigoLido(leite)];
  // A timer runs after the pending promise steps, which gives the second code every chance to
  // overtake before the first lookup is answered.
  await new Promise(passou => setTimeout(passou));
  responder();
  await Promise.all(bipados);
  // The first product is launched with quantity 1 and the second is left pending on the counter.
  // Had they swapped, the two codes would stand the other way round.
  expect([lancadas(), p.ler().produtoPendente?.codigo]).toEqual([[`1*${arroz}`], leite]);
});
