export type PaginaDeCodigo = 'CP860' | 'CP850' | 'CP858' | 'WPC1252';

export interface PerfilImpressora {
  /** Columns of the normal font and of the condensed one. */
  colunas: number;
  colunasCondensada: number;
  alturaDobrada: boolean;
  semAcentos: boolean;
  paginaDeCodigo: PaginaDeCodigo;
  possuiGuilhotina: boolean;
  corteParcial: boolean;
  linhasAntesDoCorte: number;
  possuiGaveta: boolean;
  pinoGaveta: number;
  duracaoPulsoMs: number;
}

export const PERFIL_PADRAO: PerfilImpressora = {
  colunas: 48,
  colunasCondensada: 64,
  alturaDobrada: false,
  semAcentos: false,
  paginaDeCodigo: 'CP860',
  possuiGuilhotina: true,
  corteParcial: true,
  linhasAntesDoCorte: 6,
  possuiGaveta: true,
  pinoGaveta: 2,
  duracaoPulsoMs: 120,
};

// Each counts only at the very start of a line.
export const MARCADOR_QRCODE = '<<QR>>';
export const MARCADOR_BARRAS = '<<BARRAS>>';
export const MARCADOR_FONTE_B = '<<FONTE_B>>';
export const MARCADOR_NEGRITO = '<<NEGRITO>>';
export const MARCADOR_GRANDE = '<<GRANDE>>';

// ESC t n: where each page stands in the printer's own list of character tables.
const TABELA: Record<PaginaDeCodigo, number> = { CP850: 2, CP860: 3, WPC1252: 16, CP858: 19 };

const INTERROGACAO = 0x3f;

function mapear(...trechos: [primeira: number, caracteres: string][]): Map<string, number> {
  return new Map(
    trechos.flatMap(([primeira, caracteres]) =>
      [...caracteres].map((c, i): [string, number] => [c, primeira + i]).filter(([c]) => c !== ' '),
    ),
  );
}

// A blank keeps the place of a position that prints as "?".
const CP860 = mapear([0x80, 'ÇüéâãàÁçêÊèÍÔìÃÂÉÀÈôõòÚùÌÕÜ¢£Ù ÓáíóúñÑªº¿Ò¬½¼¡«»'], [0xf8, '°']);
const CP850 = mapear(
  [0x80, 'ÇüéâäàåçêëèïîìÄÅÉ  ôöòûù ÖÜ     áíóúñÑªº'],
  [0xb5, 'ÁÂÀ'],
  [0xc6, 'ãÃ'],
  [0xd6, 'Í'],
  [0xe0, 'Ó Ô õÕ'],
  [0xe9, 'Ú'],
  [0xf8, '°'],
);
const WPC1252 = new Map([...'ÁÂÃÀÇÉÊÍÓÔÕÚÜáâãàçéêíóôõúüñÑªº°'].map(c => [c, c.charCodeAt(0)] as const));
const MAPAS: Record<PaginaDeCodigo, ReadonlyMap<string, number>> = { CP860, CP850, CP858: CP850, WPC1252 };

/** One byte for each character; what the page lacks becomes "?", never a stray byte. */
export function codificar(texto: string, pagina: PaginaDeCodigo): Buffer {
  const mapa = MAPAS[pagina];
  const bytes = Buffer.allocUnsafe(texto.length);
  let fim = 0;
  for (const caractere of texto) {
    const ponto = caractere.codePointAt(0)!;
    bytes[fim++] = ponto < 0x80 ? ponto : (mapa.get(caractere) ?? INTERROGACAO);
  }
  return bytes.subarray(0, fim);
}

export function tirarAcentos(texto: string): string {
  return texto.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
}

const ESC = 0x1b;
const GS = 0x1d;
const comando = (...bytes: number[]) => Buffer.from(bytes);

/** The whole part of a number, kept inside what one byte of a command may hold. */
function limitar(valor: number, minimo: number, maximo: number): number {
  return Math.min(maximo, Math.max(minimo, Math.trunc(valor) || 0));
}

