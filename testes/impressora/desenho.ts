/*
 * Turns the events of the parsed byte stream into lines for a terminal. `desenhar` chooses the
 * form by `tipo`: text goes run by run through `vestir`, a QR code becomes block characters, and a
 * cut or a drawer pulse becomes a short note. What stands on the paper itself goes through one
 * helper that aligns it in 64 columns and colours it. A status request gives no lines.
 */
import qrcode from 'qrcode-generator';
import type { Escrita, Impresso } from './papel';

const LARGURA = 64;
const TINTA = '\x1b[0;38;5;16;48;5;255m';
const GRAVATA = `${TINTA}\x1b[1m`;

function vestir({ texto, negrito, alta, larga }: Escrita, cores: boolean): string {
  const letras = larga ? [...texto].join(' ') : texto;
  // TINTA begins with a reset, so putting it after the letters ends the bold and restores the
  // paper's colours for the rest of the line.
  return cores && (negrito || alta) ? `${GRAVATA}${letras}${TINTA}` : letras;
}

/** Two modules a character, so that a phone reads it off the screen. */
function desenharQr(dados: string): string[] {
  const qr = qrcode(0, 'M');
  qr.addData(dados);
  qr.make();
  const escuro = (linha: number, coluna: number) =>
    linha >= 0 &&
    linha < qr.getModuleCount() &&
    coluna >= 0 &&
    coluna < qr.getModuleCount() &&
    qr.isDark(linha, coluna);
  const linhas: string[] = [];
  // Starts two modules before the code and ends past its edge, which leaves the light margin that
  // readers need. A code of 21 modules takes the rows -2, 0, ... 22, so 13 lines.
  for (let linha = -2; linha < qr.getModuleCount() + 2; linha += 2) {
    let texto = '';
    for (let coluna = -2; coluna < qr.getModuleCount() + 2; coluna++) {
      // The upper module counts 1 and the lower 2: dark below only gives index 2, '▄'.
      texto += ' ▀▄█'[(escuro(linha, coluna) ? 1 : 0) + (escuro(linha + 1, coluna) ? 2 : 0)];
    }
    linhas.push(texto);
  }
  return linhas;
}

/** What the paper would look like, as lines of a terminal. */
export function desenhar(impresso: Impresso, cores: boolean): string[] {
  const papel = (texto: string, tamanho: number, alinhamento = 0) => {
    // The width comes in apart from the text, because colour codes take no column. Text over 64
    // columns gets no padding, as `repeat` throws on a negative count.
    const livre = Math.max(0, LARGURA - tamanho);
    const antes = alinhamento === 1 ? Math.floor(livre / 2) : alinhamento === 2 ? livre : 0;
    const linha = ` ${' '.repeat(antes)}${texto}${' '.repeat(livre - antes)} `;
    return cores ? `${TINTA}${linha}\x1b[0m` : linha.trimEnd();
  };
  switch (impresso.tipo) {
    case 'linha': {
      const tamanho = impresso.escritas.reduce((soma, e) => soma + e.texto.length * (e.larga ? 2 : 1), 0);
      const texto = impresso.escritas.map(escrita => vestir(escrita, cores)).join('');
      return [papel(texto, tamanho, impresso.alinhamento)];
    }
    case 'qr':
      return desenharQr(impresso.dados).map(linha => papel(linha, linha.length, impresso.alinhamento));
    case 'barras': {
      const barras = `║▌│█║│▌█║▌│║ Code 128: ${impresso.codigo}`;
      return [papel(barras, barras.length, impresso.alinhamento)];
    }
    case 'corte':
      return [`✂ ${'- '.repeat(LARGURA / 2)}`, ''];
    case 'gaveta':
      return [`[gaveta aberta pelo pino ${impresso.pino}]`, ''];
    default:
      return [];
  }
}
