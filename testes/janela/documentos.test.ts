/*
 * Prints documents for real: a browser lays out the page, a test printer of the system receives
 * it, and the PDF that comes out is measured and read. The first tests go through quotes, sales
 * and cash movements, the next ones straight to the printing service, to try hostile content,
 * failures and dead browsers. The last two drive the whole program by keyboard. One printing
 * service and one printer serve the file, so a test has to take its paper before the next one
 * looks for its own.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { LancamentoCaixa } from '../../compartilhado/api';
import type { FormatoImpressao } from '../../compartilhado/impressao-documentos';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { criarPlataforma } from '../../main/plataforma';
import { criarImpressaoDePaginas } from '../../main/plataforma/impressao';
import { abrirNavegador, type Navegador } from '../../main/plataforma/navegador';
import { comprovanteMovimento } from '../../main/servicos/caixa/comprovantes';
import type { NucleoCaixa } from '../../main/servicos/caixa/nucleo';
import { lerDestinos } from '../../main/servicos/documentos/destinos-impressao';
import { criarFilaDeImpressao } from '../../main/servicos/documentos/fila-segundo-plano';
import { htmlDeTexto } from '../../main/servicos/documentos/pagina/pagina-texto';
import { papelDoDav } from '../../main/servicos/documentos/papel';
import { type ImpressoraDoSistema, iniciarImpressoraDoSistema } from '../apoio/impressora-do-sistema';
import { montarPedidos, type PedidosDeTeste } from '../apoio/pedidos';
import { abrirPrograma } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

const SAIDA = path.join(import.meta.dirname, '../../saida-testes');
const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-documentos-'));
/**
 * Shared by the tests below, which spares a browser for each document; it is ended once, after the
 * last test.
 */
const { impressao } = criarPlataforma({ pasta, alturaDaBarra: 0 });
let impressora: ImpressoraDoSistema;
let t: PedidosDeTeste;
let avisos: string[];

beforeAll(async () => {
  impressora = await iniciarImpressoraDoSistema();
  mkdirSync(SAIDA, { recursive: true });
});
afterAll(async () => {
  // Ended before its folder is deleted, as the browser may still hold files there; hence the
  // retries of the deletion too.
  await impressao.encerrar();
  await impressora.parar();
  rmSync(pasta, { recursive: true, force: true, maxRetries: 5 });
});

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  avisos = [];
  const impressaoWindows = {
    imprimirDocumento: impressao.imprimir,
    enfileirarImpressao: criarFilaDeImpressao().enfileirar,
    avisarImpressao: (texto: string) => void avisos.push(texto),
  };
  t = montarPedidos({ impressaoWindows });
  // The sale gets the same two functions as the quotes, so that cupons reach the same printer and
  // their warnings land in `avisos`.
  t.venda.imprimirDocumento = impressaoWindows.imprimirDocumento;
  t.venda.avisarImpressao = impressaoWindows.avisarImpressao;
  const loja = {
    nome: 'Mercado São João',
    cnpj: '11.222.333/0001-81',
    inscricaoEstadual: '20.123.456-7',
    endereco: 'Avenida Hermes da Fonseca, 1200 - Tirol - Natal/RN - CEP 59015-145',
    telefone: '(84) 3222-1000',
  };
  gravarConfiguracao(t.banco, 'lojaDoDav', JSON.stringify(loja));
  // The name is far longer than a line of the narrower forms, to show that it does not push the
  // rest off the paper.
  t.cliente('Maria das Dores', 1_000_000, {
    nome: 'Maria das Dores de Albuquerque Cavalcanti e Holanda Comércio de Alimentos do Litoral Norte',
    cpf_cnpj: '123.456.789-09',
    endereco_texto: 'Rua das Flores, 45',
  });
  t.forma('Crediário', 'PRAZO');
  t.forma('Dinheiro', 'DINHEIRO');
});
afterEach(() => t.fechar());

/** Rings up this many products: the last ones are the dearest. */
function lancar(quantos: number): void {
  for (let codigo = 1; codigo <= quantos; codigo++) {
    const descricao = `Arroz branco tipo ${codigo} agulhinha longo fino pacote de 5 kg`;
    t.produto(codigo, codigo * 1099, {
      descricao,
      descricao_reduzida: descricao,
      marca_produto: 'Tio Zé',
      endereco_produto: 'R2',
      posicao_produto: '14',
    });
    // As many units as the code, at a price that is also the code times 10,99, so the total is
    // 10,99 times the sum of the squares. Four products make 30 × 10,99 = 329,70, and twelve make
    // 650 × 10,99 = 7.143,50, the totals that the tests expect.
    t.venda.lancarEntrada(`${codigo}*${codigo}`);
  }
  t.venda.vincularCliente('Maria das Dores');
}

