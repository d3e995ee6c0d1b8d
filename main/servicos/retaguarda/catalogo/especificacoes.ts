/*
 * Describes, as data, how each kind of downloaded item maps to a local table: its columns, the
 * ones a row cannot do without, the unique ones that may pass from row to row, and whether removal
 * deletes the row or switches it off. Entities that need more bring functions: `preencher`
 * completes the values, while `antesDeGravar` and `aposGravar` name work around the write. The
 * helpers at the end build the column maps while the module loads and supply the values that the
 * back office did not send.
 */
import { gravarIngredientesDoProduto } from './ingredientes';
import type { ContextoDescida, EspecificacaoEntidade, Valores } from './modelo';
import { cederNomeDaForma } from './nome-da-forma';

/**
 * Everything that the download knows about an entity, in the order of application: a product comes before the
 * barcode that points to it. Whoever adds a column here deletes the entity's cursor in the migration that creates it,
 * so that the whole entity comes down again.
 */
export const ESPECIFICACOES: readonly EspecificacaoEntidade[] = [
  {
    entidade: 'produto',
    tabela: 'produto',
    colunas: colunas(
      `id codigo descricao descricao_reduzida grupo_id unidade_sigla permite_fracao permite_fracao_produto
       preco_venda_centavos pesavel codigo_balanca tara_gramas situacao estoque_milesimos estoque_minimo_milesimos
       endereco_produto deposito_produto posicao_produto aplicacao_produto marca_produto vender_pelos_ingredientes
       fiscal_snapshot_json foto_chave atualizado_em`,
    ),
    obrigatorias: [
      'id',
      'codigo',
      'descricao',
      'descricao_reduzida',
      'unidade_sigla',
      'preco_venda_centavos',
      'atualizado_em',
    ],
    unicasReaproveitaveis: [['codigo']],
    remocao: {
      modo: 'APAGAR',
      dependentes: [
        ['codigo_barras_produto', 'produto_id'],
        ['produto_ingrediente', 'produto_id'],
      ],
    },
    // Orders and quotes may hold it, also at another register, and are sold with a note.
    guardarAoApagar: 'INSERT OR REPLACE INTO regra_sem_produto SELECT id, fiscal_snapshot_json FROM produto',
    // Works on values keyed by column, not by field name. Without a text in `descricao` there is
    // nothing to copy, so `descricao_reduzida` stays absent, and both are required. Example:
    // "Produto 1" sent alone gives "Produto 1" in both columns.
    preencher(valores, contexto) {
      const { descricao } = valores;
      if (typeof descricao === 'string') preencherSeFalta(valores, 'descricao_reduzida', descricao);
      preencherAtualizadoEm(valores, contexto);
    },
    aposGravar: gravarIngredientesDoProduto,
  },
  {
    entidade: 'codigoBarras',
    tabela: 'codigo_barras_produto',
    colunas: colunas('id produto_id codigo tipo qtd_embalagem_milesimos principal'),
    obrigatorias: ['id', 'produto_id', 'codigo'],
    unicasReaproveitaveis: [['codigo']],
    remocao: { modo: 'APAGAR', dependentes: [] },
  },
  {
    entidade: 'cliente',
    tabela: 'cliente',
    colunas: colunas(
      `id codigo nome apelido cpf_cnpj endereco_texto limite_credito_centavos saldo_devedor_centavos
       crediario_bloqueado ativo atualizado_em`,
    ),
    obrigatorias: ['id', 'codigo', 'nome', 'atualizado_em'],
    unicasReaproveitaveis: [['codigo']],
    remocao: { modo: 'DESATIVAR', coluna: 'ativo' },
    preencher: preencherAtualizadoEm,
  },
  {
    entidade: 'finalizadora',
    tabela: 'finalizadora',
    colunas: colunas(
      `id nome tipo tecla_atalho permite_troco exige_cliente ativa ordem pix_chave pix_tipo_chave pix_recebedor
       pix_cidade pix_dinamico exige_nsu exige_autorizacao maximo_parcelas prazo_dias parcelas intervalo_dias
       abre_gaveta atualizado_em`,
    ),
    obrigatorias: ['id', 'nome', 'tipo', 'atualizado_em'],
    unicasReaproveitaveis: [],
    remocao: { modo: 'DESATIVAR', coluna: 'ativa' },
    preencher: preencherAtualizadoEm,
    antesDeGravar: cederNomeDaForma,
  },
  {
    entidade: 'fiscal',
    tabela: 'fiscal_liberador',
    colunas: colunas(
      'id organizacao_id nome email codigo_operador pin_hash alcada_centavos ativo atualizado_em',
    ),
    obrigatorias: ['id', 'organizacao_id', 'nome', 'atualizado_em'],
    unicasReaproveitaveis: [],
    remocao: { modo: 'DESATIVAR', coluna: 'ativo' },
    preencher: preencherOrganizacao,
  },
  {
    entidade: 'mascaraBalanca',
    tabela: 'mascara_balanca',
    colunas: colunas(
      'id nome prefixo formato digitos_codigo digitos_valor casas_decimais ativa atualizado_em',
    ),
    obrigatorias: ['id', 'nome', 'prefixo', 'atualizado_em'],
    unicasReaproveitaveis: [],
    // A mask that is only switched off comes as an item like any other.
    remocao: { modo: 'APAGAR', dependentes: [] },
    preencher: preencherAtualizadoEm,
  },
  {
    entidade: 'operador',
    tabela: 'usuario_operador',
    colunas: colunas(
      `id organizacao_id nome codigo_operador pin_hash limite_desconto_pct_mil pode_cancelar_item pode_cancelar_nfce
       pode_reimprimir_nfce pode_peso_manual pode_abrir_gaveta pode_precadastrar_pesavel pode_alterar_preco
       administrador vendedor terminais_permitidos horarios_permitidos ativo atualizado_em`,
    ),
    obrigatorias: ['id', 'organizacao_id', 'nome', 'codigo_operador', 'pin_hash', 'atualizado_em'],
    unicasReaproveitaveis: [['codigo_operador']],
    remocao: { modo: 'DESATIVAR', coluna: 'ativo' },
    preencher: preencherOrganizacao,
  },
];

