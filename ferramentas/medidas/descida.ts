/*
 * Pairs an empty database with a back office that runs in a worker, then synchronises until
 * nothing more comes, while sales go on in the same context. The times returned are those of the
 * sales, not of the download.
 */
import { once } from 'node:events';
import path from 'node:path';
import { criarContexto } from '../../main/contexto';
import { abrirBanco } from '../../main/dados/conexao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../main/servicos/identidade/identidade';
import { abrirTrabalhador } from '../../main/util/trabalhador';
import { venderDurante } from '../medir-bipes';
import type { Medida } from '../medir-linha';

/** A new terminal takes the whole catalogue while its cashier sells. */
const medir: Medida = async ({ caminho, pasta }) => {
  const trabalhador = abrirTrabalhador(new URL('../retaguarda.trabalhador', import.meta.url), caminho);
  const [{ url, token }] = await once(trabalhador, 'message');
  const caminhoBanco = path.join(pasta, 'descida.sqlite');
  const novo = abrirBanco(caminhoBanco);
  gravarIdentidade(novo, {
    ...identidadeDeDesenvolvimento(),
    origem: 'PAREAMENTO',
    organizacaoId: 'org-1',
    terminalId: 'terminal-1',
    token,
    urlRetaguarda: url,
  });
  // The identity has to be in the file before criarContexto opens it again.
  novo.close();
  const ctx = criarContexto({ caminhoBanco, versao: '', identidadeDesenvolvimento: false });

  // Started without await, so that it runs beside the sales.
  const descida = (async () => {
    let recebidos = 0;
    // Starts at 1 only to enter the loop; rounds of 500, 200 and 0 items add up to 700.
    for (let novos = 1; novos > 0; recebidos += novos) {
      const resposta = await ctx.sync.sincronizarAgora();
      if (!resposta.ok) throw new Error(resposta.erro);
      novos = resposta.dados.recebidos;
    }
    console.log(`Descida de ${recebidos} itens.`);
  })();
  const linhas = await venderDurante(ctx, 'a primeira descida do catálogo', descida);
  ctx.banco.close();
  await trabalhador.terminate();
  return linhas;
};
export default medir;
