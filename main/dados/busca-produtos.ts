import type { Banco } from './banco';
import { ContagemDeCurtos, totalDoCurto } from './busca-produtos-curtos';

/** In the list of pending products, the row that asks for the whole index to be built again. */
const TUDO = '*';
const TAMANHO_DO_LOTE = 500;

/** The rows that the index should hold, computed inside SQLite. */
function linhasCalculadas(origem: string): string {
  return `
    SELECT lower(p.descricao) AS ord, p.id AS produto_id,
      sem_acento(p.descricao || ' ' || p.descricao_reduzida || ' ' || p.codigo || ' ' ||
        coalesce(p.marca_produto, '') || ' ' || coalesce((
          SELECT group_concat(b.codigo, ' ') FROM codigo_barras_produto b WHERE b.produto_id = p.id), '')) AS texto,
      sem_acento(coalesce(iif(json_valid(p.fiscal_snapshot_json), p.fiscal_snapshot_json ->> '$.ncm', ''), '') || ' ' ||
        coalesce(iif(json_valid(p.fiscal_snapshot_json), p.fiscal_snapshot_json ->> '$.cest', ''), '') || ' ' ||
        texto_preco(p.preco_venda_centavos)) AS extra
    FROM ${origem} WHERE p.situacao = 'ATIVO'`;
}

/**
 * Recomputes the products that changed and answers how many marks it handled, or 1 after a full rebuild.
 * Writers of the catalogue do not know the index: triggers note what they changed.
 */
export function atualizarBuscaProdutos(
  banco: Banco,
  limite = Number.POSITIVE_INFINITY,
  { comReconstrucao = true }: { comReconstrucao?: boolean } = {},
): number {
  return apesarDeDanificada(banco, () => atualizar(banco, limite, comReconstrucao)) ?? 0;
}

const danificadas = new WeakSet<Banco>();

/**
 * The index is most of the file, and holds nothing that the catalogue doesn't: where a disk has damaged it, the
 * terminal still opens, sells and takes new prices. A transaction that meets the damage can't be committed any more,
 * so the index then rests until the next open.
 */
function apesarDeDanificada<T>(banco: Banco, trabalho: () => T): T | undefined {
  if (danificadas.has(banco)) return undefined;
  try {
    return trabalho();
  } catch (erro) {
    if (!String((erro as { code?: unknown }).code).startsWith('SQLITE_CORRUPT')) throw erro;
    danificadas.add(banco);
    console.error('O índice da pesquisa de produtos está danificado:', erro);
    return undefined;
  }
}

function atualizar(banco: Banco, limite: number, comReconstrucao: boolean): number {
  if (comReconstrucao && pedeReconstrucao(banco)) {
    reconstruirBuscaProdutos(banco);
    return 1;
  }
  const lerLote = banco
    .prepare(
      'SELECT produto_id FROM produto_busca_pendente WHERE produto_id <> ? ORDER BY produto_id LIMIT ?',
    )
    .pluck();
  let tratados = 0;
  while (tratados < limite) {
    const feitos = emTransacao(banco, () => {
      const lote = lerLote.all(TUDO, Math.min(TAMANHO_DO_LOTE, limite - tratados)) as string[];
      if (lote.length > 0) recalcular(banco, lote);
      return lote.length;
    });
    if (feitos === 0) break;
    tratados += feitos;
  }
  return tratados;
}

/** For the database's open: also lets go of products that vanished without a trigger's notice. */
export function prepararBuscaProdutos(banco: Banco): void {
  atualizarBuscaProdutos(banco);
  apesarDeDanificada(banco, () => soltarPerdidos(banco));
}

