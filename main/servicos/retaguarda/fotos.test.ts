/*
 * Runs the photo service against a test back office over a database with three products. A photo
 * goes from the back office into `foto_cache` and comes out as a data URL, while a failure is
 * remembered only in the service object itself. `servico` therefore stands for a restart of the
 * program: the new object shares the database but has forgotten the failures.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { Bytes } from '../../../testes/retaguarda/respostas';
import { ServicoFotoProduto } from './fotos';

let t: BancoDeTeste;
let retaguarda: Retaguarda;
let fotos: ServicoFotoProduto;

beforeEach(async () => {
  t = abrirBancoDeTeste();
  retaguarda = await iniciarRetaguarda();
  const produto = t.banco.prepare(
    `INSERT INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos, foto_chave,
       atualizado_em) VALUES (?, ?, 'Café', 'Café', 'UN', 100, ?, '')`,
  );
  // `p0` has a key with an accent, a space and a slash, which must be encoded to fit into the
  // route; `p1` has an empty key and `p2` has none.
  for (const [codigo, chave] of ['café 1/2', '', null].entries()) produto.run(`p${codigo}`, codigo, chave);
  fotos = servico();
});
afterEach(async () => {
  await retaguarda.fechar();
  t.fechar();
});

const servico = (token = retaguarda.token) =>
  new ServicoFotoProduto({ banco: t.banco, urlRetaguarda: () => retaguarda.url, token: () => token });

test('fetches a photo once, and shows it without a network from then on', async () => {
  // Exactly 2 × 1024 × 1024 bytes, the largest photo that is still taken; the case further down
  // has one byte more.
  retaguarda.fotos.porChave.set('café 1/2', new Bytes(Buffer.alloc(2_097_152, 'a'), 'image/webp'));
  const foto = await fotos.doProduto('p0');
  expect(foto).toMatch(/^data:image\/webp;base64,YWFh/);
  expect([await fotos.doProduto('p1'), await fotos.doProduto('p2'), await fotos.doProduto('?')]).toEqual([
    null,
    null,
    null,
  ]);
  // The one request was for `p0`: products without a key, and ids that no product has, are
  // answered without asking.
  expect(retaguarda.chamadas).toHaveLength(1);
  // Without a token nothing can be fetched, so this answer can only come from the cache.
  expect(await servico('').doProduto('p0')).toBe(foto);
});

test.each<[string, () => void]>([
  [
    'is no picture',
    () => retaguarda.fotos.porChave.set('café 1/2', new Bytes(Buffer.from('oi'), 'text/html')),
  ],
  ['is empty', () => retaguarda.fotos.porChave.set('café 1/2', new Bytes(Buffer.alloc(0), 'image/png'))],
  [
    'is too large',
    () => retaguarda.fotos.porChave.set('café 1/2', new Bytes(Buffer.alloc(2_097_153), 'image/png')),
  ],
  ['does not arrive', () => retaguarda.falhar({ perderResposta: true, vezes: 1 })],
])('asks only once in a run for a photo that %s', async (_, estragar) => {
  estragar();
  expect(await fotos.doProduto('p0')).toBeNull();
  // From here on the back office has a good photo, so the next null is due to the remembered
  // failure alone.
  retaguarda.fotos.porChave.set('café 1/2', new Bytes(Buffer.from('foto'), 'image/png'));
  expect(await fotos.doProduto('p0')).toBeNull();
  expect([
    retaguarda.chamadas.length,
    t.banco.prepare('SELECT count(*) FROM foto_cache').pluck().get(),
  ]).toEqual([1, 0]);
  expect(await servico().doProduto('p0')).toBe('data:image/png;base64,Zm90bw==');
});
