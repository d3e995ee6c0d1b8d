import type { Edicao } from '../../compartilhado/edicao';
import { feedDaEdicao, NOME_DA_EDICAO, NOME_HOMOLOGACAO } from '../../main/edicao';

/** One set-up: what tells an edition apart on the shop's computer and in the update feed. */
export interface Variante {
  edicao: Edicao;
  /** Of the program's package; the data folder of a cashier has it too. */
  pacote: string;
  /** In the menu, in the list of installed programs, and of the folder. */
  nome: string;
  /** The program's own name for itself in the system. */
  nomeNoSistema: string;
  icone: string;
  /** Beginning of the set-up's file name. */
  arquivo: string;
  canal: string;
}

/** The folder of the cashier's feed, from which those of the others follow. */
const CANAL_DO_CAIXA = 'canal/estavel/';

export function variantes(pacote: string): Variante[] {
  const daEdicao = (edicao: Edicao, arquivo: string): Variante => ({
    edicao,
    pacote,
    nome: NOME_DA_EDICAO[edicao],
    nomeNoSistema: edicao === 'CAIXA' ? pacote : NOME_DA_EDICAO[edicao],
    icone: edicao === 'CAIXA' ? 'icone-caixa.ico' : 'icone-balcao.ico',
    arquivo,
    canal: feedDaEdicao(CANAL_DO_CAIXA, edicao),
  });
  const caixa = daEdicao('CAIXA', 'trelvo-mercado');
  return [
    caixa,
    daEdicao('BALCAO', 'trelvo-balcao'),
    daEdicao('CAIXA_BALCAO', 'trelvo-caixa-balcao'),
    {
      ...caixa,
      pacote: NOME_HOMOLOGACAO,
      nome: NOME_HOMOLOGACAO,
      nomeNoSistema: NOME_HOMOLOGACAO,
      arquivo: NOME_HOMOLOGACAO,
      canal: 'canal/homologacao/',
    },
  ];
}
