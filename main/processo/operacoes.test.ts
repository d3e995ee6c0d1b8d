/*
 * Starts a whole process, records every channel that gets a handler and compares them with the
 * operations the page's bridge offers.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { PONTE } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { lerAmbiente } from './ambiente';
import { criarProcesso } from './estado';
import { iniciar } from './partida';
import { encerrarServicos } from './saida';

test('answers every operation that the page may ask for', async () => {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-operacoes-'));
  const ambiente = { ...lerAmbiente({}, []), caminhoBanco: path.join(pasta, 'pdv.sqlite') };
  const processo = criarProcesso(ambiente, new PlataformaEmMemoria());
  const atendidos = new Set<string>();
  // The original is kept and still called, so the start runs as usual. The replacement has to be
  // in place before iniciar registers the channels.
  const { tratar } = processo.ponte;
  processo.ponte.tratar = (canal, tratador) => {
    atendidos.add(canal);
    tratar(canal, tratador);
  };
  await iniciar(processo);
  await encerrarServicos(processo);
  rmSync(pasta, { recursive: true, force: true });

  // Names such as aoMudar or aoAvisar are notices sent to the page, which need no handler. Any
  // other operation without one is listed by name in the failure.
  const faltam = Object.values(PONTE)
    .flatMap(canais => Object.entries(canais))
    .filter(([operacao, canal]) => !/^ao[A-Z]/.test(operacao) && !atendidos.has(canal));
  expect(faltam).toEqual([]);
});