const LF = comando(0x0a);
const FONTE_A = comando(ESC, 0x4d, 0);
const FONTE_B = comando(ESC, 0x4d, 1);
const ALTURA_DOBRADA = 0x01;
const ALTURA_E_LARGURA_DOBRADAS = 0x11;
const tamanho = (n: number) => comando(GS, 0x21, n);
const PONTOS_POR_COLUNA = 12;
/** As printers have it when nobody says otherwise. */
const PONTOS_POR_BARRA = 3;

export function inicializar(perfil: PerfilImpressora): Buffer {
  return comando(ESC, 0x40, ESC, 0x74, TABELA[perfil.paginaDeCodigo]);
}

export function avancarLinhas(linhas: number): Buffer {
  return comando(ESC, 0x64, limitar(linhas, 0, 255));
}

export function limitarLinhasAntesDoCorte(valor: unknown): number {
  return typeof valor === 'number' && Number.isFinite(valor) ? limitar(valor, 0, 20) : 6;
}

/** The feed carries the last line past the blade, or past the serration where there is no cutter. */
export function cortar(perfil: PerfilImpressora): Buffer {
  if (!perfil.possuiGuilhotina) return avancarLinhas(6);
  const avanco = avancarLinhas(limitarLinhasAntesDoCorte(perfil.linhasAntesDoCorte));
  return Buffer.concat([avanco, comando(GS, 0x56, 0x42, 0)]);
}

export function pulsoGaveta(perfil: PerfilImpressora): Buffer {
  const tempo = limitar(Math.round(perfil.duracaoPulsoMs / 2), 1, 255);
  return comando(ESC, 0x70, perfil.pinoGaveta === 5 ? 1 : 0, tempo, tempo);
}

export const STATUS_DO_PAPEL = 4;
export const STATUS_DA_IMPRESSORA = 2;

export function pedirStatus(n: number): Buffer {
  return comando(0x10, 0x04, n);
}

export function lerStatusPapel(byte: number): { poucoPapel: boolean; semPapel: boolean } {
  return { poucoPapel: (byte & 0x0c) !== 0, semPapel: (byte & 0x60) !== 0 };
}

export function lerStatusImpressora(byte: number): { tampaAberta: boolean; comErro: boolean } {
  return { tampaAberta: (byte & 0x04) !== 0, comErro: (byte & 0x40) !== 0 };
}

export function alinhar(posicao: 'esquerda' | 'centro' | 'direita'): Buffer {
  return comando(ESC, 0x61, posicao === 'centro' ? 1 : posicao === 'direita' ? 2 : 0);
}

export function negrito(ligado: boolean): Buffer {
  return comando(ESC, 0x45, ligado ? 1 : 0);
}

export function qrCode(conteudo: string, tamanhoModulo = 6): Buffer {
  const funcao = (...bytes: number[]) =>
    comando(GS, 0x28, 0x6b, bytes.length & 0xff, bytes.length >> 8, ...bytes);
  return Buffer.concat([
    funcao(0x31, 0x41, 0x32, 0x00), // model 2, the one that phones read
    funcao(0x31, 0x43, limitar(tamanhoModulo, 1, 16)),
    funcao(0x31, 0x45, 0x31), // correction level M survives crumpled paper
    funcao(0x31, 0x50, 0x30, ...Buffer.from(conteudo, 'utf8')),
    funcao(0x31, 0x51, 0x30),
  ]);
}

/** Code 128; the height is in dots of 0.125 mm. */
export function codigoBarras128(
  conteudo: string,
  altura = 80,
  numeroEmBaixo = true,
  colunas = PERFIL_PADRAO.colunas,
): Buffer {
  // The length is a single byte: more would be read as text and commands.
  const dados = codificar(`{B${conteudo}`, 'CP860').subarray(0, 255);
  // A printer leaves out a code that is wider than its paper. Each character takes 11 bars, and so do the start and
  // the check, for which the two bytes before them count; the stop takes 13.
  const barras = 11 * dados.length + 13;
  const cabe = barras * PONTOS_POR_BARRA <= colunas * PONTOS_POR_COLUNA;
  return Buffer.concat([
    cabe ? Buffer.alloc(0) : comando(GS, 0x77, PONTOS_POR_BARRA - 1),
    comando(GS, 0x68, limitar(altura, 1, 255)),
    comando(GS, 0x48, numeroEmBaixo ? 2 : 0),
    comando(GS, 0x66, 0),
    comando(GS, 0x6b, 0x49, dados.length),
    dados,
  ]);
}

