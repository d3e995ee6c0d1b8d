/*
 * Draws a text as a QR code in SVG, and copies a text to the clipboard.
 */
import { memo } from 'react';
import { areaQr, caminhoQr, MARGEM_QR, matrizQr } from '../../compartilhado/fiscal/qr';

/** Drawn once per text: over a thousand modules, beside fields that change at every key. */
export const CodigoQr = memo(function CodigoQr({ texto }: { texto: string }) {
  const matriz = matrizQr(texto);
  // The margin counts on both sides: 25 modules with a margin of 4 would give 33. The white square
  // starts at minus the margin, so that the first module stays at the origin.
  const lado = matriz.lado + 2 * MARGEM_QR;
  return (
    <svg
      className="pix-qr"
      viewBox={areaQr(matriz)}
      shapeRendering="crispEdges"
      role="img"
      aria-label="QR Code para o cliente pagar por PIX"
    >
      <rect x={-MARGEM_QR} y={-MARGEM_QR} width={lado} height={lado} fill="#fff" />
      <path d={caminhoQr(matriz)} fill="#14171c" />
    </svg>
  );
});

export async function copiarTexto(texto: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(texto);
    return true;
  } catch {
    // A missing clipboard object also ends here, because reading writeText from it throws inside
    // the try. Callers get false and need no catch of their own.
    return false;
  }
}
