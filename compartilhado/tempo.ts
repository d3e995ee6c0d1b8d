function instanteDe(iso: string | null | undefined): number | null {
  const instante = Date.parse(iso ?? '');
  return Number.isNaN(instante) ? null : instante;
}

const contagem = (quantos: number, unidade: string) => `${quantos} ${unidade}${quantos === 1 ? '' : 's'}`;

/** Local time of day, HH:MM:SS. */
export function horaCurta(iso: string | null | undefined): string | null {
  const instante = instanteDe(iso);
  if (instante === null) return null;
  const data = new Date(instante);
  return [data.getHours(), data.getMinutes(), data.getSeconds()]
    .map(parte => String(parte).padStart(2, '0'))
    .join(':');
}

/** 02/03/2026 08:05, local time. */
export function dataHoraCurta(iso: string | null | undefined): string {
  const hora = horaCurta(iso);
  return hora === null ? '-' : `${new Date(iso!).toLocaleDateString('pt-BR')} ${hora.slice(0, 5)}`;
}

/** Each unit is rounded from the rounded one before: 59 and a half minutes are already "há 1 hora". */
export function desdeQuando(
  iso: string | null | undefined,
  referencia: Date | number = Date.now(),
): string | null {
  const instante = instanteDe(iso);
  if (instante === null) return null;
  // An instant in the future comes from a clock set back, and counts as now.
  const segundos = Math.round((Number(referencia) - instante) / 1000);
  if (segundos < 45) return 'agora mesmo';
  const minutos = Math.round(segundos / 60);
  if (minutos < 60) return `há ${contagem(minutos, 'minuto')}`;
  const horas = Math.round(minutos / 60);
  if (horas < 24) return `há ${contagem(horas, 'hora')}`;
  return `há ${contagem(Math.round(horas / 24), 'dia')}`;
}

export function daquiA(
  iso: string | null | undefined,
  referencia: Date | number = Date.now(),
): string | null {
  const instante = instanteDe(iso);
  if (instante === null) return null;
  const segundos = Math.round((instante - Number(referencia)) / 1000);
  if (segundos <= 5) return 'a qualquer momento';
  if (segundos < 90) return `em ${contagem(segundos, 'segundo')}`;
  return `em ${contagem(Math.round(segundos / 60), 'minuto')}`;
}
