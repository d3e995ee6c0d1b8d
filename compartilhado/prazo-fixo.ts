export const INTERVALO_PADRAO_DIAS = 30;

export interface Parcela<Vencimento = string> {
  numero: number;
  vencimento: Vencimento;
  centavos: number;
}

export interface EntradaPrazoFixo {
  totalCentavos: number;
  /** "AAAA-MM-DD", like every date here. */
  dataVenda: string;
  prazoDias: number;
  parcelas?: number | null;
  intervaloDias?: number | null;
  /** Replaces the sale day plus `prazoDias`. */
  primeiroVencimento?: string | null;
}

/** The calendar day where the shop is: late in the evening the UTC date is already the next one. */
export function diaLocal(data: Date): string {
  const ano = String(data.getFullYear()).padStart(4, '0');
  const mes = String(data.getMonth() + 1).padStart(2, '0');
  return `${ano}-${mes}-${String(data.getDate()).padStart(2, '0')}`;
}

const DIA_MS = 86_400_000;

const inteiroEntre = (valor: number, minimo: number, maximo: number) =>
  Number.isInteger(valor) && valor >= minimo && valor <= maximo;

/** Midnight UTC of a real calendar date, or null. In UTC every day has 24 hours. */
function inicioDoDia(texto: string): number | null {
  if (!/^[0-9]{4}-[0-9]{2}-[0-9]{2}$/.test(texto)) return null;
  const instante = Date.parse(`${texto}T00:00:00Z`);
  // 30 February may be read as a day in March.
  return !Number.isNaN(instante) && emTexto(instante) === texto ? instante : null;
}

const emTexto = (instante: number) => new Date(instante).toISOString().slice(0, 10);

/** Contracted instalments, as the back office computes them: the LAST one takes the remainder. */
export function calcularParcelasPrazoFixo(entrada: EntradaPrazoFixo): Parcela[] {
  const { totalCentavos, prazoDias, primeiroVencimento } = entrada;
  const quantas = entrada.parcelas ?? 1;
  const intervalo = entrada.intervaloDias ?? INTERVALO_PADRAO_DIAS;
  const condicoesValidas =
    inteiroEntre(totalCentavos, 0, Number.MAX_SAFE_INTEGER) &&
    inteiroEntre(quantas, 1, 99) &&
    inteiroEntre(prazoDias, 0, 3650) &&
    inteiroEntre(intervalo, 1, 3650);
  if (!condicoesValidas) throw new Error('Condições de prazo inválidas.');

  const partida = inicioDoDia(primeiroVencimento ?? entrada.dataVenda);
  if (partida === null) throw new Error('Data da venda ou vencimento inválido.');
  const primeiro = primeiroVencimento == null ? partida + prazoDias * DIA_MS : partida;

  const sobra = totalCentavos % quantas;
  const base = (totalCentavos - sobra) / quantas;
  return Array.from({ length: quantas }, (_, i) => ({
    numero: i + 1,
    vencimento: emTexto(primeiro + i * intervalo * DIA_MS),
    centavos: i === quantas - 1 ? base + sobra : base,
  }));
}
