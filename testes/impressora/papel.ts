/*
 * Reads a stream of ESC/POS bytes and reports what a printer would do as `Impresso` events.
 * `receber` adds each chunk to `pendente` and lets `consumir` take one character or command at a
 * time until what is left is incomplete. Characters gather in `escritas` until a line ends; style,
 * alignment, character table and QR data stay set from one command to the next and shape the
 * events that follow.
 */
import { codificar, type PaginaDeCodigo } from '../../main/hardware/escpos';

export interface Escrita {
  texto: string;
  negrito: boolean;
  fonteB: boolean;
  larga: boolean;
  alta: boolean;
}

/** What a printer does with the bytes it gets, in the order in which it does it. */
export type Impresso =
  | { tipo: 'linha'; escritas: Escrita[]; alinhamento: number }
  | { tipo: 'qr'; dados: string; alinhamento: number }
  | { tipo: 'barras'; codigo: string; alinhamento: number }
  | { tipo: 'corte' }
  | { tipo: 'gaveta'; pino: number }
  | { tipo: 'status'; n: number };

const PAGINAS: Record<number, PaginaDeCodigo> = { 2: 'CP850', 3: 'CP860', 16: 'WPC1252', 19: 'CP858' };
const ESC = 0x1b;
const GS = 0x1d;
const DLE = 0x10;

function decodificador(pagina: PaginaDeCodigo): string[] {
  const tabela = Array.from({ length: 256 }, (_, i) => (i < 0x80 ? String.fromCharCode(i) : '�'));
  for (let ponto = 0x80; ponto < 0x100; ponto++) {
    const caractere = String.fromCharCode(ponto);
    const byte = codificar(caractere, pagina)[0]!;
    // A result below 0x80 is an ASCII character, whose entry must not be overwritten.
    if (byte >= 0x80) tabela[byte] = caractere;
  }
  return tabela;
}

/** Reads ESC/POS as a printer does: commands may arrive cut anywhere, and a wrong length eats text. */
export class Papel {
  private pendente = Buffer.alloc(0);
  private tabela = decodificador('CP860');
  private estilo = { negrito: false, fonteB: false, larga: false, alta: false };
  private alinhamento = 0;
  private escritas: Escrita[] = [];
  private qr = '';

  constructor(private readonly aoImprimir: (impresso: Impresso) => void) {}

  receber(bytes: Uint8Array): void {
    this.pendente = Buffer.concat([this.pendente, bytes]);
    for (;;) {
      const usados = this.consumir(this.pendente);
      // `consumir` returns 0 before it has acted on anything, so the same bytes can be read again
      // from their start when more arrive.
      if (usados === 0) return;
      this.pendente = this.pendente.subarray(usados);
    }
  }

  /** How many bytes the next character or command took; 0 while it is incomplete. */
  private consumir(b: Buffer): number {
    // The default for `n` only matters to commands of two bytes; longer ones do not get past the
    // length check without it.
    const [primeiro, segundo, n = 0] = b;
    if (primeiro === undefined) return 0;
    if (primeiro !== ESC && primeiro !== GS && primeiro !== DLE) {
      if (primeiro === 0x0a) this.terminarLinha();
      else if (primeiro >= 0x20) this.escrever(this.tabela[primeiro]!);
      // Other control bytes, such as a carriage return, are taken without effect.
      return 1;
    }
    if (segundo === undefined) return 0;
    const comando = `${primeiro === ESC ? 'ESC' : primeiro === GS ? 'GS' : 'DLE'} ${String.fromCharCode(segundo)}`;
    const tamanho = this.tamanhoDe(comando, b);
    if (tamanho > b.length) return 0;

    switch (comando) {
      case 'ESC @':
        this.estilo = { negrito: false, fonteB: false, larga: false, alta: false };
        this.alinhamento = 0;
        break;
      case 'ESC t':
        this.tabela = decodificador(PAGINAS[n] ?? 'CP860');
        break;
      case 'ESC a':
        this.alinhamento = n;
        break;
      case 'ESC E':
        this.estilo.negrito = (n & 1) === 1;
        break;
      case 'ESC M':
        this.estilo.fonteB = n === 1;
        break;
      case 'GS !':
        this.estilo.alta = (n & 0x0f) > 0;
        // The high half of the byte is the width and the low half the height: 0x10 is wide, 0x01
        // tall, 0x11 both.
        this.estilo.larga = n >> 4 > 0;
        break;
      case 'ESC d':
        // Text still waiting ends its line first, then come n empty ones: with text and n = 3,
        // four lines are reported.
        if (this.escritas.length > 0) this.terminarLinha();
        for (let i = 0; i < n; i++) this.terminarLinha();
        break;
      case 'GS V':
        this.aoImprimir({ tipo: 'corte' });
        break;
      case 'ESC p':
        this.aoImprimir({ tipo: 'gaveta', pino: n === 1 ? 5 : 2 });
        break;
      case 'DLE \x04':
        this.aoImprimir({ tipo: 'status', n });
        break;
      case 'GS k': {
        // The count in byte 3 covers the data from byte 4 on, and the first two bytes of it are
        // left out of `codigo`. A count of 8 gives a command of 12 bytes and a code of 6
        // characters.
        const codigo = b.toString('latin1', 6, tamanho);
        this.aoImprimir({ tipo: 'barras', codigo, alinhamento: this.alinhamento });
        break;
      }
      case 'GS (':
        // The data comes in one command and is printed by a later one, so it is kept in between. A
        // length of 13 makes 18 bytes in all, of which the 10 from byte 8 on are the data.
        if (b[6] === 0x50) this.qr = b.toString('utf8', 8, tamanho);
        if (b[6] === 0x51) this.aoImprimir({ tipo: 'qr', dados: this.qr, alinhamento: this.alinhamento });
        break;
    }
    return tamanho;
  }

  private tamanhoDe(comando: string, b: Buffer): number {
    if (comando === 'ESC @') return 2;
    if (comando === 'GS V') return 4;
    if (comando === 'ESC p') return 5;
    // A length byte that has not arrived counts as Infinity, which is more than any buffer holds,
    // so `consumir` waits.
    if (comando === 'GS k') return 4 + (b[3] ?? Infinity);
    if (comando === 'GS (') return 5 + (b[3] ?? Infinity) + 256 * (b[4] ?? Infinity);
    if (/^(ESC [taEMd]|GS [!hHfw]|DLE \x04)$/.test(comando)) return 3;
    // Without a known length there is no telling where the next command starts, so reading on
    // would print parameters as text.
    throw new Error(`A impressora não conhece ${JSON.stringify(comando)}`);
  }

  private escrever(caractere: string): void {
    const ultima = this.escritas.at(-1);
    // A character joins the last run only if all four style fields agree. Otherwise it starts a
    // run with a copy of the style, which later commands then cannot change.
    const mesma =
      ultima &&
      (Object.keys(this.estilo) as (keyof typeof this.estilo)[]).every(k => ultima[k] === this.estilo[k]);
    if (mesma) ultima.texto += caractere;
    else this.escritas.push({ texto: caractere, ...this.estilo });
  }

  private terminarLinha(): void {
    this.aoImprimir({ tipo: 'linha', escritas: this.escritas, alinhamento: this.alinhamento });
    // The receiver keeps the array it was given, so the next line needs a new one instead of an
    // emptied one.
    this.escritas = [];
  }
}
