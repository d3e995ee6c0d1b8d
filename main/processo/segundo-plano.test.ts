/*
 * Starts the program with the background argument, as a plain register or as a store server, and
 * watches the window and the tray icon of an in-memory platform. The role is written to the
 * database before the start, and one test changes it later through the window's own request. A
 * server with an icon hides on closing, while the other registers end. Quitting from the tray is
 * followed step by step, from the question to the exit code.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EntradaConfigRede } from '../../compartilhado/api';
import { abrirBanco } from '../dados/conexao';
import { CANAIS } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { ARGUMENTO_SEGUNDO_PLANO, gravarConfigRede } from '../servicos/loja-rede';
import { lerAmbiente } from './ambiente';
import { criarProcesso, type Processo } from './estado';
import { iniciar } from './partida';

const CAIXA: EntradaConfigRede = {
  modo: 'CAIXA',
  servidorAtivo: false,
  enderecoServidor: '',
  chaveServidor: '',
};
const CAIXA_SERVIDOR = { ...CAIXA, servidorAtivo: true };

let pasta: string;
let plataforma: PlataformaEmMemoria;
let processo: Processo;

beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-segundo-plano-'));
  plataforma = new PlataformaEmMemoria();
  // The default for these tests; the case without a tray switches it off before the start.
  plataforma.comBandeja = true;
  vi.spyOn(console, 'error').mockReturnValue();
  // Not that of whoever tries the program by hand meanwhile: the exit would wait for its answer.
  vi.stubEnv('PDV_URL_RETAGUARDA', 'http://127.0.0.1:9');
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  if (processo.ctx?.banco.open) processo.ctx.banco.close();
  rmSync(pasta, { recursive: true, force: true });
});

/** As the system does at login. */
async function abrirOculto(rede: EntradaConfigRede): Promise<Processo> {
  const caminhoBanco = path.join(pasta, 'pdv.sqlite');
  const banco = abrirBanco(caminhoBanco);
  // Written through a connection of its own and closed again, so that the program finds the role
  // already stored when it starts.
  gravarConfigRede(banco, rede);
  banco.close();
  processo = criarProcesso({ ...lerAmbiente({}, [ARGUMENTO_SEGUNDO_PLANO]), caminhoBanco }, plataforma);
  await iniciar(processo);
  return processo;
}

/**
 * Looks the entry up at each call and by the beginning of its text, so the rest of a label may
 * vary.
 */
const escolher = (texto: string) =>
  plataforma.bandeja!.menu.find(entrada => entrada.texto.startsWith(texto))!.aoEscolher();
/**
 * The second list carries the same operator code and PIN that lancarItem signs in with.
 */
const gravarRede = (rede: EntradaConfigRede) =>
  plataforma.janela!.opcoes.pedir.atender([CANAIS.redeLojaGravar, [[rede], [{ codigo: '1', pin: '7351' }]]]);

async function lancarItem({ ctx }: Processo): Promise<void> {
  ctx!.sessao.entrar(1, '7351');
  await ctx!.caixa.abrir(0);
  expect(await ctx!.venda.lancarEntrada('1')).toMatchObject({ ok: true });
}

test('starts the store server hidden, and hides the window with its sale on closing', async () => {
  const { ctx } = await abrirOculto(CAIXA_SERVIDOR);
  expect(plataforma.janela!.visivel).toBe(false);
  escolher('Abrir');
  expect(plataforma.janela!.visivel).toBe(true);

  await lancarItem(processo);
  await plataforma.janela!.fechar();
  expect(plataforma.janela!.visivel).toBe(false);
  // Hiding is no exit: no code was recorded, and the sale still has its item.
  expect([plataforma.codigos, ctx!.venda.estado().itens.length]).toEqual([[], 1]);

  // Nobody could reach the window without its icon.
  plataforma.bandeja!.aoSumir();
  expect(plataforma.janela!.visivel).toBe(true);
  // The same click as before now ends the program, because without an icon closing no longer means
  // hiding.
  await plataforma.janela!.fechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
});

test.each([
  { caso: 'without a tray', comBandeja: false, rede: CAIXA_SERVIDOR },
  { caso: 'that is no server', comBandeja: true, rede: CAIXA },
])('shows the window of a register $caso, and ends when it closes', async ({ comBandeja, rede }) => {
  plataforma.comBandeja = comBandeja;
  await abrirOculto(rede);
  // The window shows although the program was started for the background: without an icon nobody
  // could open it.
  expect([plataforma.janela!.visivel, plataforma.bandeja]).toEqual([true, null]);
  await plataforma.janela!.fechar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
});

test('shows the tray icon according to the role chosen in the store settings', async () => {
  await abrirOculto(CAIXA);
  await gravarRede(CAIXA_SERVIDOR);
  expect(plataforma.bandeja).toMatchObject({ dica: 'Caixa servidor ligado' });
  // The register is a server at this point, so this only hides the window. Giving up the role
  // below must then bring it back as the icon goes.
  await plataforma.janela!.fechar();
  await gravarRede(CAIXA);
  expect([plataforma.bandeja, plataforma.janela!.visivel]).toEqual([null, true]);
});

test('asks before quitting from the tray, gives back what was reserved, and only then closes', async () => {
  const { ctx } = await abrirOculto(CAIXA_SERVIDOR);
  await lancarItem(processo);
  escolher('Sair');
  // The second click comes while the first question is open and must not add another: the list
  // below holds just one.
  escolher('Sair');
  // Lets the pending promises run, so that the question has been put and the default answer has
  // left everything as it was.
  await setImmediate();
  expect(plataforma.perguntas).toMatchObject([{ titulo: 'Desligar o caixa servidor' }]);
  expect([plataforma.codigos, ctx!.venda.estado().itens.length]).toEqual([[], 1]);

  const ordem: string[] = [];
  const anotar = <T>(nome: string, resultado: T) => {
    // Notes with each step whether the window still existed, which is the order that this test is
    // about.
    ordem.push(`${nome}, janela ${processo.janela ? 'aberta' : 'fechada'}`);
    return resultado;
  };
  // The original methods are kept and called with their own object, so the steps are recorded and
  // still take effect.
  const { descartarEdicao, liberarNumeroAberto } = ctx!.pedidos;
  ctx!.pedidos.descartarEdicao = () => anotar('venda', descartarEdicao.call(ctx!.pedidos));
  ctx!.pedidos.liberarNumeroAberto = forcar =>
    anotar(`número ${forcar}`, liberarNumeroAberto.call(ctx!.pedidos, forcar));
  // Records the end in the same list as the steps, so its place in the order can be checked.
  plataforma.terminar = codigo => anotar(`fim ${codigo}`, undefined);
  plataforma.resposta = 1;
  escolher('Sair');
  await vi.waitFor(() => expect(ordem).toHaveLength(3));
  expect(ordem).toEqual(['venda, janela aberta', 'número true, janela aberta', 'fim 0, janela fechada']);
  // The sale was given up before the window closed, so closing found nothing to save as an order.
  expect(ctx!.pedidos.listar()).toEqual([]);
  expect(ctx!.servidorLoja.ligado()).toBe(false);
});
