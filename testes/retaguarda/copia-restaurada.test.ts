/*
 * Restores a register from a copy of its database while the original went on selling, and checks
 * that sales, orders and notes neither get lost nor come twice. Both registers talk to one test
 * authority and one back office, which are what the results are counted against. The sequence
 * matters: pair, sell, copy, sell more on the original and sync it, then pair the copy, which has
 * to learn from the back office what happened after it was made.
 */
import { copyFileSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Contexto, criarContexto } from '../../main/contexto';
import { abrirBanco } from '../../main/dados/conexao';
import { parearComRetaguarda } from '../../main/servicos/identidade/pareamento';
import { aplicarPareamento } from '../../main/servicos/loja-rede/conexao/troca-de-loja';
import { copiarBanco } from '../../main/servicos/manutencao/copia-do-banco';
import { pacoteDeTeste, snapshotDeTeste } from '../fiscal/loja';
import { AutoridadeDeTeste } from '../sefaz/autoridade';
import { arquivoA1, emitirCertificado } from '../sefaz/certificados';
import { iniciarRetaguarda, type Retaguarda } from '.';

const ARROZ = '7891000100103';

let pasta: string;
let retaguarda: Retaguarda;
/**
 * Each context opened by a test, so that afterEach can close them all before the folder is
 * removed.
 */
let abertos: Contexto[];
let sefaz: AutoridadeDeTeste;

beforeEach(async () => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-copia-'));
  abertos = [];
  sefaz = new AutoridadeDeTeste();
  retaguarda = await iniciarRetaguarda();
  const catalogo = retaguarda.sincronizacao.catalogo('org-1');
  // itens() answers a new array, which is why the loop can replace entries of the catalogue as it
  // goes.
  for (const produto of catalogo.itens('produto'))
    catalogo.mudar('produto', { ...produto, fiscalSnapshotJson: snapshotDeTeste() });
  const titular = emitirCertificado({ nome: 'MERCADO MODELO:98765432000198' });
  retaguarda.fiscal.pacote = pacoteDeTeste();
  retaguarda.fiscal.credenciais = {
    ambiente: 'PRODUCAO',
    pfxBase64: arquivoA1(titular, [titular], 'senha').toString('base64'),
    senha: 'senha',
    idCsc: '1',
    tokenCsc: 'CSC-DE-TESTE',
    validoAte: '2049-01-01',
  };
});
afterEach(async () => {
  // The fiscal service is shut down before the database under it is closed.
  for (const { fiscal, banco } of abertos) {
    fiscal.encerrar();
    banco.close();
  }
  await retaguarda.fechar();
  rmSync(pasta, { recursive: true, force: true });
});

async function parear(caminho: string): Promise<void> {
  const codigo = retaguarda.terminais.novoCodigo();
  const resposta = await parearComRetaguarda({ urlRetaguarda: retaguarda.url, codigo });
  if (!resposta.ok) throw new Error(resposta.erro);
  // The pairing is written through a connection of its own, closed again before abrir() builds a
  // context on the same file.
  const banco = abrirBanco(caminho);
  aplicarPareamento(banco, resposta.dados);
  banco.close();
}

function abrir(caminhoBanco: string): Contexto {
  const ctx = criarContexto({
    caminhoBanco,
    versao: '1.0.0',
    identidadeDesenvolvimento: false,
    fiscalAutomatico: false,
  });
  // Original and copy share this authority, so a note issued by both would be counted twice there.
  ctx.fiscal.usarProvedor(sefaz);
  abertos.push(ctx);
  return ctx;
}

/** A cycle and what follows it. */
async function sincronizar({ sync, fiscal }: Contexto): Promise<void> {
  // The queue comes last, after the configuration and the numbering have been brought up to date.
  await sync.sincronizarAgora();
  await fiscal.baixarConfiguracao();
  await fiscal.garantirNumeracao();
  await fiscal.processarFila();
}

async function vender({ venda, banco }: Contexto, vezes: number): Promise<void> {
  // Looked up by type because the catalogue puts the organisation in front of each id.
  const dinheiro = banco.prepare("SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'").pluck().get();
  for (let vez = 0; vez < vezes; vez++) {
    venda.lancarEntrada(ARROZ);
    const valorCentavos = venda.estado().totalCentavos;
    venda.adicionarPagamento({ finalizadoraId: dinheiro as string, valorCentavos });
    expect(await venda.finalizar()).toMatchObject({ ok: true });
  }
}

