// One computer of a store, at work until it is told to stop or loses its power: a counter that writes, changes and
// cancels quotes, a register that takes and sells them, or the register that keeps them all.

import { setTimeout as esperar } from 'node:timers/promises';
import type { Resposta } from '../../compartilhado/api';
import { criarContexto } from '../../main/contexto';
import { abrirBanco } from '../../main/dados/conexao';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { iniciarCicloDaLoja } from '../../main/processo/ciclo-da-loja';
import {
  gravarIdentidade,
  identidadeDeDesenvolvimento,
  lerIdentidade,
} from '../../main/servicos/identidade/identidade';
import { fixarServidorDaLoja, gravarConfigRede } from '../../main/servicos/loja-rede';
import { ligarBalcao } from '../../main/servicos/loja-rede/balcao/ligacao';
import { criarSorteio } from '../apoio/sorteio';

/**
 * Comes as JSON in the first argument, written anew by the test for each start. Everything but
 * `semente` is the same each time.
 */
export interface OrdemDoTerminal {
  nome: string;
  caminho: string;
  papel: 'SERVIDOR' | 'CAIXA' | 'BALCAO';
  /** Where the store server is found: its port for itself, and the way there for the others. */
  porta: number;
  servidor: string;
  chave: string;
  semente: number;
  /** The longest rest between two tasks. */
  pausaMs: number;
  cicloMs: number;
}

const { nome, caminho, papel, servidor, porta, chave, semente, pausaMs, cicloMs }: OrdemDoTerminal =
  JSON.parse(process.argv[2]!);
const sortear = criarSorteio(semente);

const banco = abrirBanco(caminho);
// True at the first start alone. The identity is in the database, so after a power cut the
// terminal goes on as the same one, and a counter doesn't need the server to start again.
if (!lerIdentidade(banco)) {
  if (papel === 'BALCAO') {
    const ligado = await ligarBalcao(banco, { endereco: servidor, chave, nome });
    if (!ligado.ok) throw new Error(ligado.erro);
  } else {
    // The name comes after the spread, to replace the identifiers that all development identities
    // would otherwise share.
    gravarIdentidade(banco, {
      ...identidadeDeDesenvolvimento(),
      terminalId: nome,
      dispositivoId: nome,
      nomeTerminal: nome,
    });
  }
}
if (papel === 'SERVIDOR') {
  gravarConfiguracao(banco, 'lojaPorta', String(porta));
  gravarConfiguracao(banco, 'lojaChave', chave);
  fixarServidorDaLoja(banco);
} else if (papel === 'CAIXA') {
  gravarConfigRede(banco, {
    modo: 'CAIXA',
    servidorAtivo: false,
    enderecoServidor: servidor,
    chaveServidor: chave,
  });
}
// The context opens the same file by itself, with the settings already written.
banco.close();

const ctx = criarContexto({ caminhoBanco: caminho, versao: 'teste', identidadeDesenvolvimento: true });
const { pedidos, venda, caixa, sessao } = ctx;
/**
 * For answers that must not be a refusal. The error ends the process, and the test reports it as a
 * terminal that stopped by itself. Where a refusal is part of the day, the tasks look at `ok`
 * themselves.
 */
const exigir = <T>(resposta: Resposta<T>): T => {
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados;
};
exigir(sessao.entrar(1, '7351'));
// After a power cut the register may still be open from before.
if (papel !== 'BALCAO' && !caixa.sessaoAberta()) exigir(await caixa.abrir(0));
ctx.servidorLoja.aplicar();
iniciarCicloDaLoja(ctx, cicloMs);

/**
 * Gives `undefined` for an empty list, so each task that picks a quote has to do without one.
 */
const um = <T>(lista: T[]): T | undefined => lista[sortear(lista.length)];
/**
 * Draws of 1 and 6 enter `2*7`.
 */
const lancar = () => venda.lancarEntrada(`${1 + sortear(3)}*${1 + sortear(12)}`);
const abertos = async () =>
  (await pedidos.listarOrcamentos({ busca: '', situacao: 'ABERTO', pagina: 1, porPagina: 30 })).itens;

/** A save that fails is tried again or given up, as people do. */
async function gravar(): Promise<void> {
  for (;;) {
    const gravado = await pedidos.gravarDav({ apelido: '', observacao: '' });
    if (gravado.ok) return;
    // Half of the failures end here with the edit dropped, the others go round again.
    if (sortear(2)) return void (await pedidos.descartarEdicao());
  }
}

