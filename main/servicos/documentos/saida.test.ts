/*
 * Checks where a printed text ends up, given the store's settings and how the printer behaves. The
 * first test runs the whole path from the settings table through a real background queue, with
 * fake printers that record what reached them. The others look at the thermal page that is carried
 * as HTML, and at the message after a test print. Each test gets a fresh test database, closed
 * again afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { criarFilaDeImpressao } from './fila-segundo-plano';
import { bytesTermicaWindows, htmlDeTexto } from './pagina/pagina-texto';
import { imprimirTextoPorDestino, testarDestino } from './saida';

let t: BancoDeTeste;
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  t = abrirBancoDeTeste();
});
afterEach(() => {
  vi.restoreAllMocks();
  t.fechar();
});

/**
 * The document's label in lower case, the printer, then the message of the error that the fake
 * printer throws.
 */
const MOTIVO = 'Não foi possível imprimir resumo do fechamento em Laser: sem papel. Saiu na térmica.';
const SEM_IMPRESSORA = expect.stringContaining('Nenhuma impressora configurada para resumo do fechamento');

// A printer name of one space counts as none, so the text comes out on the thermal printer with a
// notice.
test.each([
  { caso: 'thermal', formato: 'TERMICA', impressora: '', saiu: ['térmica'], avisos: [] },
  { caso: 'system', formato: 'A4', impressora: 'Laser', saiu: ['Laser'], avisos: [] },
  {
    caso: 'refused',
    formato: 'A4',
    impressora: 'Laser',
    recusa: 'sem papel',
    saiu: ['térmica'],
    avisos: [MOTIVO],
  },
  { caso: 'no printer', formato: 'A4', impressora: ' ', saiu: ['térmica'], avisos: [SEM_IMPRESSORA] },
])('prints a text where the store said, or on the thermal printer with a notice: $caso', async caso => {
  const gravar = t.banco.prepare(`INSERT INTO configuracao VALUES (?, ?, '')`);
  gravar.run('resumoFechamentoImpressao', caso.formato);
  gravar.run('resumoFechamentoImpressora', caso.impressora);
  const fila = criarFilaDeImpressao();
  const saiu: string[] = [];
  const avisos: string[] = [];
  await imprimirTextoPorDestino(t.banco, {
    documento: 'RESUMO_FECHAMENTO',
    titulo: 'Resumo',
    texto: 'TOTAL <b> & 5',
    termica: async () => saiu.push('térmica'),
    windows: {
      enfileirarImpressao: fila.enfileirar,
      avisarImpressao: texto => avisos.push(texto),
      imprimirDocumento: async (html, { impressora, papel }) => {
        if (caso.recusa) throw new Error(caso.recusa);
        // A mismatch here throws inside the print job, so it would show up below as a thermal
        // fallback with a notice.
        expect([html.includes('TOTAL &lt;b&gt; &amp; 5'), papel]).toEqual([true, 'A4']);
        saiu.push(impressora);
      },
    },
  });
  // Printing through the queue returns before the job has run; without this wait the lists could
  // still be empty.
  await fila.aguardarVazia();
  expect({ saiu, avisos }).toEqual({ saiu: caso.saiu, avisos: caso.avisos });
});

test('carries a thermal text to a thermal printer of the system, condensed and without opening the drawer', () => {
  const pagina = htmlDeTexto('Título', 'Pão\nR$ 1,00', 'TERMICA_WINDOWS');
  const bytes = bytesTermicaWindows(pagina)!.toString('latin1');
  expect(bytes).toContain('Pao\nR$ 1,00');
  // Two pieces mean that the command for the condensed font occurs exactly once.
  expect(bytes.split('\x1bM\x01')).toHaveLength(2);
  expect(bytes).not.toContain('\x1bp');
  // A text that already starts with the marker gets no second one, and the title leaves no trace
  // in the page.
  expect(htmlDeTexto('', '<<FONTE_B>>\nPão\nR$ 1,00', 'TERMICA_WINDOWS')).toBe(pagina);
  for (const outra of [pagina.replaceAll('"', "'"), pagina.replace('<meta name', '<meta id="a" name')]) {
    expect(bytesTermicaWindows(outra)).toBeNull();
  }
});

// Just the answer `FALTA` raises the alert: a form number or null stays silent. The thermal row
// stays silent even with `FALTA`, because `testarDestino` returns before it asks.
test.each([
  { formato: 'MATRICIAL_FX890', formulario: 'FALTA', falta: '24 x 14 cm' },
  { formato: 'MATRICIAL', formulario: 'FALTA', falta: '24,13 x 13,97 cm' },
  { formato: 'MATRICIAL', formulario: 266, falta: null },
  { formato: 'MATRICIAL', formulario: null, falta: null },
  { formato: 'TERMICA_WINDOWS', formulario: 'FALTA', falta: null },
] as const)(
  'says after a test which form to create in Windows: %o',
  async ({ formato, formulario, falta }) => {
    const windows = {
      imprimirDocumento: async () => {},
      enfileirarImpressao: () => {},
      avisarImpressao: () => {},
    };
    const destino = { documento: 'DAV', formato, impressora: 'Epson' } as const;
    const { mensagem, alerta } = await testarDestino(
      destino,
      async () => {},
      windows,
      async () => formulario,
    );
    expect(mensagem).toMatch(/^Teste enviado para Epson\./);
    // Takes the size out of the message, so 240 000 micrometres must read as 24 and 241 300 as
    // 24,13.
    expect([/formulário de (.+):/.exec(mensagem)?.[1] ?? null, alerta ?? false]).toEqual([
      falta,
      falta !== null,
    ]);
  },
);
