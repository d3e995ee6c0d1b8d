/*
 * Follows the decision on starting with Windows from the stored settings to the call that
 * registers the entry. Settings are written, read back as a state, and passed on with a fake
 * `registrar` that records its calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao } from '../../dados/configuracao';
import { configurarInicioComWindows, lerInicializacaoServidor } from './inicio-com-windows';

let teste: BancoDeTeste;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

const SERVIDOR = { lojaServidorAtivo: '1', lojaChave: 'A1B2C3' };

// The option counts as on when it isn't stored, so only an explicit '0' turns it off. A key of
// blanks counts as none.
test.each([
  { caso: 'store server', valores: SERVIDOR, ligado: true },
  { caso: 'option switched off', valores: { ...SERVIDOR, iniciarComWindows: '0' }, ligado: false },
  { caso: 'blank key', valores: { ...SERVIDOR, lojaChave: '  ' }, ligado: false },
  { caso: 'counter', valores: { ...SERVIDOR, modoTerminal: 'BALCAO' }, ligado: false },
  { caso: 'ordinary register', valores: {}, ligado: false },
])('decides on the start with Windows: $caso', async ({ valores, ligado }) => {
  for (const [chave, valor] of Object.entries(valores)) gravarConfiguracao(teste.banco, chave, valor);
  const estado = lerInicializacaoServidor(teste.banco);
  const registrar = vi.fn(async () => {});
  const instalado = { plataforma: 'win32', empacotado: true, nome: 'Trelvo Mercado' };
  // A run from the sources and one on Linux return before registering.
  await configurarInicioComWindows(estado, { ...instalado, empacotado: false }, registrar);
  await configurarInicioComWindows(estado, { ...instalado, plataforma: 'linux' }, registrar);
  await configurarInicioComWindows(estado, instalado, registrar);
  const entrada = { ligado, nome: 'Trelvo Mercado', argumentos: ['--segundo-plano'] };
  // Exactly one call, also with `ligado` false: that is how an earlier entry gets taken away.
  expect(registrar.mock.calls).toEqual([[entrada]]);
});
