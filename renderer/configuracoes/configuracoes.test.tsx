// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { ConfiguracaoDispositivo } from '../../compartilhado/api';
import { abrirPagina, clicar } from '../../testes/apoio/pagina-aberta';
import { ATUALIZACAO_EM_DIA, criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

/**
 * The async act lets the updates that follow the change settle before the next step. The void
 * drops fireEvent's boolean result.
 */
const escrever = (campo: HTMLElement, value: string) =>
  act(async () => void fireEvent.change(campo, { target: { value } }));
/**
 * Printer and scale use the same label texts, so a field is found by its position: the printer
 * group comes first on the page. Changing the order of the groups means changing these indexes.
 */
const [naImpressora, naBalanca] = [0, 1];
const escolher = (qual: number, rotulo: string, valor: string) =>
  escrever(screen.getAllByLabelText(rotulo)[qual]!, valor);
const resposta = () => document.querySelector('.config-resposta')?.textContent;

/**
 * Opens the settings on a faked program and returns the lookup of recorded calls. The hardware
 * methods are merged one by one over the defaults, but a key in outros replaces its whole entry: a
 * test that passes caixa must give fechamentoAsCegas again.
 */
async function abrir(
  impressora: ConfiguracaoDispositivo | null = null,
  hardware: Roteiro['hardware'] = {},
  outros: Roteiro = {},
) {
  const falso = criarPdvFalso({
    hardware: {
      dispositivos: async () => [],
      configuracao: async () => ({ impressora, balanca: null, impressoraReal: false, balancaReal: false }),
      portasSeriais: async () => ['COM3'],
      salvarConfiguracao: async () => ({
        ok: true,
        dados: { mensagem: 'Configuração salva e dispositivo reaberto.' },
      }),
      ...hardware,
    },
    dav: { impressoras: async () => [] },
    caixa: { fechamentoAsCegas: async () => true },
    backup: { estado: async () => ({ ultimaCopiaEm: null, pasta: 'C:\\b', erro: null, emAndamento: false }) },
    ...outros,
  });
  const { feitas } = await abrirPagina(falso);
  // The screen is reached by its shortcut, Ctrl+H, as an operator would open it.
  await act(async () => void fireEvent.keyDown(document.body, { key: 'h', ctrlKey: true }));
  return feitas;
}

test('stores a printer with the usual values, and one that is switched off as not active', async () => {
  const feitas = await abrir();
  // Saved untouched: the connection is still SIMULADO, so the last argument, the active flag, is
  // expected to be false.
  await clicar('Salvar impressora');
  await escolher(naImpressora, 'Como está ligada', 'REDE');
  await escrever(screen.getByLabelText('Endereço IP'), '192.168.0.50');
  // Number('abc') is NaN, so numero falls back to 9100, which is the port expected in the second
  // record.
  await escrever(screen.getByLabelText('Porta'), 'abc');
  await clicar('Salvar impressora');
  // The record carries every printer field whatever the connection is, which is why serial is
  // expected for a network printer too.
  const usual = {
    host: '',
    porta: 9100,
    fila: '',
    serial: { porta: 'COM1', baudRate: 9600 },
    colunas: 48,
    colunasCondensada: 64,
    alturaDobrada: false,
    semAcentos: true,
    possuiGuilhotina: true,
    linhasAntesDoCorte: 6,
    paginaDeCodigo: 'CP860',
    possuiGaveta: true,
  };
  expect(feitas('hardware.salvarConfiguracao')).toEqual([
    ['impressora', 'SIMULADO', usual, false],
    ['impressora', 'REDE', { ...usual, host: '192.168.0.50' }, true],
  ]);
});

test('keeps what it has no field for, and a port that the computer no longer lists', async () => {
  const guardada = {
    conexao: 'SERIAL',
    ativo: true,
    serial: { porta: 'COM7', baudRate: 19_200, paridade: 'even' },
    pinoGaveta: 5,
  } as const;
  const feitas = await abrir(guardada);
  const portas = [...screen.getByLabelText<HTMLSelectElement>('Porta COM').options];
  // COM7 is in use but missing from the listed ['COM3'], so comAEmUso puts it in front.
  expect(portas.map(({ value }) => value)).toEqual(['COM7', 'COM3']);
  await clicar('Salvar impressora');
  // The printer form has no speed field, so 19200 is written as 9600, while paridade and
  // pinoGaveta come through from the stored record.
  expect(feitas('hardware.salvarConfiguracao')[0]![2]).toMatchObject({
    serial: { porta: 'COM7', baudRate: 9600, paridade: 'even' },
    pinoGaveta: 5,
  });
});

test('does not overwrite the stored devices when they could not be read', async () => {
  await abrir(null, { configuracao: () => Promise.reject(new Error('Banco ocupado.')) });
  expect(resposta()).toContain('Banco ocupado.');
  // The pattern matches both save buttons, printer and scale; a failed read has to disable the two
  // of them.
  const salvar = screen.getAllByRole<HTMLButtonElement>('button', { name: /^Salvar/ });
  expect(salvar.map(({ disabled }) => disabled)).toEqual([true, true]);
});

test('saves one device at a time, and says beside the title what came of it', async () => {
  // Receives the resolve function of the pending save, so the test decides when the answer
  // arrives.
  let responder = (_: { ok: false; erro: string }) => {};
  const feitas = await abrir(null, {
    salvarConfiguracao: () => new Promise(pronto => (responder = pronto)),
    lerPesoBalanca: async () => ({ ok: true, dados: { pesoMilesimos: 1250, estavel: true } }),
  });
  await escolher(naBalanca, 'Como está ligada', 'SERIAL');
  const salvar = screen.getByRole('button', { name: 'Salvar balança' });
  // Both clicks fall in one act, before the first save has been answered, and just one call may be
  // recorded.
  await act(async () => {
    fireEvent.click(salvar);
    fireEvent.click(salvar);
  });
  await act(async () => responder({ ok: false, erro: 'O disco está cheio.' }));
  const serial = { porta: 'COM2', baudRate: 9600 };
  expect(feitas('hardware.salvarConfiguracao')).toEqual([
    ['balanca', 'SERIAL', { host: '', porta: 9001, serial, protocolo: 'TOLEDO_9091' }, true],
  ]);
  expect(resposta()).toBe('O disco está cheio.');
  // The choice must survive a failed save, so that the operator can try again without filling in
  // the form anew.
  expect(screen.getAllByLabelText<HTMLSelectElement>('Como está ligada')[naBalanca]!.value).toBe('SERIAL');
  await clicar('Testar leitura');
  // The scale answers in thousandths: 1250 is shown as 1.250 kg.
  expect(resposta()).toBe('Peso lido: 1.250 kg');
});

test('shows the setting that is in force, whatever was ticked', async () => {
  await abrir(
    null,
    {},
    {
      caixa: { fechamentoAsCegas: async () => true, definirFechamentoAsCegas: async () => false },
      atualizacao: {
        // With this feed in place of the usual one, the test updates box starts ticked.
        estado: async () => ({ ...ATUALIZACAO_EM_DIA, feed: 'https://exemplo/pdv-teste/' }),
        definirCanalTeste: async () => ATUALIZACAO_EM_DIA,
      },
    },
  );
  const teste = screen.getByLabelText<HTMLInputElement>('Receber atualizações de teste');
  const asCegas = screen.getByLabelText<HTMLInputElement>('Fechamento às cegas');
  expect([teste.checked, asCegas.checked]).toEqual([true, true]);
  await act(async () => void fireEvent.click(teste));
  await act(async () => void fireEvent.click(asCegas));
  expect([teste.checked, asCegas.checked]).toEqual([false, false]);
});
