/*
 * Runs the two delivery services against a test back office, a test database and a real temporary
 * folder. A test queues a load or a label job, calls `processar`, and compares up to four traces:
 * the answer, the confirmations that the back office received, the rows of the trail and the files
 * on disk. Database, back office and folder are made anew before each test and removed after it,
 * so no test sees what another one left.
 */
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { pastaDoPrograma } from '../../edicao';
import { ServicoCargaBalanca } from './carga-balanca';
import { ServicoEtiquetadora } from './etiquetadora';

// The real functions still run, wrapped as spies: one test can make a single `mkdir` fail while
// everything else reaches the disk.
vi.mock('node:fs/promises', { spy: true });

let t: BancoDeTeste;
let retaguarda: Retaguarda;
let pasta: string;

beforeEach(async () => {
  t = abrirBancoDeTeste();
  retaguarda = await iniciarRetaguarda();
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-balanca-'));
});
afterEach(async () => {
  // Brings back `console.error`, and also `process.platform` where a test failed before its own
  // restore.
  vi.restoreAllMocks();
  await retaguarda.fechar();
  rmSync(pasta, { recursive: true, force: true });
  t.fechar();
});

/**
 * Raw rows are plain arrays in the order of the SELECT: device, event, reason, detail.
 */
const trilha = () =>
  t.banco.prepare('SELECT dispositivo, evento, motivo, detalhe FROM evento_hardware').raw().all();
/**
 * In latin1 each byte becomes one character, so a single changed byte shows. It reads each entry
 * as a file and throws on a folder, which is why some tests list only the names.
 */
const arquivos = () =>
  Object.fromEntries(readdirSync(pasta).map(nome => [nome, readFileSync(path.join(pasta, nome), 'latin1')]));
const emBase64 = (bytes: Uint8Array | string) => Buffer.from(bytes as string).toString('base64');

const programa = (nome: string) =>
  `"${nome}" é nome de programa, não de carga. Troque o nome do arquivo na retaguarda.`;

