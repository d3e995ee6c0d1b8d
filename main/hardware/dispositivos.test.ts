/*
 * Runs the printer and the scale through the device registry, as the station does, against test
 * devices that speak over the network or a serial cable. Settings are written to a fresh database,
 * registro.reconfigurar applies them, and the checks look at both sides: what the registry answers
 * and what the test device received. Further tests feed frames, profiles and registry output
 * directly to the functions that read them. Order matters at the end of each test: registry first,
 * then test devices, then the database.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { TEM_CABO } from '../../testes/apoio/porta-serial';
import { BalancaDeTeste } from '../../testes/balanca/balanca-de-teste';
import { ImpressoraDeTeste } from '../../testes/impressora/impressora-de-teste';
import { interpretarQuadro } from './balanca-protocolo';
import { BalancaSerial } from './balanca-serial';
import { gravarConfiguracao, lerConfiguracao, listarPortasSeriais, portasDoRegistro } from './configuracao';
import { ID_BALANCA, ID_IMPRESSORA } from './dispositivos';
import { definirLarguras, LARGURA, LARGURA_CONDENSADA } from './larguras';
import { perfilDe, RegistroDispositivos } from './registro';
import { TransporteMemoria } from './transportes';
import { TransporteLigado } from './transportes/ligado';

let teste: BancoDeTeste;
let registro: RegistroDispositivos;
/**
 * What has to be switched off after the current test. Entries run in list order, and splice
 * empties the list while handing them over, so nothing is carried into the next test.
 */
const aoFim: (() => Promise<unknown>)[] = [];

beforeEach(() => {
  teste = abrirBancoDeTeste();
  registro = new RegistroDispositivos(teste.banco);
});
afterEach(async () => {
  await registro.fecharTodos();
  for (const fim of aoFim.splice(0)) await fim();
  teste.fechar();
  // The print widths belong to a module and outlive the registry. A test that set 32 columns would
  // otherwise change the next one.
  definirLarguras(48, 64);
});

/**
 * Sorted by id to get the order of creation, since a version 7 UUID starts with its time. raw
 * returns each row as an array of its columns.
 */
const eventos = () =>
  teste.banco
    .prepare('SELECT dispositivo, evento, operador_id, motivo, detalhe FROM evento_hardware ORDER BY id')
    .raw()
    .all();

// Before abrirTodos even the simulated scale refuses to read. Afterwards its weights are fixed:
// 1924 is 987 plus 937, and after the zeroing the next one is 937 again.
test('simulates the devices of a station that has none', async () => {
  await expect(registro.balanca.executar({ tipo: 'ler_peso' })).rejects.toThrow('Balança não está aberta');
  await registro.abrirTodos();
  const pesos = [];
  for (const tipo of ['ler_peso', 'ler_peso', 'zerar', 'ler_peso'] as const) {
    pesos.push((await registro.balanca.executar({ tipo })).pesoMilesimos);
  }
  expect(pesos).toEqual([987, 1924, 0, 937]);
  expect(await registro.imprimirTeste()).toBe(
    'Nenhuma impressora configurada nesta estação: a saída é simulada.',
  );
  expect(await registro.abrirGaveta('manual', 'op-1')).toBe('Gaveta prevista para a fase 2');
  // The simulated drawer leaves a trail as well, with operator and reason.
  expect(eventos()).toEqual([[ID_IMPRESSORA, 'GAVETA', 'op-1', 'manual', 'Gaveta prevista para a fase 2']]);
  expect([registro.impressoraEhReal(), registro.balancaEhReal()]).toEqual([false, false]);
});

