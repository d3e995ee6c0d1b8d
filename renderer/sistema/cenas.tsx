/*
 * Builds the list of scenes that put this folder's screens into known states. An entry has a name
 * and some mix of scripted answers (roteiro), steps to perform (passos) and a directly built
 * element. Small builders spread the fields that matter to a scene over a healthy base state, so
 * an entry shows just what differs. Sync times are counted back from the present, because the
 * panel prints ages next to them.
 */
import type { EstadoAtualizacao, StatusSincronizacao } from '../../compartilhado/api';
import { atalhosDoBalcao } from '../../compartilhado/atalhos';
import type { Cena, Passo } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, pagamento, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import { ATUALIZACAO_EM_DIA, SYNC_EM_DIA } from '../apoio/pdv-falso';
import { BarraJanela } from './barra-janela';
import { MapaAtalhos } from './mapa-atalhos';

/**
 * The plain till; each bar in the "barra" scene overrides a few of these. The opening time has no
 * zone suffix, so it is read as local time and shows 08:05 on any computer.
 */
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
  // Does nothing when pressed, but must be given for the exit button to be drawn.
  onSair: () => {},
};

/**
 * The sums agree: 27,90 + 17,80 = 45,70, and 50,00 - 45,70 = 4,30 of change. Each marker opens its
 * line, which is where textoDaImpressao looks for it, so the copy shows replacement words for the
 * bar code and the QR code.
 */
const CUPOM = `<<GRANDE>>MERCADO BOM PREÇO
Rua das Flores, 120 - Campinas/SP
CNPJ 11.222.333/0001-81
------------------------------------------------
001 ARROZ BRANCO TIPO 1 5KG
    1 UN x 27,90                           27,90
002 FEIJAO CARIOCA 1KG
    2 UN x 8,90                            17,80
------------------------------------------------
<<NEGRITO>>TOTAL R$                                   45,70
Dinheiro                                   50,00
Troco                                       4,30
<<BARRAS>>9900000001042
<<QR>>https://nfce.exemplo`;

/**
 * Fields in parte win over the up-to-date state. The flag prontaParaAplicar does not follow from
 * situacao, so a scene of a finished download has to set both.
 */
const comAtualizacao = (parte: Partial<EstadoAtualizacao>): Cena['roteiro'] => ({
  atualizacao: { estado: async () => ({ ...ATUALIZACAO_EM_DIA, ...parte }) },
});

/**
 * A negative number gives a moment ahead: -48 is 48 seconds from now, which with a last success 12
 * seconds ago makes a gap of one minute.
 */
const haSegundos = (segundos: number) => new Date(Date.now() - segundos * 1000).toISOString();

/**
 * Newest first, since the panel shows entries in the order given. The "as const" keeps the words
 * as literal types, which the log's type may demand. Success is derived from the missing error
 * text, so the third row is the one failure.
 */
const LOG_DE_SYNC: StatusSincronizacao['log'] = (
  [
    ['SUBIDA', 'eventos', 3, 12, null],
    ['DESCIDA', 'catalogo', 118, 12, null],
    ['SUBIDA', 'eventos', 0, 72, 'A retaguarda não respondeu em 15 segundos.'],
    ['AGENDAMENTO', 'agendamento', 0, 72, null],
    ['SUBIDA', 'eventos', 7, 132, null],
  ] as const
).map(([direcao, entidade, quantidade, segundos, detalheErro]) => ({
  direcao,
  entidade,
  quantidade,
  sucesso: detalheErro === null,
  detalheErro,
  executadaEm: haSegundos(segundos),
}));

/**
 * Adds up to 4, the totalPendentes that the scenes give beside it and the number that
 * sincronizarAgora reports as sent.
 */
const PENDENTES = [
  { tipo: 'VENDA_FINALIZADA', quantidade: 3 },
  { tipo: 'MOVIMENTO_CAIXA', quantidade: 1 },
];