function soltarPerdidos(banco: Banco): void {
  // Comparing totals is ten times quicker than looking for each product, and tells whether one is too many.
  const ativos = banco.prepare(`SELECT count(*) FROM produto WHERE situacao = 'ATIVO'`).pluck().get();
  if (ativos === totalDoCurto(banco, '', false)) return;
  const perdidos = banco
    .prepare('SELECT produto_id FROM produto_busca WHERE produto_id NOT IN (SELECT id FROM produto)')
    .pluck()
    .all() as string[];
  if (perdidos.length > 0) emTransacao(banco, () => recalcular(banco, perdidos));
}

/** For the search: a key typed by the operator never waits for whoever is writing. */
export function atualizarBuscaSemEsperar(banco: Banco, limite: number): void {
  if (!temBuscaPendente(banco, false)) return;
  const espera = banco.pragma('busy_timeout', { simple: true });
  banco.pragma('busy_timeout = 0');
  try {
    atualizarBuscaProdutos(banco, limite, { comReconstrucao: false });
  } catch (erro) {
    if (!String((erro as { code?: unknown }).code).startsWith('SQLITE_BUSY')) throw erro;
  } finally {
    banco.pragma(`busy_timeout = ${espera}`);
  }
}

export function reconstruirBuscaProdutos(banco: Banco): void {
  apesarDeDanificada(banco, () => reconstruir(banco));
}

function reconstruir(banco: Banco): void {
  emTransacao(banco, () => {
    esvaziarIndice(banco);
    banco.exec(`
      INSERT INTO produto_busca (ord, produto_id, texto, extra, numero)
        SELECT *, row_number() OVER (ORDER BY ord, produto_id) FROM (${linhasCalculadas('produto p')});
      INSERT INTO produto_busca_trecho (rowid, texto, extra)
        SELECT numero, texto || '  ', extra || '  ' FROM produto_busca;
      DELETE FROM produto_busca_pendente;`);
    const contagem = new ContagemDeCurtos();
    for (const [texto, extra] of banco
      .prepare('SELECT texto, extra FROM produto_busca')
      .raw()
      .iterate() as Iterable<[string, string]>)
      contagem.somar(texto, extra, 1);
    contagem.gravar(banco);
  });
}

export function exigirReconstrucaoDaBusca(banco: Banco): void {
  banco.prepare('INSERT OR IGNORE INTO produto_busca_pendente (produto_id) VALUES (?)').run(TUDO);
}

/**
 * Runs a load of the whole catalogue without marking each product, which costs more than the load itself.
 * Only inside a transaction: the triggers come back with it when the work fails. The caller rebuilds after.
 */
export function semAvisarBusca<T>(banco: Banco, corpo: () => T): T {
  // "_" is a wildcard of LIKE, so the beginning is compared as it stands.
  const gatilhos = banco
    .prepare(
      `SELECT name, sql FROM sqlite_schema WHERE type = 'trigger' AND substr(name, 1, 14) = 'produto_busca_'`,
    )
    .all() as { name: string; sql: string }[];
  for (const { name } of gatilhos) banco.exec(`DROP TRIGGER "${name}"`);
  try {
    return corpo();
  } finally {
    // They are back already when the failure undid the transaction by itself, as a full disk does.
    for (const { sql } of gatilhos) banco.exec(sql.replace('TRIGGER', 'TRIGGER IF NOT EXISTS'));
  }
}

export function temBuscaPendente(banco: Banco, contarReconstrucao = true): boolean {
  return (
    banco
      .prepare('SELECT 1 FROM produto_busca_pendente WHERE ? OR produto_id <> ? LIMIT 1')
      .get(contarReconstrucao ? 1 : 0, TUDO) !== undefined
  );
}

function pedeReconstrucao(banco: Banco): boolean {
  return banco.prepare('SELECT 1 FROM produto_busca_pendente WHERE produto_id = ?').get(TUDO) !== undefined;
}

interface LinhaDaBusca {
  ord: string;
  produto_id: string;
  texto: string;
  extra: string;
  numero: number;
}

