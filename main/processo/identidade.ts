/*
 * Answers which identity phase the terminal is in and pairs it with a back office. A pairing asks
 * the back office first, then stops the running services, stores the open sale, writes the
 * identity and reopens the program, since services that are already built keep the old identity.
 * Both paths share ultimoRetornoPareamento, the last result, which the pairing screen shows while
 * there are no services.
 */
import type { EstadoIdentidade, IdentidadeUi, Resposta } from '../../compartilhado/api';
import { PONTE } from '../ipc';
import { causaDoErro } from '../ipc/protegido';
import { paraUi } from '../servicos/identidade/identidade';
import { parearComRetaguarda } from '../servicos/identidade/pareamento';
import { estadoSemIdentidade } from '../servicos/identidade/servico-identidade';
import { aplicarPareamento } from '../servicos/loja-rede/conexao/troca-de-loja';
import { comBanco } from './banco-curto';
import { enviarParaJanela, type Processo } from './estado';
import { guardarSemPerguntar, reabrirPrograma } from './saida';
import { encerrarGravacoes, pararServicos } from './troca-de-identidade';

export function estadoDaIdentidade({ ctx, ambiente, ultimoRetornoPareamento }: Processo): EstadoIdentidade {
  // Running services know their own phase. Without them the terminal is still to be paired, or, as
  // a counter, to be linked to a store.
  if (ctx) return ctx.identidade.estado();
  const estado = estadoSemIdentidade(ambiente.versao, ultimoRetornoPareamento);
  return ambiente.edicao === 'BALCAO' ? { ...estado, fase: 'LIGAR_BALCAO' } : estado;
}

export async function parear(
  processo: Processo,
  urlRetaguarda: string,
  codigo: string,
): Promise<Resposta<IdentidadeUi>> {
  const recusar = (erro: string) => {
    // Must be set before the notice goes out, because estadoDaIdentidade reads it for a terminal
    // without services.
    processo.ultimoRetornoPareamento = erro;
    enviarParaJanela(processo, PONTE.identidade.aoMudar, estadoDaIdentidade(processo));
    return { ok: false, erro } as const;
  };
  const resposta = await parearComRetaguarda({ urlRetaguarda, codigo });
  // A code refused here costs nothing: the services are still running and nothing has been
  // written.
  if (!resposta.ok) return recusar(resposta.erro);
  const identidade = resposta.dados;
  if (processo.ctx) await pararServicos(processo);
  // After the new identity nothing is written any more.
  await guardarSemPerguntar(processo);
  try {
    comBanco(processo, banco => aplicarPareamento(banco, identidade));
  } catch (erro) {
    console.error('O pareamento não foi gravado:', erro);
    // Its services don't start again by themselves.
    if (processo.ctx) reabrirPrograma(processo);
    return recusar(
      `O pareamento não pôde ser gravado neste computador: ${causaDoErro(erro)} Gere um código novo e tente outra vez.`,
    );
  }
  // From here on the old connection refuses writes, so nothing of the former identity lands in the
  // database before the program reopens.
  encerrarGravacoes(processo);
  processo.ultimoRetornoPareamento = `Caixa pareado: ${identidade.nomeTerminal}.`;
  reabrirPrograma(processo);
  return { ok: true, dados: paraUi(identidade) };
}
