/*
 * Answers what the connection screen asks: showing the store link, switching the start with
 * Windows, moving a register to another store, and finding or changing the register that a counter
 * works with. Expected refusals come back as { ok: false, erro } rather than as exceptions, except
 * in conexaoDaLoja, which throws without a context. Changes of identity end in a reopening of the
 * program, because running services hold on to the old one.
 */
import type { CaixaAchado, DadosConexaoLoja, Recusa, Resposta } from '../../compartilhado/api';
import type { Contexto } from '../contexto';
import { gravarConfiguracao, lerConfiguracao } from '../dados/configuracao';
import { mensagemDoErro } from '../ipc/protegido';
import { parearComRetaguarda } from '../servicos/identidade/pareamento';
import { lerLigacaoBalcao } from '../servicos/loja-rede/balcao/identidade';
import { descobrirCaixasDoBalcao } from '../servicos/loja-rede/conexao/descoberta';
import { lerConexaoLoja } from '../servicos/loja-rede/conexao/leitura';
import { trocarCaixaDoBalcao } from '../servicos/loja-rede/conexao/troca-de-caixa-do-balcao';
import { type EntradaTrocaDeLoja, trocarDeLoja } from '../servicos/loja-rede/conexao/troca-de-loja';
import { comBanco } from './banco-curto';
import { atualizarSegundoPlano } from './bandeja';
import { varrerOrcamentos } from './ciclo-da-loja';
import type { Processo } from './estado';
import { ligarEReabrir, type Mensagem } from './ligacao-balcao';
import { reabrirPrograma } from './saida';
import { caixaServidor } from './segundo-plano';
import { encerrarGravacoes, pararServicos } from './troca-de-identidade';

const SEM_LOJA = 'Este programa ainda não está ligado a uma loja.';

const recusar = (erro: string): Recusa => ({ ok: false, erro });
/**
 * Any item counts, paid or not. On a counter the same check stands for a quote in progress.
 */
const vendaEmAndamento = ({ venda }: Contexto) => venda.estado().itens.length > 0;

export function conexaoDaLoja({ ctx, ambiente }: Processo): DadosConexaoLoja {
  if (!ctx) throw new Error(SEM_LOJA);
  return lerConexaoLoja(ctx.banco, {
    edicao: ambiente.edicao,
    vendaEmAndamento: vendaEmAndamento(ctx),
    sync: ctx.sync.status(),
    balcao: ctx.catalogoBalcao?.estado() ?? null,
  });
}

export async function definirInicioComWindows(
  processo: Processo,
  ativo: boolean,
): Promise<Resposta<DadosConexaoLoja>> {
  const { ctx } = processo;
  if (!ctx || !caixaServidor(processo)) return recusar('Este terminal não é um caixa servidor.');
  // Kept for undoing the change; a setting never written counts as on.
  const anterior = lerConfiguracao(ctx.banco, 'iniciarComWindows', '1');
  try {
    // Written before the update, which reads the settings back from the database.
    gravarConfiguracao(ctx.banco, 'iniciarComWindows', ativo ? '1' : '0');
    await atualizarSegundoPlano(processo);
    return { ok: true, dados: conexaoDaLoja(processo) };
  } catch (erro) {
    // Reached also when the system refuses the start entry: the stored choice returns to its
    // former value, and the operator gets the reason.
    gravarConfiguracao(ctx.banco, 'iniciarComWindows', anterior);
    return recusar(mensagemDoErro(erro));
  }
}

export async function trocarDeLojaDoCaixa(
  processo: Processo,
  entrada: EntradaTrocaDeLoja,
): Promise<Mensagem> {
  const { ctx, ambiente } = processo;
  if (!ctx) return recusar(SEM_LOJA);
  if (ambiente.edicao === 'BALCAO') {
    return recusar('O balcão não tem empresa própria: escolha outro caixa do balcão.');
  }
  // Tells the finally block whether services were touched. A refusal before that point leaves the
  // program running as it was.
  let parados = false;
  try {
    const troca = await trocarDeLoja(ctx.banco, entrada, {
      vendaEmAndamento: () => vendaEmAndamento(ctx),
      conferirFiscal: (fiscal, senha) => ctx.liberacao.conferirFiscal(fiscal, senha),
      parear: parearComRetaguarda,
      pararServicos() {
        // Set before the stop begins, so that a stop failing halfway still leads to a reopening.
        parados = true;
        return pararServicos(processo);
      },
      varrerOrcamentos: () => varrerOrcamentos(ctx),
    });
    // A refusal can also come after the services stopped; the finally block then reopens with the
    // identity that stands.
    if (!troca.ok) return troca;
    encerrarGravacoes(processo);
    const { mensagem } = troca.dados;
    processo.ultimoRetornoPareamento = mensagem;
    return { ok: true, dados: { mensagem: `${mensagem} Reabrindo...` } };
  } catch (erro) {
    return recusar(mensagemDoErro(erro));
  } finally {
    // Whichever identity stands in the database now, the services start with it.
    if (parados) reabrirPrograma(processo);
  }
}

/**
 * Works before the terminal has an identity too: comBanco then opens a short connection, and the
 * linked terminal's id is left empty. A known address goes along as an extra place to look.
 */
export function procurarCaixasDoBalcao(processo: Processo): Promise<CaixaAchado[]> {
  const { endereco } = comBanco(processo, lerLigacaoBalcao);
  return descobrirCaixasDoBalcao({
    extras: endereco ? [endereco] : [],
    ligadoA: endereco,
    ligadoTerminalId: processo.ctx ? lerConfiguracao(processo.ctx.banco, 'balcaoTerminalServidorId', '') : '',
  });
}

export async function trocarCaixaDoBalcaoDaRede(
  processo: Processo,
  entrada: Parameters<typeof trocarCaixaDoBalcao>[1],
): Promise<Mensagem> {
  const { ctx, ambiente } = processo;
  if (!ctx) return recusar(SEM_LOJA);
  if (ambiente.edicao !== 'BALCAO') {
    return recusar('Só o programa do balcão escolhe o caixa do balcão.');
  }
  return ligarEReabrir(processo, (banco, aoGravar) =>
    trocarCaixaDoBalcao(banco, entrada, {
      // Passed as a function, so the check sees the sale as it is when called, not as it was when
      // the change was asked for.
      davEmAndamento: () => vendaEmAndamento(ctx),
      conferirFiscal: (fiscal, senha) => ctx.liberacao.conferirFiscal(fiscal, senha),
      aoGravar,
    }),
  );
}
