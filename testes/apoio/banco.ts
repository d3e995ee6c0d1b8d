import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { abrirBanco, abrirConexao, type Banco } from '../../main/dados/conexao';

let modelo: Buffer | undefined;

export interface BancoDeTeste {
  banco: Banco;
  caminho: string;
  /** Ends the connection and deletes the file; harmless when the test closed the connection itself. */
  fechar(): void;
}

/** A fresh database file with every migration applied, copied from one that is made once per test file. */
export function abrirBancoDeTeste(): BancoDeTeste {
  if (!modelo) {
    const memoria = abrirBanco(':memory:');
    modelo = memoria.serialize();
    memoria.close();
  }
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-teste-'));
  const caminho = path.join(pasta, 'pdv.sqlite');
  writeFileSync(caminho, modelo);
  const banco = abrirConexao(caminho);
  // No test cuts the power, and the flushes would take most of its time.
  banco.pragma('synchronous = OFF');
  return {
    banco,
    caminho,
    fechar() {
      banco.close();
      rmSync(pasta, { recursive: true, force: true });
    },
  };
}
