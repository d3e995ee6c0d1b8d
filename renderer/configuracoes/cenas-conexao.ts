/*
 * Builds the scenes of the store connection panel. Each one joins a scripted set of answers to the
 * keys that lead from the settings to the panel, then adds its own keys. The caller's base script
 * has to answer the settings, since the way passes through them.
 */
import type { Cena, Passo } from '../apoio/cena';
import { comConexao, DO_BALCAO, ligacaoDoBalcao } from '../apoio/conexao';
import { IDENTIDADE, type Roteiro } from '../apoio/pdv-falso';

const IDENTIDADE_DO_BALCAO: Roteiro['identidade'] = {
  estado: async () => IDENTIDADE,
  ligacaoBalcao: ligacaoDoBalcao,
};
/**
 * Refuses the change, so the scene that submits the form stays on it with the error.
 */
const RECUSA = async () => ({ ok: false, erro: 'Fiscal ou senha não confere.' }) as const;
/**
 * Moves backwards with Shift+Tab, so a control added at the end of the settings shifts the target.
 */
const NA_CONEXAO: Passo[] = ['Ctrl+H', 'Shift+Tab', 'Shift+Tab', 'Shift+Tab', 'Enter'];

/** `base` answers what the settings read, through which the way leads. */
export const cenasDaConexao = (base: Roteiro): Cena[] => {
  // The spread is shallow: a section given by the scene, such as `conexao`, replaces the whole
  // section of the base.
  const cena = (nome: string, roteiro: Roteiro, passos: Passo[] = []): Cena => ({
    nome: `conexao-${nome}`,
    roteiro: { ...base, ...roteiro },
    passos: [...NA_CONEXAO, ...passos],
  });
  // 'trocar-balcao' stops after the password without a last Enter, so it shows the filled form.
  return [
    cena('da-loja', { conexao: comConexao({ caixaServidor: true }) }),
    cena('do-balcao', {
      conexao: comConexao({
        ...DO_BALCAO,
        status: 'OFFLINE',
        detalheStatus: 'O caixa do balcão CAIXA-BALCAO não respondeu. Confira se ele está ligado e na rede.',
      }),
    }),
    cena('trocar-loja', { conexao: comConexao({}, { trocarDeLoja: RECUSA }) }, [
      'Enter',
      { digitar: 'marcia.teixeira' },
      'Tab',
      { digitar: '1234' },
      'Tab',
      'Tab',
      { digitar: 'ktr-508' },
      'Enter',
    ]),
    cena(
      'trocar-loja-impedida',
      {
        conexao: comConexao({
          impedimentos: [
            'O caixa está aberto. Feche o caixa (Ctrl+F10) antes de trocar de loja: o fechamento pertence à empresa atual.',
            'Há 3 registro(s) na fila de envio (vendas, aberturas ou fechamentos) que ainda não chegaram à retaguarda. Deixe o caixa com internet e sincronize (Ctrl+F9) até a fila zerar. Trocando agora, essas vendas ficariam presas à empresa anterior.',
          ],
        }),
      },
      ['Enter'],
    ),
    cena('trocar-balcao', { conexao: comConexao(DO_BALCAO), identidade: IDENTIDADE_DO_BALCAO }, [
      'Enter',
      'ArrowDown',
      'Tab',
      'Tab',
      'Tab',
      'Tab',
      { digitar: 'marcia.teixeira' },
      'Tab',
      { digitar: '123456' },
    ]),
    cena(
      'trocar-balcao-ninguem',
      {
        conexao: comConexao(DO_BALCAO, { procurarCaixasDoBalcao: async () => [] }),
        identidade: IDENTIDADE_DO_BALCAO,
      },
      ['Enter'],
    ),
  ];
};
