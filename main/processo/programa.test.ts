/*
 * Starts the whole program against an in-memory platform and a database file in a temporary
 * folder, then drives it through the window's requests, its close button and the platform's
 * callbacks. The outcome is read from what the platform recorded: exit codes, fresh starts and
 * questions. Some tests start the program twice on the same folder to see what the first run left
 * in the database. Long waits run on fake timers, which are switched on only after the start.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CANAIS } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { ServicoFiscal } from '../servicos/fiscal';
import { LIMITE_ENCERRAMENTO_MS, TETO_SAIDA_ATUALIZACAO_MS } from '../servicos/saida-do-programa';
import { type Ambiente, lerAmbiente } from './ambiente';
import { criarProcesso, type Processo } from './estado';
import { iniciar } from './partida';
import {
  fecharPrograma,
  ganchosDaAtualizacao,
  reabrirAgora,
  reabrirPrograma,
  SEGUNDOS_ATE_REABRIR,
  sair,
} from './saida';

let pasta: string;
let plataforma: PlataformaEmMemoria;
let processo: Processo;

beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-programa-'));
  plataforma = new PlataformaEmMemoria();
  vi.spyOn(console, 'error').mockReturnValue();
  // Not that of whoever tries the program by hand meanwhile: the exit would wait for its answer.
  vi.stubEnv('PDV_URL_RETAGUARDA', 'http://127.0.0.1:9');
});
afterEach(async () => {
  vi.unstubAllEnvs();
  // Has to come before the awaited stop below, which could otherwise wait on a clock that nobody
  // moves.
  vi.useRealTimers();
  vi.restoreAllMocks();
  // Stops this one service by name. A full stop could wait for a service that a test has made
  // hang.
  await processo.paradas.parar(['relogioOrcamentos']);
  // Some tests end with the database already closed. Otherwise it must close before the folder is
  // removed, since Windows refuses to delete an open file.
  if (processo.ctx?.banco.open) processo.ctx.banco.close();
  rmSync(pasta, { recursive: true, force: true });
});

async function abrir(outros: Partial<Ambiente> = {}): Promise<Processo> {
  // The path stays the same within a test, so a second call opens the database that the first one
  // left. The overrides come last and win.
  const ambiente = { ...lerAmbiente({}, []), caminhoBanco: path.join(pasta, 'pdv.sqlite'), ...outros };
  processo = criarProcesso(ambiente, plataforma);
  await iniciar(processo);
  return processo;
}

/**
 * A request as the page sends it: the channel, then an empty argument list.
 */
const pedir = (canal: string | undefined) => plataforma.janela!.opcoes.pedir.atender([canal, []]);
const botaoFechar = () => plataforma.janela!.fechar();

async function comItemNaVenda({ ctx }: Processo): Promise<void> {
  ctx!.sessao.entrar(1, '7351');
  await ctx!.caixa.abrir(0);
  expect(await ctx!.venda.lancarEntrada('1')).toMatchObject({ ok: true });
}

test('opens a demo terminal at the first start, and answers the window', async () => {
  await abrir();
  expect(plataforma.janela).toMatchObject({ visivel: true, opcoes: { titulo: 'PDV TRELVO 0.1.0' } });
  expect(await pedir(CANAIS.identidadeEstado)).toMatchObject({ dados: { fase: 'PRONTO' } });
  expect(await pedir(CANAIS.appInfo)).toMatchObject({
    dados: { temCatalogoLocal: true, vendaInterrompida: null },
  });
  // An unknown channel is answered with a reason; the promise does not reject.
  expect(await pedir('nao:existe')).toMatchObject({ falha: expect.any(String) });
});

test('answers only pairing requests without an identity', async () => {
  await abrir({ identidadeDesenvolvimento: false });
  expect(await pedir(CANAIS.identidadeEstado)).toMatchObject({
    dados: { fase: 'PAREAMENTO', identidade: null },
  });
  expect(await pedir(CANAIS.appInfo)).toMatchObject({ falha: expect.any(String) });
});

