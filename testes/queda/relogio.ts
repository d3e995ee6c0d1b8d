import { statSync, truncateSync } from 'node:fs';

/** A clock that processes share, and move on: it is ahead of the computer's by a second for each byte of a file. */
export class RelogioComum {
  constructor(private readonly arquivo: string) {}

  get adiantadoMs(): number {
    return statSync(this.arquivo).size * 1000;
  }

  avancar(segundos: number): void {
    truncateSync(this.arquivo, statSync(this.arquivo).size + segundos);
  }
}
