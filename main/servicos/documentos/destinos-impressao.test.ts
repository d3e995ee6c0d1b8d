import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DestinoImpressao } from '../../../compartilhado/impressao-documentos';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarDestinos, imprimirTextoPorDestino, lerDestino, lerDestinos } from './destinos-impressao';
import { criarFilaDeImpressao } from './fila-segundo-plano';
import { bytesTermicaWindows, htmlDeTexto } from './pagina/pagina-texto';

let t: BancoDeTeste;
beforeEach(() => {
  t = abrirBancoDeTeste();
});
afterEach(() => t.fechar());

const destino = (documento: string, formato: string, impressora = '') =>
  ({ documento, formato, impressora }) as DestinoImpressao;

test('keeps where each document goes; the voucher follows the quotes until it has its own place', () => {
  expect(lerDestinos(t.banco)).toEqual([
    destino('CUPOM', 'TERMICA'),
    destino('DAV', 'TERMICA'),
    destino('RECIBO_QUITACAO', 'TERMICA'),
    destino('RESUMO_FECHAMENTO', 'TERMICA'),
    destino('COMPROVANTE_CAIXA', 'TERMICA'),
  ]);
  expect(gravarDestinos(t.banco, [destino('DAV', 'A4', ' Laser ')])).toBeNull();
  expect(lerDestino(t.banco, 'COMPROVANTE_CAIXA')).toEqual(destino('COMPROVANTE_CAIXA', 'A4', 'Laser'));
  gravarDestinos(t.banco, [destino('COMPROVANTE_CAIXA', 'LASER', 'Outra')]);
  expect(lerDestino(t.banco, 'COMPROVANTE_CAIXA')).toEqual(destino('COMPROVANTE_CAIXA', 'TERMICA'));
});

test('stores all of them or none', () => {
  const antes = lerDestinos(t.banco);
  const destinos = [destino('CUPOM', 'A4', 'Laser'), destino('DAV', 'A4', ' ')];
  expect(gravarDestinos(t.banco, destinos)).toBe(
    'Escolha a impressora do Windows onde dav / orçamento vai sair.',
  );
  expect(() => gravarDestinos(t.banco, [destinos[0]!, destino('NOTA', 'TERMICA')])).toThrow(
    'desconhecido: NOTA',
  );
  expect(lerDestinos(t.banco)).toEqual(antes);
});

const MOTIVO = 'Não foi possível imprimir resumo do fechamento em Laser: sem papel. Saiu na térmica.';
const SEM_IMPRESSORA = expect.stringContaining('Nenhuma impressora configurada para resumo do fechamento');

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
        expect([html.includes('TOTAL &lt;b&gt; &amp; 5'), papel]).toEqual([true, 'A4']);
        saiu.push(impressora);
      },
    },
  });
  await fila.aguardarVazia();
  expect({ saiu, avisos }).toEqual({ saiu: caso.saiu, avisos: caso.avisos });
});

test('carries a thermal text to a thermal printer of the system, condensed and without opening the drawer', () => {
  const pagina = htmlDeTexto('Título', 'Pão\nR$ 1,00', 'TERMICA_WINDOWS');
  const bytes = bytesTermicaWindows(pagina)!.toString('latin1');
  expect(bytes).toContain('Pao\nR$ 1,00');
  expect(bytes.split('\x1bM\x01')).toHaveLength(2);
  expect(bytes).not.toContain('\x1bp');
  expect(htmlDeTexto('', '<<FONTE_B>>\nPão\nR$ 1,00', 'TERMICA_WINDOWS')).toBe(pagina);
  for (const outra of [pagina.replaceAll('"', "'"), pagina.replace('<meta name', '<meta id="a" name')]) {
    expect(bytesTermicaWindows(outra)).toBeNull();
  }
});