async function escrever(): Promise<void> {
  if (sortear(2)) await pedidos.iniciarDav(null);
  // Enters one to three items: a draw of 2 runs for 2, 1 and 0.
  for (let vez = sortear(3); vez >= 0; vez--) lancar();
  // The customer thinks it over, and meanwhile the line may break.
  await esperar(sortear(pausaMs * 5));
  await gravar();
}

/**
 * Opens a quote by its id, or by a number that may be one off: for quote 5 the draws 0, 1 and 2
 * ask for 4, 5 and 6. For quote 1 the lowest stays 1.
 */
async function alterar(): Promise<void> {
  const orcamento = um(await abertos());
  if (!orcamento) return;
  const { id, numero } = orcamento;
  // At times another counter's number.
  const aberto = sortear(2)
    ? await pedidos.editarOrcamento(id)
    : await pedidos.recuperarPorNumero(Math.max(1, numero + sortear(3) - 1));
  // Others are at work on the same quotes, so a refusal is no error.
  if (!aberto.ok) return;
  lancar();
  if (sortear(4)) await gravar();
  else await pedidos.descartarEdicao();
}

async function cancelar(): Promise<void> {
  const orcamento = um(await abertos());
  if (orcamento) await pedidos.cancelarOrcamento(orcamento.id);
}

async function enviar(): Promise<void> {
  const orcamento = um(await abertos());
  if (orcamento) await pedidos.enviarAoCaixa(orcamento.id);
}

/**
 * Takes a quote and sells it, with rests in which the power or the line can go. The server
 * converts a quote it keeps itself, while a register has to get it through the store.
 */
async function cobrar(): Promise<void> {
  const listados = (await pedidos.listarComLoja()).filter(({ origem }) => origem === 'BALCAO');
  const pedido = um(listados);
  if (!pedido) return;
  const puxado =
    papel === 'SERVIDOR'
      ? await pedidos.converterEmVenda(pedido.id)
      : await pedidos.recuperarComLoja(pedido.id);
  if (!puxado.ok) return;
  // Not awaited, so it runs beside the sale. A refusal still counts: nobody catches what `exigir`
  // throws, and that ends the process.
  void pedidos.renovarReserva().then(exigir);
  await esperar(sortear(pausaMs));
  // Of eight customers one gives up, one has the sale put aside and six pay.
  const destino = sortear(8);
  if (destino === 0) return void (await pedidos.descartarEdicao());
  if (destino === 1) return void pedidos.salvar('');
  // What the customer takes along at the till.
  if (sortear(2)) lancar();
  const valorCentavos = venda.estado().restanteCentavos;
  // Nothing may be left to pay, and then no payment is added.
  if (valorCentavos > 0)
    exigir(venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos }));
  exigir(await venda.finalizar());
  // Not awaited either: the power may go after the sale is stored and before the server hears of
  // it, and the cycle has to make up for that.
  void pedidos.avisarServidor();
}

async function descartar(): Promise<void> {
  const pedido = um(pedidos.listar());
  if (pedido) await pedidos.descartarComLoja(pedido.id);
}

/**
 * A task listed more often is drawn more often: a counter writes in four draws of eight, a
 * register sells in six of seven.
 */
const TAREFAS = {
  BALCAO: [escrever, escrever, escrever, escrever, alterar, alterar, cancelar, enviar],
  CAIXA: [cobrar, cobrar, cobrar, cobrar, cobrar, cobrar, descartar],
  SERVIDOR: [escrever, alterar, cobrar, cobrar, cancelar],
};

/**
 * Looked at between two tasks, so the one at work is finished before `parado` is printed.
 */
let trabalhando = true;
process.stdin
  .once('data', () => {
    trabalhando = false;
  })
  // Whoever started it is gone.
  .once('end', () => process.exit());
// `ligar` in the test waits for this word. By now the session is open and the cycle runs.
console.log('pronto');
while (trabalhando) {
  await um<() => Promise<void>>(TAREFAS[papel])!();
  await esperar(sortear(pausaMs));
}
// The process doesn't exit here, so the cycle can still bring the copies into agreement.
console.log('parado');