function salvarPedido({ venda, pedidos }: Contexto): void {
  venda.lancarEntrada(ARROZ);
  expect(pedidos.salvar('Cliente')).toMatchObject({ ok: true });
}

/**
 * Gives the second and later occurrences: 3, 5, 3 answers 3, and an empty result means that no
 * value repeats.
 */
const repetidos = (valores: unknown[]) => valores.filter((valor, i) => valores.indexOf(valor) !== i);

test.each([
  ['on another computer', false],
  ['beside the key of the old database', true],
])('a copy opened %s goes on where the register was, once it is paired again', async (_, comChave) => {
  const original = path.join(pasta, 'a', 'pdv.sqlite');
  const copia = path.join(pasta, 'b', 'pdv.sqlite');
  await parear(original);
  const caixa = abrir(original);
  await sincronizar(caixa);
  caixa.sessao.entrar(2, '4862');
  await caixa.caixa.abrir(0);
  await vender(caixa, 1);
  // The second sale is made with the authority out of reach, so the copy carries a note that the
  // original will issue later.
  sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
  await vender(caixa, 1);
  mkdirSync(path.dirname(copia));
  // The key file lies beside the database and is not part of it, so the copy has it only in the
  // second case.
  if (comChave) copyFileSync(path.join(pasta, 'a', '.chave-fiscal'), path.join(pasta, 'b', '.chave-fiscal'));
  await copiarBanco(original, copia, new AbortController().signal);
  sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  await vender(caixa, 3);
  salvarPedido(caixa);
  // Tells the back office of all five sales, three of which the copy has not seen.
  await sincronizar(caixa);

  const semPar = abrir(copia);
  await sincronizar(semPar);
  // Opened without a new pairing, the copy is turned away by the back office.
  expect(semPar.sync.status().situacaoIdentidade).toBe('TOKEN_RECUSADO');

  await parear(copia);
  const pareada = abrir(copia);
  await sincronizar(pareada);
  // Two sales were in the copy and three came down from the back office.
  expect(pareada.banco.prepare('SELECT count(*) FROM venda').pluck().get()).toBe(5);
  pareada.sessao.entrar(2, '4862');
  await vender(pareada, 2);
  salvarPedido(pareada);
  await sincronizar(pareada);

  const { sincronizacao, fiscal } = retaguarda;
  // There is no printer: a slow computer gives its papers up in the middle of all this.
  const eventos = [caixa, pareada].flatMap(({ banco }) =>
    banco.prepare("SELECT id_evento FROM fila_envio WHERE tipo <> 'TRABALHO_IMPRESSAO'").pluck().all(),
  );
  expect(eventos.filter(id => !sincronizacao.eventos.has(id as string))).toEqual([]);
  const vendas = sincronizacao.vendas();
  // Later entries replace earlier ones of the same sale, so the last status sent is the one
  // compared.
  const notas = new Map(fiscal.notas.map(nota => [nota.vendaId, nota]));
  expect(vendas.map(({ id }) => notas.get(id)?.status)).toEqual(Array(7).fill('AUTORIZADA'));
  // Seven sales and seven notes: the one still pending in the copy was not issued a second time.
  expect(sefaz.notas.size).toBe(vendas.length);
  expect(repetidos(vendas.map(({ numeroLocal }) => numeroLocal))).toEqual([]);
  expect(repetidos(sincronizacao.pedidos().map(({ numero }) => numero))).toEqual([]);
  expect(repetidos([...notas.values()].map(({ numero }) => numero))).toEqual([]);
});

