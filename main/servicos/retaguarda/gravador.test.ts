/*
 * Sends large answers through `Gravador` to its worker thread and watches from the test's own
 * connection what becomes visible in the database. The first test covers the transaction: records,
 * cursor and search index after a success, after a bad record and after a new pairing. The second
 * has the test's connection ask for the write lock while the thread is writing, as a sale would.
 * Both need answers above 32 KiB, because smaller ones are written on the calling thread.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { abrirBancoDeTeste } from '../../../testes/apoio/banco';
import { emTransacao } from '../../dados/conexao';
import { pesquisarProdutos } from '../../dados/consultas';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';
import { lerCursores } from './catalogo';
import { Gravador } from './gravador';

test('writes a large answer whole or not at all, from a thread of its own', async () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const gravador = new Gravador(banco, 'dispositivo-1');
  // 500 products of roughly 100 bytes each make some 50 KB, enough for the thread. `ultimo` comes
  // after them, so a fault in it shows only when all the others are written.
  const gravar = (ultimo: object, cursor: number) => {
    const produto = Array.from({ length: 500 }, (_, i) => ({
      id: `p${i}`,
      codigo: i,
      descricao: `Produto ${cursor} de nome comprido`,
      unidadeSigla: 'UN',
      precoVendaCentavos: 100,
    }));
    const resposta = {
      lotes: { produto: [...produto, ultimo] },
      cursores: { produto: cursor },
      temMais: true,
    };
    const contexto = { organizacaoId: 'org-1', agora: '', saldosAntes: 0 };
    return gravador.gravar('descida', Buffer.from(JSON.stringify(resposta)), contexto);
  };
  // With a statement under way this connection can write nothing: another one has to.
  const ocupado = banco.prepare('SELECT 1').iterate();
  // `iterate` alone starts nothing; the first `next` opens the statement, and `return` below
  // closes it.
  ocupado.next();
  // The empty record at the end is passed over: 501 were sent, 500 applied.
  expect(await gravar({}, 1)).toMatchObject({ aplicados: 500, temMais: true });
  ocupado.return?.();
  // The thread brings the search index up to date before it answers, so the products can be found
  // at once.
  expect(pesquisarProdutos(banco, 'comprido').total).toBe(500);
  // `p7` comes a second time without a description, and the 500 good records before it are undone
  // with it.
  await expect(gravar({ id: 'p7', codigo: 7 }, 2)).rejects.toThrow(/^produto p7: NOT NULL/);
  expect(banco.prepare('SELECT DISTINCT descricao FROM produto').pluck().all()).toEqual([
    'Produto 1 de nome comprido',
  ]);
  // Had the cursor moved to 2, the products that were undone would not be asked for again.
  expect(lerCursores(banco)).toEqual({ produto: '1' });

  // Paired as another store of the same company while the answer was on its way.
  gravarIdentidade(banco, { ...identidadeDeDesenvolvimento(), organizacaoId: 'org-1' });
  await expect(gravar({}, 3)).rejects.toThrow('Este caixa foi pareado de novo');
  await gravador.fechar();
  fechar();
});

test('lets a sale be stored in the middle of a large answer, and then writes all of it', async () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const gravador = new Gravador(banco, 'dispositivo-1');
  // So many that the thread is still writing when the loop below looks.
  const cliente = Array.from({ length: 20_000 }, (_, i) => ({
    id: `c${i}`,
    codigo: i,
    nome: `Cliente ${i}`,
  }));
  const corpo = Buffer.from(JSON.stringify({ lotes: { cliente }, cursores: { cliente: 1 } }));
  // Not awaited yet: the test has to act while this is under way.
  const gravacao = gravador.gravar('descida', corpo, {
    organizacaoId: 'org-1',
    agora: 'hoje',
    saldosAntes: 0,
  });
  const gravados = () => banco.prepare('SELECT count(*) FROM cliente').pluck().get();

  // Does nothing but take the write lock, which fails while another connection holds it.
  const tentar = banco.transaction(() => {});
  // Without a wait the attempt fails at once, and that failure is the sign that the thread is
  // writing.
  banco.pragma('busy_timeout = 0');
  const gravando = () => {
    try {
      tentar.immediate();
    } catch {
      return true;
    }
  };
  // The pause between attempts keeps the event loop turning. The pulse is written from a timer
  // there, and the thread gives way when the pulse is more than 10 ms old.
  while (!gravando()) await setImmediate();
  banco.pragma('busy_timeout = 60000');
  // Zero, not some part of 20,000: what the thread had written so far is not to be seen here.
  expect(emTransacao(banco, gravados)).toBe(0);

  // Having given way, the thread begins again from the first record, so none is left out.
  expect(await gravacao).toMatchObject({ aplicados: 20_000 });
  expect(gravados()).toBe(20_000);
  await gravador.fechar();
  fechar();
});
