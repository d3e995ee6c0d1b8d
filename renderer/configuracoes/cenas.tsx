/*
 * Lists the scenes of the settings, store network, password and printer screens. Small builders
 * put together the answers of the fake back end, and each scene adds the keys that lead to the
 * state to be shown. The builders merge by section, with later spreads winning, so a scene states
 * only what differs from the shared constants. The connection scenes are appended at the end, over
 * the same hardware script.
 */
import type { ConfigRedeComPendencias, ConfiguracaoDispositivo, EstadoBackup } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { OPERADORA } from '../apoio/dados';
import { comOrcamentos } from '../apoio/orcamentos';
import { ATUALIZACAO_EM_DIA, type Roteiro } from '../apoio/pdv-falso';
import { cenasDaConexao } from './cenas-conexao';

const TERMICA: ConfiguracaoDispositivo = { conexao: 'WINDOWS', ativo: true, fila: 'EPSON TM-T20X Receipt' };
const BALANCA: ConfiguracaoDispositivo = {
  conexao: 'SERIAL',
  ativo: true,
  serial: { porta: 'COM3', baudRate: 9600 },
};
/**
 * The state of a finished backup; scenes spread it and change only the fields they need, such as
 * an error or a copy under way.
 */
const COPIADO: EstadoBackup = {
  ultimaCopiaEm: '2026-12-23T17:00:03Z',
  pasta: 'C:\\Users\\Caixa\\Documents\\PDV-Backups\\bom-preco-caixa-01',
  erro: null,
  emAndamento: false,
};

/**
 * Only an omitted or undefined argument takes the default, so null is a real value here: it stands
 * for a device that isn't configured.
 */
function comHardware(
  impressora: ConfiguracaoDispositivo | null = TERMICA,
  outros: Roteiro = {},
  balanca: ConfiguracaoDispositivo | null = BALANCA,
): Roteiro {
  // `outros` is spread last and replaces whole sections. A scene that passes its own `backup` must
  // therefore answer everything it needs from it.
  return {
    hardware: {
      dispositivos: async () => [
        {
          id: 'balanca',
          nome: 'Balança (serial COM3 a 9600)',
          tipo: 'BALANCA',
          estado: 'PRONTO',
          detalhe: 'Pronta.',
        },
        {
          id: 'impressora',
          nome: 'Impressora térmica (Windows EPSON TM-T20X Receipt)',
          tipo: 'IMPRESSORA_TERMICA',
          estado: impressora ? 'SEM_PAPEL' : 'FECHADO',
          detalhe: impressora ? 'Acabou o papel. Troque a bobina.' : 'Impressora fechada.',
        },
      ],
      // The printer counts as real exactly when a configuration was given, in step with the device
      // state above: null gives 'FECHADO' there and false here.
      configuracao: async () => ({
        impressora,
        balanca,
        impressoraReal: impressora !== null,
        balancaReal: true,
      }),
      portasSeriais: async () => ['COM1', 'COM3'],
      salvarConfiguracao: async () => ({
        ok: true,
        dados: { mensagem: 'Configuração salva e dispositivo reaberto.' },
      }),
      // The printer test fails in each scene built on this script, while saving the configuration
      // succeeds.
      testarImpressora: async () => ({
        ok: false,
        erro: 'A impressora EPSON TM-T20X Receipt não respondeu. Confira se ela está ligada, com papel, e tente de novo.',
      }),
    },
    backup: { estado: async () => COPIADO },
    caixa: { fechamentoAsCegas: async () => true },
    atualizacao: { estado: async () => ATUALIZACAO_EM_DIA },
    dav: { impressoras: async () => ['EPSON TM-T20X Receipt', 'EPSON FX-890', 'HP LaserJet'] },
    ...outros,
  };
}

const REDE: ConfigRedeComPendencias = {
  modo: 'CAIXA',
  servidorAtivo: true,
  porta: 7410,
  chave: 'K7M2QX',
  enderecosLocais: ['CAIXA-LOJA', '192.168.0.10'],
  enderecoServidor: '',
  chaveServidor: '',
  servidorFixo: false,
  balcaoFixo: false,
  nomeBalcao: '',
  davsPendentes: 0,
};
/**
 * Spread over REDE, it turns the computer from one that serves others into one that points to a
 * server.
 */
const LIGADO = { servidorAtivo: false, enderecoServidor: 'http://CAIXA-LOJA:7410', chaveServidor: 'K7M2QX' };

/** Opened from the login, where nobody is asked for a password before. */
function naRede(rede: Partial<ConfigRedeComPendencias>): Roteiro {
  // Only the given network fields change; the rest stay as in REDE. The session is null, so no
  // operator is logged in.
  return {
    sessao: { atual: async () => null },
    redeLoja: {
      ler: async () => ({ ...REDE, ...rede }),
      // No save succeeds here: the refusal carries `pedeOperador`, which tells the screen that an
      // operator's code and password are needed.
      gravar: async () => ({
        ok: false,
        erro: 'Mudar a rede da loja pede o código e a senha de um operador.',
        pedeOperador: true,
      }),
    },
    dav: {
      ler: async () => ({
        mostrarNaVenda: true,
        validadeDias: 15,
        impressao: 'MATRICIAL_FX890',
        impressora: 'EPSON FX-890',
        margemSuperiorFx890Mm: 10,
        letraNativaFx890: true,
        letraFx890: 'roman',
        negritoFx890: false,
        perguntarFaturar: 'NUNCA',
        mostrarCopiaDav: true,
        cupomImpressao: 'TERMICA',
        cupomImpressora: '',
      }),
      impressoras: async () => ['EPSON TM-T20X Receipt', 'EPSON FX-890', 'HP LaserJet'],
    },
  };
}

