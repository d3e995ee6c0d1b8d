import type { EstadoAtualizacao } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { ATUALIZACAO_EM_DIA, SYNC_EM_DIA } from '../apoio/pdv-falso';
import { BarraJanela } from './barra-janela';

const BASE = {
  versao: '1.4.0',
  balcao: false,
  caixaBalcao: false,
  nomeLoja: null,
  identificacaoNaFaixa: false,
  conexaoCaixaBalcao: null,
  numeroCaixa: 1,
  caixaAbertoEm: '2026-03-02T08:05:00',
  operador: 'Joana Ribeiro',
  onSair: () => {},
};

const CUPOM = `<<GRANDE>>MERCADO BOM PREÇO
Rua das Flores, 120 - Campinas/SP
CNPJ 11.222.333/0001-81
------------------------------------------------
001 ARROZ BRANCO TIPO 1 5KG
    1 UN x 27,90                           27,90
002 FEIJAO CARIOCA 1KG
    2 UN x 8,90                            17,80
------------------------------------------------
<<NEGRITO>>TOTAL R$                                 45,70
Dinheiro                                   50,00
Troco                                       4,30
<<BARRAS>>9900000001042
<<QR>>https://nfce.exemplo`;

const comAtualizacao = (parte: Partial<EstadoAtualizacao>): Cena['roteiro'] => ({
  atualizacao: { estado: async () => ({ ...ATUALIZACAO_EM_DIA, ...parte }) },
});

const LOG_DE_SYNC = ['eventos', 'catalogo', 'agendamento'].map((entidade, i) => ({
  direcao: i === 1 ? 'DESCIDA' : 'SUBIDA',
  entidade,
  quantidade: [3, 118, 0][i]!,
  sucesso: i !== 2,
  detalheErro: i === 2 ? 'A retaguarda não respondeu.' : null,
  executadaEm: '2026-03-02T17:31:40Z',
}));

export const cenas: Cena[] = [
  { nome: 'ajuda', passos: ['F1'] },
  {
    nome: 'sync',
    roteiro: {
      sync: {
        status: async () => ({
          ...SYNC_EM_DIA,
          totalPendentes: 4,
          falhasSeguidas: 1,
          pendentes: [
            { tipo: 'VENDA_FINALIZADA', quantidade: 3 },
            { tipo: 'MOVIMENTO_CAIXA', quantidade: 1 },
          ],
          log: LOG_DE_SYNC,
        }),
        sincronizarAgora: async () => ({
          ok: true,
          dados: { enviados: 4, recebidos: 0, mensagem: '4 registros enviados.' },
        }),
      },
    },
    passos: ['Ctrl+F9', { esperarMs: 4100 }],
  },
  {
    nome: 'sobre',
    roteiro: comAtualizacao({
      versaoDisponivel: '1.5.0',
      prontaParaAplicar: true,
      situacao: 'PRONTA',
      log: [
        {
          versaoInstalada: '1.4.0',
          versaoEncontrada: '1.5.0',
          resultado: 'BAIXADA',
          detalhe: null,
          registradoEm: '2026-03-02T11:00:00Z',
        },
      ],
    }),
    passos: ['Ctrl+F1'],
  },
  {
    nome: 'documento',
    roteiro: { hardware: { reimprimirUltimo: async () => ({ ok: true, dados: { impressao: CUPOM } }) } },
    passos: ['Ctrl+F11'],
  },
  {
    nome: 'atualizacao-baixando',
    roteiro: {
      venda: { estado: async () => vendaCom(ITENS_DA_VENDA) },
      ...comAtualizacao({ situacao: 'BAIXANDO', versaoDisponivel: '1.5.0', progressoPct: 40 }),
    },
  },
  {
    nome: 'atualizacao-pronta',
    roteiro: comAtualizacao({ situacao: 'PRONTA', versaoDisponivel: '1.5.0', prontaParaAplicar: true }),
  },
  {
    nome: 'atualizacao-aplicando',
    roteiro: comAtualizacao({ situacao: 'APLICANDO', versaoDisponivel: '1.5.0', segundosParaReiniciar: 8 }),
  },
  { nome: 'atualizacao-feita', roteiro: comAtualizacao({ versaoAnterior: '1.3.2' }) },
  {
    nome: 'barra',
    elemento: () => (
      <div>
        <BarraJanela {...BASE} />
        <BarraJanela {...BASE} operador="Maria Aparecida dos Santos Albuquerque" />
        <BarraJanela {...BASE} balcao conexaoCaixaBalcao={{ conectado: false, titulo: 'Sem conexão' }} />
        <BarraJanela {...BASE} caixaBalcao nomeLoja="Mercado Bom Preço do Jardim Paulista" />
        <BarraJanela {...BASE} caixaBalcao nomeLoja="Mercado Bom Preço" identificacaoNaFaixa />
      </div>
    ),
  },
];