describe('the load of the scales', () => {
  test('lands in their folder byte by byte, once, and leaves a trail', async () => {
    const extra = { nomeArquivo: 'INFO.TXT', conteudoBase64: emBase64('contém glúten') };
    // The blanks around the path have to be trimmed, and `lojas` does not exist yet, so the folder
    // must be created as well.
    retaguarda.entregas.esperarCarga(` ${pasta}/lojas `, 'PÃO\r\n', { extra });
    const servico = new ServicoCargaBalanca(t.banco, retaguarda.acesso);
    const caminho = path.join(pasta, 'lojas', 'ITENSMGV.TXT');
    // The first call sets `rodando` before it first awaits, so the second is answered without a
    // request.
    const [entrega, outra] = await Promise.all([servico.processar(), servico.processar()]);
    expect(entrega).toEqual({
      entregue: true,
      mensagem: 'Carga 7 gravada com 1 itens.',
      numero: 7,
      caminho,
    });
    expect(outra).toEqual({ entregue: false, mensagem: 'Já havia uma entrega em andamento.' });
    expect(readFileSync(caminho, 'latin1')).toBe('PÃO\r\n');
    // Exactly these two names: the `.parcial` files they were written as must have been renamed.
    expect(readdirSync(path.dirname(caminho)).sort()).toEqual(['INFO.TXT', 'ITENSMGV.TXT']);
    expect(retaguarda.entregas.confirmacoes).toEqual([{ cargaId: 'carga-1', ok: true }]);
    expect(trilha()).toEqual([['balanca-carga', 'CARGA_ENTREGUE', 'Carga 7', `Gravada em ${caminho}`]]);
    expect(await servico.processar()).toEqual({ entregue: false, mensagem: 'Nenhuma carga esperando.' });
  });

  // Each row spoils one thing in a load that is otherwise good. `PACKAG~1.JSO` is caught because
  // the pattern's `json?` also matches "jso", and `bufferutil` because it has no dot. The extra
  // file `itensmgv.txt` has the item file's name but for its case, so its missing content is
  // refused.
  test.each([
    { destino: { caminhoPasta: ' ' }, erro: 'A pasta de destino não está configurada na retaguarda.' },
    {
      destino: { caminhoPasta: 'dist' },
      erro: 'A pasta "dist" não tem o caminho inteiro. Corrija-a na retaguarda.',
    },
    { destino: { nomeArquivo: '../fora.txt' }, erro: '"../fora.txt" não serve como nome de arquivo.' },
    { destino: { nomeArquivo: 'com1.txt' }, erro: '"com1.txt" não serve como nome de arquivo.' },
    { carga: { conteudoBase64: '' }, erro: 'O conteúdo veio vazio da retaguarda.' },
    { carga: { extra: { nomeArquivo: 'itensmgv.txt' } }, erro: 'O conteúdo veio vazio da retaguarda.' },
    { carga: { extra: { nomeArquivo: 'a:b' } }, erro: '"a:b" não serve como nome de arquivo.' },
    { destino: { nomeArquivo: 'balanca.Cmd' }, erro: programa('balanca.Cmd') },
    { destino: { nomeArquivo: 'PACKAG~1.JSO' }, erro: programa('PACKAG~1.JSO') },
    { destino: { nomeArquivo: 'bufferutil' }, erro: programa('bufferutil') },
    { carga: { extra: { nomeArquivo: 'info.txt.lnk' } }, erro: programa('info.txt.lnk') },
  ])('tells the back office why nothing was written: $erro', async ({ destino, carga, erro }) => {
    retaguarda.entregas.esperarCarga(pasta, 'PAO', carga);
    // Overrides only the fields that the row names; the folder stays the temporary one unless the
    // row changes it.
    Object.assign(retaguarda.entregas.balanca.destino as object, destino);
    const { mensagem } = await new ServicoCargaBalanca(t.banco, retaguarda.acesso).processar();
    expect(mensagem).toBe(`Não foi possível gravar a carga: ${erro}`);
    expect(retaguarda.entregas.confirmacoes).toEqual([{ cargaId: 'carga-1', ok: false, erro }]);
    expect(trilha()).toEqual([['balanca-carga', 'CARGA_FALHOU', 'Carga 7', erro]]);
    // Holds for a bad extra file too: it comes before the item file, so its refusal stops both.
    expect(arquivos()).toEqual({});
  });

  // The second row climbs from folders that may not exist yet up to the program's own. In the
  // third, `nada/..` cancels out and the climb reaches `atalho`, which resolves to the program's
  // folder. In the fourth, the parent of `ws` matches `node_modules` in spite of its case and the
  // dot and blank at its end.
  test.each([
    ['the folder itself', (programa: string) => programa],
    ['one that is yet to be created', (programa: string) => `${programa}/dist/nova/pasta`],
    ['one behind a link', () => `${pasta}/nada/../atalho/dist/nova`],
    ['where programs look for their parts', () => `${pasta}/Node_Modules. /ws`],
  ])('never lands in a folder of the program: %s', async (_, caminhoDe) => {
    const programa = pastaDoPrograma();
    symlinkSync(programa, path.join(pasta, 'atalho'));
    retaguarda.entregas.esperarCarga(caminhoDe(programa), 'PAO');
    // This name passes the check for program names, so the refusal can only come from the folder.
    Object.assign(retaguarda.entregas.balanca.destino as object, { nomeArquivo: 'carga-de-teste.txt' });
    const { mensagem } = await new ServicoCargaBalanca(t.banco, retaguarda.acesso).processar();
    expect(mensagem).toContain('é pasta de programa');
    expect(existsSync(path.join(programa, 'dist/nova'))).toBe(false);
    // Only the link is there: the folder is checked before anything is created.
    expect(readdirSync(pasta)).toEqual(['atalho']);
  });

  test('lands at the top of a drive, which Windows refuses to create', async () => {
    // Rejects one call only. The folder exists already, so the load must go in all the same.
    vi.mocked(mkdir).mockRejectedValueOnce(new Error("EPERM: operation not permitted, mkdir 'M:\\'"));
    retaguarda.entregas.esperarCarga(pasta, 'PAO');
    expect(await new ServicoCargaBalanca(t.banco, retaguarda.acesso).processar()).toMatchObject({
      entregue: true,
    });
    expect(arquivos()).toEqual({ 'ITENSMGV.TXT': 'PAO' });
  });

  test('brings an empty extra file as it came: no item has such a text any more', async () => {
    // Unlike the item file, a file of another name goes through `deBase64`, which accepts zero
    // bytes.
    retaguarda.entregas.esperarCarga(pasta, 'PAO', {
      extra: { nomeArquivo: 'INFO.TXT', conteudoBase64: '' },
    });
    expect(await new ServicoCargaBalanca(t.banco, retaguarda.acesso).processar()).toMatchObject({
      entregue: true,
    });
    expect(arquivos()).toEqual({ 'INFO.TXT': '', 'ITENSMGV.TXT': 'PAO' });
  });

  test('leaves no half file where the old one can be neither replaced nor deleted', async () => {
    // A folder under the file's name blocks both attempts: `rename` can't put a file over it, and
    // `rm` without `recursive` doesn't delete it.
    mkdirSync(path.join(pasta, 'ITENSMGV.TXT'));
    retaguarda.entregas.esperarCarga(pasta, 'PAO');
    expect(await new ServicoCargaBalanca(t.banco, retaguarda.acesso).processar()).toMatchObject({
      entregue: false,
    });
    expect(readdirSync(pasta)).toEqual(['ITENSMGV.TXT']);
  });

  test('given up after its time, never replaces what lies there by then', async () => {
    // 20,000,000 bytes against a limit of 1 ms: the waiting ends while the file is still being
    // written.
    retaguarda.entregas.esperarCarga(pasta, '', { conteudoBase64: emBase64(Buffer.alloc(20_000_000, 'a')) });
    const servico = new ServicoCargaBalanca(t.banco, retaguarda.acesso, undefined, 1);
    writeFileSync(path.join(pasta, 'ITENSMGV.TXT'), 'mais nova');
    expect((await servico.processar()).mensagem).toContain(`A pasta da balança (${pasta}) não respondeu`);
    // Until the abandoned write settles, `escritas` is above 0 and the answer is that a delivery
    // is under way. After that the load is gone, since its failure was reported as well.
    await expect.poll(async () => (await servico.processar()).mensagem).toBe('Nenhuma carga esperando.');
    expect(arquivos()).toEqual({ 'ITENSMGV.TXT': 'mais nova' });
  });
});

