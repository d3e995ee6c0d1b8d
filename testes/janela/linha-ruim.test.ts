/*
 * Lets the line fail while a customer pays a debt in cash and a PIX charge is being cancelled,
 * then starts the program twice more on the same folder to see both settled and reported. The
 * failures are staged on the test server, which keeps running while `programa` is replaced at each
 * start.
 */
import { afterEach, expect, test } from 'vitest';
import { abrirPareado, abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';

const ACUCAR = '7891000300105';

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
afterEach(async () => {
  await programa.fechar();
  await retaguarda.fechar();
});

test('finds at the next start all the money whose answers the line had lost', async () => {
  retaguarda = await iniciarRetaguarda();
  programa = await abrirPareado(retaguarda);
  const { apertar, digitar, ver, abrirCaixa } = await criarTeclado(programa);
  await abrirCaixa();
  await ver('Venda vazia');

  await apertar('F2');
  await ver('Cliente da venda');
  await programa.pagina.keyboard.type('Demonstração Um');
  await ver('disponível');
  await apertar('Enter');
  await ver('Cliente Demonstração Um');
  await apertar('Ctrl+r');
  await ver('Deve hoje');
  // The server carries out the receipt and only its answer gets lost, which is why exactly one
  // entry is expected in baixas at the end.
  retaguarda.falhar({ rota: 'POST /api/pdv/receber', perderResposta: true });
  await apertar('Enter');
  await ver('fique com o dinheiro e não receba de novo');
  await apertar('Escape');

  await digitar(ACUCAR);
  await ver('R$ 4,69');
  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('4');
  await apertar('Enter');
  await ver('Aguardando pagamento');
  // With the cancelling refused and the query unanswered, the program cannot know what became of
  // the charge, which is then paid behind its back.
  retaguarda.falhar({ rota: 'DELETE /api/pdv/pix', recusar: { status: 502 } });
  retaguarda.falhar({ rota: 'GET /api/pdv/pix', perderResposta: true });
  await apertar('Escape');
  const [cobranca] = retaguarda.pix.cobrancas.keys();
  retaguarda.pix.pagar(cobranca!);
  await digitar('1');
  await apertar('Enter');
  await ver('Confirmar venda');
  await apertar('F10');
  await ver('concluída');
  // Only the 469 of the sugar has come on top of 10,000; the debt received is not counted before
  // its answer is known.
  expect(programa.ctx.caixa.saldoDinheiro()).toBe(10_469);

  retaguarda.semFalhas();
  const abrirDeNovo = async () => {
    // The folder has to survive the closing, since the next start learns from it what was left
    // open.
    await programa.fechar({ guardarPasta: true });
    programa = await abrirPrograma({ pasta: programa.pasta });
    const teclado = await criarTeclado(programa);
    await teclado.ver('Entrar');
    return teclado;
  };
  // Nobody was there to read it.
  await (await abrirDeNovo()).ver('1 PIX pendente foi confirmado pelo banco.');
  const depois = await abrirDeNovo();
  await depois.digitar('2');
  await depois.digitar('4862');
  // One after the other, in the order in which the answers came.
  await Promise.all([
    depois.ver('1 PIX pendente foi confirmado pelo banco.'),
    depois.ver('de Cliente da caderneta foi gravado na retaguarda.'),
  ]);
  const [recebido] = [...retaguarda.caderneta.baixas.values()];
  expect(retaguarda.caderneta.baixas.size).toBe(1);
  expect(recebido?.troco).toBe(0);
  const movimentos = programa.ctx.caixa.movimentos().filter(({ tipo }) => tipo === 'RECEBIMENTO_TITULO');
  expect(programa.ctx.caixa.saldoDinheiro()).toBe(10_469 + movimentos[0]!.valorCentavos);
});
