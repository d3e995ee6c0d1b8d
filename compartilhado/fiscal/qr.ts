import qrcode from 'qrcode-generator';

export interface MatrizQr {
  lado: number;
  escuros: { linha: number; coluna: number }[];
}

/** Quiet zone, in modules: readers don't find the code without it. */
export const MARGEM_QR = 4;

export function matrizQr(texto: string): MatrizQr {
  // The encoder writes the low byte of each character, so it gets the bytes of UTF-8 one by one.
  const bytes = Array.from(new TextEncoder().encode(texto), byte => String.fromCharCode(byte)).join('');
  const qr = qrcode(0, 'M');
  qr.addData(bytes);
  qr.make();
  const lado = qr.getModuleCount();
  const escuros: MatrizQr['escuros'] = [];
  for (let linha = 0; linha < lado; linha++) {
    for (let coluna = 0; coluna < lado; coluna++) {
      if (qr.isDark(linha, coluna)) escuros.push({ linha, coluna });
    }
  }
  return { lado, escuros };
}

/** One path for the whole code: an element per module makes the window stall. */
export function caminhoQr(matriz: MatrizQr): string {
  return matriz.escuros.map(({ linha, coluna }) => `M${coluna} ${linha}h1v1h-1z`).join('');
}

export function areaQr(matriz: MatrizQr): string {
  const total = matriz.lado + 2 * MARGEM_QR;
  return `${-MARGEM_QR} ${-MARGEM_QR} ${total} ${total}`;
}