describe('a network printer', () => {
  let papel: ImpressoraDeTeste;
  // The column count is given as text to show that it is taken as the number 32.
  const configurar = async (extras = {}) => {
    const rede = { host: '127.0.0.1', porta: papel.porta, colunas: '32', ...extras };
    gravarConfiguracao(teste.banco, ID_IMPRESSORA, 'IMPRESSORA_TERMICA', 'REDE', rede, true);
    await registro.reconfigurar();
  };
  // The printer is the second entry of the status list. Each call asks the device anew, so a
  // changed state of the test printer shows up at once.
  const detalhe = async () => (await registro.statusParaTela())[1]!.detalhe;
  beforeEach(async () => {
    papel = await ImpressoraDeTeste.ligar();
    aoFim.push(() => papel.desligar());
  });

  test('prints, opens the drawer and leaves a trail of it', async () => {
    await configurar();
    // LARGURA is a live module binding: it shows the new value after reconfiguring, while the
    // condensed width keeps its 64.
    expect([LARGURA, LARGURA_CONDENSADA]).toEqual([32, 64]);
    const resultado = await registro.impressora.executar({
      tipo: 'imprimir',
      documento: 'Cupom',
      conteudo: '<<NEGRITO>>Pão\n<<QR>>https://x',
    });
    expect(resultado).toEqual({
      impresso: true,
      documento: 'Cupom',
      detalhe: `Impresso em rede 127.0.0.1:${papel.porta}`,
    });
    expect(await registro.abrirGaveta('venda', null)).toBe('Gaveta aberta.');
    await registro.imprimirTeste();
    // The answer to a status request comes after everything sent before it was printed.
    await detalhe();
    // The accent is dropped, the bold mark leaves no text, and the QR mark arrives as a code
    // instead of printed characters.
    expect(papel.documentos()[0]).toBe('Pao\n[QR https://x]');
    expect(papel.documentos()[1]).toContain('32 colunas, CP860');
    expect(papel.impressos).toContainEqual({ tipo: 'gaveta', pino: 2 });
    // Receipt, drawer, test page and status request all went through one connection.
    expect(papel.conexoes).toBe(1);
    const nome = `Impressora térmica (rede 127.0.0.1:${papel.porta})`;
    // The drawer and the test page are logged, but the receipt is not.
    expect(eventos()).toEqual([
      [ID_IMPRESSORA, 'GAVETA', null, 'venda', 'Gaveta aberta.'],
      [ID_IMPRESSORA, 'TESTE', null, null, nome],
    ]);
  });

  test('tells what the operator has to do about it', async () => {
    await configurar();
    expect(await detalhe()).toBe('Pronta.');
    papel.papel = 'pouco';
    expect(await detalhe()).toBe('Papel acabando: deixe uma bobina à mão.');
    // The paper is still low here, so the open cover takes precedence; further down, paper that
    // has run out takes precedence over the cover that is still open.
    papel.tampaAberta = true;
    expect(await detalhe()).toBe('A tampa da impressora está aberta.');
    papel.papel = 'acabou';
    expect(await detalhe()).toBe('Acabou o papel. Troque a bobina.');
    expect(registro.impressora.estado).toBe('SEM_PAPEL');
    // A lost answer says nothing about the paper.
    papel.muda = true;
    // With no answer the last known state stands, instead of turning into "ready".
    expect(await detalhe()).toBe('Acabou o papel. Troque a bobina.');
  });

  test('comes back by itself after it was switched off', async () => {
    await configurar({ possuiGaveta: false });
    const { porta } = papel;
    await papel.desligar();
    const imprimir = () =>
      registro.impressora.executar({ tipo: 'imprimir', documento: 'Cupom', conteudo: 'a' });
    await expect(imprimir()).rejects.toThrow(/ECONNREFUSED/);
    expect(registro.impressora.estado).toBe('ERRO');
    // On the same port as before, so the stored settings still lead to it and nothing is
    // reconfigured.
    papel = await ImpressoraDeTeste.ligar(porta);
    // A printer that gives no status still prints; only its detail says that no status comes back.
    papel.muda = true;
    await imprimir();
    expect(await detalhe()).toBe(`Conectada por rede 127.0.0.1:${porta} (sem retorno de status).`);
    // Just one document: the print that failed while the printer was off is not sent again later.
    expect(papel.documentos()).toEqual(['a']);
    expect(await registro.abrirGaveta('manual', null)).toBe('Este caixa não tem gaveta.');
  });

  test('lets go of the printer when its settings change during a status reading', async () => {
    await configurar();
    const leitura = registro.statusParaTela();
    gravarConfiguracao(teste.banco, ID_IMPRESSORA, 'IMPRESSORA_TERMICA', 'SIMULADO', {}, false);
    // Two reconfigurations and a status reading overlap. Whatever order they finish in, the
    // printer must end up with no connection open.
    await Promise.all([registro.reconfigurar(), registro.reconfigurar(), leitura]);
    expect(registro.impressoraEhReal()).toBe(false);
    expect(papel.conectadas).toBe(0);
  });
});

