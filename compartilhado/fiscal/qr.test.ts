/*
 * Tests the QR drawing by reading it back: the path is painted into an image in memory and decoded
 * by jsQR, so matrix, path and area must agree with one another. A second test fixes the exact
 * text of the path and the area.
 */
import jsQR from 'jsqr';
import { expect, test } from 'vitest';
import { areaQr, caminhoQr, matrizQr } from './qr';

const PIXELS = 4;

/** Paints the drawing as the page does and reads it as a phone does. */
function lerDesenho(area: string, caminho: string): string | undefined {
  const [x0 = 0, y0 = 0, lado = 0] = area.split(' ').map(Number);
  const largura = lado * PIXELS;
  // Four bytes per pixel, all 255: an opaque white sheet.
  const imagem = new Uint8ClampedArray(largura * largura * 4).fill(255);
  for (const [, x, y] of caminho.matchAll(/M([0-9]+) ([0-9]+)h1v1h-1z/g)) {
    for (let i = 0; i < PIXELS * PIXELS; i++) {
      const coluna = (Number(x) - x0) * PIXELS + (i % PIXELS);
      const linha = (Number(y) - y0) * PIXELS + Math.floor(i / PIXELS);
      // Blackens three colour bytes and leaves the fourth, the opacity, at 255.
      imagem.fill(0, (linha * largura + coluna) * 4, (linha * largura + coluna) * 4 + 3);
    }
  }
  return jsQR(imagem, largura, largura)?.data;
}

// The second text has characters of two and three bytes in UTF-8.
test.each([
  '00020126580014br.gov.bcb.pix0136123e4567-e12b-12d1-a456-4266554400005204000053039865802BR5913FULANO DE TAL6008BRASILIA62070503***63041D3D',
  'Pão de açúcar € 5',
])('draws a code that a phone reads as the same text: %s', texto => {
  const matriz = matrizQr(texto);
  expect(lerDesenho(areaQr(matriz), caminhoQr(matriz))).toBe(texto);
});

test('draws a single path, with the margin inside the area', () => {
  const matriz = { lado: 21, escuros: [0, 1].map(coluna => ({ linha: 0, coluna })) };
  expect(caminhoQr(matriz)).toBe('M0 0h1v1h-1zM1 0h1v1h-1z');
  expect(areaQr(matriz)).toBe('-4 -4 29 29');
});
