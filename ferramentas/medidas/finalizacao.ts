/*
 * Measures how long finishing a sale of thirty lines takes, beside writing its rows again in one
 * bare transaction. Each round builds a basket, marks where the tables end, times finalizar, takes
 * out the rows it added and times their return. The marks must be read just before finalizar,
 * because whatever lies above them is taken for that sale's rows. The note's issuer and the
 * printing are stubs that answer at once.
 */
import type { OperadorLogado } from '../../compartilhado/api';
import { type Banco, emTransacao } from '../../main/dados/conexao';
import { ServicoCaixa } from '../../main/servicos/caixa';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { type EmissorNfce, ServicoVenda } from '../../main/servicos/venda';
import { cronometrar, type Medida } from '../medir-linha';

const VENDAS = 300;
const ITENS = 30;
const TERMINAL = 'terminal-desenvolvimento';

/** Issuing and printing the note are measured where they are done. */
const NOTA_PRONTA: EmissorNfce = {
  registrarNaFila: () => 'nota',
  emitir: async () => ({ emitido: true, motivo: null, serie: 1, numero: 1 }),
};

function montarVenda(banco: Banco): ServicoVenda {
  const operador = { id: 'operador-2', nome: 'Joana' } as OperadorLogado;
  const comuns = {
    banco,
    terminalId: TERMINAL,
    terminalNome: 'Caixa 1',
    sessao: { atual: () => ({ operador, iniciadaEm: '', permissoes: [] }), encerrar: () => {} },
    fila: new ServicoFilaEnvio(banco, 'org-demo-mercado', 'dispositivo-desenvolvimento'),
    impressao: { guardar: () => {}, imprimir: async () => {} },
  };
  // The session row is written straight into the table, under the id that medir closes at the end.
  banco
    .prepare(
      `INSERT INTO sessao_caixa (id, terminal_id, operador_abertura_id, aberto_em) VALUES ('medida', ?, 'operador-2', ?)`,
    )
    .run(TERMINAL, new Date().toISOString());
  const caixa = new ServicoCaixa(comuns);
  return new ServicoVenda({ ...comuns, caixa, emissorFiscal: NOTA_PRONTA });
}

/** Takes out what a sale wrote; the answer writes the same rows again, and nothing else. */
function prepararRepeticao(banco: Banco) {
  const tabelas = ['venda', 'venda_item', 'venda_pagamento', 'movimento_caixa', 'fila_envio'].map(tabela => {
    // Only the number of columns matters: three of them give VALUES (?,?,?), as an array inside a
    // template is joined with commas.
    const colunas = banco.prepare(`SELECT name FROM pragma_table_info('${tabela}')`).pluck().all();
    return {
      ultima: banco.prepare(`SELECT max(rowid) FROM ${tabela}`).pluck(),
      retirar: banco.prepare(`DELETE FROM ${tabela} WHERE rowid > ? RETURNING *`).raw(),
      inserir: banco.prepare(`INSERT INTO ${tabela} VALUES (${colunas.map(() => '?')})`),
    };
  });
  const baixar = banco.prepare(
    'UPDATE produto SET estoque_milesimos = estoque_milesimos - 1000 WHERE id = ?',
  );
  // Without a WHERE, each counter in the table moves on by one.
  const contar = banco.prepare('UPDATE contador_local SET valor = valor + 1');
  return {
    // Each table needs a row beforehand: max(rowid) of an empty one is null, and no rowid compares
    // as greater than null.
    marcar: () => tabelas.map(({ ultima }) => ultima.get()),
    retirar(marcas: unknown[]) {
      // Every thousand pages a commit also tidies the log. That falls to the two that are compared alone.
      banco.pragma('wal_autocheckpoint = 0');
      // RETURNING hands back the deleted rows as arrays of values, each kept with the insert of
      // its own table. The order of the list holds, so venda goes back before its items and
      // payments.
      const linhas = tabelas.flatMap(({ retirar, inserir }, i) =>
        (retirar.all(marcas[i]) as unknown[][]).map(valores => ({ inserir, valores })),
      );
      banco.pragma('wal_autocheckpoint = 1000');
      return (produtos: string[]) =>
        emTransacao(banco, () => {
          // The sale launches each product with 1000 thousandths, one unit, and the same unit is
          // taken here. A product that appears twice is lowered twice.
          for (const id of produtos) baixar.run(id);
          for (const { inserir, valores } of linhas) inserir.run(...valores);
          contar.run();
        });
    },
  };
}

/** A large sale, from F10 to the answer with its receipt, beside one transaction that only writes its rows. */
const medir: Medida = async ({ banco, sortear }) => {
  const produtos = banco
    .prepare('SELECT id FROM produto ORDER BY id DESC LIMIT 100000')
    .pluck()
    .all() as string[];
  const venda = montarVenda(banco);
  const repeticao = prepararRepeticao(banco);
  const tempos: number[] = [];
  const referencia: number[] = [];
  const registrarItens = () => {
    void venda.descartarVenda();
    // Counts the lines in the sale and not the calls, so a launch that adds no line is followed by
    // another draw.
    while (venda.estadoInterno().itens.length < ITENS) {
      venda.lancarProduto(produtos[sortear(produtos.length)]!, 1000);
    }
    return venda.estadoInterno().itens.map(item => item.produtoId);
  };
  for (let vez = 0; vez < VENDAS; vez++) {
    registrarItens();
    const { totalCentavos } = venda.estado();
    // One cent too much, so that the sale also has change to work out: 5000 due, 5001 paid.
    venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos: totalCentavos + 1 });
    const marcas = repeticao.marcar();
    const inicio = performance.now();
    const resposta = await venda.finalizar();
    tempos.push(performance.now() - inicio);
    if (!resposta.ok) throw new Error(resposta.erro);
    // In turns and after the same work, so that disk and caches treat both alike.
    const gravarDeNovo = repeticao.retirar(marcas);
    // The argument is evaluated before the clock starts, so building this basket is not timed. It
    // is never sold: the next round discards it.
    referencia.push(...cronometrar([registrarItens()], gravarDeNovo));
  }
  banco.exec(`UPDATE sessao_caixa SET status = 'FECHADA' WHERE id = 'medida'`);
  return [
    {
      nome: `venda: finalizar com ${ITENS} itens`,
      tempos,
      referencia: { nome: 'gravar as mesmas linhas', tempos: referencia },
      limite: { vezes: 1.5 },
    },
  ];
};
export default medir;
