import { once } from 'node:events';
import { mkdtemp, readFile, rm, symlink } from 'node:fs/promises';
import { createServer, Socket } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as esperar, setImmediate as proximaVolta } from 'node:timers/promises';
import { LinuxPortBinding } from '@serialport/bindings-cpp';
import { afterEach, expect, test, vi } from 'vitest';
import { PortaSerialDeTeste, TEM_CABO } from '../../../testes/apoio/porta-serial';
import { ImpressoraDeTeste } from '../../../testes/impressora/impressora-de-teste';
import { executar } from '../processo';
import { TransporteArquivo, TransporteRede, TransporteSerial, TransporteSpooler } from '.';
import { argumentosDoMode, SERIAL_PADRAO } from './serial';
import { caminhoDoCompartilhamento, SCRIPT_RAW_WINDOWS } from './windows';

const aoFim: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  for (const fim of aoFim.splice(0).reverse()) await fim();
});

async function rede() {
  const impressora = await ImpressoraDeTeste.ligar();
  const transporte = new TransporteRede('127.0.0.1', impressora.porta);
  aoFim.push(
    () => impressora.desligar(),
    () => transporte.fechar(),
  );
  return { impressora, transporte };
}

const linha = (texto: string) => Buffer.from(`${texto}\n`);
const textos = (impressora: ImpressoraDeTeste) =>
  impressora.impressos.map(i => (i.tipo === 'linha' ? i.escritas[0]?.texto : i.tipo));

test('one connection carries every document, and a lost one is made again', async () => {
  const { impressora, transporte } = await rede();
  await Promise.all([transporte.escrever(linha('a')), transporte.escrever(linha('b'))]);
  await transporte.escrever(linha('c'));
  await expect.poll(() => textos(impressora)).toEqual(['a', 'b', 'c']);
  expect(impressora.conexoes).toBe(1);

  impressora.derrubarConexoes();
  await esperar(20);
  await transporte.escrever(linha('d'));
  await transporte.fechar();
  await transporte.escrever(linha('e'));
  await expect.poll(() => textos(impressora)).toEqual(['a', 'b', 'c', 'd', 'e']);
  expect(impressora.conexoes).toBe(3);
});

