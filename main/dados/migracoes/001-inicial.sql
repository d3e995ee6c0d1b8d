CREATE TABLE configuracao (
  chave TEXT PRIMARY KEY,
  valor TEXT NOT NULL,
  atualizado_em TEXT NOT NULL
);

CREATE TABLE terminal (
  id TEXT PRIMARY KEY,
  organizacao_id TEXT NOT NULL,
  nome TEXT NOT NULL,
  serie_nfce INTEGER NOT NULL DEFAULT 1,
  config_json TEXT NOT NULL DEFAULT '{}',
  ativo INTEGER NOT NULL DEFAULT 1,
  atualizado_em TEXT NOT NULL
);

CREATE TABLE usuario_operador (
  id TEXT PRIMARY KEY,
  organizacao_id TEXT NOT NULL,
  nome TEXT NOT NULL,
  codigo_operador INTEGER NOT NULL,
  pin_hash TEXT NOT NULL,
  limite_desconto_pct_mil INTEGER NOT NULL DEFAULT 0,
  ativo INTEGER NOT NULL DEFAULT 1,
  atualizado_em TEXT NOT NULL,
  UNIQUE (organizacao_id, codigo_operador)
);

CREATE TABLE perfil_permissao (
  id TEXT PRIMARY KEY,
  operador_id TEXT NOT NULL,
  permissao TEXT NOT NULL,
  concedida INTEGER NOT NULL DEFAULT 0,
  parametro INTEGER,
  UNIQUE (operador_id, permissao)
);

CREATE TABLE grupo_produto (
  id TEXT PRIMARY KEY,
  nome TEXT NOT NULL,
  atualizado_em TEXT NOT NULL
);

