import { expect, test } from 'vitest';
import { abrirBancoDeTeste } from '../../../testes/apoio/banco';
import { pesquisarProdutos } from '../../dados/consultas';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';
import { lerCursores } from './catalogo';
import { Gravador } from './gravador';

test('writes a large answer whole or not at all, from a thread of its own', async () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const gravador = new Gravador(banco);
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
    const contexto = { organizacaoId: 'org-1', agora: '' };
    return gravador.gravar('descida', Buffer.from(JSON.stringify(resposta)), contexto);
  };
  // With a statement under way this connection can write nothing: another one has to.
  const ocupado = banco.prepare('SELECT 1').iterate();
  ocupado.next();
  expect(await gravar({}, 1)).toMatchObject({ aplicados: 500, temMais: true });
  ocupado.return?.();
  expect(pesquisarProdutos(banco, 'comprido').total).toBe(500);
  await expect(gravar({ id: 'p7', codigo: 7 }, 2)).rejects.toThrow(/^produto p7: NOT NULL/);
  expect(banco.prepare('SELECT DISTINCT descricao FROM produto').pluck().all()).toEqual([
    'Produto 1 de nome comprido',
  ]);
  expect(lerCursores(banco)).toEqual({ produto: '1' });

  // Paired with another company while the answer was on its way.
  gravarIdentidade(banco, identidadeDeDesenvolvimento());
  await expect(gravar({}, 3)).rejects.toThrow('Este caixa foi pareado de novo');
  await gravador.fechar();
  fechar();
});
