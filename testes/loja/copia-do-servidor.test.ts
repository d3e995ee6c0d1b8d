/*
 * Plays the day on which a store server breaks and an older copy of its database takes its place.
 * A counter writes quotes, two registers sell some of them before and after the copy is made, and
 * a back office run by the test collects the events. Nothing is synchronised but by `sincronizar`
 * or the started cycle, so the order of the steps decides who knows of which sale. At the end the
 * sales of all databases are put together, and the counter and the copy must agree on each quote.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Contexto, criarContexto } from '../../main/contexto';
import { abrirBanco, type Banco } from '../../main/dados/conexao';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { iniciarCicloDaLoja, varrerOrcamentos } from '../../main/processo/ciclo-da-loja';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../main/servicos/identidade/identidade';
import { parearComRetaguarda } from '../../main/servicos/identidade/pareamento';
import { fixarServidorDaLoja, gravarConfigRede } from '../../main/servicos/loja-rede';
import { ligarBalcao } from '../../main/servicos/loja-rede/balcao/ligacao';
import { aplicarPareamento } from '../../main/servicos/loja-rede/conexao/troca-de-loja';
import { copiarBanco } from '../../main/servicos/manutencao/copia-do-banco';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';
import { portaLivre } from './cabo';

const CHAVE = 'A1B2C3';
const ARROZ = '7891000100103';

let pasta: string;
let retaguarda: Retaguarda;
let abertos: Contexto[];
beforeEach(async () => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-copia-da-loja-'));
  abertos = [];
  retaguarda = await iniciarRetaguarda();
});
afterEach(async () => {
  // The contexts go before the back office and the folder, as they use both.
  for (const ctx of abertos) {
    ctx.servidorLoja.parar();
    await ctx.pedidos.encerrar();
    ctx.banco.close();
  }
  await retaguarda.fechar();
  rmSync(pasta, { recursive: true, force: true });
});

const arquivo = (nome: string) => path.join(pasta, nome, 'pdv.sqlite');

/**
 * `preparar` works on a connection of its own, closed before the context opens the same file, so
 * the context finds identity and settings in place. The file may already exist: that is how the
 * copy is opened.
 */
async function abrir(nome: string, preparar: (banco: Banco) => unknown): Promise<Contexto> {
  const banco = abrirBanco(arquivo(nome));
  await preparar(banco);
  banco.close();
  const ctx = criarContexto({
    caminhoBanco: arquivo(nome),
    versao: '1.0.0',
    identidadeDesenvolvimento: false,
    fiscalAutomatico: false,
  });
  // Noted before the steps that can fail, so that `afterEach` closes it even then.
  abertos.push(ctx);
  ctx.servidorLoja.aplicar();
  await ctx.sync.sincronizarAgora();
  expect(ctx.sessao.entrar(2, '4862')).toMatchObject({ ok: true });
  return ctx;
}

async function parear(banco: Banco): Promise<void> {
  const codigo = retaguarda.terminais.novoCodigo();
  const resposta = await parearComRetaguarda({ urlRetaguarda: retaguarda.url, codigo });
  if (!resposta.ok) throw new Error(resposta.erro);
  aplicarPareamento(banco, resposta.dados);
}

/**
 * Returns the number the quote was given, which the test uses to tell quotes apart.
 */
async function escrever({ venda, pedidos }: Contexto): Promise<number> {
  venda.lancarEntrada(ARROZ);
  const gravado = await pedidos.gravarDav({ apelido: '', observacao: '' });
  if (!gravado.ok) throw new Error(gravado.erro);
  return gravado.dados.numero;
}

/** All that the register finds open under these numbers, as the customers bring their papers. */
async function cobrar({ venda, pedidos, banco }: Contexto, numeros: number[]): Promise<void> {
  const dinheiro = banco.prepare("SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'").pluck().get();
  for (const pedido of await pedidos.listarComLoja()) {
    // Numbers that are no longer open are passed over in silence, so a caller may name quotes
    // already sold. A quote sold twice shows in the final count, not here.
    if (!numeros.includes(pedido.numero)) continue;
    expect(await pedidos.recuperarComLoja(pedido.id)).toMatchObject({ ok: true });
    const { totalCentavos: valorCentavos } = venda.estado();
    venda.adicionarPagamento({ finalizadoraId: dinheiro as string, valorCentavos });
    expect(await venda.finalizar()).toMatchObject({ ok: true });
    await pedidos.avisarServidor();
  }
}

/** The cycles of a computer. The back office learns of the quotes as it does in truth: by what comes up. */
async function sincronizar(ctx: Contexto): Promise<void> {
  varrerOrcamentos(ctx);
  await ctx.sync.sincronizarAgora();
  const { eventos } = retaguarda.sincronizacao;
  // Goes through the events of every computer so far, not just those of `ctx`. Marking a quote
  // again changes nothing. It has to come after the upload and before the store is synchronised,
  // so that the back office already knows of the sales just sent.
  for (const { tipo, payload } of eventos.values()) {
    const { pedidoId } = payload as { pedidoId: string };
    if (tipo === 'PEDIDO_FINALIZADO') retaguarda.orcamentos.situacoes.set(pedidoId, 'FINALIZADO');
  }
  await ctx.pedidos.sincronizarLoja();
  await ctx.pedidos.aguardarLiberacao();
}