test('keeps a question about the copies until the system has told where the documents are', async () => {
  // Does nothing until the program asks for the documents folder, when the promise below puts its
  // own resolver here.
  let contar = (_: string) => {};
  plataforma.sistema.documentos = () => new Promise(resolver => (contar = resolver));
  await abrir();
  // Asked while the folder is still unknown, so the request has to stay open until the next line
  // tells it.
  const estado = pedir(CANAIS.backupEstado);
  contar(pasta);
  expect(await estado).toMatchObject({ dados: { pasta: expect.stringContaining(pasta), erro: null } });
});

test.each<[string, (arquivo: string) => void]>([
  ['está danificado', arquivo => writeFileSync(arquivo, 'isto não é um banco de dados, nem de longe')],
  ['não consegue ler ou gravar', arquivo => mkdirSync(arquivo)],
])('reports a failed start (%s), and leaves no invisible process', async (motivo, estragar) => {
  // The damage is done before the start: once a text file, once a folder stands where the database
  // file belongs.
  estragar(path.join(pasta, 'pdv.sqlite'));
  await abrir();
  expect(plataforma.perguntas).toMatchObject([
    { titulo: 'O PDV não abriu', detalhe: expect.stringContaining(motivo) },
  ]);
  // No window was made, and the exit code is 1 where the other endings give 0.
  expect([plataforma.janela, plataforma.codigos]).toEqual([null, [1]]);
});

test('refuses work on a busy database with a reason that the operator understands', async () => {
  const { ctx } = await abrir();
  await comItemNaVenda(processo);
  // SQLite then reports a locked database at once instead of waiting for the lock.
  ctx!.banco.pragma('busy_timeout = 0');
  const outro = new Database(path.join(pasta, 'pdv.sqlite'));
  // Takes the write lock right away, before anything is written.
  outro.exec('BEGIN IMMEDIATE');
  const salvar = pedir(CANAIS.pedidosSalvar);
  const recusa = 'O banco de dados está em uso por outro programa. Espere um instante e tente de novo.';
  // Closing the second connection gives up its lock, whether or not the expectation holds.
  await expect(salvar.finally(() => outro.close())).resolves.toEqual({ falha: recusa });
});

test('shows the window at a second start, or replaces a first one that hangs while quitting', async () => {
  const dito = vi.spyOn(console, 'log').mockReturnValue();
  // This start finds another instance, so it ends with code 0 and without a window.
  plataforma.outraInstancia = true;
  await abrir();
  expect([plataforma.janela, plataforma.codigos]).toEqual([null, [0]]);
  expect(dito).toHaveBeenCalledWith(expect.stringContaining('já está aberto'));

  plataforma = new PlataformaEmMemoria();
  await abrir();
  plataforma.janela!.visivel = false;
  plataforma.segundoInicio!();
  expect(plataforma.janela!.visivel).toBe(true);

  // A promise that never settles keeps the stop sequence from finishing.
  const preso = vi.spyOn(processo.ctx!.dispositivos, 'fecharTodos').mockReturnValue(new Promise(() => {}));
  await botaoFechar();
  // The second start must come when the exit is already stuck, not before.
  await vi.waitFor(() => expect(preso).toHaveBeenCalled());
  plataforma.segundoInicio!();
  await vi.waitFor(() => expect([plataforma.reaberturas, plataforma.codigos]).toEqual([1, [0]]));
});

test('closes everything when no sale is open, even if one step fails and another never ends', async () => {
  const { ctx } = await abrir();
  plataforma.impressao.encerrar = () => new Promise(() => {});
  vi.spyOn(ctx!.dispositivos, 'fecharTodos').mockRejectedValue(new Error('porta presa'));
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  // The closed database shows that the stop sequence went on past both broken steps.
  expect([ctx!.banco.open, plataforma.perguntas]).toEqual([false, []]);
});

