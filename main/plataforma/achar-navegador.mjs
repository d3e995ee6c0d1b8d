// Plain JavaScript: the set-up asks it before anything is installed or built.
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NO_CAMINHO = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
];

/**
 * The first program of that name in the folders of PATH, or null.
 * @param {string} nome
 * @returns {string | null}
 */
export function noCaminho(nome) {
  const pastas = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return pastas.map(pasta => join(pasta, nome)).find(caminho => existsSync(caminho)) ?? null;
}

/**
 * The browser that shows the window: `PDV_NAVEGADOR` when set, otherwise one that the computer already has.
 * @returns {string | null}
 */
export function acharNavegador() {
  const escolhido = process.env.PDV_NAVEGADOR;
  if (escolhido) return existsSync(escolhido) ? escolhido : null;
  if (process.platform === 'win32') {
    const bases = ['ProgramFiles(x86)', 'ProgramFiles', 'LOCALAPPDATA'].map(nome => process.env[nome] ?? '');
    const programas = ['Microsoft\\Edge\\Application\\msedge.exe', 'Google\\Chrome\\Application\\chrome.exe'];
    const caminhos = programas.flatMap(programa => bases.filter(Boolean).map(base => join(base, programa)));
    return caminhos.find(caminho => existsSync(caminho)) ?? null;
  }
  if (process.platform === 'darwin') {
    const programas = ['Google Chrome', 'Chromium', 'Microsoft Edge'];
    return programas.map(nome => `/Applications/${nome}.app/Contents/MacOS/${nome}`).find(existsSync) ?? null;
  }
  for (const nome of NO_CAMINHO) {
    const caminho = noCaminho(nome);
    if (caminho) return caminho;
  }
  return null;
}
