/*
 * Drives the store client over real HTTP against a test server and a test database, both opened
 * anew for every test. The client looks up address and key in the database on each call, so a test
 * can change the key midway and keep the same client. The first test walks one quote through its
 * life, the second sorts failures into refusals and lost contact, and the last checks which
 * settings count as a link to a server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { entregaPadrao } from '../../../compartilhado/entrega';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { CHAVE_DA_LOJA, iniciarServidorDaLoja, type ServidorDaLoja } from '../../../testes/servidor-loja';
import { gravarConfiguracao } from '../../dados/configuracao';
import { ClienteLoja, ErroServidorLoja } from './cliente';

let teste: BancoDeTeste;
let servidor: ServidorDaLoja;
let loja: ClienteLoja;

beforeEach(async () => {
  teste = abrirBancoDeTeste();
  servidor = await iniciarServidorDaLoja();
  // Needs both the open database and the running server, since it writes the server's URL into the
  // settings.
  configurar(CHAVE_DA_LOJA);
  loja = new ClienteLoja(teste.banco, 'organizacao');
});
afterEach(async () => {
  await servidor.fechar();
  teste.fechar();
});

function configurar(chave: string): void {
  gravarConfiguracao(teste.banco, 'lojaEnderecoServidor', servidor.url);
  gravarConfiguracao(teste.banco, 'lojaChaveServidor', chave);
}
/**
 * Turns a rejection into a value whose fields can be checked. A call that unexpectedly succeeds
 * gives null, which then fails the caller's match.
 */
const falha = (chamada: Promise<unknown>) =>
  chamada.then(
    () => null,
    (erro: unknown) => erro,
  );

test('follows a quote from its number to its end', async () => {
  // The spy has no replacement behaviour, so the request still goes out. It only lets the headers
  // be read from the second argument.
  const fetch = vi.spyOn(globalThis, 'fetch');
  expect(await loja.saude()).toEqual({ ok: true, servidor: 'Caixa do balcão' });
  expect(fetch.mock.calls[0]![1]).toMatchObject({ headers: { 'Content-Type': 'application/json' } });
  fetch.mockRestore();
  // Reserving takes 1, and peeking then shows 2 without taking it. Once 1 is released below,
  // peeking shows 1 again.
  expect([await loja.reservarNumeroDav('b'), await loja.espiarNumeroDav('b')]).toEqual([1, 2]);
  await loja.renovarNumeroDav('b');
  await loja.liberarNumeroDav('b');
  expect(await loja.espiarNumeroDav('b')).toBe(1);

  const dav = servidor.comDav();
  // Empties the server's table, so that the quote read back below can only have come from
  // enviarDav.
  servidor.banco.exec('DELETE FROM pedido_salvo');
  await loja.enviarDav({ ...dav, editadoPorTerminalId: null });
  const uso = { status: 'SALVO', emUsoPorTerminalId: null, faturadoEm: null };
  expect(await loja.porNumero(57)).toEqual([{ ...dav, ...uso }]);
  expect(await loja.listar()).toMatchObject([{ id: dav.id, quantidadeItens: 0, status: 'SALVO' }]);
  expect(await loja.reservar(dav.id, 'caixa', 'Caixa 1')).toEqual(dav);

  // The date is passed on purpose: the client sends it with finalizar alone and must drop it here.
  await loja.avisar(dav.id, 'liberar', 'caixa', '2026-03-02');
  // Without a terminal the body carries neither terminalId nor ordem, just the date.
  await loja.avisar(dav.id, 'finalizar', undefined, '2026-03-02');
  expect(servidor.chamadas.slice(-2)).toMatchObject([
    { rota: 'POST /davs/dav-1/liberar', corpo: { terminalId: 'caixa' } },
    { corpo: { faturadoEm: '2026-03-02' } },
  ]);
  // toMatchObject ignores extra keys, so the absence of the date needs its own check.
  expect(servidor.chamadas.at(-2)!.corpo).not.toHaveProperty('faturadoEm');
  // An id that the server does not know is left out of the answer, so two ids bring back one
  // entry.
  expect(await loja.situacoes([dav.id, 'outro'])).toEqual([
    {
      id: dav.id,
      status: 'FINALIZADO',
      emUsoPorTerminalId: null,
      faturadoEm: '2026-03-02',
      itens: null,
      entrega: entregaPadrao(),
    },
  ]);
  // The clock was set back since.
  gravarConfiguracao(teste.banco, 'lojaUltimaOrdem', '9000000000000');
  // The quote is already finished, so a refusal is ignored here. What counts is the order sent:
  // the larger of the current time and the stored 9000000000000 + 1, hence 9000000000001.
  await loja.avisar(dav.id, 'descartar', 'caixa').catch(() => {});
  expect(servidor.chamadas.at(-1)).toMatchObject({ corpo: { ordem: 9_000_000_000_001 } });
  const chamadas = servidor.chamadas.length;
  // An empty list is answered without a request. The array is evaluated from left to right, so the
  // count is read after the call.
  expect([await loja.situacoes([]), servidor.chamadas.length]).toEqual([[], chamadas]);
});

