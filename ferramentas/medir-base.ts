/*
 * Builds the database that the measurements share: a temporary folder with one SQLite file, filled
 * with invented products and sales. `criarBase` opens it, `preencher` loads it in a single
 * transaction, and the caller receives the open connection together with `fechar`, which it has to
 * call to get the disk space back. Products come from a seeded draw and sales from plain
 * arithmetic on their number, so the content repeats from run to run. The draw that filled the
 * products goes on into the measurements, so what one of them gets depends on how much was drawn
 * before it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { reconstruirBuscaProdutos, semAvisarBusca } from '../main/dados/busca-produtos';
import { abrirBanco, type Banco, emTransacao } from '../main/dados/conexao';
import { aplicarSeed } from '../main/dados/seed';
import { garantirIdentidade } from '../main/servicos/identidade/identidade';
import { criarSorteio, type Sorteio } from '../testes/apoio/sorteio';

/**
 * The total, with the products of the seed included.
 */
const PRODUTOS = 130_000;
/**
 * At three minutes each, 300,000 sales span 625 days from the first of March 2024.
 */
const VENDAS = 300_000;

/** A terminal with a large catalogue and two years of sales, the same on every run. */
export interface Base {
  banco: Banco;
  caminho: string;
  /** Temporary folder of the run, for whatever else a measurement writes. */
  pasta: string;
  /** The same sequence on every run, from 0 up to the limit. */
  sortear: Sorteio;
  /**
   * Has to stay synchronous: `medir.ts` calls it from an `exit` handler, where nothing
   * asynchronous gets to finish.
   */
  fechar(): void;
}

export function criarBase(): Base {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-medir-'));
  const caminho = path.join(pasta, 'pdv.sqlite');
  const banco = abrirBanco(caminho);
  // Closes before deleting, since Windows refuses to remove a file that is still open.
  const fechar = () => {
    banco.close();
    rmSync(pasta, { recursive: true, force: true });
  };
  try {
    const sortear = criarSorteio(20_260_301);
    preencher(banco, sortear);
    return { banco, caminho, pasta, sortear, fechar };
  } catch (erro) {
    // The caller never receives `fechar` when the filling fails, so the folder has to go from
    // here.
    fechar();
    throw erro;
  }
}

function preencher(banco: Banco, sortear: Base['sortear']): void {
  // Nothing here has to survive a power cut, unlike what is measured afterwards.
  banco.pragma('synchronous = OFF');
  garantirIdentidade(banco, true);
  aplicarSeed(banco);
  // One commit for everything, instead of one for each of the hundreds of thousands of inserts.
  emTransacao(banco, () => {
    semAvisarBusca(banco, () => preencherProdutos(banco, sortear));
    // The search index is built once from the finished catalogue, inside the same transaction.
    reconstruirBuscaProdutos(banco);
    preencherVendas(banco);
  });
  // Moves the write-ahead log into the database file and empties it, which takes a finished
  // transaction. Otherwise the first measurement that writes could pay for this load.
  banco.pragma('wal_checkpoint(TRUNCATE)');
  // From here on commits wait for the disk again, so the cost of storing a sale shows in the
  // times.
  banco.pragma('synchronous = FULL');
}

const palavras = (texto: string) => texto.split(' ');
const NOMES = palavras(
  'Abacaxi Achocolatado Açaí Açúcar Adoçante Água Alface Algodão Almôndega Alvejante Amaciante Ameixa Amendoim Amido Antisséptico Arroz Atum Aveia Azeite Azeitona Bacon Balde Banana Batata Bebida Bermuda Berinjela Beterraba Biscoito Bolacha Bolo Bombom Brócolis Café Caldo Camarão Canela Carvão Castanha Cebola Cenoura Cera Cereal Cerveja Chá Chocolate Chuchu Chinelo Coador Coco Colorau Condicionador Copo Costela Couve Coxinha Creme Cuscuz Desinfetante Desodorante Detergente Doce Empanado Energético Ervilha Escova Esfirra Esponja Espumante Extrato Farinha Farofa Feijão Fermento Filé Filtro Fósforo Fralda Frango Fubá Garfo Gelatina Geleia Goiabada Granola Grão Guardanapo Hambúrguer Hortelã Inseticida Iogurte Isqueiro Jiló Kiwi Lâmina Lâmpada Laranja Lasanha Leite Lentilha Limão Linguiça Lombo Maçã Macarrão Maionese Mamão Mandioca Manga Manteiga Maracujá Margarina Massa Mel Melancia Milho Mistura Molho Morango Mortadela Mostarda Néctar Nhoque Óleo Orégano Ovo Palmito Panela Pano Pão Papel Peito Peixe Pepino Pera Pernil Pilha Pimenta Pipoca Pizza Polenta Polvilho Presunto Pudim Queijo Quiabo Rabanete Ração Refresco Refrigerante Repolho Requeijão Sabão Sabonete Saco Sal Salame Salsicha Sardinha Shampoo Sorvete Suco Tapioca Tempero Tomate Torrada Uva Vassoura Vela Vinagre Vinho Vodka Whisky Xarope Yakisoba',
);
const TIPOS = palavras(
  'Tradicional Integral Light Zero Premium Especial Caseiro Defumado Orgânico Natural Intenso Suave Original Extra Fino Grosso Doce Salgado Picante Recheado Temperado Desnatado Concentrado Branco Preto Verde Vermelho Infantil Família Econômico',
);
const EMBALAGENS = palavras('Pacote Caixa Garrafa Lata Pote Sachê Bandeja Frasco Vidro Fardo');
const TAMANHOS = palavras(
  '50g 90g 100g 200g 250g 350ml 400g 500g 500ml 750ml 800g 900ml 1kg 1L 1,5L 2L 2kg 5kg',
);
const SILABAS = palavras(
  'ba be bra ca co da do fa fe ga go la le lo ma me mi na ne no pa pe ra re ri sa se ta te va vi',
);

