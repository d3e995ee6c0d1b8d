/*
 * Drives a running store server over HTTP and checks both what a terminal is told and what stays
 * in the table. Each test starts its own server, whose clock is the variable `agora`, and closes
 * it afterwards. `pedir` turns a string such as 'POST /davs' into a request with the right headers
 * and returns the status with the parsed body; `loja` gives direct access to the rows.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja, type ServidorDaLoja } from '../../../testes/servidor-loja';
import { gravarConfiguracao } from '../../dados/configuracao';

/**
 * The server reads this through a closure, so giving it a new date makes locks and waiting times
 * run out without any real wait.
 */
let agora: Date;
let loja: ServidorDaLoja;
const liberacoes = {
  pedidosDoBalcao: vi.fn(() => ({ pedidos: [] })),
  receberDoBalcao: vi.fn(async () => ({ pedido: { status: 'PENDENTE', expiraEm: null }, enviado: false })),
  cancelarDoBalcao: vi.fn(async () => {}),
  decisaoLocalDoBalcao: vi.fn(async () => {
    // Becomes the 422 that the test of the releases expects.
    throw new Error('Fiscal não encontrado neste caixa.');
  }),
};

beforeEach(async () => {
  agora = new Date('2026-03-02T12:00:00.000Z');
  // The tests count on starting afresh: the first number reserved is 1, and the same ids are used
  // again and again.
  loja = await iniciarServidorDaLoja({ agora: () => agora, liberacoes: liberacoes as never });
});
afterEach(() => loja.fechar());

const CERTOS = { 'x-chave-loja': CHAVE_DA_LOJA.toLowerCase(), 'x-organizacao': 'organizacao' };

async function pedir(rota: string, corpo?: unknown, headers: Record<string, string> = CERTOS) {
  const [method = '', caminho] = rota.split(' ');
  // A string goes out as it stands, which lets a test send broken JSON. Without `corpo` there is
  // no body at all, as `fetch` refuses one on a GET.
  const body = corpo === undefined ? null : typeof corpo === 'string' ? corpo : JSON.stringify(corpo);
  const resposta = await fetch(loja.direto + caminho, { method, headers, body });
  return [resposta.status, await resposta.json()] as [number, Record<string, unknown>];
}
const passarMinutos = (minutos: number) => {
  agora = new Date(agora.getTime() + minutos * 60_000);
};

test('lets in who knows the key, and holds an address that keeps guessing it', async () => {
  const errada = { ...CERTOS, 'x-chave-loja': 'FFFFFF' };
  const tentar = async (vezes: number) => {
    for (let vez = 0; vez < vezes; vez++) {
      expect(await pedir('GET /saude', undefined, errada)).toEqual([401, { erro: 'Chave da loja inválida' }]);
    }
  };
  const identidade = { ok: true, servidor: 'Caixa do balcão', terminalId: 'caixa-do-balcao' };
  const quem = [200, { ...identidade, caixaDoBalcao: false }];
  // Nineteen wrong keys, one right, then twenty wrong that still get 401: the right one must have
  // cleared the count, or the 429 would have come among them. After the twentieth in a row even
  // the right key has to wait.
  await tentar(19);
  expect(await pedir('GET /saude')).toEqual([200, { ok: true, servidor: 'Caixa do balcão' }]);
  await tentar(20);
  expect(await pedir('GET /saude')).toEqual([429, { erro: expect.stringContaining('Espere 5 minutos') }]);
  // Needs no key, and answers even while the address is held.
  expect(await pedir('GET /quem-sou', undefined, {})).toEqual(quem);
  passarMinutos(5);

  // The key is right but the organisation isn't: the quotes stay closed, while /apresentar still
  // tells which organisation the server belongs to.
  const deOutra = { ...CERTOS, 'x-organizacao': 'outra' };
  expect(await pedir('GET /davs', undefined, deOutra)).toMatchObject([401, {}]);
  expect(await pedir('GET /apresentar', undefined, deOutra)).toEqual([
    200,
    { ...identidade, organizacaoId: 'organizacao' },
  ]);
});

