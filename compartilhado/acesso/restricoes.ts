/**
 * Decides whether an operator may work at a given moment and on a given terminal. Stored data of
 * unknown shape goes through lerFaixas, which keeps the readable bands; dentroDoHorario then tests
 * a moment against them, and motivoForaDoHorario turns a failed test into the message for the
 * operator. In both kinds of limit an empty list means no restriction.
 */
export interface FaixaHorario {
  /** Day on which the band starts: 0 is domingo. */
  diaSemana: number;
  inicio: string;
  fim: string;
}

/**
 * The order must match Date.getDay, since diaSemana is used as the index.
 */
export const DIAS = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado'] as const;

/**
 * Minutes since midnight, so '8:05' gives 485. '24:00' gives null: a band that ends at midnight is
 * written with '00:00'.
 */
export function minutosDaHora(texto: string): number | null {
  const partes = /^([0-9]{1,2}):([0-9]{2})$/.exec(texto.trim());
  if (!partes) return null;
  const hora = Number(partes[1]);
  const minuto = Number(partes[2]);
  return hora <= 23 && minuto <= 59 ? hora * 60 + minuto : null;
}

/**
 * Answers a list of one or none so that flatMap drops a bad entry without losing its neighbours.
 */
function lerFaixa(valor: unknown): FaixaHorario[] {
  if (typeof valor !== 'object' || valor === null) return [];
  const { diaSemana, inicio, fim } = valor as Record<string, unknown>;
  const dia = typeof diaSemana === 'string' && /^[0-9]+$/.test(diaSemana) ? Number(diaSemana) : diaSemana;
  if (typeof dia !== 'number' || !Number.isInteger(dia) || dia < 0 || dia > 6) return [];
  if (typeof inicio !== 'string' || minutosDaHora(inicio) === null) return [];
  if (typeof fim !== 'string' || minutosDaHora(fim) === null) return [];
  return [{ diaSemana: dia, inicio, fim }];
}

export function lerFaixas(valor: unknown): FaixaHorario[] {
  return Array.isArray(valor) ? valor.flatMap(lerFaixa) : [];
}

export function dentroDoHorario(faixas: readonly FaixaHorario[], agora: Date): boolean {
  if (faixas.length === 0) return true;
  const hoje = agora.getDay();
  // Adding 6 instead of subtracting 1 keeps domingo from going negative: (0 + 6) % 7 is 6, sábado.
  const ontem = (hoje + 6) % 7;
  const minuto = agora.getHours() * 60 + agora.getMinutes();
  return faixas.some(faixa => {
    const inicio = minutosDaHora(faixa.inicio);
    const fim = minutosDaHora(faixa.fim);
    if (inicio === null || fim === null) return false;
    if (fim > inicio) return faixa.diaSemana === hoje && minuto >= inicio && minuto < fim;
    // The band crosses midnight, so its tail belongs to the day before: at 05:59 on domingo, ontem
    // is 6 and minute 359 is below 360.
    return (faixa.diaSemana === hoje && minuto >= inicio) || (faixa.diaSemana === ontem && minuto < fim);
  });
}

export function descreverFaixas(faixas: readonly FaixaHorario[]): string {
  const inicioDe = (faixa: FaixaHorario) => minutosDaHora(faixa.inicio) ?? 0;
  // toSorted returns a new array, which leaves the caller's readonly list in its order.
  return faixas
    .toSorted((a, b) => a.diaSemana - b.diaSemana || inicioDe(a) - inicioDe(b))
    .map(faixa => `${DIAS[faixa.diaSemana]} das ${faixa.inicio} às ${faixa.fim}`)
    .join(', ');
}

/** These are guard rails for the store, no defence against attack: the refusal says when access is free. */
export function motivoForaDoHorario(faixas: readonly FaixaHorario[], agora: Date): string | null {
  if (dentroDoHorario(faixas, agora)) return null;
  return `Seu acesso está liberado ${descreverFaixas(faixas)}. Fale com o responsável para mudar o horário.`;
}

export function terminalLiberado(permitidos: readonly string[], terminalId: string): boolean {
  return permitidos.length === 0 || permitidos.includes(terminalId);
}
