/*
 * Links a counter to the store's cash register, or moves it to another one, and reopens the
 * program with the new link. testarBalcao only contacts the server, while ligarEsteBalcao first
 * checks the open sale and the operator and then passes the work to ligarEReabrir. That function
 * lets the linking step stop the services through a callback, and reopens whenever the link was
 * made or the services are down.
 */
import type { OperadorQueConfirma, Resposta } from '../../compartilhado/api';
import type { Banco } from '../dados/conexao';
import { mensagemDoErro, protegido } from '../ipc/protegido';
import { apresentarServidor } from '../servicos/loja-rede/balcao/chamadas';
import { lerLigacaoBalcao, nomeSugeridoDoBalcao } from '../servicos/loja-rede/balcao/identidade';
import { type LigacaoFeita, ligarBalcao } from '../servicos/loja-rede/balcao/ligacao';
import { semEsquema } from '../servicos/loja-rede/configuracao';
import { comBanco } from './banco-curto';
import type { Processo } from './estado';
import { reabrirPrograma } from './saida';
import { encerrarGravacoes, pararServicos } from './troca-de-identidade';

export type Mensagem = Resposta<{ mensagem: string }>;

/**
 * Works without services, since it reads the database directly. The address is given without its
 * scheme, next to a suggested name for the counter.
 */
export function ligacaoDoBalcao(processo: Processo) {
  const { endereco, chave, nome } = comBanco(processo, lerLigacaoBalcao);
  return { endereco: semEsquema(endereco), chave, nome, nomeSugerido: nomeSugeridoDoBalcao() };
}

export function testarBalcao(endereco: string, chave: string): Promise<Mensagem> {
  return protegido(async () => {
    const { servidor } = await apresentarServidor(endereco, chave);
    return { mensagem: `Caixa do balcão encontrado: ${servidor || 'sem nome'}.` };
  });
}

export async function ligarEsteBalcao(
  processo: Processo,
  entrada: { endereco: string; chave: string; nome: string },
  operador?: OperadorQueConfirma,
): Promise<Mensagem> {
  // An open sale belongs to the store it was started in, so it has to be saved or cancelled first.
  // This is checked before the operator.
  if (processo.ctx && processo.ctx.venda.estado().itens.length > 0) {
    return { ok: false, erro: 'Grave ou cancele o DAV aberto antes de trocar o caixa do balcão.' };
  }
  // A counter that isn't linked yet has no services, and nobody who could log in.
  const semOperador = processo.ctx?.sessao.recusarSemOperador(operador);
  if (semOperador) return semOperador;
  return ligarEReabrir(processo, (banco, aoGravar) => ligarBalcao(banco, entrada, aoGravar));
}

/** A new store server never reaches services that are already built. */
export async function ligarEReabrir(
  processo: Processo,
  ligar: (banco: Banco, aoGravar: () => Promise<void>) => Promise<Resposta<LigacaoFeita>>,
): Promise<Mensagem> {
  // Remembers whether the services were stopped, because a refusal before that point can leave the
  // program running as it was.
  let parados = false;
  const aoGravar = async () => {
    if (!processo.ctx) return;
    parados = true;
    await pararServicos(processo);
  };
  // A thrown error becomes a refusal here, so the reopening below also happens when linking breaks
  // off after the services were stopped.
  const resposta = await comBanco(processo, banco => ligar(banco, aoGravar)).catch(
    erro => ({ ok: false, erro: mensagemDoErro(erro) }) as const,
  );
  // Success reopens, and so does a failure with the services stopped. A wrong address refused
  // before that only returns its message.
  if (resposta.ok || parados) reabrirPrograma(processo);
  if (!resposta.ok) return resposta;
  encerrarGravacoes(processo);
  // With 20 products and 3 operators from "Caixa do balcão" the message reads "Ligado ao Caixa do
  // balcão: 20 produto(s) e 3 operador(es). Reabrindo...". A server without a name is called
  // "caixa do balcão".
  const { servidor, produtos, operadores } = resposta.dados;
  const carga = `${produtos} produto(s) e ${operadores} operador(es)`;
  return {
    ok: true,
    dados: { mensagem: `Ligado ao ${servidor || 'caixa do balcão'}: ${carga}. Reabrindo...` },
  };
}