test('answers what it cannot do, and what came broken', async () => {
  const falha = [500, { erro: 'Falha no servidor da loja' }];
  expect(await pedir('POST /davs', '{')).toEqual(falha);
  // With its two quotation marks the text takes 2,000,002 bytes, two more than `LIMITE_CORPO`, so
  // reading fails before any parsing.
  expect(await pedir('POST /davs', `"${'x'.repeat(2_000_000)}"`)).toEqual(falha);
  // One digit more than the route for numbers takes, and two known paths with a method they don't
  // have.
  for (const rota of ['GET /davs/numero/12345678901', 'POST /quem-sou', 'PUT /davs']) {
    expect(await pedir(rota)).toEqual([404, { erro: 'Caminho desconhecido' }]);
  }
  expect(await pedir('POST /davs/numeros/reservar')).toMatchObject([410, {}]);
  expect(await pedir('POST /davs/numeracao/reservar', { terminalId: ' ' })).toMatchObject([400, {}]);
});

test('refreshes from the back office for a counter, and says whether that worked', async () => {
  const atualizar = () => pedir('POST /atualizar-retaguarda');
  expect(await atualizar()).toEqual([200, { disponivel: false, atualizada: false }]);
  // A refresh that fails is still a 200; only `atualizada` tells the counter that it got nothing
  // new.
  for (const [gancho, atualizada] of [
    [async () => true, true],
    [() => Promise.reject(new Error('sem internet')), false],
  ] as const) {
    loja.servidor.definirAtualizacaoComRetaguarda(gancho);
    expect(await atualizar()).toEqual([200, { disponivel: true, atualizada }]);
  }
});

test('relays the releases of a counter that says who it is', async () => {
  expect(await pedir('GET /liberacoes')).toEqual([400, { erro: 'Balcão sem identificação.' }]);
  const balcao = {
    ...CERTOS,
    'x-terminal-balcao': 'b1',
    'x-nome-balcao': encodeURIComponent('ã'.repeat(80)),
  };
  expect(await pedir('POST /liberacoes', { acaoCodigo: 'X' }, balcao)).toMatchObject([
    200,
    { enviado: false },
  ]);
  // The name arrives decoded and cut from 80 letters to 60.
  expect(liberacoes.receberDoBalcao).toHaveBeenCalledWith('b1', 'ã'.repeat(60), { acaoCodigo: 'X' });
  expect(await pedir('POST /liberacoes/senha-local', {}, balcao)).toEqual([
    422,
    { erro: 'Fiscal não encontrado neste caixa.' },
  ]);
  // The path is known and the counter identified, so this gets as far as the switch, whose null
  // ends as a 404.
  expect(await pedir('PUT /liberacoes', undefined, balcao)).toMatchObject([404, {}]);
});

const DAV = {
  id: 'dav-1',
  numero: 1,
  terminalOrigemId: 'balcao',
  terminalOrigemNome: 'Balcão 1',
  operadorId: 'rita',
  operadorNome: 'Rita',
  itensJson: '{"itens":[{}]}',
  totalCentavos: 500,
  criadoEm: '2026-03-02T11:00:00.000Z',
};

test('takes each number once, and nothing that is no quote', async () => {
  // Number 1 now belongs to another terminal, so the quote from `balcao` that carries it is
  // refused and leaves no row.
  expect(await pedir('POST /davs/numeracao/reservar', { terminalId: 'outro' })).toEqual([200, { numero: 1 }]);
  const indisponivel = [409, { erro: expect.any(String), numeroIndisponivel: true }];
  expect(await pedir('POST /davs', DAV)).toEqual(indisponivel);
  expect(loja.ler('dav-1')).toBeUndefined();
  const dav = { ...DAV, numero: 2 };
  // The second time its answer had been lost.
  for (let vez = 0; vez < 2; vez++) expect(await pedir('POST /davs', dav)).toEqual([200, { ok: true }]);
  // A repeat is told by its id: the same quote may come twice, but a second id can't have the same
  // number.
  expect(await pedir('POST /davs', { ...dav, id: 'dav-2' })).toEqual(indisponivel);
  // In turn: no JSON, JSON without `itens`, `itens` that is no list, and a value that is no
  // string.
  for (const itensJson of ['{', '[]', '{"itens":{}}', 7]) {
    expect(await pedir('POST /davs', { ...dav, itensJson })).toEqual([400, { erro: 'DAV inválido' }]);
  }
});