describe('labels', () => {
  test('reach a network printer as they are, even if no trail can be written', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Makes each insert into the trail fail. `registrar` catches that, so the job must still count
    // as printed and be confirmed.
    t.banco.exec(`CREATE TEMP TRIGGER falha BEFORE INSERT ON main.evento_hardware
      BEGIN SELECT RAISE(ABORT, 'disco cheio'); END`);
    let recebido = '';
    const impressora = createServer(socket => socket.on('data', bytes => (recebido += bytes)));
    // Port 0 lets the system choose a free one, which is known only once the server listens.
    await once(impressora.listen(0, '127.0.0.1'), 'listening');
    const { port: porta } = impressora.address() as AddressInfo;
    retaguarda.entregas.esperarEtiqueta({ transporte: 'REDE', endereco: '127.0.0.1', porta });
    const servico = new ServicoEtiquetadora(t.banco, retaguarda.acesso);
    expect(await servico.processar()).toEqual({
      impresso: true,
      mensagem: `Etiquetas enviadas: rede 127.0.0.1:${porta}.`,
      trabalhoId: 'etiqueta-1',
    });
    // The server may read the bytes after `processar` has answered, hence the polling.
    await expect.poll(() => recebido).toBe('^XA^FO50,50^FDCafe^FS^XZ\n');
    expect(retaguarda.entregas.confirmacoes).toEqual([{ trabalhoId: 'etiqueta-1', ok: true }]);
    expect(await servico.processar()).toEqual({ impresso: false, mensagem: 'Nenhuma etiqueta esperando.' });
    impressora.close();
  });

  // One row for each way through `transportePadrao` without "REDE": a share, a printer's name, and
  // an empty address that is refused before a transport is made.
  test.each([
    ['\\\\caixa-2\\c$\\boot.ini', 'não é uma impressora compartilhada'],
    ['Zebra do balcão', 'A impressão direta só existe no Windows.'],
    ['', 'A etiquetadora não tem endereço na retaguarda.'],
  ])('never go to an address like %j, and the back office learns why', async (endereco, motivo) => {
    // Makes the row with the printer's name fail in the same way on a Windows machine.
    const sistema = vi.spyOn(process, 'platform', 'get').mockReturnValue('linux');
    retaguarda.entregas.esperarEtiqueta({ transporte: 'USB', endereco });
    const { mensagem } = await new ServicoEtiquetadora(t.banco, retaguarda.acesso).processar();
    sistema.mockRestore();
    expect(mensagem).toMatch(/^Não foi possível imprimir as etiquetas: /);
    expect(retaguarda.entregas.confirmacoes).toMatchObject([
      { ok: false, erro: expect.stringContaining(motivo) },
    ]);
    expect(trilha()).toMatchObject([
      ['etiquetadora', 'ETIQUETAS_FALHARAM', 'Café 500 g', expect.any(String)],
    ]);
  });

  test('wait for another cycle while the back office refuses to say what there is', async () => {
    retaguarda.falhar({ recusar: { status: 401, corpo: { erro: 'Terminal bloqueado.' } }, vezes: 1 });
    const servico = new ServicoEtiquetadora(t.banco, retaguarda.acesso);
    expect(await servico.processar()).toEqual({ impresso: false, mensagem: 'Terminal bloqueado.' });
    // The refusal comes while fetching, before there is a job, so there is nothing to write into
    // the trail.
    expect(trilha()).toEqual([]);
    // With an empty address `temRetaguarda` ends the call before any request.
    const semEndereco = { ...retaguarda.acesso, urlRetaguarda: () => '' };
    expect((await new ServicoEtiquetadora(t.banco, semEndereco).processar()).mensagem).toBe(
      'Caixa sem URL da retaguarda.',
    );
  });
});
