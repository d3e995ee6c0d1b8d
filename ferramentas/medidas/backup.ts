import { statSync } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import { criarContexto } from '../../main/contexto';
import { ServicoBackupLocal } from '../../main/servicos/manutencao/backup-local';
import { venderDurante } from '../medir-bipes';
import type { Linha, Medida } from '../medir-linha';

/** What a copy left to the system takes this long to reach the disk, in the way of the sales. */
const DEPOIS_MS = 5000;

/** The whole database is copied while the cashier sells. */
const medir: Medida = async ({ caminho, pasta }) => {
  const ctx = criarContexto({ caminhoBanco: caminho, versao: '', identidadeDesenvolvimento: true });
  const backup = new ServicoBackupLocal(ctx.banco, pasta, 'medida');
  const inicio = performance.now();
  const copia = backup.fazerAgora().then(({ erro }) => {
    if (erro) throw new Error(erro);
    const segundos = ((performance.now() - inicio) / 1000).toFixed(1);
    console.log(`Cópia de ${Math.round(statSync(caminho).size / 1e6)} MB em ${segundos} s.`);
    return setTimeout(DEPOIS_MS);
  });
  const linhas = await venderDurante(ctx, 'a cópia de segurança', copia);
  ctx.banco.close();
  return [...linhas, ...linhas.map(aPior)];
};
export default medir;

/** One sale that hangs is a customer who waits, whatever the others took. */
function aPior({ nome, tempos, referencia, limite }: Linha): Linha {
  const pior = (todos: number[]) => [Math.max(...todos)];
  return {
    nome: `o pior ${nome}`,
    tempos: pior(tempos),
    referencia: { ...referencia, tempos: pior(referencia.tempos) },
    limite,
  };
}
