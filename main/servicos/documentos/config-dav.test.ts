/*
 * Checks the settings for quotes and receipts against a test database: what reading gives back for
 * absent or senseless texts, and that a save writes the whole entry or nothing. Each test opens
 * its own database and closes it on its last line.
 */
import { expect, test } from 'vitest';
import type { ConfiguracaoDav, EntradaConfiguracaoDav } from '../../../compartilhado/api';
import { abrirBancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao } from '../../dados/configuracao';
import { gravarConfigDav, lerConfigDav } from './config-dav';

/**
 * What an empty store reads as. It is compared whole, so a setting added to the type has to be
 * added here too.
 */
const PADRAO: ConfiguracaoDav = {
  mostrarNaVenda: true,
  validadeDias: 0,
  impressao: 'TERMICA',
  impressora: '',
  margemSuperiorFx890Mm: 10,
  letraNativaFx890: false,
  letraFx890: 'roman',
  negritoFx890: false,
  perguntarFaturar: 'NUNCA',
  mostrarCopiaDav: true,
  cupomImpressao: 'TERMICA',
  cupomImpressora: '',
};

test('reads the default wherever a stored setting makes no sense', () => {
  const { banco, fechar } = abrirBancoDeTeste();
  expect(lerConfigDav(banco)).toEqual(PADRAO);
  // Each text breaks another rule: '1.5' isn't all digits, '13' is above the 12 mm limit, and an
  // empty davMostrarCopia still means shown, since only '0' hides it.
  const estragadas = {
    davValidadeDias: '1.5',
    davImpressao: 'LASER',
    davMargemSuperiorFx890Mm: '13',
    davLetraFx890: 'arial',
    perguntarFaturar: 'TALVEZ',
    davMostrarCopia: '',
  };
  for (const [chave, valor] of Object.entries(estragadas)) gravarConfiguracao(banco, chave, valor);
  expect(lerConfigDav(banco)).toEqual(PADRAO);
  // '0' is a margin in its own right and must not fall back to 10; 'sim' reads as off because only
  // '1' counts as on.
  gravarConfiguracao(banco, 'davMargemSuperiorFx890Mm', '0');
  gravarConfiguracao(banco, 'davMostrarNaVenda', 'sim');
  expect(lerConfigDav(banco)).toEqual({ ...PADRAO, margemSuperiorFx890Mm: 0, mostrarNaVenda: false });
  fechar();
});

test('stores the settings whole or not at all, and leaves alone what a counter does not send', () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const completa: ConfiguracaoDav = {
    mostrarNaVenda: false,
    validadeDias: 365,
    impressao: 'MATRICIAL_FX890',
    impressora: ' Epson ',
    margemSuperiorFx890Mm: 0,
    letraNativaFx890: true,
    letraFx890: 'sans',
    negritoFx890: true,
    perguntarFaturar: 'PADRAO_SIM',
    mostrarCopiaDav: false,
    cupomImpressao: 'A4',
    cupomImpressora: 'Laser ',
  };
  expect(gravarConfigDav(banco, completa)).toBeNull();
  const gravada = { ...completa, impressora: 'Epson', cupomImpressora: 'Laser' };
  expect(lerConfigDav(banco)).toEqual(gravada);

  // Each change spoils one field of a valid entry. The last also changes the receipt's format, but
  // its printer is still named, so the refusal is the margin's.
  const recusas: [Partial<EntradaConfiguracaoDav>, string][] = [
    [{ validadeDias: 366 }, 'validade do DAV'],
    [{ validadeDias: 1.5 }, 'validade do DAV'],
    [{ impressora: ' ' }, 'onde o DAV vai sair'],
    [{ cupomImpressora: undefined }, 'onde o cupom da venda vai sair'],
    [{ perguntarFaturar: 'TALVEZ' as 'NUNCA' }, 'pergunta de faturar'],
    [{ margemSuperiorFx890Mm: 13, cupomImpressao: 'MATRICIAL' }, 'vai de 0 a 12 mm'],
  ];
  for (const [mudanca, texto] of recusas) {
    expect(gravarConfigDav(banco, { ...completa, ...mudanca })).toContain(texto);
  }
  expect(lerConfigDav(banco)).toEqual(gravada);

  // Margin, letter and receipt settings aren't sent and keep their values; the printer 'x' is
  // stored as empty because TERMICA names none.
  const doBalcao = { mostrarNaVenda: true, validadeDias: 0, impressao: 'TERMICA', impressora: 'x' } as const;
  expect(gravarConfigDav(banco, doBalcao)).toBeNull();
  expect(lerConfigDav(banco)).toEqual({ ...gravada, ...doBalcao, impressora: '' });
  fechar();
});