test('a register restored in mid-shift issues each note once, and finds the money of the shift in its drawer', async () => {
  const original = path.join(pasta, 'a', 'pdv.sqlite');
  const copia = path.join(pasta, 'b', 'pdv.sqlite');
  const { sincronizacao, fiscal } = retaguarda;
  await parear(original);
  const caixa = abrir(original);
  await sincronizar(caixa);
  caixa.sessao.entrar(2, '4862');
  await caixa.caixa.abrir(10_000);
  // Before the copy come three sales: one authorised, one rejected with 778, and one made while
  // the certificate blocks issuing.
  await vender(caixa, 1);
  sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  await vender(caixa, 1);
  fiscal.pacote = pacoteDeTeste({ certificado: { bloqueiaEmissao: true } });
  await caixa.fiscal.baixarConfiguracao(true);
  await vender(caixa, 1);
  mkdirSync(path.dirname(copia));
  await copiarBanco(original, copia, new AbortController().signal);

  // The blocked note now goes out but its answer is lost, so the original is left in doubt about
  // it.
  sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  sefaz.atrasoDaConsultaMs = 5 * 60_000;
  fiscal.pacote = pacoteDeTeste();
  await caixa.fiscal.baixarConfiguracao(true);
  await caixa.fiscal.processarFila();
  sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  const [recusada] = caixa.fiscal.repositorioDeNotas().listar({ status: ['REJEITADA'] });
  // The original gets this note authorised after the copy was made, while the copy still holds it
  // as rejected.
  await caixa.fiscal.reenviar(recusada!.id);
  await vender(caixa, 2);
  for (const comportamento of [{ tipo: 'REJEITA', codigo: 778 }, { tipo: 'SEM_CONEXAO' }] as const) {
    sefaz.definirComportamento(comportamento);
    await vender(caixa, 1);
  }
  await sincronizar(caixa);
  // Of seven sales, the last two have no note: one was rejected and the other found no connection,
  // which still lasts during this sync.
  expect(sefaz.notas.size).toBe(5);
  sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  sefaz.atrasoDaConsultaMs = 0;

  // The page that tells of them comes in a later cycle than the first chance to issue them.
  const { historico } = sincronizacao;
  // Replaces one answer only: it puts the real function back at once, then sends no sales, says
  // that there is more and leaves the cursor at the start, so the next cycle brings the whole
  // history.
  sincronizacao.historico = (corpo, terminalId) => {
    sincronizacao.historico = historico;
    const cursor = { vendas: '0', pedidos: '', sessoes: '', ate: '' };
    return { ...historico(corpo, terminalId), vendas: [], temMais: true, cursor };
  };
  await parear(copia);
  const pareada = abrir(copia);
  await sincronizar(pareada);
  // Until the history is in, the copy cannot know that the original already had this note
  // authorised, so sending it again must be refused.
  await expect(pareada.fiscal.reenviar(recusada!.id)).rejects.toThrow('espera o histórico');
  await sincronizar(pareada);
  pareada.sessao.entrar(2, '4862');
  // The cash of the sales made after the copy has to be counted too, and the comparison comes
  // before the restored register sells anything itself.
  expect(pareada.caixa.saldoDinheiro()).toBe(caixa.caixa.saldoDinheiro());
  await vender(pareada, 1);
  for (const { id } of pareada.fiscal.repositorioDeNotas().listar({ status: ['REJEITADA'] }))
    await pareada.fiscal.reenviar(id);
  await sincronizar(pareada);

  const vendas = sincronizacao.vendas();
  // Seven sales of the original and one of the restored register, with a note for each.
  expect([vendas.length, sefaz.notas.size]).toEqual([8, 8]);
  const notas = new Map(fiscal.notas.map(nota => [nota.vendaId, nota.status]));
  expect(vendas.map(({ id }) => notas.get(id))).toEqual(Array(8).fill('AUTORIZADA'));
  // The note is found by its sale. Its authorisation was given to the original, and the restored
  // register must be able to cancel it all the same.
  const { id: doHistorico } = pareada.fiscal.repositorioDeNotas().porVenda(recusada!.vendaId)!;
  await pareada.fiscal.cancelar(doHistorico, 'Cliente desistiu da compra', null);
  await sincronizar(pareada);
  expect(fiscal.notas.at(-1)).toMatchObject({ vendaId: recusada!.vendaId, status: 'CANCELADA' });
  expect(await pareada.caixa.fechar([], 'teste')).toMatchObject({
    dados: { impressao: expect.stringContaining('Este caixa voltou de uma cópia.') },
  });
});
