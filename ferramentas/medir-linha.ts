import type { Base } from './medir-base';

/** One row of the table. Times are in milliseconds. */
export interface Linha {
  nome: string;
  tempos: number[];
  /** What the same machine does meanwhile with the plainest means, so that a number says something anywhere. */
  referencia: { nome: string; tempos: number[] };
  /** Highest p95: in milliseconds, or as a multiple of the baseline's. */
  limite: { ms: number } | { vezes: number };
}

/** Each file of `medidas/` exports one as its default; nothing else registers it. */
export type Medida = (base: Base) => Linha[] | Promise<Linha[]>;

/** Runs the work once for each element and answers how long each run took. */
export function cronometrar<T>(elementos: Iterable<T>, trabalho: (elemento: T) => void): number[] {
  const tempos: number[] = [];
  for (const elemento of elementos) {
    const inicio = performance.now();
    trabalho(elemento);
    tempos.push(performance.now() - inicio);
  }
  return tempos;
}

export function percentil(tempos: number[], fracao: number): number {
  const ordem = [...tempos].sort((a, b) => a - b);
  return ordem[Math.min(ordem.length - 1, Math.floor(ordem.length * fracao))] ?? Number.NaN;
}

export function dentroDoLimite({ tempos, referencia, limite }: Linha): boolean {
  const teto = 'ms' in limite ? limite.ms : limite.vezes * percentil(referencia.tempos, 0.95);
  return percentil(tempos, 0.95) <= teto;
}

export function formatarTabela(linhas: Linha[]): string {
  const cabecalho = ['Medida', 'p50 ms', 'p95 ms', 'Referência', 'p95 ms', 'Vezes', 'Limite', ''];
  const celulas = linhas.map(linha => {
    const { nome, tempos, referencia, limite } = linha;
    const p95 = percentil(tempos, 0.95);
    const p95Referencia = percentil(referencia.tempos, 0.95);
    return [
      nome,
      percentil(tempos, 0.5).toFixed(2),
      p95.toFixed(2),
      referencia.nome,
      p95Referencia.toFixed(2),
      (p95 / p95Referencia).toFixed(2),
      'ms' in limite ? `${limite.ms} ms` : `${limite.vezes} vezes`,
      dentroDoLimite(linha) ? '' : 'ACIMA',
    ];
  });
  const larguras = cabecalho.map((_, coluna) =>
    Math.max(...[cabecalho, ...celulas].map(linha => linha[coluna]!.length)),
  );
  const numerica = (coluna: number) => [1, 2, 4, 5, 6].includes(coluna);
  return [cabecalho, larguras.map(largura => '-'.repeat(largura)), ...celulas]
    .map(linha =>
      linha
        .map((texto, coluna) =>
          numerica(coluna) ? texto.padStart(larguras[coluna]!) : texto.padEnd(larguras[coluna]!),
        )
        .join('  ')
        .trimEnd(),
    )
    .join('\n');
}