test('lends a quote to one terminal at a time, for half an hour', async () => {
  // Gives the terminal a name, which the refusal to caixa-3 then shows.
  loja.banco.exec(
    `INSERT INTO terminal (id, organizacao_id, nome, atualizado_em) VALUES ('caixa-2', '', 'Caixa 2', '')`,
  );
  await pedir('POST /davs', DAV);
  const agir = (acao: string, terminalId?: string) => pedir(`POST /davs/dav-1/${acao}`, { terminalId });
  const aberto = [409, { erro: 'Este DAV está aberto num caixa agora', situacao: 'EM_USO' }];
  expect(await agir('reservar', 'caixa-2')).toMatchObject([
    200,
    { dav: { numero: 1, operadorNome: 'Rita' } },
  ]);
  expect(await agir('reservar', 'caixa-3')).toEqual([
    409,
    { erro: 'DAV em uso no Caixa 2', situacao: 'EM_USO' },
  ]);
  // Having written the quote gives `balcao` no right to free or discard it while a register holds
  // it.
  for (const acao of ['liberar', 'descartar']) expect(await agir(acao, 'balcao')).toEqual(aberto);
  // The 99 must not stick: once the edit is taken, the quote is still found under number 1, with
  // the new total of 700.
  const editado = { ...DAV, numero: 99, totalCentavos: 700 };
  expect(await pedir('POST /davs', editado)).toEqual(aberto);
  // Exactly thirty minutes on the loan is over, and the edit refused just before goes in, though
  // caixa-2 never freed the quote.
  passarMinutos(30);
  expect(await pedir('GET /davs')).toMatchObject([200, { davs: [{ status: 'SALVO', quantidadeItens: 1 }] }]);
  expect(await pedir('POST /davs', editado)).toEqual([200, { ok: true }]);
  expect(await pedir('GET /davs/numero/1')).toMatchObject([200, { davs: [{ totalCentavos: 700 }] }]);
  // While its writer has it, another terminal's edit comes too late.
  expect(await agir('reservar', 'balcao')).toMatchObject([200, {}]);
  expect(await pedir('POST /davs', { ...editado, editadoPorTerminalId: 'caixa-2' })).toEqual(aberto);
});

test('takes nothing that a terminal said before its newest word on the quote', async () => {
  loja.comDav();
  const agir = async (acao: string, terminalId: string, ordem?: number) =>
    (await pedir(`POST /davs/dav-1/${acao}`, { terminalId, ordem }))[0];
  // Orders 5 and 7 are taken and leave 7 as the mark of caixa-2 on this quote, so the 6 that
  // follows is refused though the quote is free.
  expect(await agir('reservar', 'caixa-2', 5)).toBe(200);
  expect(await agir('liberar', 'caixa-2', 7)).toBe(200);
  expect(await pedir('POST /davs/dav-1/reservar', { terminalId: 'caixa-2', ordem: 6 })).toEqual([
    409,
    { erro: 'Este terminal já mandou uma versão mais nova deste DAV' },
  ]);
  // Another terminal's clock may be behind, and one of an earlier version has no number.
  for (const [terminalId, ordem] of [['caixa-3', 1], ['caixa-2']] as const) {
    expect(await agir('reservar', terminalId, ordem)).toBe(200);
    expect(await agir('liberar', terminalId, ordem)).toBe(200);
  }
  // These marks age by `performance.now`, which `passarMinutos` doesn't move. After an hour the 7
  // is forgotten, and the same 6 goes through.
  const umaHoraDepois = performance.now() + 3_600_000;
  const relogio = vi.spyOn(performance, 'now').mockReturnValue(umaHoraDepois);
  expect(await agir('reservar', 'caixa-2', 6)).toBe(200);
  relogio.mockRestore();
});