function destino(documento: 'dav' | 'cupom', formato: FormatoImpressao): void {
  // Format and printer are two settings under the document's name, such as `davImpressao` and
  // `davImpressora`. Both must be set before the document is printed.
  gravarConfiguracao(t.banco, `${documento}Impressao`, formato);
  gravarConfiguracao(t.banco, `${documento}Impressora`, impressora.nome);
}

/** Waits for the paper, and keeps it with a picture of each page for people to look at. */
async function guardar(nome: string) {
  const impresso = await impressora.impresso();
  const arquivo = path.join(SAIDA, nome);
  copyFileSync(impresso.arquivo, `${arquivo}.pdf`);
  // Needs `pdftoppm` on the machine: it writes one PNG for each page beside the PDF, and the test
  // fails if the command does.
  execFileSync('pdftoppm', ['-r', '110', '-png', impresso.arquivo, arquivo]);
  return impresso;
}

test.each([
  { nome: 'dav-a4', formato: 'A4', papel: [210, 297, 1], itens: 12, total: /TOTAL +R\$ 7\.143,50/ },
  {
    nome: 'dav-meia-folha',
    formato: 'MATRICIAL',
    papel: [241, 140, 1],
    itens: 12,
    total: /TOTAL +R\$ 7\.143,50/,
  },
  {
    nome: 'dav-fx890',
    formato: 'MATRICIAL_FX890',
    papel: [240, 140, 2],
    itens: 16,
    total: /TOTAL A PAGAR: R\$ 16\.441,04/,
  },
] as const)(
  'prints $nome whole, on the paper of its format',
  async ({ nome, formato, papel, itens, total }) => {
    destino('dav', formato);
    lancar(itens);
    const salvo = t.pedidos.salvar(null, { origem: 'BALCAO', observacao: 'Entregar <cedo> & com nota' });
    await t.pedidos.imprimir(salvo.ok ? salvo.dados.id : '');
    const { largura, altura, paginas, textos } = await guardar(nome);
    // Width and height in millimetres, and the number of sheets: a line too many would show as
    // another sheet.
    expect([largura, altura, paginas]).toEqual(papel);
    expect(textos[0]).toMatch(/001 +1 +Arroz/);
    expect(textos[0]).toMatch(/02\/03\/2026,? \d\d:00/);
    // The header and the first item are looked for on the first sheet, the total and the note on
    // the last. With 16 items these are two different sheets.
    expect(textos.at(-1)).toMatch(total);
    expect(textos.at(-1)).toContain('Obs.: Entregar <cedo> & com nota');
    expect(textos.at(-1)).toMatch(/Documento sem valor fiscal/);
  },
);

test.each([
  { formato: 'A4', papel: [210, 297, 1], itens: 4, total: '329,70' },
  { formato: 'MATRICIAL', papel: [241, 140, 2], itens: 9, total: '3.132,15' },
  { formato: 'MATRICIAL_FX890', papel: [240, 140, 1], itens: 4, total: '329,70' },
] as const)('prints the cupom of a sale on credit in $formato, ready to sign', async caso => {
  const { formato, papel, itens, total } = caso;
  destino('cupom', formato);
  lancar(itens);
  // R$ 50,00 in cash, and what is left on credit in three parts: of 329,70 that is 279,70. The
  // remainder is read after the cash went in.
  t.venda.adicionarPagamento({ finalizadoraId: 'Dinheiro', valorCentavos: 5000 });
  t.venda.adicionarPagamento({
    finalizadoraId: 'Crediário',
    valorCentavos: t.venda.estado().restanteCentavos,
    parcelas: 3,
  });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  const { largura, altura, paginas, textos } = await guardar(`cupom-${formato.toLowerCase()}`);
  expect([largura, altura, paginas]).toEqual(papel);
  // Who signs sees what for: the total stands on the sheet of the signature.
  expect(textos.at(-1)).toMatch(
    new RegExp(`TOTAL A PAGAR: R\\$ ${total}.*Crediário 3x.*Reconheço.*Vendedor: Joana`, 's'),
  );
  // A print that fails does not fail the sale, it only warns; an empty list shows that nothing was
  // reported.
  expect(avisos).toEqual([]);
});

