/*
 * Checks the in-memory provider without any network. Each test builds a provider of its own,
 * passes it small XML fragments around the same key, and compares the answers with the counters
 * and the stored authorisations.
 */
import { expect, test } from 'vitest';
import { type ComportamentoSefaz, ProvedorSefazSimulado } from './simulado';

/**
 * Has to be a key that `decomporChave` accepts, because `semear` is called with it below.
 */
const CHAVE = '35260898765432000100650010000001231876543217';
const NOTA = `<NFe><infNFe Id="NFe${CHAVE}" versao="4.00"></infNFe></NFe>`;
const EVENTO = `<evento><chNFe>${CHAVE}</chNFe></evento>`;

test('authorises a key once, and finds it again after a lost answer', async () => {
  const sefaz = new ProvedorSefazSimulado({ tipo: 'ENVIA_E_SOME' });
  // The event comes before any authorisation, so the key is still unknown: 217.
  expect(await sefaz.enviarEvento(EVENTO, '1')).toMatchObject({ codigo: 217 });
  expect(await sefaz.transmitir(NOTA, '1')).toMatchObject({ ok: false, fase: 'RESPOSTA' });
  // The lost answer brought no protocol, so it is read from the state and then compared with what
  // the consultation finds.
  const { protocolo } = sefaz.estado.autorizadas.get(CHAVE)!;
  expect(await sefaz.consultarProtocolo(CHAVE)).toMatchObject({ codigo: 100, protocolo });
  sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  expect(await sefaz.transmitir(NOTA, '1')).toMatchObject({ codigo: 204, protocolo: null });
  expect(await sefaz.enviarEvento(EVENTO, '1')).toMatchObject({ codigo: 135 });
  expect(await sefaz.inutilizar('<inutNFe/>')).toMatchObject({ codigo: 102 });
  // The event refused with 217 and the transmission without an answer are counted like the others.
  expect(sefaz.chamadas).toEqual({ transmitir: 2, status: 0, consulta: 1, evento: 2, inutilizacao: 1 });
  // `inutilizar` has no batch, so '1' is left from the event before it.
  expect(sefaz.ultimoEnvio).toEqual({ lote: '1', xml: '<inutNFe/>' });
});

// Each row holds the behaviour, the expected answer to a transmission and the expected status.
// Duplicates and rejections concern the note alone, so the status stays 107.
test.each<[ComportamentoSefaz, object, object]>([
  [{ tipo: 'SEM_CONEXAO' }, { fase: 'CONEXAO' }, { fase: 'CONEXAO' }],
  [{ tipo: 'PARALISADO' }, { codigo: 108, chaveAcesso: CHAVE }, { codigo: 108, emOperacao: false }],
  [{ tipo: 'DUPLICIDADE' }, { codigo: 204 }, { codigo: 107, emOperacao: true }],
  [{ tipo: 'REJEITA', codigo: 371 }, { codigo: 371, mensagem: 'Rejeição' }, { codigo: 107 }],
  [{ tipo: 'REJEITA', codigo: 610, mensagem: 'Total' }, { codigo: 610, mensagem: 'Total' }, { codigo: 107 }],
])('behaves as told: %o', async (comportamento, transmissao, status) => {
  const sefaz = new ProvedorSefazSimulado(comportamento);
  expect(await sefaz.transmitir(NOTA, '1')).toMatchObject(transmissao);
  expect(await sefaz.consultarStatus()).toMatchObject(status);
  expect(sefaz.estado.autorizadas.size).toBe(0);
});

test('authorises nothing without a key, and takes a seeded one for authorised', async () => {
  const sefaz = new ProvedorSefazSimulado();
  expect(await sefaz.transmitir('<NFe></NFe>', '1')).toEqual({
    ok: false,
    fase: 'RESPOSTA',
    erro: 'XML enviado sem chave de acesso.',
  });
  // Dropping the first digit leaves 43, and the error comes before anything is stored.
  expect(() => sefaz.semear(CHAVE.slice(1))).toThrow('A chave de acesso tem 44 dígitos.');
  sefaz.semear(CHAVE);
  // The behaviour here is the default `AUTORIZA`, so the 204 comes from the seeded key.
  expect(await sefaz.transmitir(NOTA, '1')).toMatchObject({ codigo: 204 });
});