/** Most marks change nothing that the search sees, as when a whole catalogue comes down again. */
function recalcular(banco: Banco, ids: string[]): void {
  // A store switch empties the index table by itself; what hangs on it goes now.
  if (!banco.prepare('SELECT 1 FROM produto_busca LIMIT 1').get()) esvaziarIndice(banco);

  const lote = JSON.stringify(ids);
  const atuais = banco
    .prepare('SELECT b.* FROM json_each(?) j CROSS JOIN produto_busca b ON b.produto_id = j.value')
    .all(lote) as LinhaDaBusca[];
  const calculadas = banco
    .prepare(linhasCalculadas('json_each(?) j CROSS JOIN produto p ON p.id = j.value'))
    .all(lote) as Omit<LinhaDaBusca, 'numero'>[];

  const porId = new Map(atuais.map(linha => [linha.produto_id, linha]));
  let ultimo = banco.prepare('SELECT coalesce(max(numero), 0) FROM produto_busca').pluck().get() as number;
  const entram = calculadas
    .filter(nova => !mesmaLinha(nova, porId.get(nova.produto_id)))
    .map(nova => ({ ...nova, numero: porId.get(nova.produto_id)?.numero ?? ++ultimo }));
  const ficam = new Set(calculadas.map(linha => linha.produto_id));
  for (const { produto_id } of entram) ficam.delete(produto_id);
  const saem = atuais.filter(linha => !ficam.has(linha.produto_id));

  trocarLinhas(banco, saem, entram);
  banco
    .prepare('DELETE FROM produto_busca_pendente WHERE produto_id IN (SELECT value FROM json_each(?))')
    .run(lote);
}

function mesmaLinha(nova: Omit<LinhaDaBusca, 'numero'>, atual: LinhaDaBusca | undefined): boolean {
  return nova.ord === atual?.ord && nova.texto === atual.texto && nova.extra === atual.extra;
}

function trocarLinhas(banco: Banco, saem: LinhaDaBusca[], entram: LinhaDaBusca[]): void {
  const contagem = new ContagemDeCurtos();
  const apagar = banco.prepare('DELETE FROM produto_busca WHERE ord = ? AND produto_id = ?');
  const apagarTrecho = banco.prepare('DELETE FROM produto_busca_trecho WHERE rowid = ?');
  // A new price leaves the row where it is: rewriting it in place spares its two indexes.
  const inserir = banco.prepare(
    `INSERT INTO produto_busca (ord, produto_id, texto, extra, numero)
     VALUES (@ord, @produto_id, @texto, @extra, @numero)
     ON CONFLICT (ord, produto_id) DO UPDATE SET texto = excluded.texto, extra = excluded.extra`,
  );
  const novaOrdem = new Map(entram.map(linha => [linha.produto_id, linha.ord]));
  const inserirTrecho = banco.prepare(
    `INSERT INTO produto_busca_trecho (rowid, texto, extra) VALUES (@numero, @texto || '  ', @extra || '  ')`,
  );
  // In number order, the index of stretches writes the batch in one piece.
  const emOrdem = (linhas: LinhaDaBusca[]) => [...linhas].sort((a, b) => a.numero - b.numero);
  for (const linha of emOrdem(saem)) {
    apagarTrecho.run(linha.numero);
    if (novaOrdem.get(linha.produto_id) !== linha.ord) apagar.run(linha.ord, linha.produto_id);
    contagem.somar(linha.texto, linha.extra, -1);
  }
  for (const linha of emOrdem(entram)) {
    inserir.run(linha);
    inserirTrecho.run(linha);
    contagem.somar(linha.texto, linha.extra, 1);
  }
  contagem.gravar(banco);
}

function esvaziarIndice(banco: Banco): void {
  banco.exec(`
    DELETE FROM produto_busca;
    INSERT INTO produto_busca_trecho (produto_busca_trecho) VALUES ('delete-all');
    DELETE FROM produto_busca_curto;`);
}

/** The connection's own helper would import this module back. */
function emTransacao<T>(banco: Banco, trabalho: () => T): T {
  return banco.transaction(trabalho).immediate();
}