test('tells the reason of a refusal, and takes everything else for a server out of reach', async () => {
  const dav = servidor.comDav();
  servidor.mudar(dav.id, `status = 'FINALIZADO'`);
  const recusa = await falha(loja.reservar(dav.id, 'caixa', 'Caixa 1'));
  expect(recusa).toBeInstanceOf(ErroServidorLoja);
  expect(recusa).toMatchObject({
    message: 'Este DAV já foi usado ou descartado',
    status: 409,
    situacao: 'FINALIZADO',
    numeroIndisponivel: false,
  });
  // Another id with the same number: the server refuses the number, and there is no situation to
  // tell.
  const repetido = { ...dav, id: 'outro', editadoPorTerminalId: null };
  expect(await falha(loja.enviarDav(repetido))).toMatchObject({ numeroIndisponivel: true, situacao: null });
  configurar('OUTRA');
  expect(await falha(loja.saude())).toMatchObject({ message: 'Chave da loja inválida', status: 401 });
  // This refusal brings no text of its own, so the client builds the message from the status.
  servidor.falhar({ recusar: { status: 503 } });
  expect(await falha(loja.saude())).toMatchObject({ message: 'Servidor da loja respondeu 503' });

  // Callers tell the two kinds of failure apart by class, so a lost contact must not be an
  // ErroServidorLoja.
  const semContato = async (chamada: Promise<unknown>, mensagem: string) => {
    const erro = await falha(chamada);
    expect(erro).not.toBeInstanceOf(ErroServidorLoja);
    expect(erro).toMatchObject({ message: mensagem });
  };
  servidor.falhar({ recusar: { status: 200, corpo: '<html>' } });
  await semContato(loja.saude(), 'Quem respondeu neste endereço não é o servidor da loja');
  // The store's key must not follow to another address.
  const location = `${servidor.url.replace('127.0.0.1', 'localhost')}/saude`;
  // The redirect leads back to the same server under another host name and is given only once.
  // Were it followed, a second request would arrive and the count below would be two higher.
  servidor.falhar({ vezes: 1, recusar: { status: 307, corpo: '', cabecalhos: { location } } });
  const antes = servidor.chamadas.length;
  await semContato(loja.saude(), 'Quem respondeu neste endereço não é o servidor da loja');
  expect(servidor.chamadas).toHaveLength(antes + 1);
  // A 200 without ok set to true does not count as saved.
  servidor.falhar({ recusar: { status: 200, corpo: {} } });
  await semContato(loja.enviarDav(repetido), 'O caixa não confirmou a gravação do DAV.');
  // Longer than any limit below. First the client's own 50 ms runs out while the caller's signal
  // stays quiet, then the caller's signal fires long before the default 4000 ms. Both end in the
  // same message.
  servidor.falhar({ atrasoMs: 5000 });
  const apressado = new ClienteLoja(teste.banco, 'organizacao', 50);
  const espera = new AbortController();
  await semContato(apressado.reservarNumeroDav('b', espera.signal), 'Servidor da loja não respondeu');
  await semContato(loja.reservarNumeroDav('b', AbortSignal.timeout(50)), 'Servidor da loja não respondeu');
});

test('counts only a terminal that points to a server as configured', () => {
  expect(loja.configurado()).toBe(true);
  // A terminal that acts as the server itself has no other one to call, even with address and key
  // filled in.
  gravarConfiguracao(teste.banco, 'lojaServidorAtivo', '1');
  expect(loja.configurado()).toBe(false);
  gravarConfiguracao(teste.banco, 'lojaServidorAtivo', '0');
  configurar('');
  expect(loja.configurado()).toBe(false);
});