test('keeps the amounts of a cupom on the sheet, whatever a product is called', async () => {
  destino('cupom', 'A4');
  // 108 characters without a space, so there is no natural place to break the line.
  const descricao = 'Parafuso_sextavado_zincado_'.repeat(4);
  t.produto(1, 4321, { descricao, descricao_reduzida: descricao });
  t.venda.lancarEntrada('2*1');
  t.venda.adicionarPagamento({ finalizadoraId: 'Dinheiro', valorCentavos: 8642 });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  const { textos } = await guardar('cupom-nome-longo');
  expect(textos[0]).toMatch(/Parafuso.* 2 +R\$ 43,21 +R\$ 86,42/);
});

test('prints both copies of a withdrawal with its note on one form', async () => {
  // Only the fields that the receipt is given here are filled in, hence the casts.
  const movimento = {
    tipo: 'SANGRIA',
    numeroDocumento: 12,
    contaDestino: 'Cofre',
    operadorNome: 'Maria',
    criadoEm: '2026-03-02T12:00:00.000Z',
    motivo: 'Troco',
    valorCentavos: 1_234_567,
  } as LancamentoCaixa;
  const nucleo = { terminalNome: 'Caixa 1' } as NucleoCaixa;
  const texto = comprovanteMovimento(nucleo, movimento, 'Levado pelo gerente ao banco', true);
  const formato = 'MATRICIAL_FX890';
  const destino = { impressora: impressora.nome, papel: papelDoDav(formato) };
  await impressao.imprimir(htmlDeTexto('Sangria', texto, formato), destino);
  const { paginas, textos } = await guardar('sangria-fx890');
  // The amount has to stand twice on the first sheet, once for each copy, and there must be no
  // second sheet.
  expect([paginas, textos[0]?.match(/R\$ 12\.345,67/g)]).toEqual([1, Array(2).fill('R$ 12.345,67')]);
});

const opcoes = { papel: 'A4' } as const;

