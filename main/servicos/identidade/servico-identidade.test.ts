/*
 * Tests the identity service as a whole, with a test database and a back office that answers over
 * HTTP. Each test starts from a paired identity in the database, and abrir builds a service from
 * what is stored there, so calling it again stands for a restart of the program. The flag
 * vendaVazia decides whether blocking would cut a sale.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { lerConfiguracao } from '../../dados/configuracao';
import { acessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { gravarIdentidade, identidadeDeDesenvolvimento, lerIdentidade } from './identidade';
import { MENSAGEM_REVOGADO } from './pareamento';
import {
  ATRASO_PRIMEIRA_CONFERENCIA_MS,
  INTERVALO_REAVALIAR_BLOQUEIO_MS,
  MENSAGEM_NAO_RECONHECIDO,
  ServicoIdentidade,
} from './servico-identidade';

let teste: BancoDeTeste;
let retaguarda: Retaguarda;
/**
 * Read through a closure at each question, so a test can open or end a sale while the service is
 * running.
 */
let vendaVazia: boolean;

beforeEach(async () => {
  teste = abrirBancoDeTeste();
  retaguarda = await iniciarRetaguarda();
  vendaVazia = true;
  const { url: urlRetaguarda, token } = retaguarda;
  // The development identity supplies a complete record, but its origin has to change: with
  // DESENVOLVIMENTO the service would answer without asking the back office.
  gravarIdentidade(teste.banco, {
    ...identidadeDeDesenvolvimento(),
    origem: 'PAREAMENTO',
    urlRetaguarda,
    token,
  });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  await retaguarda.fechar();
  teste.fechar();
});

const abrir = () => {
  const identidade = lerIdentidade(teste.banco)!;
  const acesso = acessoRetaguarda(teste.banco, identidade);
  return new ServicoIdentidade(teste.banco, identidade, acesso, '1.0', () => vendaVazia);
};

test('blocks a revoked terminal once its sale is over, also at the next start, and frees it again', async () => {
  // Only the intervals are faked. The requests to the server need the real timers to finish.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const servico = abrir();
  const avisos: unknown[] = [];
  servico.iniciar(({ fase, motivoBloqueio }) => avisos.push([fase, motivoBloqueio]));
  vendaVazia = false;
  retaguarda.terminais.revogado = true;
  await servico.conferir();
  // The revocation is already in force and stored, but the open sale holds the screen back.
  expect([servico.revogado(), servico.fase()]).toEqual([true, 'PRONTO']);

  // Two rounds pass with the sale open and tell nobody. Once it is over, the first of the next
  // three rounds announces the block and ends the interval, so BLOQUEADO appears once and not
  // three times.
  vi.advanceTimersByTime(2 * INTERVALO_REAVALIAR_BLOQUEIO_MS);
  vendaVazia = true;
  vi.advanceTimersByTime(3 * INTERVALO_REAVALIAR_BLOQUEIO_MS);
  expect(avisos).toEqual([
    ['PRONTO', null],
    ['BLOQUEADO', MENSAGEM_REVOGADO],
  ]);
  servico.parar();

  // A new service that knows only the database: the block must come from the stored revogadoEm.
  const reaberto = abrir();
  expect(reaberto.estado()).toMatchObject({ fase: 'BLOQUEADO', motivoBloqueio: MENSAGEM_REVOGADO });
  retaguarda.terminais.revogado = false;
  expect(await reaberto.conferir()).toMatchObject({
    fase: 'PRONTO',
    identidade: { nomeTerminal: 'CAIXA 01' },
  });
  expect(lerIdentidade(teste.banco)).toMatchObject({ revogadoEm: null, nomeTerminal: 'CAIXA 01' });
});

test('asks to be paired again when the back office no longer knows its token, and sells on without a network', async () => {
  const servico = abrir();
  retaguarda.falhar({ recusar: { status: 500 } });
  expect(await servico.conferir()).toMatchObject({
    fase: 'PRONTO',
    ultimoRetorno: 'A retaguarda respondeu 500.',
  });
  // Unlike the 500 before it, a 401 is a verdict on the token and blocks, since no sale is open.
  retaguarda.falhar({ recusar: { status: 401 } });
  expect(await servico.conferir()).toMatchObject({
    fase: 'BLOQUEADO',
    motivoBloqueio: MENSAGEM_NAO_RECONHECIDO,
  });
  const { revogadoEm } = lerIdentidade(teste.banco)!;
  await servico.conferir();
  // A repeated 401 must not move the time of the block: a terminal that is already revoked is not
  // written again.
  expect(lerIdentidade(teste.banco)!.revogadoEm).toBe(revogadoEm);
});

test('keeps the colour and the lock time that the check brings, and the address given to this run', async () => {
  vi.stubEnv('PDV_URL_RETAGUARDA', retaguarda.url);
  // A name under .invalid never resolves, so the check can only succeed through the address of
  // this run.
  gravarIdentidade(teste.banco, { ...lerIdentidade(teste.banco)!, urlRetaguarda: 'https://antiga.invalid' });
  // The minutes come as text here, which inteiro also reads.
  const seguranca = { bloqueioInatividadeMinutos: '15' };
  Object.assign(retaguarda.terminais.cadastroExtra, { tema: { corMarca: '#102030' }, seguranca });
  await abrir().conferir();
  const chaves = ['corRetaguarda', 'bloqueioInatividadeMinutos', 'urlRetaguarda'];
  expect(chaves.map(chave => lerConfiguracao(teste.banco, chave, ''))).toEqual([
    '#102030',
    '15',
    retaguarda.url,
  ]);
  // The address of the run goes to the configuration alone; the identity keeps the one that it was
  // paired with.
  expect(lerIdentidade(teste.banco)!.urlRetaguarda).toBe('https://antiga.invalid');
});

test('leaves a terminal that was paired anew alone when the answer to the old one comes late', async () => {
  const servico = abrir();
  // Another device id is what marks this record as a new pairing.
  const nova = { ...lerIdentidade(teste.banco)!, dispositivoId: 'novo', nomeTerminal: 'CAIXA 2' };
  // Stores the new pairing while the request of the old one is under way, so the revocation in the
  // answer arrives too late and the service must drop it instead of writing.
  const antesDeResponder = () => gravarIdentidade(teste.banco, nova);
  retaguarda.falhar({ antesDeResponder });
  retaguarda.terminais.revogado = true;
  await servico.conferir();
  expect(lerIdentidade(teste.banco)).toMatchObject({ nomeTerminal: 'CAIXA 2', revogadoEm: null });
});

test.each([
  ['DESENVOLVIMENTO', 'Identidade de desenvolvimento: nada é conferido na retaguarda.'],
  ['BALCAO_LOJA', 'Balcão da loja: fala só com o caixa do balcão.'],
] as const)('never asks about an identity of origin %s', async (origem, ultimoRetorno) => {
  vi.useFakeTimers();
  gravarIdentidade(teste.banco, { ...lerIdentidade(teste.banco)!, origem });
  const servico = abrir();
  servico.iniciar(() => {});
  // Moves past the moment of the first automatic check, which would have fired by now had iniciar
  // scheduled one.
  vi.advanceTimersByTime(ATRASO_PRIMEIRA_CONFERENCIA_MS);
  expect(await servico.conferir()).toMatchObject({ fase: 'PRONTO', ultimoRetorno });
  expect(retaguarda.chamadas).toEqual([]);
});
