/*
 * Supplies the connection answers for scripted scenes. comConexao wraps dadosDaConexao and the
 * list of tills into a conexao script; DO_BALCAO is a partial record that can be passed to either
 * as parte.
 */
import type { CaixaAchado, DadosConexaoLoja } from '../../compartilhado/api';
import type { Roteiro } from './pdv-falso';

/**
 * The last sync time is taken at each call, so it is always recent and differs between reads.
 */
export function dadosDaConexao(parte: Partial<DadosConexaoLoja> = {}): DadosConexaoLoja {
  return {
    caixaServidor: false,
    iniciarComWindows: true,
    edicao: 'CAIXA',
    empresa: 'Supermercado Bom Preço do Vale Ltda',
    cnpj: '12345678000195',
    loja: 'Loja 2 - Centro',
    terminal: 'Caixa 01',
    status: 'CONECTADO',
    detalheStatus: null,
    ultimaSincronizacaoEm: new Date().toISOString(),
    endereco: 'retaguarda.exemplo.com.br',
    impedimentos: [],
    temFiscal: true,
    ...parte,
  };
}

export const DO_BALCAO: Partial<DadosConexaoLoja> = {
  edicao: 'BALCAO',
  empresa: null,
  cnpj: null,
  loja: 'CAIXA-BALCAO',
  terminal: 'BALCAO-02',
  endereco: '192.168.0.10:7410',
};

export const CAIXAS_NA_REDE: CaixaAchado[] = [
  {
    endereco: '192.168.0.10:7410',
    servidor: 'CAIXA-BALCAO',
    terminalId: 't1',
    caixaDoBalcao: true,
    ligado: true,
  },
  {
    endereco: '192.168.0.22:7410',
    servidor: 'CAIXA-LOJA2',
    terminalId: 't2',
    caixaDoBalcao: true,
    ligado: false,
  },
  {
    endereco: '192.168.0.31:7410',
    servidor: 'CAIXA-DEPOSITO',
    terminalId: 't3',
    caixaDoBalcao: false,
    ligado: false,
  },
];

export const ligacaoDoBalcao = async () => ({
  endereco: '192.168.0.10:7410',
  chave: 'P4W9TD',
  nome: 'BALCAO-02',
  nomeSugerido: 'BALCAO-02',
});

/**
 * respostas is spread last and can replace ler itself, in which case parte no longer has any
 * effect.
 */
export const comConexao = (
  parte: Partial<DadosConexaoLoja> = {},
  respostas: Roteiro['conexao'] = {},
): Roteiro['conexao'] => ({
  ler: async () => dadosDaConexao(parte),
  procurarCaixasDoBalcao: async () => CAIXAS_NA_REDE,
  ...respostas,
});
