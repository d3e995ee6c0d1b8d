/*
 * Declares the data shapes for the link between a counter and the cash register that serves it:
 * the stored settings, the part of them that may be submitted, the registers found and the
 * connection summary.
 */
import type { Edicao } from '../edicao';

/** The link of a counter with the cash register that serves the store. */
export interface EstadoBalcaoLoja {
  endereco: string;
  nome: string;
  servidor: string;
  conectado: boolean;
  ultimaCargaEm: string | null;
  erro: string | null;
}

export interface ConfigRede {
  modo: 'CAIXA' | 'BALCAO';
  servidorAtivo: boolean;
  porta: number;
  chave: string;
  enderecosLocais: string[];
  enderecoServidor: string;
  chaveServidor: string;
  servidorFixo: boolean;
  balcaoFixo: boolean;
  nomeBalcao: string;
}

export interface ConfigRedeComPendencias extends ConfigRede {
  davsPendentes: number;
}

/**
 * A subset of `ConfigRede`. The port, the terminal's own key, the local addresses and the two
 * `Fixo` flags are absent, so a caller cannot submit them through this type.
 */
export interface EntradaConfigRede {
  modo: 'CAIXA' | 'BALCAO';
  servidorAtivo: boolean;
  enderecoServidor: string;
  chaveServidor: string;
}

export interface CaixaAchado {
  endereco: string;
  servidor: string;
  terminalId: string;
  caixaDoBalcao: boolean;
  ligado: boolean;
}

export interface DadosConexaoLoja {
  caixaServidor: boolean;
  iniciarComWindows: boolean;
  edicao: Edicao;
  empresa: string | null;
  cnpj: string | null;
  loja: string | null;
  terminal: string;
  status: 'CONECTADO' | 'OFFLINE';
  detalheStatus: string | null;
  ultimaSincronizacaoEm: string | null;
  endereco: string;
  impedimentos: string[];
  temFiscal: boolean;
}
