import type { ConfiguracaoDispositivo, EstadoBackup } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { ATUALIZACAO_EM_DIA, type Roteiro } from '../apoio/pdv-falso';

const TERMICA: ConfiguracaoDispositivo = { conexao: 'WINDOWS', ativo: true, fila: 'EPSON TM-T20X Receipt' };
const BALANCA: ConfiguracaoDispositivo = {
  conexao: 'SERIAL',
  ativo: true,
  serial: { porta: 'COM3', baudRate: 9600 },
};
const COPIADO: EstadoBackup = {
  ultimaCopiaEm: '2026-12-23T17:00:03Z',
  pasta: 'C:\\Users\\Caixa\\Documents\\PDV-Backups\\bom-preco-caixa-01',
  erro: null,
  emAndamento: false,
};

function comHardware(
  impressora: ConfiguracaoDispositivo | null = TERMICA,
  outros: Roteiro = {},
  balanca: ConfiguracaoDispositivo | null = BALANCA,
): Roteiro {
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

const tabs = (quantos: number) => Array.from({ length: quantos }, () => 'Tab');

export const cenas: Cena[] = [
  { nome: 'configuracoes', roteiro: comHardware(), passos: ['Ctrl+H', ...tabs(10), 'Enter'] },
  {
    nome: 'configuracoes-simulado',
    roteiro: comHardware(
      null,
      {
        backup: {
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
];
