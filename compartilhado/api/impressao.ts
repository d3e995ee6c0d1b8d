import type { DestinoImpressao, DocumentoImpressao, FormatoImpressao } from '../impressao-documentos';

export type { DestinoImpressao, DocumentoImpressao, FormatoImpressao };

export type LetraFx890 = 'roman' | 'sans' | 'rascunho' | 'painel';
export type PerguntaFaturar = 'NUNCA' | 'PADRAO_NAO' | 'PADRAO_SIM';

export interface ConfiguracaoDav {
  mostrarNaVenda: boolean;
  validadeDias: number;
  impressao: FormatoImpressao;
  impressora: string;
  margemSuperiorFx890Mm: number;
  letraNativaFx890: boolean;
  letraFx890: LetraFx890;
  negritoFx890: boolean;
  perguntarFaturar: PerguntaFaturar;
  mostrarCopiaDav: boolean;
  cupomImpressao: FormatoImpressao;
  cupomImpressora: string;
}

export type EntradaConfiguracaoDav = Pick<
  ConfiguracaoDav,
  'mostrarNaVenda' | 'validadeDias' | 'impressao' | 'impressora'
> &
  Partial<ConfiguracaoDav>;

export type TipoDispositivo = 'IMPRESSORA_TERMICA' | 'BALANCA';
export type EstadoDispositivo = 'FECHADO' | 'PRONTO' | 'ERRO' | 'SEM_PAPEL';
export type ConexaoDispositivo = 'REDE' | 'SERIAL' | 'SPOOLER' | 'WINDOWS' | 'ARQUIVO' | 'SIMULADO';

export interface DispositivoNaTela {
  id: string;
  nome: string;
  tipo: TipoDispositivo;
  estado: EstadoDispositivo;
  detalhe: string;
}

/** Stored settings of one device; which keys count depends on the connection. */
export interface ConfiguracaoDispositivo {
  conexao: ConexaoDispositivo;
  ativo: boolean;
  [chave: string]: unknown;
}

export interface ConfiguracaoHardware {
  impressora: ConfiguracaoDispositivo | null;
  balanca: ConfiguracaoDispositivo | null;
  impressoraReal: boolean;
  balancaReal: boolean;
}

/** What the operator reads of a document that was printed as a test. */
export interface TesteDeImpressao {
  mensagem: string;
  /** It came out, but not yet as it should. */
  alerta?: boolean;
}
