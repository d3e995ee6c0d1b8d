/*
 * Turns the page's cash requests into calls on the cash service, after bringing loosely typed
 * arguments into shape. Before the current shift is summed up or closed, returns and outstanding
 * receipts are fetched, because they change the money expected in the drawer. Refusals travel back
 * as ordinary answers with ok false. The shift itself lives in the service; nothing is kept here
 * between calls.
 */
import type { TipoMovimentoManual } from '../../compartilhado/api';
import type { ServicoCaixa } from '../servicos/caixa';
import type { ServicoLiberacao } from '../servicos/liberacao';
import { bloqueio } from './bloqueio';
import type { Tratadores } from './contrato';
import { comoTexto } from './identidade';

export interface ContextoDoCaixa {
  caixa: ServicoCaixa;
  liberacao: Pick<ServicoLiberacao, 'conferirFiscal'>;
  identidade: { revogado(): boolean };
  /** Brings the returns that the back office made on this shift's money; it never fails. */
  pedidos: { trazerDevolucoesDoTurno(): Promise<unknown> };
  /** Enters receipts whose answer was lost; it never fails either. */
  crediario: { repetir(tempoLimiteMs: number): Promise<unknown> };
  /**
   * Null and an empty list are treated alike: the stored accounts are used.
   */
  sync: { contasTesouraria(): Promise<string[] | null> };
}

/** No longer than for the returns. */
const ESPERA_PELOS_RECEBIMENTOS_MS = 5_000;

/**
 * Unknown kinds count as a withdrawal; the comparison is exact, so 'suprimento' gives SANGRIA.
 */
const comoTipo = (tipo: unknown): TipoMovimentoManual => (tipo === 'SUPRIMENTO' ? 'SUPRIMENTO' : 'SANGRIA');
const comoLista = (lista: unknown): string[] => (Array.isArray(lista) ? lista.map(String) : []);
/**
 * Empty text becomes null as well, but a text of blanks stays as it is.
 */
const textoOuNulo = (valor: unknown): string | null => (typeof valor === 'string' && valor ? valor : null);
/**
 * An account of 75 characters is stored with its first 60; an empty or non-text one becomes null.
 */
const comoConta = (conta: unknown): string | null => textoOuNulo(conta)?.slice(0, 60) ?? null;

export function tratadoresDoCaixa(
  { caixa, liberacao, identidade, pedidos, crediario, sync }: ContextoDoCaixa,
  { aposFechamento }: { aposFechamento(): void },
): Tratadores<'caixa'> {
  // Both run side by side, so the wait is that of the slower one. A rejection of either would stop
  // the summary or the closing, which is why neither may fail.
  const completarTurno = () =>
    Promise.all([pedidos.trazerDevolucoesDoTurno(), crediario.repetir(ESPERA_PELOS_RECEBIMENTOS_MS)]);
  return {
    sessaoAberta: () => caixa.sessaoAberta(),
    // The block applies to opening alone; a shift already open can still be supplied and closed on
    // a revoked terminal.
    abrir: (_, valor, observacao) => bloqueio(identidade) ?? caixa.abrir(valor, observacao),
    sangria: (_, valor, motivo, observacao, liberacaoId, imprimir, funcionarioId, contaDestino) =>
      caixa.sangria(
        valor,
        motivo,
        observacao,
        liberacaoId,
        imprimir !== false,
        textoOuNulo(funcionarioId),
        comoConta(contaDestino),
      ),
    suprimento: (_, valor, motivo, observacao, imprimir, contaDestino) =>
      caixa.suprimento(valor, motivo, observacao, imprimir !== false, comoConta(contaDestino)),
    contasDestino: async () => {
      const contas = await sync.contasTesouraria();
      // Stored, so that the treasury's last list serves without a network too.
      return contas?.length
        ? { contas: caixa.definirContasDestino(contas), daTesouraria: true }
        : { contas: caixa.contasDestino(), daTesouraria: false };
    },
    definirContasDestino: (_, contas) => caixa.definirContasDestino(comoLista(contas)),
    reimprimirMovimento: (_, id) => caixa.reimprimirMovimento(comoTexto(id)),
    saldoDinheiro: () => caixa.saldoDinheiro(),
    movimentos: () => caixa.movimentos(),
    prepararFechamento: async () => {
      await completarTurno();
      return caixa.prepararFechamento();
    },
    resumoFechamento: async (_, sessaoId) => {
      // Without an id the current shift is meant and must be completed first. An id names an
      // earlier shift, for which nothing is fetched; null, empty text or a number is refused.
      if (sessaoId === undefined) await completarTurno();
      else if (!textoOuNulo(sessaoId)) return { ok: false, erro: 'Informe o caixa anterior.' };
      return caixa.resumoParaFechamentoComMovimentos(sessaoId);
    },
    consultarFechamentos: (_, filtro) => caixa.consultarFechamentos(filtro),
    diaAnterior: () => caixa.sessaoDeOutroDia(),
    fechamentoAsCegas: () => caixa.fechamentoAsCegas(),
    // Answers with the value read back from the service, not with the argument.
    definirFechamentoAsCegas: (_, ligado) => {
      caixa.definirFechamentoAsCegas(ligado !== false);
      return caixa.fechamentoAsCegas();
    },
    motivosMovimento: (_, tipo) => caixa.motivosDoMovimento(comoTipo(tipo)),
    definirMotivosMovimento: (_, tipo, motivos) =>
      caixa.definirMotivosDoMovimento(comoTipo(tipo), comoLista(motivos)),
    imprimirResumoFechamento: () => caixa.imprimirResumoFechamento(),
    reimprimirFechamento: (_, sessaoId) => caixa.reimprimirFechamento(textoOuNulo(sessaoId) ?? ''),
    resumoDoDia: (_, fiscal, senha) => {
      // The supervisor is checked before the totals are read, so a refusal carries none of them.
      const conferido = liberacao.conferirFiscal(fiscal, senha);
      if (!conferido.ok) return conferido;
      const resumo = caixa.resumoDoDia();
      return resumo.ok ? { ok: true, dados: { ...resumo.dados, fiscalNome: conferido.dados.nome } } : resumo;
    },
    fechar: async (_, contados, justificativa) => {
      await completarTurno();
      const resposta = await caixa.fechar(contados, justificativa);
      // Runs after an accepted closing only; a refused count leaves the shift as it was and
      // triggers nothing.
      if (resposta.ok) aposFechamento();
      return resposta;
    },
  };
}