const IMPRESSORAS: Roteiro = {
  ...comHardware(),
  impressaoDocumentos: {
    // Mixes the cases a row can show: thermal without a printer name, a named Windows printer, a
    // shared path, and A4 with no printer chosen yet.
    ler: async () => [
      { documento: 'CUPOM', formato: 'TERMICA', impressora: '' },
      { documento: 'DAV', formato: 'MATRICIAL_FX890', impressora: 'EPSON FX-890' },
      { documento: 'RECIBO_QUITACAO', formato: 'TERMICA_WINDOWS', impressora: '\\\\CAIXA-02\\TERMICA' },
      { documento: 'RESUMO_FECHAMENTO', formato: 'A4', impressora: '' },
      { documento: 'COMPROVANTE_CAIXA', formato: 'TERMICA', impressora: '' },
    ],
    // The printers screen looks for the row to focus by comparing this text with what validation
    // says of each row, so the wording matters, not only the refusal.
    gravar: async () => ({
      ok: false,
      erro: 'Escolha a impressora do Windows onde resumo do fechamento vai sair.',
    }),
    // A success that still carries a warning, so the answer has both `ok` and `alerta` set.
    testar: async () => ({
      ok: true,
      dados: {
        mensagem:
          'Teste enviado para EPSON FX-890. Falta no Windows o formulário de 24 x 14 cm: crie em Propriedades do servidor de impressão.',
        alerta: true,
      },
    }),
  },
};

/**
 * tabs(3) gives three 'Tab' steps. The counts used below depend on the order of the focusable
 * controls, so a control added before the target means a new count.
 */
const tabs = (quantos: number) => Array.from({ length: quantos }, () => 'Tab');

/**
 * Scene names have to stay distinct to tell the scenes apart; the keys run from the screen that
 * the script's session leads to.
 */
export const cenas: Cena[] = [
  { nome: 'configuracoes', roteiro: comHardware(), passos: ['Ctrl+H', ...tabs(10), 'Enter'] },
  {
    nome: 'configuracoes-simulado',
    roteiro: comHardware(
      null,
      {
        backup: {
          // No copy has ever been made and the last attempt failed, unlike the finished state it
          // is spread from.
          estado: async () => ({ ...COPIADO, ultimaCopiaEm: null, erro: 'O disco está cheio.' }),
        },
      },
      null,
    ),
    passos: ['Ctrl+H'],
  },
  {
    nome: 'configuracoes-rede',
    roteiro: comHardware(
      { conexao: 'REDE', ativo: true, host: '192.168.0.50', porta: 9100 },
      {},
      { conexao: 'REDE', ativo: true, host: '192.168.0.60', porta: 9001 },
    ),
    passos: ['Ctrl+H', ...tabs(11), 'Enter'],
  },
  {
    nome: 'configuracoes-cores',
    roteiro: comHardware(TERMICA, {
      backup: { estado: async () => ({ ...COPIADO, emAndamento: true }) },
    }),
    passos: ['Ctrl+H', ...tabs(21)],
  },
  { nome: 'rede-servidor', roteiro: naRede({}), passos: ['F8'] },
  { nome: 'rede-caixa', roteiro: naRede({ ...LIGADO, davsPendentes: 3 }), passos: ['F8', 'Tab'] },
  {
    nome: 'rede-balcao',
    roteiro: naRede({ ...LIGADO, modo: 'BALCAO', balcaoFixo: true, nomeBalcao: 'BALCAO-02' }),
    passos: ['F8'],
  },
  { nome: 'rede-operador', roteiro: naRede(LIGADO), passos: ['F8', ...tabs(14), 'Enter'] },
  {
    nome: 'rede-senha',
    roteiro: {
      ...comOrcamentos(),
      sessao: {
        // Here somebody is logged in, so the way to the network settings passes through the
        // password, which is then refused.
        atual: async () => OPERADORA,
        conferirPin: async () => ({ ok: false, erro: 'PIN incorreto.' }),
      },
    },
    passos: ['F3', { digitar: '1234' }, 'Enter'],
  },
  {
    nome: 'impressoras',
    roteiro: IMPRESSORAS,
    passos: ['Ctrl+I', 'Shift+Tab', 'Shift+Tab', 'Shift+Tab', 'Enter'],
  },
  {
    nome: 'impressoras-teste',
    roteiro: IMPRESSORAS,
    passos: ['Ctrl+I', ...tabs(5), 'Enter'],
  },
  {
    nome: 'impressoras-nenhuma',
    roteiro: { ...IMPRESSORAS, dav: { impressoras: async () => [] } },
    passos: ['Ctrl+I'],
  },
  ...cenasDaConexao(comHardware()),
];