/** The panel after the sync that opening it starts has ended. */
const cenaDeSync = (nome: string, parte: Partial<StatusSincronizacao>): Cena => ({
  nome,
  roteiro: {
    sync: {
      // These times are worked out at each call, whereas the ones a scene passes in parte are
      // fixed when the module loads. As parte is spread last, it can also blank them with null.
      status: async () => ({
        ...SYNC_EM_DIA,
        ultimoSucessoEm: haSegundos(12),
        ultimaSubidaEm: haSegundos(12),
        ultimaDescidaEm: haSegundos(12),
        proximaTentativaEm: haSegundos(-48),
        log: LOG_DE_SYNC,
        ...parte,
      }),
      sincronizarAgora: async () => ({
        ok: true,
        dados: { enviados: 4, recebidos: 0, mensagem: '4 registros enviados.' },
      }),
    },
  },
  passos: ['Ctrl+F9', { esperarMs: 4100 }],
});

/**
 * Carries a log entry as well, so that the version panel draws its history table. The ready flag
 * is what lets that panel open on its confirmation.
 */
const PRONTA = comAtualizacao({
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
});

/** The same sale in the colours that a shop may choose for the window and for the total. */
const cenaDeCores = (corTema: string, corFaixaTotal = 'NEUTRA', passos: Passo[] = []): Cena => ({
  nome: `cores-${corTema.toLowerCase()}`,
  roteiro: {
    aparencia: { ler: async () => ({ corTema, corFaixaTotal, corRetaguarda: null }) },
    venda: {
      // A scene with steps goes on to the payment, so its sale already holds one; without steps
      // the list of payments stays empty.
      estado: async () =>
        vendaCom(ITENS_DA_VENDA, { ...CLIENTE_NA_VENDA, pagamentos: passos.length > 0 ? [pagamento()] : [] }),
    },
    produtos: { foto: async () => FOTO_DO_LEITE },
  },
  passos,
});

/**
 * In "sync-atrasada", 60_000 ms after 9 failures reads "9, esperando 60s entre elas". In
 * "sync-parada" the switched-off automatic sending wins over the next attempt time that cenaDeSync
 * still supplies.
 */
export const cenas: Cena[] = [
  cenaDeCores('AZUL'),
  cenaDeCores('VERDE', 'VERDE', ['F5', { digitar: '1' }, 'Enter', { digitar: '100' }]),
  cenaDeCores('GRAFITE', 'AMBAR'),
  cenaDeCores('ROXA', 'ROXA'),
  { nome: 'ajuda', passos: ['F1'] },
  {
    nome: 'ajuda-balcao',
    // Built directly, without steps. The empty finalizadoras changes nothing, because MapaAtalhos
    // does not read it when somente is given.
    elemento: () => (
      <MapaAtalhos
        finalizadoras={[]}
        somente={{ titulo: 'Orçamento balcão', atalhos: atalhosDoBalcao() }}
        onFechar={() => {}}
      />
    ),
  },
  cenaDeSync('sync', { totalPendentes: 4, pendentes: PENDENTES }),
  cenaDeSync('sync-atrasada', {
    online: false,
    atrasoPreocupante: true,
    ultimoSucessoEm: haSegundos(8000),
    falhasSeguidas: 9,
    intervaloAtualMs: 60_000,
    totalPendentes: 4,
    pendentes: PENDENTES,
    catalogoAdiado: true,
    avisoRelogio: 'O relógio deste computador está 2 horas adiantado. Acerte a hora do Windows.',
    situacaoIdentidade: 'TOKEN_RECUSADO',
    avisoIdentidade: 'Peça um código de pareamento novo ao responsável pela loja.',
  }),
  cenaDeSync('sync-parada', {
    online: false,
    ultimoSucessoEm: null,
    ultimaSubidaEm: null,
    ultimaDescidaEm: null,
    automatica: false,
    log: [],
  }),
  { nome: 'sobre', roteiro: PRONTA, passos: ['Ctrl+F1'] },
  { nome: 'sobre-confirmar', roteiro: PRONTA, passos: ['Ctrl+Shift+U'] },
  {
    nome: 'sobre-baixando',
    roteiro: comAtualizacao({ situacao: 'BAIXANDO', versaoDisponivel: '1.5.0', progressoPct: 40 }),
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
    // From top to bottom: plain till, long operator name, counter without connection, counter cash
    // register with a long shop name, and the same with its identification hidden.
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