function preencherProdutos(banco: Banco, sortear: Base['sortear']): void {
  const um = (lista: string[]) => lista[sortear(lista.length)]!;
  // Brands have two to four syllables, and the same one may come up twice.
  const marcas = Array.from({ length: 2500 }, () => {
    const nome = Array.from({ length: 2 + sortear(3) }, () => um(SILABAS)).join('');
    return nome[0]!.toUpperCase() + nome.slice(1);
  });
  const inserirProduto = banco.prepare(
    `INSERT INTO produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, preco_venda_centavos,
       marca_produto, fiscal_snapshot_json, estoque_milesimos, atualizado_em)
     VALUES (?, ?, ?, ?, 'UN', ?, ?, ?, 100000, '2026-01-01T00:00:00.000Z')`,
  );
  const inserirCodigo = banco.prepare(
    'INSERT INTO codigo_barras_produto (id, produto_id, codigo, principal) VALUES (?, ?, ?, 1)',
  );
  // Continues after the seed, whose codes are taken to run from 1 to this count. With 20 there,
  // the loop adds 21 to 130,000.
  const existentes = banco.prepare('SELECT count(*) FROM produto').pluck().get() as number;
  for (let codigo = existentes + 1; codigo <= PRODUTOS; codigo++) {
    const id = `01930000-0000-7000-8000-${String(codigo).padStart(12, '0')}`;
    const marca = um(marcas);
    const descricao = `${um(NOMES)} ${um(TIPOS)} ${marca} ${um(EMBALAGENS)} ${um(TAMANHOS)}`;
    const fiscal = JSON.stringify({ ncm: String(10_000_000 + sortear(89_999_999)), cest: '1700100' });
    const preco = 99 + sortear(9900);
    inserirProduto.run(id, codigo, descricao, descricao.toUpperCase().slice(0, 24), preco, marca, fiscal);
    // Each product has its own block of 7,000 numbers, so no two made here can share a barcode:
    // code 21 draws from 147,000 to 153,999, giving 7890000147000 at the lowest. Code 130,000
    // stays below 910,007,000, which fits the ten digits.
    inserirCodigo.run(`b${codigo}`, id, `789${String(codigo * 7_000 + sortear(7000)).padStart(10, '0')}`);
  }
}

/** Three minutes between sales, one cash session a day, everything already sent. */
function preencherVendas(banco: Banco): void {
  // A `WITH` lasts for one statement, so each insert repeats it, and the ids agree between tables
  // because they derive from `i` alone. Sale 5,000 gets 01930000-0001-7388-8000-000000005000:
  // 5,000 / 4,096 is 1, and the remainder 904 is 388 in hexadecimal.
  const serie = `WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${VENDAS}),
    v AS (SELECT i, printf('01930000-%04x-7%03x-8000-%012d', i / 4096, i % 4096, i) AS id, 500 + i * 7919 % 20000 AS total,
      strftime('%Y-%m-%dT%H:%M:%fZ', '2024-03-01', '+' || (i * 3) || ' minutes') AS quando FROM n)`;
  // Dividing by 480 groups the sales of one day, 480 times three minutes, so sale 480 opens
  // session `s1` at midnight. Product ids repeat the format of `preencherProdutos`, with codes
  // from 21 to 129,020, which holds while the seed leaves at most 20 products. Both counters end
  // at the last number used.
  banco.exec(`
    INSERT INTO sessao_caixa (id, terminal_id, operador_abertura_id, aberto_em, fechado_em, status)
      ${serie} SELECT 's' || (i / 480), 'terminal-desenvolvimento', 'operador-2', min(quando), max(quando), 'FECHADA'
      FROM v GROUP BY i / 480;
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status, subtotal_centavos,
        total_centavos, criada_em, sincronizada_em)
      ${serie} SELECT id, i, 's' || (i / 480), 'terminal-desenvolvimento', 'operador-2', 'FINALIZADA', total, total,
        quando, quando FROM v;
    INSERT INTO venda_item (id, venda_id, sequencia, produto_id, codigo_produto, descricao_snapshot, unidade_sigla,
        quantidade_milesimos, preco_unitario_centavos, total_centavos)
      ${serie} SELECT v.id || '-' || s.value, v.id, s.value, printf('01930000-0000-7000-8000-%012d', 21 + i * 31 % 129000),
        21 + i * 31 % 129000, 'Produto vendido', 'UN', 1000, total / 2, total / 2
      FROM v, json_each('[1,2]') s;
    INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
      ${serie} SELECT id, id, 'finalizadora-dinheiro', 'Dinheiro', 'DINHEIRO', total FROM v;
    INSERT INTO movimento_caixa (id, sessao_id, tipo, direcao, valor_centavos, operador_id, venda_id, finalizadora_id, criado_em)
      ${serie} SELECT id, 's' || (i / 480), 'VENDA', 'ENTRADA', total, 'operador-2', id, 'finalizadora-dinheiro', quando FROM v;
    INSERT INTO fila_envio (id_evento, dispositivo_id, organizacao_id, sequencia_local, tipo, payload, status, criado_em, enviado_em)
      ${serie} SELECT id, 'dispositivo-desenvolvimento', 'org-demo-mercado', i, 'VENDA_FINALIZADA',
        json_object('vendaId', id, 'totalCentavos', total), 'ENVIADO', quando, quando FROM v;
    UPDATE contador_local SET valor = ${VENDAS} WHERE chave IN ('numero_venda', 'sequencia_envio');`);
}
