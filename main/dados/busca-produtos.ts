import { contarTrechosCurtos, esvaziarTrechos, indexarTrechos, retirarTrechos } from './busca-trechos';
import type { Banco } from './conexao';

/** In the list of pending products, the row that asks for the whole index to be built again. */
const TUDO = '*';
const TAMANHO_DO_LOTE = 500;
const ESPERA_NA_BUSCA = 0;

/** The index rows of products, computed by SQLite itself; the caller adds which products. */
const LINHAS_CALCULADAS = `
  select lower(p.descricao) as ord, p.id as produto_id,
    sem_acento(p.descricao || ' ' || p.descricao_reduzida || ' ' || p.codigo || ' ' || coalesce(p.marca_produto, '')
      || ' ' || coalesce((select group_concat(b.codigo, ' ') from codigo_barras_produto b where b.produto_id = p.id), ''))
      as texto,
    sem_acento(coalesce(f.ncm, '') || ' ' || coalesce(f.cest, '') || ' ' || texto_preco(p.preco_venda_centavos))
      as extra
  from produto p left join (
    select id, fiscal_snapshot_json ->> '$.ncm' as ncm, fiscal_snapshot_json ->> '$.cest' as cest
    from produto where json_valid(fiscal_snapshot_json)
  ) f on f.id = p.id
  where p.situacao = 'ATIVO'`;