test('never opens again what was sold or cancelled', async () => {
  const agir = (id: string, acao: string, corpo = {}) => pedir(`POST /davs/${id}/${acao}`, corpo);
  const feito = [200, { ok: true }];
  loja.comDav({ id: 'vendido' });
  loja.comDav({ id: 'cancelado' });
  const faturadoEm = '2026-03-02T11:30:00.000Z';
  expect(await agir('vendido', 'finalizar', { faturadoEm })).toEqual(feito);
  expect(await agir('cancelado', 'descartar', { terminalId: 'balcao' })).toEqual(feito);
  // Compared again at the end, to show that none of the late messages wrote to either row. The
  // minute that passes next would betray a time written anew.
  const fim = [loja.ler('vendido'), loja.ler('cancelado')];
  passarMinutos(1);

  // What a register reports late, without its name.
  for (const id of ['vendido', 'cancelado']) {
    // Without a terminal's name the report is answered as done, so that the register can stop
    // sending it, yet it changes nothing.
    for (const acao of ['liberar', 'descartar']) expect(await agir(id, acao)).toEqual(feito);
    expect(await agir(id, 'reservar', { terminalId: 'balcao' })).toMatchObject([409, {}]);
  }
  const balcao = { terminalId: 'balcao' };
  // With a name, the answer tells how the quote really ended; only asking for the end it already
  // has succeeds.
  expect(await agir('vendido', 'descartar', balcao)).toMatchObject([409, { situacao: 'FINALIZADO' }]);
  expect(await agir('cancelado', 'liberar', balcao)).toMatchObject([409, { situacao: 'DESCARTADO' }]);
  expect(await agir('cancelado', 'descartar', balcao)).toEqual(feito);
  expect(await pedir('POST /davs', { ...DAV, id: 'vendido' })).toMatchObject([
    409,
    { situacao: 'FINALIZADO' },
  ]);
  expect([loja.ler('vendido'), loja.ler('cancelado')]).toEqual(fim);
  // The unknown id and the number drop out without an error, and the time is the one the register
  // reported with the sale.
  expect(await pedir('POST /davs/situacao', { ids: ['vendido', 'nenhum', 7] })).toMatchObject([
    200,
    { situacoes: [{ id: 'vendido', status: 'FINALIZADO', faturadoEm }] },
  ]);
});

test('keeps the goods that were sold, whoever reports the sale first', async () => {
  // A sale wins over a cancellation too: both quotes end as FINALIZADO.
  for (const [id, status] of Object.entries({ aberto: 'SALVO', cancelado: 'DESCARTADO' })) {
    loja.comDav({ id });
    loja.mudar(id, `status = '${status}'`);
    // A register that only heard of the sale tells no goods.
    for (const totalCentavos of [null, 700, null, 900]) {
      // For null this is null, which spreads to an empty body.
      const vendido = totalCentavos && { itensJson: DAV.itensJson, totalCentavos };
      await pedir(`POST /davs/${id}/finalizar`, { ...vendido });
    }
    expect(loja.ler(id)).toMatchObject({ status: 'FINALIZADO', totalCentavos: 700 });
  }
});

test('follows the settings, and goes without a port that another program has', async () => {
  gravarConfiguracao(loja.banco, 'lojaServidorAtivo', '0');
  expect([loja.servidor.aplicar(), loja.servidor.ligado()]).toEqual([{ ligado: false, erro: null }, false]);
  const outro = createServer();
  // Port 0 lets the system pick a free one, which the server is then told to use while it is
  // taken.
  await new Promise<void>(pronto => outro.listen(0, '0.0.0.0', pronto));
  gravarConfiguracao(loja.banco, 'lojaServidorAtivo', '1');
  gravarConfiguracao(loja.banco, 'lojaPorta', String((outro.address() as AddressInfo).port));
  // Opening a port fails only later, as an event, so there is no error to report yet; hence the
  // polling below.
  expect(loja.servidor.aplicar()).toEqual({ ligado: true, erro: null });
  await expect.poll(() => loja.servidor.ligado()).toBe(false);
  outro.close();
});