/**
 * Keeps the order of application, products first.
 */
export const ENTIDADES_DA_DESCIDA = ESPECIFICACOES.map(({ entidade }) => entidade);

/**
 * Looks up by the entity's name in the download, which may differ from the table's: `fiscal` is
 * stored in `fiscal_liberador`. A name that is not listed gives undefined, which the caller has to
 * handle.
 */
export function especificacao(entidade: string): EspecificacaoEntidade | undefined {
  return ESPECIFICACOES.find(uma => uma.entidade === entidade);
}

/** A field has its column's name in the other spelling: "precoVendaCentavos" is `preco_venda_centavos`. */
function colunas(nomes: string): ReadonlyMap<string, string> {
  // Each underscore goes and the character after it is raised: `limite_desconto_pct_mil` is read
  // from `limiteDescontoPctMil`, while `id` stays as it is.
  const campo = (coluna: string) => coluna.replace(/_(.)/g, (_, letra: string) => letra.toUpperCase());
  // Any run of blanks or line breaks separates two names, so a list may span lines. It must not
  // begin or end with one, as that would add a column with an empty name. `ESPECIFICACOES` calls
  // this function further up while the module loads, which works only because it is a function
  // declaration; as a `const` it would not exist yet.
  return new Map(nomes.split(/\s+/).map(coluna => [campo(coluna), coluna]));
}

/** What came as null stays null. */
function preencherSeFalta(valores: Valores, coluna: string, valor: string): void {
  // Tests whether the key is there, not what it holds, and changes `valores` in place. A null sent
  // for a required column is therefore not papered over with the default, and the database refuses
  // it.
  if (!(coluna in valores)) valores[coluna] = valor;
}

/**
 * The time comes from the context, not from a clock read here, so rows completed with the same
 * context carry the same stamp. A time sent by the back office wins.
 */
function preencherAtualizadoEm(valores: Valores, { agora }: ContextoDescida): void {
  preencherSeFalta(valores, 'atualizado_em', agora);
}

/**
 * For the tables that have `organizacao_id`, here `fiscal_liberador` and `usuario_operador`. An
 * entity has a single `preencher`, so this one must also fill `atualizado_em`, which both tables
 * require.
 */
function preencherOrganizacao(valores: Valores, contexto: ContextoDescida): void {
  preencherSeFalta(valores, 'organizacao_id', contexto.organizacaoId);
  preencherAtualizadoEm(valores, contexto);
}