// With two decimals 01250 means 12.50, hence 12500 thousandths. Of several frames the last
// complete one counts, so "999" and the cut-off "70" are passed over and 500 remains. FILIZOLA
// stops after six digits, 001250, before the price. The frame starting with \x82 has the eighth
// bit set on some bytes; without it, it reads 01250. An unlisted protocol such as GENERICO reads
// like TOLEDO_9091.
test.each([
  ['\x0201250\x03', 'TOLEDO_9091', 3, 1250],
  ['\x0201250\x03', 'TOLEDO_9091', 2, 12500],
  ['\x02 1,250kg\x03', 'GENERICO', 3, 1250],
  ['\x02\x02999\x0300\x02500\x03\x0270', 'TOLEDO_CONTINUO', 3, 500],
  ['\x0201250\x0301250\x03\x02012', 'TOLEDO_CONTINUO', 3, 1250],
  ['\x0201250\x03\x03', 'TOLEDO_CONTINUO', 3, 1250],
  ['\x02001250-000599\x03', 'FILIZOLA', 3, 1250],
  ['\x82\xb0\xb1\x32\xb5\x30\x83', 'TOLEDO_9091', 3, 1250],
  ['\x02iiiii\x03', 'TOLEDO_9091', 3, 'INSTAVEL'],
  ['\x02SSSSS\x03', 'TOLEDO_9091', 3, 'SOBRECARGA'],
  ['\x02 -00250\x03', 'TOLEDO_9091', 3, 'SEM_PESO'],
  ['\x0200000\x03', 'TOLEDO_9091', 3, 'SEM_PESO'],
  ['\x02\x03', 'TOLEDO_9091', 3, 'QUADRO_INVALIDO'],
  ['01250\x03', 'TOLEDO_9091', 3, 'QUADRO_INVALIDO'],
])('reads the frame %j of %s with %i decimals', (quadro, protocolo, casas, esperado) => {
  // latin1 turns each character into exactly one byte; in UTF-8, \x82 would become two and spoil
  // the frame.
  const leitura = interpretarQuadro(Buffer.from(quadro, 'latin1'), protocolo, casas);
  expect(leitura.ok ? leitura.pesoMilesimos : leitura.motivo).toBe(esperado);
});

