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
import { executar } from '../executar';
import { TransporteArquivo, TransporteRede, TransporteSerial, TransporteSpooler } from '.';
import { argumentosDoMode, SERIAL_PADRAO } from './serial';
import { caminhoDoCompartilhamento, SCRIPT_RAW_WINDOWS } from './windows';

/**
 * Works as a stack: cleanups run newest first, so what was set up last is undone first. A test
 * pushes its cleanup soon after the setup, so that a failed expectation still releases ports,
 * files and mocks.
 */
const aoFim: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  // The splice empties the list before the first cleanup runs, so one that throws leaves nothing
  // behind for the next test.
  for (const fim of aoFim.splice(0).reverse()) await fim();
});

/**
 * Because cleanups run in reverse, the transport closes before the printer it talks to is switched
 * off.
 */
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
/**
 * A printed line is shown by the text of its first write, and other items by their type, so an
 * unexpected cut or image would stand out in the compared list.
 */
const textos = (impressora: ImpressoraDeTeste) =>
  impressora.impressos.map(i => (i.tipo === 'linha' ? i.escritas[0]?.texto : i.tipo));

test('carries every document over one connection, and makes a lost one again', async () => {
  const { impressora, transporte } = await rede();
  // Neither write waits for the other, so the transport itself has to keep them in order and share
  // the one connection.
  await Promise.all([transporte.escrever(linha('a')), transporte.escrever(linha('b'))]);
  await transporte.escrever(linha('c'));
  await expect.poll(() => textos(impressora)).toEqual(['a', 'b', 'c']);
  expect(impressora.conexoes).toBe(1);

  impressora.derrubarConexoes();
  // Leaves time for the hang-up to reach the transport before it writes again.
  await esperar(20);
  await transporte.escrever(linha('d'));
  await transporte.fechar();
  await transporte.escrever(linha('e'));
  await expect.poll(() => textos(impressora)).toEqual(['a', 'b', 'c', 'd', 'e']);
  // One connection carried a, b and c, the second was made for d after the drop, and the third for
  // e after fechar.
  expect(impressora.conexoes).toBe(3);
});