test('keeps the open sale as an order on closing, and announces it at the next start', async () => {
  await comItemNaVenda(await abrir());
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));

  // Only the platform is new. The database file is the same, so the sale must come from there.
  plataforma = new PlataformaEmMemoria();
  await abrir();
  expect(await pedir(CANAIS.appInfo)).toMatchObject({ dados: { vendaInterrompida: 1 } });
  expect(await pedir(CANAIS.pedidosListar)).toMatchObject({
    dados: [
      {
        numero: 1,
        status: 'SALVO',
        apelido: expect.stringMatching(/^Venda interrompida às \d\d:\d\d$/),
        quantidadeItens: 1,
      },
    ],
  });
});

test('keeps the open sale through a fresh start, unasked', async () => {
  await comItemNaVenda(await abrir());
  await reabrirAgora(processo);
  expect([plataforma.reaberturas, plataforma.codigos, plataforma.perguntas]).toEqual([1, [0], []]);
  await abrir();
  expect(processo.ctx!.pedidos.listar()).toMatchObject([{ status: 'SALVO', quantidadeItens: 1 }]);
});

// One case returns a refusal, the other throws. Both must reach the operator as the same question,
// because guardar turns an exception into a refusal.
test.each([
  ['is refused', () => ({ ok: false, erro: 'Remova os pagamentos antes de salvar o pedido' }) as const],
  [
    'fails',
    () => {
      throw new Error('disco cheio');
    },
  ],
])('lets only the operator give up a sale when saving it %s', async (_, guardar) => {
  const { ctx } = await abrir();
  await comItemNaVenda(processo);
  ctx!.guardarVendaInterrompida = guardar;

  // The window gets its refusal at once. The question follows on its own, hence the wait on the
  // next line.
  expect(await botaoFechar()).toBe(false);
  await vi.waitFor(() => expect(plataforma.perguntas).toHaveLength(1));
  expect([ctx!.venda.estado().itens.length, plataforma.janela!.visivel]).toEqual([1, true]);

  // Index 1 is the second button, which gives up the sale. The next close is refused and asked
  // about again, and this answer then closes the window for good.
  plataforma.resposta = 1;
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
});

test('keeps running after an exit that was called off', async () => {
  const { ctx } = await abrir();
  await comItemNaVenda(processo);
  ctx!.guardarVendaInterrompida = () => ({ ok: false, erro: 'Há pagamento' });
  // With discarding switched off the sale keeps its item, and only a sale with items can make the
  // window refuse to close.
  vi.spyOn(ctx!.venda, 'descartarVenda').mockResolvedValue();
  vi.useFakeTimers();
  await sair(processo);
  // sair arms a timer that ends the process after the limit. Twice that time passes without an
  // exit code only if the refused close has cleared it.
  vi.advanceTimersByTime(2 * LIMITE_ENCERRAMENTO_MS);
  expect(plataforma.codigos).toEqual([]);
  expect(processo.fase).toBe('ABERTO');
});

// The number is how many fresh starts are expected: one for the last way out, none for the others.
test.each<[string, () => unknown, number]>([
  ['the close button', () => botaoFechar(), 0],
  ['the tray', () => sair(processo), 0],
  ['an update', () => ganchosDaAtualizacao(processo).antes().then(ganchosDaAtualizacao(processo).depois), 0],
  ['a fresh start', () => reabrirAgora(processo), 1],
])('lets a sale that waits for its note keep its receipt: %s', async (_, partir, reaberturas) => {
  let responder = () => {};
  // Holds the note back until responder is called, so the sale stays unfinished for as long as the
  // test wants.
  vi.spyOn(ServicoFiscal.prototype, 'emitir').mockImplementation(
    () =>
      new Promise(resolver => {
        responder = () => resolver({ emitido: false, motivo: '', serie: null, numero: null });
      }),
  );
  await comItemNaVenda(await abrir());
  const { venda, banco } = processo.ctx!;
  const valorCentavos = venda.estado().totalCentavos;
  venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos });
  // Not awaited, because it can't end before the note is answered.
  void venda.finalizar();
  vi.useFakeTimers();
  void partir();
  // Just below the 4000 ms that an exit grants a sale: at 3900 ms the program must still be
  // running with its database open.
  await vi.advanceTimersByTimeAsync(3900);
  expect([plataforma.codigos, banco.open]).toEqual([[], true]);

  responder();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  expect(plataforma.reaberturas).toBe(reaberturas);
  // A connection of its own reads what really stands in the file, whatever became of the program's
  // connection.
  const leitura = new Database(path.join(pasta, 'pdv.sqlite'), { readonly: true });
  expect(leitura.prepare('select count(*) from fila_impressao').pluck().get()).toBe(1);
  leitura.close();
});