// Without a serial cable on the computer, the same tests run over the network alone.
describe.each(TEM_CABO ? (['noCabo', 'naRede'] as const) : (['naRede'] as const))('a scale %s', ligacao => {
  let balanca: BalancaDeTeste;
  const peso = async () => (await registro.balanca.executar({ tipo: 'ler_peso' })).pesoMilesimos;
  const configurar = async (extras = {}) => {
    balanca = await BalancaDeTeste[ligacao]();
    aoFim.push(balanca.desligar);
    const { endereco } = balanca;
    // The test scale has either a network port or a device path, and that decides which connection
    // is stored.
    const [conexao, dados] =
      'porta' in endereco
        ? (['REDE', { host: '127.0.0.1', porta: endereco.porta }] as const)
        : (['SERIAL', { serial: { porta: endereco.caminho } }] as const);
    gravarConfiguracao(teste.banco, ID_BALANCA, 'BALANCA', conexao, { ...dados, ...extras }, true);
    await registro.reconfigurar();
  };

  test('weighs what lies on it now, however its answer arrives', async () => {
    await configurar();
    // The answer stops halfway, so the first read brings a frame without its end; lerUmaVez has to
    // go on reading until the rest is in.
    balanca.pausaNoMeio = 60;
    expect(await peso()).toBe(1250);
    // An answer that nobody waited for belongs to the customer before.
    balanca.pausaNoMeio = 0;
    // Watches the moment when the transport receives data. Only once the stale 09999 has arrived
    // does discarding it prove anything; asked too early, the reading would find nothing to
    // discard. The spy still calls the real method.
    const receber = vi.spyOn(TransporteLigado.prototype as unknown as { receber(): void }, 'receber');
    balanca.enviarQuadro('09999');
    await expect.poll(() => receber).toHaveBeenCalled();
    receber.mockRestore();
    balanca.corpo = '00300';
    // Asked for at the same time, the two readings must take turns, each with its own request and
    // answer. With the one before, that makes three requests.
    expect(await Promise.all([peso(), peso()])).toEqual([300, 300]);
    expect(balanca.pedidos).toBe(3);
  });

  test('waits for the goods to settle, but not for an overload', async () => {
    await configurar();
    // The first attempt finds the weight unstable and waits 250 ms; the goods settle after 100 ms,
    // so a later attempt reads 750.
    balanca.corpo = 'IIIII';
    const leitura = peso();
    setTimeout(() => {
      balanca.corpo = '00750';
    }, 100);
    expect(await leitura).toBe(750);
    balanca.corpo = 'SSSSS';
    balanca.pedidos = 0;
    await expect(peso()).rejects.toThrow('Peso acima da capacidade da balança.');
    // An overload ends the attempts at once, while an unstable weight would have been asked for
    // again.
    expect(balanca.pedidos).toBe(1);
  });

  test('picks the weight out of frames that never stop, without asking for one', async () => {
    await configurar({ protocolo: 'TOLEDO_CONTINUO' });
    // Each frame pauses for 30 ms in its middle and a new one starts every 70 ms, so readings
    // begin at different points of the stream.
    balanca.pausaNoMeio = 30;
    const fala = setInterval(() => balanca.enviarQuadro(), 70);
    // Put at the front of the list so that the timer stops before the scale it writes to is
    // switched off.
    aoFim.unshift(async () => clearInterval(fala));
    for (let i = 0; i < 5; i++) expect(await peso()).toBe(1250);
    expect(balanca.pedidos).toBe(0);
  });
});

