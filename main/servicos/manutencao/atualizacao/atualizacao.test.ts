/*
 * Checks when the update service looks for a release, when it lets one in and what it logs, with
 * fake timers, a test database and a mocked updater. Tests call the service's methods and also
 * fire the updater's events through eventos, which holds the handlers last passed to ouvir.
 * Results are read from the states pushed into mudancas, the rows of log_atualizacao and the calls
 * recorded on atualizador and ganchos. Changing caixa opens or closes the register, and advancing
 * the clock runs the five-second countdown before a set-up.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { EstadoAtualizacao } from '../../../../compartilhado/api';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { ServicoAtualizacao } from '.';
import type { Atualizador, EventosDoAtualizador } from './atualizador';
import { type Instalacao, resolverFeed } from './feed';

const HORA = 3_600_000;
const FEED = 'https://atualizacoes.invalid/pdv/canal/estavel/';
const INSTALACAO: Instalacao = {
  edicao: 'CAIXA',
  homologacao: false,
  feedPadrao: FEED,
  feedAtualizacao: '',
};

let t: BancoDeTeste;
let caixa: { vendaEmAndamento: boolean; caixaAberto: boolean };
let eventos: EventosDoAtualizador;
let mudancas: EstadoAtualizacao[];
const atualizador = {
  definirFeed: vi.fn(),
  ouvir: (novos: EventosDoAtualizador) => {
    eventos = novos;
  },
  verificar: vi.fn(async (): Promise<{ versao: string } | null> => null),
  conferir: vi.fn(async () => ''),
  instalar: vi.fn(async () => {}),
};
const ganchos = { antes: vi.fn(async () => {}), depois: vi.fn(), aoFalhar: vi.fn() };

beforeEach(() => {
  t = abrirBancoDeTeste();
  caixa = { vendaEmAndamento: false, caixaAberto: false };
  mudancas = [];
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  // The mocks live as long as the module, so a rejection set by one test would otherwise still
  // hold in the next.
  vi.resetAllMocks();
  vi.unstubAllEnvs();
  t.fechar();
});

function criar(versaoInstalada = '1.0.0', instalado = true): ServicoAtualizacao {
  return new ServicoAtualizacao({
    banco: t.banco,
    versaoInstalada,
    instalacao: INSTALACAO,
    atualizador: instalado ? (atualizador as unknown as Atualizador) : null,
    // Read anew at each call: a test can replace caixa as a whole in the middle of a countdown and
    // the service sees it.
    estadoDoCaixa: () => caixa,
    ganchos,
  });
}
function iniciado(...dados: Parameters<typeof criar>): ServicoAtualizacao {
  const servico = criar(...dados);
  servico.iniciar(estado => void mudancas.push(estado));
  return servico;
}
const registro = () =>
  t.banco
    .prepare('SELECT resultado, versao_encontrada, detalhe FROM log_atualizacao ORDER BY rowid')
    .raw()
    .all();
const situacoes = () => mudancas.map(({ situacao }) => situacao);

test('asks 20 s after the start and every 6 h, one check at a time, and bears a silent feed', async () => {
  const servico = iniciado();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(atualizador.verificar).toHaveBeenCalledOnce();
  expect(servico.estado()).toMatchObject({ situacao: 'EM_DIA', ultimoResultado: 'VERIFICACAO' });

  let falhar = (_: Error) => {};
  atualizador.verificar.mockReturnValueOnce(new Promise((_, recusar) => (falhar = recusar)));
  // Counts from the start and not from the first check: 20 s plus 6 h less 20 s is 6 h exactly.
  await vi.advanceTimersByTimeAsync(6 * HORA - 20_000);
  expect(atualizador.verificar).toHaveBeenCalledTimes(2);
  expect(await servico.verificar(true)).toMatchObject({ situacao: 'VERIFICANDO' });
  falhar(new Error('Sem internet'));
  await vi.advanceTimersByTimeAsync(0);
  expect(mudancas.at(-1)).toMatchObject({ situacao: 'INDISPONIVEL', ultimoErro: 'Sem internet' });
  expect(registro()).toEqual([
    ['VERIFICACAO', null, null],
    ['FEED_INACESSIVEL', null, 'Sem internet'],
  ]);
});

describe('a downloaded release', () => {
  test.each([
    ['during a sale', { vendaEmAndamento: true }, 'Existe venda em andamento neste terminal'],
    [
      'with an open register',
      { caixaAberto: true },
      'O caixa está aberto: a atualização entra no fechamento',
    ],
  ])('waits %s, and enters once the register was closed', async (_, ocupado, motivo) => {
    const servico = iniciado();
    caixa = { ...caixa, ...ocupado };
    eventos.disponivel('1.1.0');
    eventos.progresso(41.5);
    eventos.baixada('1.1.0');
    expect(servico.estado()).toMatchObject({
      situacao: 'PRONTA',
      motivoAdiamento: motivo,
      progressoPct: 100,
    });
    expect(situacoes()).toEqual(['BAIXANDO', 'BAIXANDO', 'PRONTA']);
    expect(mudancas[1]!.progressoPct).toBe(42);

    caixa = { vendaEmAndamento: false, caixaAberto: false };
    // The second call answers true as well but starts no second countdown: the log below has a
    // single APLICANDO row, and the set-up runs once.
    expect([servico.aplicarSeSeguro(), servico.aplicarSeSeguro()]).toEqual([true, true]);
    mudancas = [];
    eventos.progresso(1);
    eventos.erro(new Error('Sem internet'));
    await vi.advanceTimersByTimeAsync(4999);
    expect([ganchos.antes.mock.calls.length, new Set(situacoes())]).toEqual([0, new Set(['APLICANDO'])]);
    await vi.advanceTimersByTimeAsync(1);
    // Five comes twice because the progress and the error arrive before the first second is over.
    // Neither moves the state away from APLICANDO; the ticks after 1 to 5 s then give 4, 3, 2, 1
    // and 0, and the set-up starts on the last.
    const segundos = [5, 5, 4, 3, 2, 1, 0];
    expect(mudancas.map(({ segundosParaReiniciar }) => segundosParaReiniciar)).toEqual(segundos);
    expect([ganchos.antes, atualizador.instalar, ganchos.depois].map(({ mock }) => mock.calls)).toEqual([
      [[]],
      [[true]],
      [[]],
    ]);
    expect(registro()).toEqual([
      ['DISPONIVEL', '1.1.0', 'Baixando em segundo plano'],
      ['BAIXADA', '1.1.0', 'Aguardando momento seguro do caixa'],
      ['ADIADA', '1.1.0', motivo],
      ['APLICANDO', '1.1.0', 'automática: caixa em estado seguro'],
      ['FEED_INACESSIVEL', '1.1.0', 'Sem internet'],
    ]);
  });

  test.each([
    ['by itself', () => {}, { caixaAberto: true }, 'O caixa está aberto: a atualização entra no fechamento'],
    [
      'on order',
      (servico: ServicoAtualizacao) => servico.aplicarAgora(true),
      { vendaEmAndamento: true },
      'Existe venda em andamento neste terminal',
    ],
  ])('begun %s, gives way to what began during the countdown', async (_, mandar, ocupado, motivo) => {
    const servico = iniciado();
    // The length of a function is its number of declared parameters. The empty one has 0, so the
    // register is closed and the download starts the countdown itself; the other has 1, so the
    // register is open, the download waits, and the order starts it.
    caixa.caixaAberto = mandar.length > 0;
    eventos.baixada('1.1.0');
    mandar(servico);
    // Four of the five seconds are gone when the sale or the opening comes, so the register has to
    // be looked at again before the end. In the second case it is open too, and the sale is the
    // reason that gets logged.
    await vi.advanceTimersByTimeAsync(4000);
    caixa = { ...caixa, ...ocupado };
    await vi.advanceTimersByTimeAsync(10_000);
    expect(mudancas.at(-1)).toMatchObject({ situacao: 'PRONTA', segundosParaReiniciar: null });
    expect(registro().at(-1)).toEqual(['ADIADA', '1.1.0', motivo]);
    expect(ganchos.antes).not.toHaveBeenCalled();

    // A counter has no closing that would try it: the next check does, since nothing has failed.
    caixa = { vendaEmAndamento: false, caixaAberto: false };
    eventos.baixada('1.1.0');
    expect(servico.estado().situacao).toBe('APLICANDO');
  });

  test('enters on the operator’s order, which never interrupts a sale', () => {
    const servico = iniciado();
    expect(servico.aplicarAgora(true)).toEqual({
      ok: false,
      erro: 'Nenhuma atualização baixada para aplicar',
    });
    caixa = { vendaEmAndamento: true, caixaAberto: true };
    eventos.baixada('1.1.0');
    expect(servico.aplicarAgora(true)).toMatchObject({
      erro: expect.stringMatching(/^Existe venda em andamento\. /),
    });
    // With the sale over, the open register still refuses a plain order; passing true is the
    // operator's confirmation and overrides that, though it did not override the sale above.
    caixa.vendaEmAndamento = false;
    expect(servico.aplicarAgora()).toMatchObject({ erro: expect.stringMatching(/^O caixa está aberto\. /) });
    expect(servico.aplicarAgora(true)).toEqual({ ok: true, dados: null });
    // The refusal because of the sale leaves a row. The one because of the open register came
    // between these two and wrote nothing.
    expect(registro().slice(-2)).toEqual([
      ['ADIADA', '1.1.0', 'Pedido manual com venda em andamento'],
      ['APLICANDO', '1.1.0', 'manual: confirmada pelo operador'],
    ]);
  });

  test('whose set-up does not start brings the old program back, which does not try it again by itself', async () => {
    iniciado();
    atualizador.instalar.mockRejectedValue(new Error('O instalador da atualização não abriu.'));
    // Both steps fail here. A failed preparation is logged but does not stop the set-up from being
    // tried; the set-up's own failure is what calls aoFalhar, and depois is left out.
    ganchos.antes.mockRejectedValue(new Error('porta presa'));
    eventos.baixada('1.1.0');
    await vi.advanceTimersByTimeAsync(5000);
    expect([ganchos.depois.mock.calls.length, ganchos.aoFalhar.mock.calls.length]).toEqual([0, 1]);
    expect(registro().slice(-2)).toEqual([
      ['PREPARO_DA_SAIDA', '1.1.0', 'porta presa'],
      ['FALHA_AO_APLICAR', '1.1.0', 'O instalador da atualização não abriu.'],
    ]);

    // A new service on the same database, as after a restart. The register is free and nothing is
    // postponed, yet the download alone no longer starts a countdown; a call to aplicarSeSeguro
    // still does.
    const reaberto = iniciado();
    eventos.baixada('1.1.0');
    expect(reaberto.estado()).toMatchObject({ situacao: 'PRONTA', motivoAdiamento: null });
    expect(reaberto.aplicarSeSeguro()).toBe(true);
  });

  test('that is no longer whole stops no service', async () => {
    const servico = iniciado();
    // This look at the file comes before antes, so a changed set-up is found while everything
    // still runs, and there is nothing for aoFalhar to bring back.
    atualizador.conferir.mockRejectedValue(new Error('mudou'));
    eventos.baixada('1.1.0');
    await vi.advanceTimersByTimeAsync(5000);
    expect(servico.estado()).toMatchObject({ situacao: 'PRONTA', ultimoErro: 'mudou' });
    expect([ganchos.antes.mock.calls.length, ganchos.aoFalhar.mock.calls.length]).toEqual([0, 0]);
  });

  test('enters when the program ends, also if that cuts its countdown short', async () => {
    const servico = iniciado();
    await servico.instalarAoSair();
    expect(atualizador.instalar).not.toHaveBeenCalled();
    eventos.baixada('1.1.0');
    // The register is free, so the download has begun a countdown. Stopping drops it: after a
    // further minute the one recorded call is that of the exit, with false, and the second exit
    // call adds none.
    servico.parar();
    await vi.advanceTimersByTimeAsync(60_000);
    await servico.instalarAoSair();
    await servico.instalarAoSair();
    expect(atualizador.instalar.mock.calls).toEqual([[false]]);
  });
});

test('does nothing in a program that was not installed, and says so', async () => {
  const servico = iniciado('1.0.0', false);
  await vi.advanceTimersByTimeAsync(7 * HORA);
  expect(await servico.verificar(true)).toMatchObject({
    situacao: 'DESLIGADA',
    ultimoResultado: 'Atualização desligada em desenvolvimento',
  });
  expect(servico.aplicarAgora(true)).toMatchObject({ erro: 'Atualização indisponível em desenvolvimento' });
  expect(registro()).toEqual([['DESLIGADA', null, 'App não empacotado (desenvolvimento)']]);
});

test('tells of a new version at every start until somebody acknowledges it', () => {
  // The first start in an empty database has no earlier version to tell of, but leaves 1.0.0
  // behind for the next to compare with.
  expect(criar('1.0.0').estado().versaoAnterior).toBeNull();
  expect(criar('1.1.0').estado().versaoAnterior).toBe('1.0.0');
  const servico = criar('1.1.0');
  expect(servico.estado().versaoAnterior).toBe('1.0.0');
  expect(servico.confirmarNovidade().versaoAnterior).toBeNull();
  expect(criar('1.1.0').estado().versaoAnterior).toBeNull();
});

test('starts and goes on where nothing can be written, and keeps the last 100 steps', () => {
  const servico = iniciado();
  for (let passo = 1; passo <= 101; passo++) eventos.emDia(`1.0.${passo}`);
  // Of 101 rows the oldest, 1.0.1, is dropped. The table is read oldest first, while the log in
  // the state is newest first and stops at 20.
  expect([registro().length, registro()[0]]).toEqual([100, ['EM_DIA', '1.0.2', null]]);
  const { log } = servico.estado();
  expect([log.length, log[0]!.versaoEncontrada]).toEqual([20, '1.0.101']);

  // SQLite refuses writes to the database from here on. The service must still start, begin the
  // countdown and tell its last result, though it can store none of them.
  t.banco.pragma('query_only = ON');
  vi.stubEnv('PDV_FEED_ATUALIZACAO', 'https://outro.invalid/');
  const semDisco = iniciado('2.0.0');
  eventos.baixada('2.1.0');
  expect(semDisco.estado()).toMatchObject({ situacao: 'APLICANDO', ultimoResultado: 'APLICANDO' });
});

describe('the feed', () => {
  const resolver = (instalacao: Partial<Instalacao>, doAmbiente = '') =>
    resolverFeed(t.banco, { ...INSTALACAO, ...instalacao }, doAmbiente);
  const canal = (nome: string) => `https://atualizacoes.invalid/pdv/canal/${nome}/`;

  // The folder after canal is what changes: the edition picks it, and the trial channel adds
  // -teste. The last address has no such folder, so it stays the same in both channels.
  test.each<[Partial<Instalacao>, estavel: string, teste: string]>([
    [{ edicao: 'CAIXA' }, canal('estavel'), canal('estavel-teste')],
    [{ edicao: 'BALCAO' }, canal('balcao'), canal('balcao-teste')],
    [{ edicao: 'CAIXA_BALCAO' }, canal('caixa-balcao'), canal('caixa-balcao-teste')],
    [{ feedPadrao: 'https://loja.invalid/pdv' }, 'https://loja.invalid/pdv', 'https://loja.invalid/pdv'],
  ])('of %j has its own folder and trial channel', async (instalacao, estavel, teste) => {
    expect(resolver(instalacao)).toBe(estavel);
    const servico = new ServicoAtualizacao({
      banco: t.banco,
      versaoInstalada: '1.0.0',
      instalacao: { ...INSTALACAO, ...instalacao },
      atualizador: null,
      estadoDoCaixa: () => caixa,
      ganchos,
    });
    expect(await servico.definirCanalTeste(true)).toMatchObject({ canal: 'teste', feed: teste });
    expect(resolver(instalacao)).toBe(teste);
    await servico.definirCanalTeste(false);
    expect(resolver(instalacao)).toBe(estavel);
    expect(registro()).toEqual([
      ['CANAL', null, `Canal de teste: ${teste}`],
      ['CANAL', null, `Canal dos clientes: ${estavel}`],
    ]);
  });

  test('given to one run stays in the next ones, but never in a staging build', () => {
    expect(resolver({}, ' http://127.0.0.1/ ')).toBe('http://127.0.0.1/');
    expect(resolver({})).toBe('http://127.0.0.1/');
    const homologacao = { homologacao: true };
    // Staging passes over both the address given and the one stored, and puts its own folder in
    // place of estavel. Its feedAtualizacao does count, and so does the stored trial channel.
    expect(resolver(homologacao, 'http://127.0.0.1/')).toBe(canal('homologacao'));
    gravarConfiguracao(t.banco, 'canalAtualizacao', 'teste');
    const feedAtualizacao = 'https://outra.invalid/canal/homologacao/';
    expect(resolver({ ...homologacao, feedAtualizacao })).toBe(
      'https://outra.invalid/canal/homologacao-teste/',
    );
    expect(lerConfiguracao(t.banco, 'feedAtualizacao', '')).toBe('http://127.0.0.1/');
  });
});
