// What only Windows runs, kept as data so that tests elsewhere can read it.

export const LISTAR_IMPRESSORAS = [
  '-NoProfile',
  '-NonInteractive',
  '-Command',
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8; Get-Printer | ForEach-Object { $_.Name }',
];

const CHAVE_DE_INICIO = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';

/** Arguments of `reg` that write the command run at every login, or take it away. */
export function argumentosDoInicio(nome: string, comando: string[] | false): string[] {
  if (!comando) return ['delete', CHAVE_DE_INICIO, '/v', nome, '/f'];
  const linha = comando.map(parte => `"${parte}"`).join(' ');
  return ['add', CHAVE_DE_INICIO, '/v', nome, '/t', 'REG_SZ', '/d', linha, '/f'];
}