test('lets go of an idle printer, so that another computer gets its turn', async () => {
  // As printers do: the next caller is heard only once the one before has hung up.
  const documentos: string[] = [];
  // A chain of promises serves one caller at a time. A later socket stays paused, its bytes
  // unread, until the one before has sent its end.
  let vez = Promise.resolve();
  // With allowHalfOpen the server's side stays open after the client ends, so it hangs up only
  // once the document is stored.
  const servidor = createServer({ pauseOnConnect: true, allowHalfOpen: true }, socket => {
    vez = vez.then(async () => {
      let recebido = '';
      socket.on('data', bytes => (recebido += bytes)).resume();
      await once(socket, 'end');
      documentos.push(recebido);
      socket.end();
    });
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const { port } = servidor.address() as { port: number };
  const [caixa1, caixa2] = [1, 2].map(() => new TransporteRede('127.0.0.1', port, 5000, 300));
  aoFim.push(
    async () => servidor.close(),
    () => caixa1!.fechar(),
    () => caixa2!.fechar(),
  );
  await caixa1!.escrever(linha('a'));
  await caixa2!.escrever(linha('x'));
  await caixa1!.escrever(linha('b'));
  // Sorted because the order of the callers is not what is tested. The pieces join to three lines,
  // and the split after the last newline adds the empty string. If caixa1 kept its connection, x
  // and what follows would never be served.
  await expect.poll(() => documentos.join('').split('\n').sort()).toEqual(['', 'a', 'b', 'x']);
});

// The answer comes as "ve" and, 10 ms later, "lho": a read that returned at the first piece would
// give only "ve".
test('reads an answer in pieces whole, and never brings back what was dropped', async () => {
  let respostas = 0;
  const servidor = createServer(socket => {
    socket.on('data', async () => {
      socket.write('ve');
      await esperar(10);
      // Counts an answer once its second piece has been written out, which lets the test wait for
      // the whole second answer before dropping it.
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
  // Written by the server does not yet mean received here, so the bytes get 20 ms to arrive.
  // Dropped too early, they would turn up in the next read.
  await esperar(20);
  transporte.descartarRecebido();
  expect(String(await transporte.ler(60))).toBe('');
});

test('reports a printer that is not there', async () => {
  const { impressora, transporte } = await rede();
  await impressora.desligar();
  // The printer is already off and no connection was made, so the queued cleanup, which would
  // switch it off a second time, is thrown away.
  aoFim.length = 0;
  // Without the system's code, which may be that of a folder that can't be written.
  const falha = await transporte.escrever(linha('a')).catch(erro => erro);
  expect(falha.message).toMatch(/^Não foi possível falar com rede .* \(connect ECONNREFUSED .*\)$/);
  expect(falha).not.toHaveProperty('code');
});

test('fails the write to a jammed printer, and starts the next one on a new connection', async () => {
  let conexoes = 0;
  const servidor = createServer(socket => {
    conexoes++;
    socket.on('error', () => {});
    // The first connection never reads, so the sender's buffers fill up and the write stalls;
    // later ones read and discard everything.
    if (conexoes === 1) socket.pause();
    else socket.resume();
  }).listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const transporte = new TransporteRede('127.0.0.1', (servidor.address() as { port: number }).port);
  aoFim.push(
    async () => servidor.close(),
    () => transporte.fechar(),
  );
  // Large enough not to fit in the socket buffers, for a small document would count as written
  // even though nobody reads it.
  const grande = Buffer.alloc(32_000_000);
  await transporte.abrir();
  // Only these two are faked: setImmediate must stay real, since the loop below uses it to let
  // actual socket work go on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const envio = transporte.escrever(grande);
    // The expectation is attached before the clock moves, so the rejection already has a handler
    // when it comes.
    const falha = expect(envio).rejects.toThrow(/^Sem resposta de rede .* ao enviar$/);
    // Waits until the write has set its time limit; advancing the clock earlier would pass before
    // the timer existed.
    while (vi.getTimerCount() === 0) await proximaVolta();
    await vi.advanceTimersByTimeAsync(10_000);
    await falha;
  } finally {
    vi.useRealTimers();
  }
  await transporte.escrever(grande);
  expect(conexoes).toBe(2);
});

test('counts no document as sent that the printer refused', async () => {
  let ocupada = true;
  let pacotes = 0;
  const servidor = createServer(socket => {
    socket.on('error', () => {});
    if (ocupada) socket.end();
    socket.on('data', () => {
      // Resets on odd packets. If the busy call delivers none, the first a is packet 1 and fails,
      // its repeat is 2 and passes, b is 3 and fails on the connection kept from before, and its
      // repeat is 4 and passes.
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

test('counts a document that crosses the printer hanging up as not sent, and one it had read as sent', async () => {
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
  // Taken before the spy replaces it, so that the mock can still send the bytes for real.
  const escrever = Socket.prototype.write;
  vi.spyOn(Socket.prototype, 'write').mockImplementationOnce(function (this: Socket, ...dados) {
    // The server hangs up just before the bytes leave, so the document and the hang-up cross on
    // the way.
    atendidas[0]!.destroy();
    return escrever.apply(this, dados);
  });
  aoFim.push(async () => vi.restoreAllMocks());
  await expect(transporte.escrever(linha('a'))).rejects.toThrow(/^Não foi possível falar com/);
  await transporte.escrever(linha('b'));
  // The a was never read, so its failure is true and a repeat prints nothing twice. The b was read
  // before the server hung up, so its write has to succeed.
  expect(lidos).toEqual(['b\n']);
});

const comCabo = test.skipIf(!TEM_CABO);

comCabo('answers soon after the last byte on a serial port, and frees it when closed', async () => {
  const cabo = await PortaSerialDeTeste.ligar();
  const configuracao = { ...SERIAL_PADRAO, porta: cabo.caminho };
  const porta = new TransporteSerial(configuracao);
  aoFim.push(
    () => cabo.desligar(),
    () => porta.fechar(),
  );
  cabo.aoReceber = bytes => cabo.enviar(bytes);

  // Line feed, carriage return and 0x11 are bytes that a line in text mode or with software flow
  // control may change or swallow; getting all five back shows that it passes them raw.
  await porta.escrever(Buffer.from([1, 0x0a, 0x0d, 0x11, 0xff]));
  const antes = performance.now();
  expect([...(await porta.ler(10_000))]).toEqual([1, 0x0a, 0x0d, 0x11, 0xff]);
  // The read may take 10 seconds, so ending within 5 shows that it stops when the bytes stop and
  // does not use up its limit.
  expect(performance.now() - antes).toBeLessThan(5000);
  expect(await porta.ler(50)).toHaveLength(0);

  await porta.fechar();
  const outra = new TransporteSerial(configuracao);
  aoFim.push(() => outra.fechar());
  await outra.escrever(Buffer.from('xy'));
  expect(String(await outra.ler(10_000))).toBe('xy');
});

comCabo('puts nothing into the middle of a document on a serial port', async () => {
  const cabo = await PortaSerialDeTeste.ligar();
  const transporte = new TransporteSerial({ ...SERIAL_PADRAO, porta: cabo.caminho });
  aoFim.push(
    () => transporte.fechar(),
    () => cabo.desligar(),
  );
  // Long enough that pieces of the two documents could mix if both were written at once: all the
  // a's must come before the first b.
  const documentos = ['a', 'b'].map(letra => letra.repeat(50_000));
  await Promise.all(documentos.map(documento => transporte.escrever(Buffer.from(documento))));
  await expect.poll(() => cabo.recebido.length).toBe(100_000);
  expect(cabo.recebido.toString()).toBe(documentos.join(''));
});

comCabo('gives a long document the time that its port needs for it', async () => {
  const cabo = await PortaSerialDeTeste.ligar();
  const porta = new TransporteSerial({ ...SERIAL_PADRAO, porta: cabo.caminho });
  aoFim.push(
    () => cabo.desligar(),
    () => porta.fechar(),
  );
  await porta.abrir();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const escrita = vi.spyOn(LinuxPortBinding.prototype, 'write');
  // Pushed last and so run first: the real write and the real clock are back before the port
  // closes.
  aoFim.push(async () => {
    escrita.mockRestore();
    vi.useRealTimers();
  });
  // A write takes one faked millisecond per byte, so 30,000 bytes need 30 seconds, and a shorter
  // fixed limit would reject the document.
  escrita.mockImplementation(bytes => new Promise(pronto => setTimeout(pronto, bytes.length)));
  const envio = porta.escrever(Buffer.alloc(30_000));
  await vi.waitFor(() => expect(escrita).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(30_000);
  await envio;
});

comCabo('fails on an unplugged port, and works again once it is back', async () => {
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-serial-'));
  aoFim.push(() => rm(pasta, { recursive: true }));
  // A link with a fixed name stands for the port, so that it can vanish and come back leading to
  // another cable.
  const caminho = path.join(pasta, 'ttyUSB0');
  const porta = new TransporteSerial({ ...SERIAL_PADRAO, porta: caminho });
  aoFim.push(() => porta.fechar());
  const plugar = async () => {
    const cabo = await PortaSerialDeTeste.ligar();
    await symlink(cabo.caminho, caminho);
    return cabo;
  };

  const cabo = await plugar();
  // Sent before the port is opened; the last read of the test checks that no such bytes come out
  // as an answer.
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
  // Only the first write on the new cable fails. The b after it must go through, and arrive alone,
  // without the a that was reported as failed.
  escrita.mockRejectedValueOnce(new Error('EIO: i/o error, write'));
  await expect(porta.escrever(linha('a'))).rejects.toThrow(falha);
  await porta.escrever(linha('b'));
  await expect.poll(() => String(outro.recebido)).toBe('b\n');
  expect(await porta.ler(50)).toHaveLength(0);
});

test('sets the line on Windows with every handshake off', () => {
  // Four different values, so that a mix-up would show: 4800 lands in BAUD, e in PARITY, 7 in DATA
  // and 2 in STOP.
  const serial = { porta: 'com3', baudRate: 4800, dataBits: 7, paridade: 'e', stopBits: 2 };
  expect(argumentosDoMode(serial).join(' ')).toBe(
    'com3 BAUD=4800 PARITY=e DATA=7 STOP=2 to=off xon=off odsr=off octs=off dtr=on rts=on',
  );
});

test('names to the operator a port that Windows does not have', async () => {
  // Has to be restored: a leftover win32 would carry the later spooler test past its platform
  // check and on to writing a file.
  const sistema = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  aoFim.push(async () => sistema.mockRestore());
  // Without that port the command that sets the line fails, before anything is opened.
  await expect(new TransporteSerial({ ...SERIAL_PADRAO, porta: 'COM9' }).abrir()).rejects.toThrow(
    /^A porta COM9 não abriu\. Confira o cabo/,
  );
});

// A null marks a name that must be refused: one with a path below the share, without a printer,
// with only dots as computer or printer, or with a forward slash. A bare name gets localhost as
// its computer.
test.each([
  ['Cozinha (2) & "bar"%', '\\\\?\\UNC\\localhost\\Cozinha (2) & "bar"%'],
  ['\\\\caixa-2\\Térmica', '\\\\?\\UNC\\caixa-2\\Térmica'],
  ['\\\\caixa-2\\c$\\boot.ini', null],
  ['\\\\caixa-2', null],
  ['\\\\.\\PhysicalDrive0', null],
  ['..\\arquivo', null],
  ['a/b', null],
])('checks the share %s', (fila, caminho) => {
  // What the file functions open on Windows.
  if (caminho) expect(path.win32.toNamespacedPath(caminhoDoCompartilhamento(fila))).toBe(caminho);
  else expect(() => caminhoDoCompartilhamento(fila)).toThrow('não é uma impressora compartilhada');
});

test.skipIf(process.platform === 'win32')('never prints to a share outside Windows', async () => {
  // The name is a valid share, so the refusal comes from the platform check and not from the check
  // of the path.
  await expect(new TransporteSpooler('Termica').escrever(linha('a'))).rejects.toThrow('só existe no Windows');
});

test('takes the names for the spooler script from outside its text', () => {
  // The script learns the printer and the file from nowhere else, so both references must come
  // through roteiroPowerShell intact.
  expect(SCRIPT_RAW_WINDOWS).toContain('$env:PDV_IMPRESSORA');
  expect(SCRIPT_RAW_WINDOWS).toContain('$env:PDV_ARQUIVO');
});

test('writes jobs for a file one after another', async () => {
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-arquivo-'));
  aoFim.push(() => rm(pasta, { recursive: true }));
  const transporte = new TransporteArquivo(path.join(pasta, 'saida.bin'));
  await transporte.escrever(linha('a'));
  await transporte.escrever(linha('b'));
  // Overwriting would leave only "b\n".
  expect(await readFile(transporte.caminho, 'utf8')).toBe('a\nb\n');
});

test('judges a child process by its exit code, and gives up at the time limit', async () => {
  const node = (codigo: string, limite?: number) =>
    executar(process.execPath, ['-e', codigo], { PDV_IMPRESSORA: 'A "B"' }, limite);
  // Text on the error stream is no failure while the exit code is 0, and the quotes in the
  // variable arrive unchanged.
  expect(await node('console.error("aviso"); console.log(process.env.PDV_IMPRESSORA)')).toBe('A "B"\n');
  // On a failing code the trimmed error text becomes the message; with none, as for code 3 below,
  // the message names the code.
  await expect(node('console.error(" ruim "); process.exit(2)')).rejects.toThrow(/^ruim$/);
  await expect(node('process.exit(3)')).rejects.toThrow(/terminou com código 3$/);
  await expect(node('setInterval(() => {}, 1000)', 1000)).rejects.toThrow(/não terminou em 1 segundos\.$/);
  await expect(executar('programa-que-nao-existe', [])).rejects.toThrow(/ENOENT/);
});