test('an answer in pieces is read whole, and what was dropped never comes back', async () => {
  let respostas = 0;
  const servidor = createServer(socket => {
    socket.on('data', async () => {
      socket.write('ve');
      await esperar(10);
      socket.write('lho', () => respostas++);
    });
    socket.on('error', () => {});
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const transporte = new TransporteRede('127.0.0.1', (servidor.address() as { port: number }).port);
  aoFim.push(
    async () => servidor.close(),
    () => transporte.fechar(),
  );

  await transporte.escrever(linha('?'));
  expect(String(await transporte.ler(1000))).toBe('velho');
  await transporte.escrever(linha('?'));
  await expect.poll(() => respostas).toBe(2);
  await esperar(20);
  transporte.descartarRecebido();
  expect(String(await transporte.ler(60))).toBe('');
});

test('a printer that is not there says so', async () => {
  const { impressora, transporte } = await rede();
  await impressora.desligar();
  aoFim.length = 0;
  // Without the system's code, which may be that of a folder that can't be written.
  const falha = await transporte.escrever(linha('a')).catch(erro => erro);
  expect(falha.message).toMatch(/^Não foi possível falar com rede .* \(connect ECONNREFUSED .*\)$/);
  expect(falha).not.toHaveProperty('code');
});

test('a jammed printer fails the write, and the next one starts on a new connection', async () => {
  let conexoes = 0;
  const servidor = createServer(socket => {
    conexoes++;
    socket.on('error', () => {});
    if (conexoes === 1) socket.pause();
    else socket.resume();
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const transporte = new TransporteRede('127.0.0.1', (servidor.address() as { port: number }).port);
  aoFim.push(
    async () => servidor.close(),
    () => transporte.fechar(),
  );
  const grande = Buffer.alloc(32_000_000);
  await transporte.abrir();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const envio = transporte.escrever(grande);
    const falha = expect(envio).rejects.toThrow(/^Sem resposta de rede .* ao enviar$/);
    while (vi.getTimerCount() === 0) await proximaVolta();
    await vi.advanceTimersByTimeAsync(10_000);
    await falha;
  } finally {
    vi.useRealTimers();
  }
  await transporte.escrever(grande);
  expect(conexoes).toBe(2);
});

test('a document that the printer refused does not count as sent', async () => {
  let ocupada = true;
  let pacotes = 0;
  const servidor = createServer(socket => {
    socket.on('error', () => {});
    if (ocupada) socket.end();
    socket.on('data', () => {
      if (++pacotes % 2 === 1) socket.resetAndDestroy();
    });
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const transporte = new TransporteRede('127.0.0.1', (servidor.address() as { port: number }).port);
  aoFim.push(
    async () => servidor.close(),
    () => transporte.fechar(),
  );
  // Busy with another computer, it takes the call and hangs up.
  await expect(transporte.escrever(linha('a'))).rejects.toThrow(/^Não foi possível falar com/);
  ocupada = false;
  await expect(transporte.escrever(linha('a'))).rejects.toThrow(/ECONNRESET/);
  await transporte.escrever(linha('a'));
  // Switched off and on again, it has forgotten the connection.
  await expect(transporte.escrever(linha('b'))).rejects.toThrow(/ECONNRESET/);
  await transporte.escrever(linha('b'));
});

test('a document that crosses the printer hanging up does not count as sent, one it had read does', async () => {
  const lidos: string[] = [];
  const atendidas: Socket[] = [];
  const servidor = createServer(socket => {
    atendidas.push(socket);
    socket.on('error', () => {});
    socket.on('data', bytes => {
      lidos.push(String(bytes));
      socket.destroy();
    });
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const transporte = new TransporteRede('127.0.0.1', (servidor.address() as { port: number }).port);
  aoFim.push(
    async () => servidor.close(),
    () => transporte.fechar(),
  );
  await transporte.abrir();
  const escrever = Socket.prototype.write;
  vi.spyOn(Socket.prototype, 'write').mockImplementationOnce(function (this: Socket, ...dados) {
    atendidas[0]!.destroy();
    return escrever.apply(this, dados);
  });
  aoFim.push(async () => vi.restoreAllMocks());
  await expect(transporte.escrever(linha('a'))).rejects.toThrow(/^Não foi possível falar com/);
  await transporte.escrever(linha('b'));
  expect(lidos).toEqual(['b\n']);
});

const comCabo = test.skipIf(!TEM_CABO);

comCabo('a serial port answers soon after the last byte, and stays free for others when closed', async () => {
  const cabo = await PortaSerialDeTeste.ligar();
  const configuracao = { ...SERIAL_PADRAO, porta: cabo.caminho };
  const porta = new TransporteSerial(configuracao);
  aoFim.push(
    () => cabo.desligar(),
    () => porta.fechar(),
  );
  cabo.aoReceber = bytes => cabo.enviar(bytes);

  await porta.escrever(Buffer.from([1, 0x0a, 0x0d, 0x11, 0xff]));
  const antes = performance.now();
  expect([...(await porta.ler(10_000))]).toEqual([1, 0x0a, 0x0d, 0x11, 0xff]);
  expect(performance.now() - antes).toBeLessThan(5000);
  expect(await porta.ler(50)).toHaveLength(0);

  await porta.fechar();
  const outra = new TransporteSerial(configuracao);
  aoFim.push(() => outra.fechar());
  await outra.escrever(Buffer.from('xy'));
  expect(String(await outra.ler(10_000))).toBe('xy');
});

comCabo('an unplugged port fails, and works again once it is back', async () => {
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-serial-'));
  aoFim.push(() => rm(pasta, { recursive: true }));
  const caminho = path.join(pasta, 'ttyUSB0');
  const porta = new TransporteSerial({ ...SERIAL_PADRAO, porta: caminho });
  aoFim.push(() => porta.fechar());
  const plugar = async () => {
    const cabo = await PortaSerialDeTeste.ligar();
    await symlink(cabo.caminho, caminho);
    return cabo;
  };

  const cabo = await plugar();
  cabo.enviar('peso de antes');
  await porta.abrir();
  await esperar(50);
  await cabo.desligar();
  await rm(caminho);
  await esperar(50);
  // Which of the two depends on whether the port was heard to go.
  const falha = /^A porta \S+ttyUSB0 não (abriu|aceitou os bytes)\. Confira o cabo/;
  await expect(porta.escrever(linha('a'))).rejects.toThrow(falha);

  const outro = await plugar();
  aoFim.push(() => outro.desligar());
  const escrita = vi.spyOn(LinuxPortBinding.prototype, 'write');
  aoFim.push(async () => escrita.mockRestore());
  escrita.mockRejectedValueOnce(new Error('EIO: i/o error, write'));
  await expect(porta.escrever(linha('a'))).rejects.toThrow(falha);
  await porta.escrever(linha('b'));
  await expect.poll(() => String(outro.recebido)).toBe('b\n');
  expect(await porta.ler(50)).toHaveLength(0);
});

test('Windows sets the line with every handshake off', () => {
  const serial = { porta: 'com3', baudRate: 4800, dataBits: 7, paridade: 'e', stopBits: 2 };
  expect(argumentosDoMode(serial).join(' ')).toBe(
    'com3 BAUD=4800 PARITY=e DATA=7 STOP=2 to=off xon=off odsr=off octs=off dtr=on rts=on',
  );
});

test('a port that Windows does not have is named to the operator', async () => {
  const sistema = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  aoFim.push(async () => sistema.mockRestore());
  // Without that port the command that sets the line fails, before anything is opened.
  await expect(new TransporteSerial({ ...SERIAL_PADRAO, porta: 'COM9' }).abrir()).rejects.toThrow(
    /^A porta COM9 não abriu\. Confira o cabo/,
  );
});

test.each([
  ['Cozinha (2) & "bar"%', '\\\\?\\UNC\\localhost\\Cozinha (2) & "bar"%'],
  ['\\\\caixa-2\\Térmica', '\\\\?\\UNC\\caixa-2\\Térmica'],
  ['\\\\caixa-2\\c$\\boot.ini', null],
  ['\\\\caixa-2', null],
  ['\\\\.\\PhysicalDrive0', null],
  ['..\\arquivo', null],
  ['a/b', null],
])('the share %s', (fila, caminho) => {
  // What the file functions open on Windows.
  if (caminho) expect(path.win32.toNamespacedPath(caminhoDoCompartilhamento(fila))).toBe(caminho);
  else expect(() => caminhoDoCompartilhamento(fila)).toThrow('não é uma impressora compartilhada');
});

test.skipIf(process.platform === 'win32')('a share outside Windows never counts as printed', async () => {
  await expect(new TransporteSpooler('Termica').escrever(linha('a'))).rejects.toThrow('só existe no Windows');
});

test('the spooler script holds no name of its own', () => {
  expect(SCRIPT_RAW_WINDOWS).toContain('$env:PDV_IMPRESSORA');
  expect(SCRIPT_RAW_WINDOWS).toContain('$env:PDV_ARQUIVO');
});

test('jobs for a file follow one another', async () => {
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-arquivo-'));
  aoFim.push(() => rm(pasta, { recursive: true }));
  const transporte = new TransporteArquivo(path.join(pasta, 'saida.bin'));
  await transporte.escrever(linha('a'));
  await transporte.escrever(linha('b'));
  expect(await readFile(transporte.caminho, 'utf8')).toBe('a\nb\n');
});

test('a child process ends by its code, or by its time', async () => {
  const node = (codigo: string, limite?: number) =>
    executar(process.execPath, ['-e', codigo], { PDV_IMPRESSORA: 'A "B"' }, limite);
  expect(await node('console.error("aviso"); console.log(process.env.PDV_IMPRESSORA)')).toBe('A "B"\n');
  await expect(node('console.error(" ruim "); process.exit(2)')).rejects.toThrow(/^ruim$/);
  await expect(node('process.exit(3)')).rejects.toThrow(/terminou com código 3$/);
  await expect(node('setInterval(() => {}, 1000)', 1000)).rejects.toThrow(/não terminou em 1 segundos\.$/);
  await expect(executar('programa-que-nao-existe', [])).rejects.toThrow(/ENOENT/);
});
