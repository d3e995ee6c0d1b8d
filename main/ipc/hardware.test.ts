/*
 * Runs the hardware handlers with a real device registry, print service and release service on a
 * test database. The permission, the administrator's name and the origin of the identity are plain
 * variables which the handlers read through closures, so a test can change them halfway without
 * building anything again. The network function given to the release service throws, which leaves
 * local decisions alone. The last test talks to a printer that listens on a local port.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { OrigemIdentidade, SessaoOperador } from '../../compartilhado/api';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { acessoDoTeste } from '../../testes/apoio/retaguarda';
import { ImpressoraDeTeste } from '../../testes/impressora/impressora-de-teste';
import { ImpressoraEscPos } from '../hardware/impressora-escpos';
import { RegistroDispositivos } from '../hardware/registro';
import { TransporteMemoria } from '../hardware/transportes';
import { ServicoImpressao } from '../servicos/documentos/impressao';
import { ServicoLiberacao } from '../servicos/liberacao';
import type { Remetente, Tratadores } from './contrato';
import { tratadoresDoHardware } from './hardware';

const JANELA = {} as Remetente;
let teste: BancoDeTeste;
let dispositivos: RegistroDispositivos;
let podeAbrirGaveta: boolean;
let administrador: string | null;
let origem: OrigemIdentidade;
let hardware: Tratadores<'hardware'>;

beforeEach(async () => {
  teste = abrirBancoDeTeste();
  podeAbrirGaveta = false;
  administrador = null;
  origem = 'DESENVOLVIMENTO';
  const { banco } = teste;
  dispositivos = new RegistroDispositivos(banco);
  // The devices must be open before a handler uses them; a closed scale refuses to weigh.
  await dispositivos.abrirTodos();
  const semRede = async () => {
    throw new Error('sem rede');
  };
  hardware = tratadoresDoHardware({
    banco,
    dispositivos,
    impressao: new ServicoImpressao(banco, dispositivos),
    sessao: { atual: () => ({ operador: { id: 'op-1', podeAbrirGaveta } }) as SessaoOperador },
    liberacao: new ServicoLiberacao(
      banco,
      acessoDoTeste(banco),
      () => 1,
      undefined,
      semRede,
      () => administrador,
    ),
    identidade: { atual: () => ({ origem }) },
  });
});
afterEach(async () => {
  // Devices are closed before the database they were created with.
  await dispositivos.fecharTodos();
  teste.fechar();
});

// No scale is set up in either half. The simulated one answers while the origin is
// DESENVOLVIMENTO, and after pairing the same request is refused.
test('invents weights for the demo store alone', async () => {
  expect(await hardware.lerPesoBalanca(JANELA)).toMatchObject({ ok: true });
  origem = 'PAREAMENTO';
  expect(await hardware.lerPesoBalanca(JANELA)).toEqual({
    ok: false,
    erro: 'Este caixa está sem balança. Cadastre-a nas configurações (Ctrl+H).',
  });
});

/**
 * Each row comes as an array of operator and reason. There are two rows at the end of the test, so
 * refused attempts leave none.
 */
const aberturas = () =>
  teste.banco.prepare(`SELECT operador_id, motivo FROM evento_hardware WHERE evento = 'GAVETA'`).raw().all();

test('opens the drawer by hand for those who may, or who have a release', async () => {
  expect(await hardware.abrirGaveta(JANELA)).toEqual({
    ok: false,
    erro: 'Abrir a gaveta precisa da liberação do fiscal.',
    liberacao: {
      acao: 'ABRIR_GAVETA',
      titulo: 'Abertura de gaveta',
      alvoItemId: null,
      clienteId: null,
      valorCentavos: 0,
      contexto: { motivo: 'manual' },
    },
  });
  administrador = 'Rita';
  // A release id that doesn't match is refused even with an administrator present; without an id
  // the administrator's name is enough.
  expect(await hardware.abrirGaveta(JANELA, 'manual', 'outra-liberacao')).toMatchObject({ ok: false });
  expect(await hardware.abrirGaveta(JANELA, 'troco')).toMatchObject({ ok: true });
  administrador = null;
  podeAbrirGaveta = true;
  // No reason is given, so 'manual' is recorded.
  expect(await hardware.abrirGaveta(JANELA)).toMatchObject({ ok: true });
  expect(aberturas()).toEqual([
    ['op-1', 'troco'],
    ['op-1', 'manual'],
  ]);
});

test('tells why a printer refused its test, not that the disk did', async () => {
  const transporte = new TransporteMemoria();
  dispositivos.impressora = new ImpressoraEscPos(transporte);
  await dispositivos.impressora.abrir();
  // Replaced after opening, so that the printer opens normally and fails on writing. The error
  // carries a system code as well, yet its own message has to reach the page.
  transporte.escrever = async () => {
    throw Object.assign(new Error('acesso negado à impressora'), { code: 'EACCES' });
  };
  expect(await hardware.testarImpressora(JANELA)).toEqual({ ok: false, erro: 'acesso negado à impressora' });
});

test('prints from then on with a printer set up on the screen', async () => {
  expect(await hardware.reimprimirUltimo(JANELA)).toEqual({
    ok: false,
    erro: 'Nenhum documento para reimprimir',
  });
  const papel = await ImpressoraDeTeste.ligar();
  const rede = { host: '127.0.0.1', porta: papel.porta };
  // The host and port name the printer started above, so saving has to lead to a real connection.
  expect(await hardware.salvarConfiguracao(JANELA, 'impressora', 'REDE', rede, true)).toMatchObject({
    dados: { mensagem: 'Configuração salva e dispositivo reaberto.' },
  });
  // The page sent no linhasAntesDoCorte; 6 is filled in as the default.
  expect(await hardware.configuracao(JANELA)).toEqual({
    impressora: { ...rede, linhasAntesDoCorte: 6, conexao: 'REDE', ativo: true },
    balanca: null,
    impressoraReal: true,
    balancaReal: false,
  });
  expect(await hardware.testarImpressora(JANELA)).toMatchObject({ ok: true });
  expect((await hardware.dispositivos(JANELA)).map(d => [d.tipo, d.estado])).toEqual([
    ['BALANCA', 'PRONTO'],
    ['IMPRESSORA_TERMICA', 'PRONTO'],
  ]);
  // Just the test page arrived: saving and reopening print nothing.
  expect(papel.documentos()).toHaveLength(1);
  // Closes our side first, then the printer itself. The next test print must therefore try to
  // connect again, and it reports the refused connection.
  await dispositivos.fecharTodos();
  await papel.desligar();
  expect(await hardware.testarImpressora(JANELA)).toMatchObject({
    ok: false,
    erro: expect.stringContaining('ECONNREFUSED'),
  });
  // The origin still allows the simulated scale, so this refusal comes from the closed device.
  expect(await hardware.lerPesoBalanca(JANELA)).toEqual({ ok: false, erro: 'Balança não está aberta' });
});
