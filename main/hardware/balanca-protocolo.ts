const STX = 0x02;
const ETX = 0x03;
const ENQ = 0x05;

/** Any other text reads like the first one. */
export type ProtocoloBalanca = 'TOLEDO_9091' | 'TOLEDO_CONTINUO' | 'FILIZOLA' | (string & {});

export type MotivoFalha = 'QUADRO_INVALIDO' | 'INSTAVEL' | 'SOBRECARGA' | 'SEM_PESO';

export type LeituraQuadro =
  { ok: true; pesoMilesimos: number; estavel: true } | { ok: false; motivo: MotivoFalha };

/** Empty for a scale that sends its weight all the time. */
export function pedidoDePeso(protocolo: ProtocoloBalanca): Buffer {
  return protocolo === 'TOLEDO_CONTINUO' ? Buffer.alloc(0) : Buffer.of(ENQ);
}

/** The last complete frame: of several gathered while nobody read, only that one is the current weight. */
export function recortarQuadro(bytes: Uint8Array): Buffer | null {
  // The eighth bit may be parity.
  const limpos = Buffer.from(bytes.map(byte => byte & 0x7f));
  const ultimoFim = limpos.lastIndexOf(ETX);
  const inicio = ultimoFim < 0 ? -1 : limpos.lastIndexOf(STX, ultimoFim);
  // Where the next frame has lost its start, its digits would be read as more of this weight.
  return inicio < 0 ? null : limpos.subarray(inicio + 1, limpos.indexOf(ETX, inicio));
}

/** Some of a frame is here, and its end is still on the way. */
export function quadroPelaMetade(bytes: Uint8Array): boolean {
  return recortarQuadro(bytes) === null && bytes.some(byte => (byte & 0x7f) === STX);
}

export function interpretarQuadro(
  bytes: Uint8Array,
  protocolo: ProtocoloBalanca,
  casasDecimais = 3,
): LeituraQuadro {
  const falha = (motivo: MotivoFalha): LeituraQuadro => ({ ok: false, motivo });
  const texto = recortarQuadro(bytes)?.toString('latin1').trim().toUpperCase();
  if (!texto) return falha('QUADRO_INVALIDO');

  // A letter in the weight's place tells a condition; read as a number, an overload would weigh nothing.
  if (texto.startsWith('I')) return falha('INSTAVEL');
  if (texto.startsWith('S') || texto.includes('SOBRE')) return falha('SOBRECARGA');

  // Here the price follows the six digits of the weight.
  const campo = protocolo === 'FILIZOLA' ? /^(?:\D*\d){0,6}/.exec(texto)![0] : texto;
  if (campo.includes('-')) return falha('SEM_PESO');
  const digitos = campo.replace(/\D/g, '');
  if (!digitos) return falha('QUADRO_INVALIDO');

  const gramas = Number(digitos) / 10 ** (casasDecimais - 3);
  const pesoMilesimos = Math.round(gramas);
  return pesoMilesimos > 0 ? { ok: true, pesoMilesimos, estavel: true } : falha('SEM_PESO');
}

const EXPLICACOES: Record<MotivoFalha, string> = {
  INSTAVEL: 'A balança ainda está oscilando. Espere o peso firmar.',
  SOBRECARGA: 'Peso acima da capacidade da balança.',
  SEM_PESO: 'Não há nada sobre a balança.',
  QUADRO_INVALIDO: 'A balança respondeu algo que o sistema não entendeu. Confira porta e protocolo.',
};

export function explicarFalha(motivo: MotivoFalha): string {
  return EXPLICACOES[motivo] ?? EXPLICACOES.QUADRO_INVALIDO;
}
