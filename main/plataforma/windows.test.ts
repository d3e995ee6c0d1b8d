import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { documentoDoEndereco } from './pagina';
import { argumentosDaImpressao, argumentosDoInicio, imprimirNoWindows, programaDaImpressao } from './windows';

test('a impressão no Windows vai calada para a impressora escolhida, no tamanho do documento', () => {
  expect(existsSync(programaDaImpressao())).toBe(true);
  const inicio = ['-print-to', 'Laser do "balcão"', '-silent', '-print-settings'];
  const argumentos = (papel: Parameters<typeof argumentosDaImpressao>[2]) =>
    argumentosDaImpressao('C:\\a b.pdf', 'Laser do "balcão"', papel);
  expect(argumentos('A4')).toEqual([...inicio, 'noscale,paper=A4', 'C:\\a b.pdf']);
  const formulario = { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
  expect(argumentos(formulario)).toEqual([...inicio, 'noscale', 'C:\\a b.pdf']);
});

test('uma impressora que o Windows recusa é dita em palavras, sem o caminho do programa', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(imprimirNoWindows('falta.pdf', 'Laser que não há', 'A4', 20_000)).rejects.toThrow(
    /^A impressora recusou o documento$/,
  );
});

test('o início com o Windows é um comando entre aspas na chave do próprio usuário', () => {
  const chave = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';
  const comando = ['C:\\Program Files\\nodejs\\node.exe', 'C:\\PDV\\index.js', '--segundo-plano'];
  const linha = '"C:\\Program Files\\nodejs\\node.exe" "C:\\PDV\\index.js" "--segundo-plano"';
  const ligar = ['add', chave, '/v', 'Trelvo Balcao', '/t', 'REG_SZ', '/d', linha, '/f'];
  expect(argumentosDoInicio('Trelvo Balcao', comando)).toEqual(ligar);
  expect(argumentosDoInicio('Trelvo Balcao', false)).toEqual(['delete', chave, '/v', 'Trelvo Balcao', '/f']);
});

test('a página do programa é reconhecida também quando ele foi aberto por "c:", com letra pequena', () => {
  const pedida = documentoDoEndereco('file:///c:/PDV/dist/renderer/index.html');
  expect(documentoDoEndereco('file:///C:/PDV/dist/renderer/index.html#inicio')).toBe(pedida);
  expect(documentoDoEndereco('file:///D:/PDV/dist/renderer/index.html')).not.toBe(pedida);
});
