import { statSync } from 'node:fs';
import { criarContexto } from '../../main/contexto';
import { ServicoBackupLocal } from '../../main/servicos/manutencao/backup-local';
import { venderDurante } from '../medir-bipes';
import type { Medida } from '../medir-linha';

/** The whole database is copied while the cashier sells. */
const medir: Medida = async ({ caminho, pasta }) => {
  const ctx = criarContexto({ caminhoBanco: caminho, versao: '', identidadeDesenvolvimento: true });
  const backup = new ServicoBackupLocal(ctx.banco, pasta, 'medida');
  const inicio = performance.now();
  const copia = backup.fazerAgora().then(({ erro }) => {
    if (erro) throw new Error(erro);
    const segundos = ((performance.now() - inicio) / 1000).toFixed(1);
    console.log(`Cópia de ${Math.round(statSync(caminho).size / 1e6)} MB em ${segundos} s.`);
  });
  const linhas = await venderDurante(ctx, 'a cópia de segurança', copia);
  ctx.banco.close();
  return linhas;
};
export default medir;