test('a store server that came back from a copy sells no quote twice, and has those written since', async () => {
  const porta = await portaLivre();
  const endereco = `http://127.0.0.1:${porta}`;
  // Used for the old server and for the copy. Both get the same port and key, so the other
  // computers find the copy where the old one was.
  const servir = async (banco: Banco) => {
    await parear(banco);
    gravarConfiguracao(banco, 'lojaPorta', String(porta));
    gravarConfiguracao(banco, 'lojaChave', CHAVE);
    fixarServidorDaLoja(banco);
  };
  const antigo = await abrir('servidor', servir);
  const balcao = await abrir('balcao', banco => ligarBalcao(banco, { endereco, chave: CHAVE, nome: 'B' }));
  const caixa = await abrir('caixa', banco => {
    const identidade = { ...identidadeDeDesenvolvimento(), organizacaoId: 'org-1', terminalId: 'caixa-2' };
    const acesso = { urlRetaguarda: retaguarda.url, token: 'org-1/caixa-2', origem: 'PAREAMENTO' } as const;
    gravarIdentidade(banco, { ...identidade, ...acesso, dispositivoId: 'caixa-2' });
    const rede = {
      modo: 'CAIXA',
      servidorAtivo: false,
      enderecoServidor: endereco,
      chaveServidor: CHAVE,
    } as const;
    gravarConfiguracao(banco, 'historicoRestauradoEm', '2026-03-02');
    gravarConfigRede(banco, rede);
  });
  // Has to come before the copy is made, as nothing opens the register of `copia` later on.
  for (const { caixa: gaveta } of [antigo, caixa]) await gaveta.abrir(0);
  for (let vez = 0; vez < 3; vez++) await escrever(balcao);
  mkdirSync(path.join(pasta, 'copia'));
  // The copy holds the quotes 1 to 3. Whatever follows on the old server is missing from it.
  await copiarBanco(arquivo('servidor'), arquivo('copia'), new AbortController().signal);

  // The day goes on: two of the copied quotes are sold, and one of those written since.
  for (let vez = 0; vez < 3; vez++) await escrever(balcao);
  antigo.venda.lancarEntrada(ARROZ);
  expect(antigo.pedidos.salvar('Cliente')).toMatchObject({ ok: true });
  // Sells 1 at the server, then 2 and 4 at the other register. That leaves 3, 5 and 6 open, while
  // the copy still has 1, 2 and 3 as open.
  await cobrar(antigo, [1]);
  await cobrar(caixa, [2, 4]);
  // The counter has not heard of it when the computer breaks.
  for (const ctx of [caixa, antigo]) await sincronizar(ctx);
  // Frees the port, which the copy takes next.
  antigo.servidorLoja.parar();

  const copia = await abrir('copia', servir);
  // The first customers don't wait for a second round.
  const parar = iniciarCicloDaLoja(copia);
  const abertos = () =>
    copia.pedidos.listar().flatMap(({ origem, numero }) => (origem === 'BALCAO' ? numero : []));
  // 1 and 2 must drop out by what the back office knows. 4 to 6 can't be there yet, since neither
  // the counter nor the other register has synchronised with the copy.
  await expect.poll(abertos).toEqual([3]);
  parar();
  for (const ctx of [balcao, caixa, copia]) await sincronizar(ctx);
  // The copy was made when 3 was the last number. A new quote must still not get 4, 5 or 6, which
  // are on papers already handed out.
  expect(await escrever(balcao)).toBeGreaterThan(6);
  // Offers sold numbers on purpose. Of these 3 and 5 are still open here, which leaves 6 for the
  // copy.
  await cobrar(caixa, [1, 2, 3, 4, 5]);
  await cobrar(copia, [1, 2, 3, 4, 5, 6]);
  for (const ctx of [caixa, copia, balcao]) await sincronizar(ctx);

  const vendidos = [antigo, caixa, copia].flatMap(({ banco }) =>
    banco.prepare(`SELECT numero FROM venda JOIN pedido_salvo p ON p.id = origem_pedido_id`).pluck().all(),
  );
  // Every number once: none lost, none sold twice. Sorting without a comparison goes by text,
  // which is right as long as the numbers have one digit.
  expect(vendidos.toSorted()).toEqual([1, 2, 3, 4, 5, 6]);
  const situacoes = ({ banco }: Contexto) =>
    banco
      .prepare(`SELECT numero, status FROM pedido_salvo WHERE origem = 'BALCAO' ORDER BY numero`)
      .raw()
      .all();
  const doBalcao = situacoes(balcao);
  // The six sold quotes, then the one written after the change of server, which nobody has sold.
  expect(doBalcao.map(linha => (linha as string[])[1])).toEqual([...Array(6).fill('FINALIZADO'), 'SALVO']);
  expect(situacoes(copia)).toEqual(doBalcao);
});