/** A whole document: marked text, already laid out in columns, to the bytes that print and cut it. */
export function renderizar(conteudo: string, perfil: PerfilImpressora): Buffer {
  // Names and notes come from outside: an ESC inside one of them could open the drawer.
  const limpo = conteudo.replace(/[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]/g, '');
  const texto = perfil.semAcentos ? tirarAcentos(limpo) : limpo;
  const repouso = tamanho(perfil.alturaDobrada ? ALTURA_DOBRADA : 0);
  const codificada = (linha: string) => codificar(linha, perfil.paginaDeCodigo);
  const saida = [inicializar(perfil)];
  if (perfil.alturaDobrada) saida.push(repouso);
  let fonteB = false;

  for (const linha of texto.split('\n')) {
    if (linha.startsWith(MARCADOR_QRCODE)) {
      const dados = linha.slice(MARCADOR_QRCODE.length).trim();
      if (dados) saida.push(alinhar('centro'), qrCode(dados), LF, alinhar('esquerda'));
    } else if (linha.startsWith(MARCADOR_GRANDE)) {
      const resto = codificada(linha.slice(MARCADOR_GRANDE.length));
      saida.push(negrito(true), tamanho(ALTURA_DOBRADA), resto, LF, repouso, negrito(false));
    } else if (linha.startsWith(MARCADOR_NEGRITO)) {
      saida.push(negrito(true), codificada(linha.slice(MARCADOR_NEGRITO.length)), LF, negrito(false));
    } else if (linha === MARCADOR_FONTE_B) {
      fonteB = true;
      saida.push(FONTE_B);
    } else if (linha.startsWith(MARCADOR_BARRAS)) {
      const codigo = linha.slice(MARCADOR_BARRAS.length).trim();
      if (!codigo) continue;
      saida.push(alinhar('centro'), codigoBarras128(codigo, 60, false, perfil.colunas), LF);
      saida.push(FONTE_A, tamanho(ALTURA_E_LARGURA_DOBRADAS), codificada(codigo), repouso);
      if (fonteB) saida.push(FONTE_B);
      saida.push(LF, alinhar('esquerda'));
    } else {
      saida.push(codificada(linha), LF);
    }
  }
  saida.push(cortar(perfil));
  return Buffer.concat(saida);
}

/** Shows accents, bars, QR code and cut at once, so that one sheet tells what is set up wrongly. */
export function paginaDeTeste(perfil: PerfilImpressora, nomeImpressora: string): Buffer {
  const regua = '-'.repeat(perfil.colunas);
  const cabecalho = [
    '',
    'TESTE DE IMPRESSAO',
    nomeImpressora,
    `${perfil.colunas} colunas, ${perfil.paginaDeCodigo}`,
    regua,
    'Acentuacao: ação, coração, Quimbé, Ç, Á, Ê, Õ, ü',
    'Numeros:    0123456789',
    regua,
    '',
  ].join('\n');
  return Buffer.concat([
    inicializar(perfil),
    alinhar('centro'),
    negrito(true),
    codificar(cabecalho, perfil.paginaDeCodigo),
    negrito(false),
    codigoBarras128('DORVANTA123', 80, true, perfil.colunas),
    LF,
    LF,
    qrCode('https://www.nfe.fazenda.gov.br/portal/principal.aspx'),
    LF,
    codificar('Se voce leu isto, a impressora esta pronta.\n', perfil.paginaDeCodigo),
    alinhar('esquerda'),
    cortar(perfil),
  ]);
}
