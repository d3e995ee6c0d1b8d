import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CANAIS } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { LIMITE_ENCERRAMENTO_MS } from '../servicos/saida-do-programa';
import { type Ambiente, lerAmbiente } from './ambiente';
import { sair } from './encerramento';
import { criarProcesso, type Processo } from './estado';
import { iniciar } from './partida';

let pasta: string;
let plataforma: PlataformaEmMemoria;
let processo: Processo;

beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-programa-'));
  plataforma = new PlataformaEmMemoria();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  if (processo.ctx?.banco.open) processo.ctx.banco.close();
  rmSync(pasta, { recursive: true, force: true });
});

async function abrir(outros: Partial<Ambiente> = {}): Promise<Processo> {
  const ambiente = { ...lerAmbiente({}, []), caminhoBanco: path.join(pasta, 'pdv.sqlite'), ...outros };
  processo = criarProcesso(ambiente, plataforma);
  await iniciar(processo);
  return processo;
}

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
  expect(await pedir('nao:existe')).toMatchObject({ falha: expect.any(String) });
});

test('answers only pairing requests without an identity', async () => {
  await abrir({ identidadeDesenvolvimento: false });
  expect(await pedir(CANAIS.identidadeEstado)).toMatchObject({
    dados: { fase: 'PAREAMENTO', identidade: null },
  });
  expect(await pedir(CANAIS.appInfo)).toMatchObject({ falha: expect.any(String) });
});

test.each<[string, (arquivo: string) => void]>([
  ['está danificado', arquivo => writeFileSync(arquivo, 'isto não é um banco de dados, nem de longe')],
  ['não consegue ler ou gravar', arquivo => mkdirSync(arquivo)],
])('reports a failed start (%s), and leaves no invisible process', async (motivo, estragar) => {
  estragar(path.join(pasta, 'pdv.sqlite'));
  await abrir();
  expect(plataforma.perguntas).toMatchObject([
    { titulo: 'O PDV não abriu', detalhe: expect.stringContaining(motivo) },
  ]);
  expect([plataforma.janela, plataforma.codigos]).toEqual([null, [1]]);
});

test('refuses work on a busy database with a reason that the operator understands', async () => {
  const { ctx } = await abrir();
  await comItemNaVenda(processo);
  ctx!.banco.pragma('busy_timeout = 0');
  const outro = new Database(path.join(pasta, 'pdv.sqlite'));
  outro.exec('BEGIN IMMEDIATE');
  const salvar = pedir(CANAIS.pedidosSalvar);
  const recusa = 'O banco de dados está em uso por outro programa.';
  await expect(salvar.finally(() => outro.close())).resolves.toEqual({ falha: recusa });
});

test('shows the window at a second start, or replaces a first one that hangs while quitting', async () => {
  plataforma.outraInstancia = true;
  await abrir();
  expect([plataforma.janela, plataforma.codigos]).toEqual([null, [0]]);

  plataforma = new PlataformaEmMemoria();
  await abrir();
  plataforma.janela!.visivel = false;
  plataforma.segundoInicio!();
  expect(plataforma.janela!.visivel).toBe(true);

  const preso = vi.spyOn(processo.ctx!.dispositivos, 'fecharTodos').mockReturnValue(new Promise(() => {}));
  await botaoFechar();
  await vi.waitFor(() => expect(preso).toHaveBeenCalled());
  plataforma.segundoInicio!();
  expect([plataforma.reaberturas, plataforma.codigos]).toEqual([1, [0]]);
});

test('closes everything when no sale is open, even if one step fails and another never ends', async () => {
  const { ctx } = await abrir();
  plataforma.impressao.encerrar = () => new Promise(() => {});
  vi.spyOn(ctx!.dispositivos, 'fecharTodos').mockRejectedValue(new Error('porta presa'));
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  expect([ctx!.banco.open, plataforma.perguntas]).toEqual([false, []]);
});

test('keeps the open sale as an order on closing, and announces it once at the next start', async () => {
  await comItemNaVenda(await abrir());
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));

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

  expect(await botaoFechar()).toBe(false);
  await vi.waitFor(() => expect(plataforma.perguntas).toHaveLength(1));
  expect([ctx!.venda.estado().itens.length, plataforma.janela!.visivel]).toEqual([1, true]);

  plataforma.resposta = 1;
  await botaoFechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
});

test('keeps running after an exit that was called off', async () => {
  const { ctx } = await abrir();
  await comItemNaVenda(processo);
  ctx!.guardarVendaInterrompida = () => ({ ok: false, erro: 'Há pagamento' });
  vi.spyOn(ctx!.venda, 'descartarVenda').mockResolvedValue();
  vi.useFakeTimers();
  await sair(processo);
  vi.advanceTimersByTime(2 * LIMITE_ENCERRAMENTO_MS);
  expect(plataforma.codigos).toEqual([]);
  expect(processo).toMatchObject({ saindo: false, liberandoAoSair: false });
});