test('prints a document as mere text: nothing in it runs, loads or navigates', async () => {
  const pedidos: (string | undefined)[] = [];
  const servidor = createServer((pedido, resposta) => {
    pedidos.push(pedido.url);
    resposta.end('<p>outra página</p>');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(servidor, 'listening');
  const url = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
  // Each way out has an address of its own: the refresh, the style sheet, the image, the frame and
  // the window opened by the script. If one were followed, its path would stand in `pedidos` and
  // tell which.
  await impressao.imprimir(
    `<meta http-equiv="refresh" content="0;url=${url}/sair"><link rel="stylesheet" href="${url}/estilo">
     <p>conta certa</p><img src="${url}/imagem"><iframe src="${url}/quadro"></iframe>
     <script>document.body.textContent = 'conta trocada'; open('${url}/janela')</script>`,
    { ...opcoes, impressora: impressora.nome },
  );
  expect((await impressora.impresso()).textos.join()).toMatch(/^\s*conta certa\s*$/);
  // A second document must come out alone, which shows that the first left neither its text nor a
  // pending navigation behind.
  await impressao.imprimir('<p>a seguinte</p>', { ...opcoes, impressora: impressora.nome });
  expect((await impressora.impresso()).textos.join()).toMatch(/^\s*a seguinte\s*$/);
  expect(pedidos).toEqual([]);
  servidor.close();
});

test('tells why a print failed, and does not hold up the next one', async () => {
  const sair = (nome: string) => impressao.imprimir(`<p>para ${nome}</p>`, { ...opcoes, impressora: nome });
  // The three are asked for at once, with the good one last: it has to come out although both
  // before it fail. `allSettled` keeps each outcome, where `all` would stop at the first failure.
  const [semNome, outra, certa] = await Promise.allSettled([
    sair(' '),
    sair('Nao-existe'),
    sair(impressora.nome),
  ]);
  expect(semNome).toMatchObject({
    reason: { message: 'Nenhuma impressora do Windows configurada para este documento' },
  });
  // The reason carries the message of the `lp` command itself.
  expect(outra).toMatchObject({ status: 'rejected', reason: { message: expect.stringContaining('lp: ') } });
  expect(certa.status).toBe('fulfilled');
  expect((await impressora.impresso()).textos.join()).toContain(`para ${impressora.nome}`);
});

test('replaces a browser that crashed or hangs at the next document', async () => {
  const abertos: Navegador[] = [];
  // Keeps each browser that the service opens, so that the test can harm it from outside. Each
  // gets its own profile folder, as one left by a killed browser may still be locked.
  const paginas = criarImpressaoDePaginas(async () => {
    const perfil = path.join(pasta, `perfil-${abertos.length}`);
    const novo = await abrirNavegador({ perfil, argumentos: ['about:blank'], visivel: false });
    abertos.push(novo);
    return novo;
  });
  const sair = () => paginas.imprimir('<p>folha</p>', { ...opcoes, impressora: impressora.nome });
  // Opens the first browser ahead of any document; without it `abertos[0]` would not exist yet.
  await paginas.aquecer();
  await abertos[0]!.matar();
  await sair();
  await impressora.impresso();

  // A stopped process is alive but answers nothing, so no exit tells the service of it: only the
  // time limit can.
  abertos[1]!.processo.kill('SIGSTOP');
  // Only these two are faked, so that the talk with the browser goes on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The expectation is attached before the clock moves; otherwise the rejection would come with
  // nobody listening and fail the run.
  const presa = expect(sair()).rejects.toThrow('A impressora não respondeu a tempo');
  await vi.advanceTimersByTimeAsync(90_000);
  vi.useRealTimers();
  await presa;
  await sair();
  await impressora.impresso();
  await paginas.encerrar();
  // Three browsers, one for each loss and the last one ended by the service. The stopped one must
  // be killed too, as it would not leave by itself.
  expect(abertos.map(({ processo }) => processo.signalCode)).toEqual(['SIGKILL', 'SIGKILL', 'SIGKILL']);
});

test('sends a document where the keyboard chose, as soon as it is tested and after it is stored', async () => {
  const programa = await abrirPrograma();
  const { pagina } = programa;
  const { apertar, digitar, ver, irAte } = await criarTeclado(programa);
  try {
    await ver('Entrar');
    await digitar('1');
    await digitar('7351');
    await ver('Abertura de caixa');
    await apertar('Ctrl+i');
    await ver('Cupom da venda');
    await pagina.keyboard.type('A4');
    // The arrow picks a printer in the list next to the format; the following message proves which
    // one it was.
    await apertar('Tab', 'ArrowDown');
    await irAte('Imprimir teste');
    await apertar('Enter', 'Enter');
    await ver(`Teste enviado para ${impressora.nome}.`);
    expect((await impressora.impresso()).textos.join()).toContain('Documento: Cupom da venda');
    await irAte('Gravar');
    await apertar('Enter', 'Enter');
    await ver('Impressoras gravadas.');
    expect(lerDestinos(programa.ctx.banco)[0]).toEqual({
      documento: 'CUPOM',
      formato: 'A4',
      impressora: impressora.nome,
    });
    // The window must still answer to the keyboard after the printing.
    await apertar('Ctrl+h');
    await ver('Configurações deste caixa');
  } finally {
    await programa.fechar();
  }
});

test('tells of a receipt that did not come out once the end of the sale was read, and sells on', async () => {
  const programa = await abrirPrograma();
  const { apertar, digitar, ver, abrirCaixa } = await criarTeclado(programa);
  const { banco, venda } = programa.ctx;
  const aviso = () => programa.pagina.evaluate(() => document.querySelector('[role=status]')?.textContent);
  const faltou = 'Não foi possível imprimir o cupom da venda na impressora do Windows';
  // A printer that doesn't exist makes the receipt fail while the sale itself goes through.
  gravarConfiguracao(banco, 'cupomImpressao', 'TERMICA_WINDOWS');
  gravarConfiguracao(banco, 'cupomImpressora', 'Nao-existe');
  try {
    await abrirCaixa();
    await ver('Venda vazia');
    await digitar('7891000100103');
    await apertar('F5');
    await ver('Formas de pagamento');
    await digitar('1');
    await digitar('200');
    await ver('Finalização da venda');
    await apertar('Enter');
    await ver('concluída');
    // The next sale begins before the failure is known, so the warning has to arrive in the middle
    // of it.
    await digitar('7891000600108');
    await expect.poll(() => venda.estado().itens).toHaveLength(1);
    // The order matters: the end of the sale is seen first, and the failure takes its place only
    // afterwards.
    await expect.poll(aviso, { timeout: 15_000 }).toContain('finalizada');
    await expect.poll(aviso, { timeout: 15_000 }).toContain(faltou);
    // Payment still opens, so the warning did not block the sale in progress.
    await apertar('F5');
    await ver('Formas de pagamento');
  } finally {
    await programa.fechar();
  }
});