CREATE TABLE unidade_medida (
  id TEXT PRIMARY KEY,
  sigla TEXT NOT NULL UNIQUE,
  descricao TEXT NOT NULL,
  permite_fracao INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE produto (
  id TEXT PRIMARY KEY,
  codigo INTEGER NOT NULL UNIQUE,
  descricao TEXT NOT NULL,
  descricao_reduzida TEXT NOT NULL,
  grupo_id TEXT,
  unidade_sigla TEXT NOT NULL,
  permite_fracao INTEGER NOT NULL DEFAULT 0,
  preco_venda_centavos INTEGER NOT NULL,
  pesavel INTEGER NOT NULL DEFAULT 0,
  situacao TEXT NOT NULL DEFAULT 'ATIVO',
  estoque_milesimos INTEGER NOT NULL DEFAULT 0,
  fiscal_snapshot_json TEXT,
  atualizado_em TEXT NOT NULL
);
CREATE INDEX idx_produto_descricao ON produto (descricao);
CREATE INDEX idx_produto_situacao ON produto (situacao);

CREATE TABLE codigo_barras_produto (
  id TEXT PRIMARY KEY,
  produto_id TEXT NOT NULL,
  codigo TEXT NOT NULL UNIQUE,
  tipo TEXT NOT NULL DEFAULT 'EAN13',
  qtd_embalagem_milesimos INTEGER NOT NULL DEFAULT 1000,
  principal INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_codigo_barras_produto ON codigo_barras_produto (produto_id);

CREATE TABLE cliente (
  id TEXT PRIMARY KEY,
  codigo INTEGER NOT NULL UNIQUE,
  nome TEXT NOT NULL,
  cpf_cnpj TEXT,
  limite_credito_centavos INTEGER NOT NULL DEFAULT 0,
  saldo_devedor_centavos INTEGER NOT NULL DEFAULT 0,
  crediario_bloqueado INTEGER NOT NULL DEFAULT 0,
  ativo INTEGER NOT NULL DEFAULT 1,
  atualizado_em TEXT NOT NULL
);
CREATE INDEX idx_cliente_nome ON cliente (nome);

CREATE TABLE finalizadora (
  id TEXT PRIMARY KEY,
  nome TEXT NOT NULL UNIQUE,
  tipo TEXT NOT NULL,
  tecla_atalho TEXT,
  permite_troco INTEGER NOT NULL DEFAULT 0,
  exige_cliente INTEGER NOT NULL DEFAULT 0,
  ativa INTEGER NOT NULL DEFAULT 1,
  ordem INTEGER NOT NULL DEFAULT 0,
  atualizado_em TEXT NOT NULL
);

CREATE TABLE sessao_caixa (
  id TEXT PRIMARY KEY,
  terminal_id TEXT NOT NULL,
  operador_abertura_id TEXT NOT NULL,
  aberto_em TEXT NOT NULL,
  fechado_em TEXT,
  valor_abertura_centavos INTEGER NOT NULL DEFAULT 0,
  observacao TEXT,
  status TEXT NOT NULL DEFAULT 'ABERTA'
);
CREATE INDEX idx_sessao_caixa_status ON sessao_caixa (terminal_id, status);

CREATE TABLE movimento_caixa (
  id TEXT PRIMARY KEY,
  sessao_id TEXT NOT NULL,
  tipo TEXT NOT NULL,
  direcao TEXT NOT NULL,
  valor_centavos INTEGER NOT NULL,
  motivo TEXT,
  observacao TEXT,
  operador_id TEXT NOT NULL,
  aprovador_id TEXT,
  venda_id TEXT,
  finalizadora_id TEXT,
  criado_em TEXT NOT NULL
);
CREATE INDEX idx_movimento_caixa_sessao ON movimento_caixa (sessao_id);

CREATE TABLE conferencia_caixa (
  id TEXT PRIMARY KEY,
  sessao_id TEXT NOT NULL UNIQUE,
  declarada_em TEXT NOT NULL,
  quebra_total_centavos INTEGER NOT NULL DEFAULT 0,
  justificativa TEXT
);

CREATE TABLE conferencia_item (
  id TEXT PRIMARY KEY,
  conferencia_id TEXT NOT NULL,
  finalizadora_id TEXT NOT NULL,
  valor_contado_centavos INTEGER NOT NULL,
  valor_sistema_centavos INTEGER NOT NULL,
  diferenca_centavos INTEGER NOT NULL,
  UNIQUE (conferencia_id, finalizadora_id)
);

CREATE TABLE venda (
  id TEXT PRIMARY KEY,
  numero_local INTEGER NOT NULL,
  sessao_id TEXT NOT NULL,
  terminal_id TEXT NOT NULL,
  operador_id TEXT NOT NULL,
  cliente_id TEXT,
  cpf_na_nota TEXT,
  status TEXT NOT NULL,
  subtotal_centavos INTEGER NOT NULL,
  desconto_total_centavos INTEGER NOT NULL DEFAULT 0,
  total_centavos INTEGER NOT NULL,
  troco_centavos INTEGER NOT NULL DEFAULT 0,
  origem_pedido_id TEXT,
  criada_em TEXT NOT NULL,
  sincronizada_em TEXT
);
CREATE INDEX idx_venda_sessao ON venda (sessao_id);
CREATE INDEX idx_venda_criada ON venda (criada_em);

CREATE TABLE venda_item (
  id TEXT PRIMARY KEY,
  venda_id TEXT NOT NULL,
  sequencia INTEGER NOT NULL,
  produto_id TEXT NOT NULL,
  codigo_produto INTEGER NOT NULL,
  descricao_snapshot TEXT NOT NULL,
  unidade_sigla TEXT NOT NULL,
  quantidade_milesimos INTEGER NOT NULL,
  preco_unitario_centavos INTEGER NOT NULL,
  desconto_pct_mil INTEGER NOT NULL DEFAULT 0,
  desconto_centavos INTEGER NOT NULL DEFAULT 0,
  total_centavos INTEGER NOT NULL,
  pesavel INTEGER NOT NULL DEFAULT 0,
  origem_peso TEXT,
  fiscal_snapshot_json TEXT,
  cancelado INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_venda_item_venda ON venda_item (venda_id);

CREATE TABLE venda_pagamento (
  id TEXT PRIMARY KEY,
  venda_id TEXT NOT NULL,
  finalizadora_id TEXT NOT NULL,
  finalizadora_nome TEXT NOT NULL,
  tipo TEXT NOT NULL,
  valor_centavos INTEGER NOT NULL,
  valor_recebido_centavos INTEGER,
  troco_centavos INTEGER NOT NULL DEFAULT 0,
  parcelas INTEGER NOT NULL DEFAULT 1,
  primeiro_vencimento TEXT
);
CREATE INDEX idx_venda_pagamento_venda ON venda_pagamento (venda_id);

CREATE TABLE pedido_salvo (
  id TEXT PRIMARY KEY,
  numero INTEGER NOT NULL,
  terminal_origem_id TEXT NOT NULL,
  apelido TEXT,
  operador_id TEXT NOT NULL,
  cliente_id TEXT,
  itens_json TEXT NOT NULL,
  total_centavos INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'SALVO',
  em_uso_por_terminal_id TEXT,
  lock_expira_em TEXT,
  criado_em TEXT NOT NULL,
  UNIQUE (terminal_origem_id, numero)
);
CREATE INDEX idx_pedido_salvo_status ON pedido_salvo (status);

CREATE TABLE log_sincronizacao (
  id TEXT PRIMARY KEY,
  direcao TEXT NOT NULL,
  entidade TEXT NOT NULL,
  quantidade INTEGER NOT NULL DEFAULT 0,
  sucesso INTEGER NOT NULL DEFAULT 0,
  detalhe_erro TEXT,
  executada_em TEXT NOT NULL
);
CREATE INDEX idx_log_sync_executada ON log_sincronizacao (executada_em);

CREATE TABLE fila_envio (
  id_evento TEXT PRIMARY KEY,
  dispositivo_id TEXT NOT NULL,
  organizacao_id TEXT NOT NULL,
  sequencia_local INTEGER NOT NULL,
  tipo TEXT NOT NULL,
  payload TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'PENDENTE',
  tentativas INTEGER NOT NULL DEFAULT 0,
  erro TEXT,
  criado_em TEXT NOT NULL,
  enviado_em TEXT,
  UNIQUE (dispositivo_id, sequencia_local)
);
CREATE INDEX idx_fila_envio_status ON fila_envio (status, sequencia_local);

CREATE TABLE fila_impressao (
  id TEXT PRIMARY KEY,
  documento TEXT NOT NULL,
  conteudo TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'PENDENTE',
  tentativas INTEGER NOT NULL DEFAULT 0,
  erro TEXT,
  criado_em TEXT NOT NULL,
  impresso_em TEXT
);

CREATE TABLE contador_local (
  chave TEXT PRIMARY KEY,
  valor INTEGER NOT NULL DEFAULT 0
);

CREATE TABLE cursor_sync (
  entidade TEXT PRIMARY KEY,
  cursor TEXT NOT NULL
);

CREATE TABLE nota_fiscal_consumidor (
  id TEXT PRIMARY KEY,
  venda_id TEXT NOT NULL UNIQUE,
  serie INTEGER NOT NULL,
  numero INTEGER NOT NULL,
  chave_acesso TEXT,
  status TEXT NOT NULL,
  tp_emis INTEGER NOT NULL DEFAULT 1,
  protocolo TEXT,
  motivo_rejeicao TEXT,
  emitida_em TEXT NOT NULL,
  UNIQUE (serie, numero)
);
