import { once } from 'node:events';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { criarContexto } from '../../main/contexto';
import { abrirBanco } from '../../main/dados/conexao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../main/servicos/identidade/identidade';
import { abrirTrabalhador } from '../../main/util/trabalhador';
import type { Medida } from '../medir-linha';

const RITMO_MS = 20;

/** A new terminal takes the whole catalogue while its cashier sells: from the scan that is due to its answer. */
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
  novo.close();
  const ctx = criarContexto({ caminhoBanco, versao: '', identidadeDesenvolvimento: false });

  let recebidos = 0;
  let baixando = true;
  const descida = (async () => {
    for (let novos = 1; novos > 0; recebidos += novos) {
      const resposta = await ctx.sync.sincronizarAgora();
      if (!resposta.ok) throw new Error(resposta.erro);
      novos = resposta.dados.recebidos;
    }
  })().finally(() => {
    baixando = false;
  });
  const bipar = async () => {
    const devido = performance.now() + RITMO_MS;
    await setTimeout(RITMO_MS);
    ctx.venda.lancarEntrada('7891000100103');
    const tempo = performance.now() - devido;
    ctx.venda.substituirEstado({ ...ctx.venda.estadoInterno(), itens: [] });
    return tempo;
  };
  const tempos: number[] = [];
  while (baixando) tempos.push(await bipar());
  await descida;
  const emPaz: number[] = [];
  while (emPaz.length < 200) emPaz.push(await bipar());
  const [pior, semDescida] = [tempos, emPaz].map(lista => Math.max(...lista).toFixed(1));
  console.log(
    `Descida de ${recebidos} itens: um bipe esperou no máximo ${pior} ms; sem ela, ${semDescida} ms.`,
  );
  ctx.banco.close();
  await trabalhador.terminate();
  return [
    {
      nome: 'bipe durante a primeira descida do catálogo',
      tempos,
      referencia: { nome: 'o mesmo, sem descida', tempos: emPaz },
      limite: { ms: 50 },
    },
  ];
};
export default medir;
