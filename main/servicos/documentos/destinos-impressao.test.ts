/*
 * Checks where each kind of document prints: the defaults, the voucher that follows the quotes,
 * and saves that store all rows or none. Each test has its own database, opened before it and
 * closed after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DestinoImpressao } from '../../../compartilhado/impressao-documentos';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarDestinos, lerDestino, lerDestinos } from './destinos-impressao';

let t: BancoDeTeste;
beforeEach(() => {
  t = abrirBancoDeTeste();
});
afterEach(() => t.fechar());

/**
 * The cast lets the tests pass formats and documents that the types forbid, such as LASER and
 * NOTA.
 */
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
  // LASER is stored as TERMICA, which is still a choice of its own: the voucher stops following
  // the quotes' A4.
  gravarDestinos(t.banco, [destino('COMPROVANTE_CAIXA', 'LASER', 'Outra')]);
  expect(lerDestino(t.banco, 'COMPROVANTE_CAIXA')).toEqual(destino('COMPROVANTE_CAIXA', 'TERMICA'));
});

test('stores all of them or none', () => {
  const antes = lerDestinos(t.banco);
  // The valid row comes first, so a save that wrote row by row would leave CUPOM changed.
  const destinos = [destino('CUPOM', 'A4', 'Laser'), destino('DAV', 'A4', ' ')];
  expect(gravarDestinos(t.banco, destinos)).toBe(
    'Escolha a impressora do Windows onde dav / orçamento vai sair.',
  );
  expect(() => gravarDestinos(t.banco, [destinos[0]!, destino('NOTA', 'TERMICA')])).toThrow(
    'desconhecido: NOTA',
  );
  expect(lerDestinos(t.banco)).toEqual(antes);
});