// The number is how often the waiting update may be installed. An end from outside clears the wish
// for it, and a fresh start skips that step.
test.each<[string, () => unknown, number]>([
  ['on the close button', () => botaoFechar(), 1],
  ['in the tray', () => sair(processo), 1],
  // As the set-up or the removal of the program does.
  ['from outside', () => fecharPrograma(processo), 0],
  ['for a fresh start', () => reabrirAgora(processo), 0],
])('lets a waiting update in when the end was asked for %s', async (_, encerrar, vezes) => {
  await abrir();
  const instalar = vi.spyOn(processo.atualizacao!, 'instalarAoSair');
  await encerrar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  // Exactly once also matters for the tray: closing the window there must leave the installation
  // to sair, which does it afterwards.
  expect(instalar).toHaveBeenCalledTimes(vezes);
});

test('ends for an update without asking about anything, though a service hangs', async () => {
  const { ctx } = await abrir();
  vi.useFakeTimers();
  ctx!.dispositivos.fecharTodos = () => new Promise(() => {});
  const { antes, depois } = ganchosDaAtualizacao(processo);
  const pronto = antes();
  // The installer opens the program again: a start meanwhile must not run the old one.
  plataforma.segundoInicio!();
  // The hanging service uses up its whole limit. Only then does the preparation finish, and still
  // without ending the process.
  await vi.advanceTimersByTimeAsync(LIMITE_ENCERRAMENTO_MS);
  await pronto;
  expect(plataforma.codigos).toEqual([]);
  // Now the window hangs as well, so the quit never gets past it and only the ceiling timer set by
  // depois can end the process.
  plataforma.janela!.fechar = () => new Promise(() => {});
  depois();
  await vi.advanceTimersByTimeAsync(TETO_SAIDA_ATUALIZACAO_MS);
  // No fresh start is recorded, although a second start came in during the update.
  expect([plataforma.codigos, plataforma.reaberturas]).toEqual([[0], 0]);
});

test('opens again after a new identity was read on the screen, and for a start while the window closes', async () => {
  await abrir();
  vi.useFakeTimers();
  reabrirPrograma(processo);
  // With 3 seconds this stops at 2999 ms, where nothing may have happened yet. The single
  // millisecond below completes the wait.
  await vi.advanceTimersByTimeAsync(SEGUNDOS_ATE_REABRIR * 1000 - 1);
  expect(plataforma.codigos).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect([plataforma.codigos, plataforma.reaberturas]).toEqual([[0], 1]);
  vi.useRealTimers();

  plataforma = new PlataformaEmMemoria();
  await abrir();
  const { opcoes } = plataforma.janela!;
  // The callbacks are called one by one here, to place the second start between the permission to
  // close and the closed window.
  expect(opcoes.aoPedirFechamento()).toBe('FECHAR');
  plataforma.segundoInicio!();
  opcoes.aoFechar();
  await vi.waitFor(() => expect([plataforma.codigos, plataforma.reaberturas]).toEqual([[0], 1]));
});

test('ends with its sale kept when the window falls and does not come back', async () => {
  await comItemNaVenda(await abrir());
  const { opcoes } = plataforma.janela!;
  // Showing the window again fails, so the program can't recover and has to end.
  plataforma.janela!.mostrar = () => Promise.reject(new Error('sem navegador'));
  opcoes.aoNaoVoltar(new Error('O navegador não respondeu.'));
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  expect(plataforma.perguntas).toMatchObject([{ titulo: 'A janela do PDV fechou' }]);

  await abrir();
  // The sale that was open when the window fell is now a saved order.
  expect(processo.ctx!.pedidos.listar()).toHaveLength(1);
});