describe.skipIf(!TEM_CABO)('a scale whose settings change', () => {
  let balanca: BalancaDeTeste;
  beforeEach(async () => {
    balanca = await BalancaDeTeste.noCabo();
    aoFim.push(balanca.desligar);
  });
  // Stores the settings and applies them; with ativo false the device is let go. The test with
  // "caminho" also narrows the type to a scale on a cable.
  const usar = (ativo: boolean, protocolo = 'TOLEDO_9091') => {
    const serial = 'caminho' in balanca.endereco && { porta: balanca.endereco.caminho };
    gravarConfiguracao(teste.banco, ID_BALANCA, 'BALANCA', 'SERIAL', { serial, protocolo }, ativo);
    return registro.reconfigurar();
  };
  const ler = () => registro.balanca.executar({ tipo: 'ler_peso' });

  test.each([
    ['TOLEDO_9091', 'reads'],
    ['TOLEDO_9091', 'waits for its next attempt'],
    ['TOLEDO_CONTINUO', 'reads'],
  ])('leaves its port free, whatever it is at: %s %s', async (protocolo, momento) => {
    await usar(true, protocolo);
    balanca.corpo = 'IIIII';
    const leitura = vi.spyOn(registro.balanca as BalancaSerial, 'lerUmaVez');
    // The second reading waits behind the first. Closing must reject both: the first when it
    // notices that the scale is closed, the second because the count of closings changed while it
    // queued.
    const leituras = Promise.allSettled([ler(), ler()]);
    // Once the first lerUmaVez has been fulfilled, the reading is in its pause between attempts;
    // in the other cases the closing comes in the middle of a read.
    if (momento !== 'reads') await expect.poll(() => leitura.mock.settledResults[0]?.type).toBe('fulfilled');
    await usar(false);
    expect((await leituras).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    balanca.corpo = '00300';
    // Opening the same port again works only if neither rejected reading has kept it or reopened
    // it.
    await usar(true);
    expect(await ler()).toMatchObject({ pesoMilesimos: 300 });
  });

  test('leaves its port free to the next one, whoever asks for a weight while it closes', async () => {
    await usar(true);
    const antiga = registro.balanca;
    const fechar = antiga.fechar.bind(antiga);
    // Asks for a weight while the old scale is closing, the moment at which a late command could
    // take the port from its successor. allSettled lets that reading fail, since only the reading
    // after the change counts here.
    antiga.fechar = async () => {
      const fim = fechar();
      await Promise.allSettled([fim, ler()]);
    };
    await usar(true);
    expect(await ler()).toMatchObject({ pesoMilesimos: 1250 });
  });
});

// Nothing ever answers on the in-memory transport, so each attempt waits out its time and ends as
// an unreadable frame. The three bytes of value 5 are the request, one per attempt. Zeroing does
// not throw on silence: it returns 0 with estavel false.
test('gives up on a silent scale after three attempts, and leaves a zeroing unconfirmed', async () => {
  const transporte = new TransporteMemoria();
  const balanca = new BalancaSerial(transporte);
  await expect(balanca.executar({ tipo: 'ler_peso' })).rejects.toThrow('Confira porta e protocolo');
  expect([...transporte.tudoQueFoiEscrito()]).toEqual([5, 5, 5]);
  expect(await balanca.executar({ tipo: 'zerar' })).toMatchObject({ pesoMilesimos: 0, estavel: false });
});

test('keeps the connection of a damaged row, and stored feed lines within what the printer takes', () => {
  const linhas = (linhasAntesDoCorte?: unknown) => {
    gravarConfiguracao(
      teste.banco,
      ID_IMPRESSORA,
      'IMPRESSORA_TERMICA',
      'ARQUIVO',
      { linhasAntesDoCorte },
      true,
    );
    return lerConfiguracao(teste.banco, ID_IMPRESSORA)!.linhasAntesDoCorte;
  };
  // 25 is cut to 20 and -3 raised to 0, while text and a missing value both give the default of 6.
  expect([25, -3, '9', undefined].map(linhas)).toEqual([20, 0, 6, 6]);
  // The JSON breaks off after its first key. The connection has a column of its own and survives,
  // and the settings inside the JSON are dropped.
  teste.banco.exec(`UPDATE dispositivo_local SET config_json = '{"host":', conexao = 'SERIAL'`);
  expect(lerConfiguracao(teste.banco, ID_IMPRESSORA)).toEqual({ conexao: 'SERIAL', ativo: true });
  // A device that was never stored gives null, unlike a damaged one.
  expect(lerConfiguracao(teste.banco, ID_BALANCA)).toBeNull();
});

test('takes from a profile what makes sense, and the defaults for the rest', () => {
  // 80.7 loses its fraction and the text "50" counts as a number; 23.9 and 100 are out of range,
  // and they and null give the default of 48.
  const colunas = [80.7, 23.9, '50', 100, null].map(valor => perfilDe({ colunas: valor }).colunas);
  expect(colunas).toEqual([80, 48, 50, 48, 48]);
  // The valid drawer settings are kept. The code page "cp850" and the number 1 in place of a
  // boolean are not accepted, so CP860 and false stand.
  expect(perfilDe({ paginaDeCodigo: 'cp850', pinoGaveta: 5, possuiGaveta: false, alturaDobrada: 1 })).toEqual(
    {
      colunas: 48,
      colunasCondensada: 64,
      alturaDobrada: false,
      semAcentos: true,
      paginaDeCodigo: 'CP860',
      possuiGuilhotina: true,
      corteParcial: true,
      linhasAntesDoCorte: 6,
      possuiGaveta: false,
      pinoGaveta: 5,
      duracaoPulsoMs: 120,
    },
  );
});

test('finds the serial ports in what the system lists', async () => {
  const saida =
    '\r\nHKEY_LOCAL_MACHINE\\HARDWARE\\DEVICEMAP\\SERIALCOMM\r\n' +
    '    \\Device\\Serial0    REG_SZ    COM1\r\n    \\Device\\VCP0    REG_SZ    COM12\r\n\r\n';
  // The heading line ends in SERIALCOMM, which is no port name and must not be picked up.
  expect(portasDoRegistro(saida)).toEqual(['COM1', 'COM12']);
  // The ports differ from computer to computer, so only the form of their names is checked.
  for (const porta of await listarPortasSeriais()) expect(porta).toMatch(/^(COM\d|\/dev\/tty(USB|S|ACM))/);
});
