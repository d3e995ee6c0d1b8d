import { fork } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import type { FiltroOrcamentos } from '../../compartilhado/api';
import type { Banco } from '../../main/dados/conexao';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import type { Linha, Medida } from '../medir-linha';
import { abrirServidor } from '../medir-servidor';

const ORCAMENTOS = 100_000;
const ABERTOS = 12_000;
const VEZES = 40;
/** So close to each other that no wait falls between two scans. */
const RITMO_MS = 3;

/** Five items each; those that became a sale have it here. */
function gravarOrcamentos(banco: Banco): void {
  const vendidos = ORCAMENTOS - ABERTOS;
  const item = `json_object('id', 'item-' || value, 'sequencia', value, 'produtoId', 'produto-' || value,
    'codigoProduto', value, 'codigoBarras', '7891000100103', 'descricao', 'Produto do orçamento', 'unidadeSigla', 'UN',
    'quantidadeMilesimos', 1000, 'precoUnitarioCentavos', 1000, 'modoDesconto', 'PERCENTUAL', 'descontoPctMil', 0,
    'descontoValorFixo', 0, 'pesavel', json('false'), 'origemPeso', NULL)`;
  banco.exec(`
    INSERT INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, operador_id, operador_nome, apelido,
        cliente_id, itens_json, total_centavos, status, criado_em, encerrado_em, origem)
      SELECT id, numero_local, 'balcao', 'Balcão 1', 'operador-2', 'Joana', 'Obra da rua ' || numero_local,
        iif(numero_local % 2, 'cliente-1', NULL),
        json_object('itens', (SELECT json_group_array(${item}) FROM json_each('[1,2,3,4,5]'))), 5000,
        iif(numero_local > ${vendidos}, 'SALVO', 'FINALIZADO'), criada_em,
        iif(numero_local > ${vendidos}, NULL, criada_em), 'BALCAO'
      FROM venda WHERE numero_local BETWEEN 1 AND ${ORCAMENTOS};
    UPDATE venda SET origem_pedido_id = id WHERE numero_local BETWEEN 1 AND ${vendidos};`);
}

/** The store's server sells while the other registers ask for the open quotes, and while its own list is searched. */
const medir: Medida = async base => {
  gravarOrcamentos(base.banco);
  // Only this one lists the quotes of every counter.
  gravarConfiguracao(base.banco, 'lojaPapelFixo', 'SERVIDOR');
  const { ctx, endereco, bipar, fechar } = abrirServidor(base);
  const cabecalhos = { 'x-chave-loja': endereco.chave, 'x-organizacao': endereco.organizacaoId };
  const vizinho = fork(new URL('../caixa-vizinho.ts', import.meta.url), [
    JSON.stringify([endereco.endereco, cabecalhos]),
  ]);
  const perguntar = async () => {
    vizinho.send('davs');
    const [quantos] = await once(vizinho, 'message');
    if (quantos !== ABERTOS) throw new Error(`O servidor da loja respondeu ${quantos} orçamentos.`);
  };
  /** As the page gets them, every few seconds while nothing is being sold. */
  const listar = async () => JSON.stringify(JSON.stringify(await ctx.pedidos.listarComLoja()));
  const filtro: FiltroOrcamentos = { busca: '', situacao: 'TODAS', pagina: 1, porPagina: 30 };
  const buscas = ['', 'rua 77', '123', '529.982'];
  const buscar = async (vez: number) => {
    const { total } = await ctx.pedidos.listarOrcamentos({ ...filtro, busca: buscas[vez % buscas.length]! });
    if (total === 0) throw new Error('A busca não achou nada.');
  };

  /** Of each time, the scan that waited longest. */
  const piores = async (trabalho: (vez: number) => Promise<unknown>) => {
    const tempos: number[] = [];
    // The first time starts the thread that reads.
    await trabalho(0);
    for (let vez = 0; vez < VEZES; vez++) {
      let pior = 0;
      let trabalhando = true;
      const vender = async () => {
        while (trabalhando) pior = Math.max(pior, await bipar(RITMO_MS));
      };
      // The first scan is due before the work begins.
      const vendas = vender();
      await trabalho(vez).finally(() => {
        trabalhando = false;
      });
      await vendas;
      tempos.push(pior);
    }
    return tempos;
  };
  const linha = (nome: string, tempos: number[], emPaz: number[], ms: number): Linha => ({
    nome,
    tempos,
    referencia: { nome: 'o mesmo, em paz', tempos: emPaz },
    limite: { ms },
  });
  try {
    const emPaz = await piores(() => setTimeout(100));
    const abertos = `${ABERTOS / 1000} mil orçamentos`;
    const gravados = `${ORCAMENTOS / 1000} mil orçamentos`;
    return [
      linha(`bipe enquanto outro caixa pede ${abertos}`, await piores(perguntar), emPaz, 20),
      linha(`bipe enquanto este caixa lista ${abertos}`, await piores(listar), emPaz, 50),
      linha(`bipe durante uma busca em ${gravados}`, await piores(buscar), emPaz, 50),
    ];
  } finally {
    vizinho.kill();
    await fechar();
    base.banco.exec('DELETE FROM pedido_salvo');
  }
};
export default medir;
