-- The first form of this table never held rows.
DROP TABLE nota_fiscal_consumidor;

CREATE TABLE nota_fiscal_consumidor (
  id TEXT PRIMARY KEY,
  venda_id TEXT NOT NULL UNIQUE,
  terminal_id TEXT NOT NULL,
  operador_id TEXT,
  ambiente TEXT NOT NULL,
  serie INTEGER,
  numero INTEGER,
  chave_acesso TEXT,
  tp_emis INTEGER,
  status TEXT NOT NULL,
  valor_total_centavos INTEGER NOT NULL DEFAULT 0,
  cpf_cnpj_consumidor TEXT,
  dh_emissao TEXT,
  dh_contingencia TEXT,
  just_contingencia TEXT,
  protocolo TEXT,
  dh_autorizacao TEXT,
  xml_assinado TEXT,
  xml_protocolo TEXT,
  codigo_rejeicao INTEGER,
  motivo_rejeicao TEXT,
  qtd_reimpressoes INTEGER NOT NULL DEFAULT 0,
  danfe_impresso_em TEXT,
  tentativas INTEGER NOT NULL DEFAULT 0,
  proxima_tentativa_em TEXT,
  ultimo_erro TEXT,
  sincronizada_em TEXT,
  criada_em TEXT NOT NULL,
  atualizada_em TEXT NOT NULL
);
CREATE UNIQUE INDEX idx_nfce_serie_numero ON nota_fiscal_consumidor (ambiente, serie, numero) WHERE numero IS NOT NULL;
CREATE INDEX idx_nfce_status ON nota_fiscal_consumidor (status);
CREATE INDEX idx_nfce_criada ON nota_fiscal_consumidor (criada_em);
CREATE INDEX idx_nfce_pendente_sync ON nota_fiscal_consumidor (sincronizada_em);

CREATE TABLE evento_nfce (
  id TEXT PRIMARY KEY,
  nota_id TEXT NOT NULL,
  tipo TEXT NOT NULL,
  operador_id TEXT,
  codigo_sefaz INTEGER,
  mensagem_sefaz TEXT,
  protocolo TEXT,
  justificativa TEXT,
  criado_em TEXT NOT NULL
);
CREATE INDEX idx_evento_nfce_nota ON evento_nfce (nota_id, criado_em);

CREATE TABLE pacote_fiscal (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  ambiente TEXT NOT NULL,
  conteudo_json TEXT NOT NULL,
  desvio_relogio_seg INTEGER NOT NULL DEFAULT 0,
  baixado_em TEXT NOT NULL
);

CREATE TABLE credencial_fiscal (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  ambiente TEXT NOT NULL,
  pfx_cifrado TEXT NOT NULL,
  senha_cifrada TEXT NOT NULL,
  id_csc TEXT NOT NULL,
  csc_cifrado TEXT NOT NULL,
  valido_ate TEXT NOT NULL,
  baixada_em TEXT NOT NULL
);

CREATE TABLE faixa_inutilizada (
  ambiente TEXT NOT NULL,
  serie INTEGER NOT NULL,
  numero_inicial INTEGER NOT NULL,
  numero_final INTEGER NOT NULL,
  PRIMARY KEY (ambiente, serie, numero_inicial, numero_final)
);

CREATE TABLE estado_contingencia (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  em_contingencia INTEGER NOT NULL DEFAULT 0,
  falhas_consecutivas INTEGER NOT NULL DEFAULT 0,
  desde TEXT,
  motivo TEXT,
  ultima_verificacao TEXT
);

INSERT INTO estado_contingencia (id, em_contingencia, falhas_consecutivas) VALUES (1, 0, 0);
