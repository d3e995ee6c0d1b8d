/*
 * Connects the update requests of the screen to the update service. Without a service the same
 * requests still get an answer, a fixed state that says updates are off, so the caller needs no
 * special case.
 */
import type { EstadoAtualizacao } from '../../compartilhado/api';
import type { ServicoAtualizacao } from '../servicos/manutencao/atualizacao';
import type { Tratadores } from './contrato';

export function tratadoresDaAtualizacao(
  atualizacao: ServicoAtualizacao | null,
  versao: string,
): Tratadores<'atualizacao'> {
  const desligada = () => atualizacaoDesligada(versao);
  if (!atualizacao) {
    return {
      estado: desligada,
      verificarAgora: desligada,
      aplicarAgora: () => ({ ok: false, erro: 'Atualização automática desligada nesta execução' }),
      confirmarNovidade: desligada,
      definirCanalTeste: desligada,
    };
  }
  return {
    estado: () => atualizacao.estado(),
    verificarAgora: () => atualizacao.verificar(true),
    // Only a real true forces the update; a missing value or a text such as "true" counts as no.
    aplicarAgora: (_, forcar) => atualizacao.aplicarAgora(forcar === true),
    confirmarNovidade: () => atualizacao.confirmarNovidade(),
    definirCanalTeste: (_, ligado) => atualizacao.definirCanalTeste(ligado === true),
  };
}

/**
 * Built anew on each call, so that no two answers share the log array.
 */
function atualizacaoDesligada(versaoInstalada: string): EstadoAtualizacao {
  return {
    versaoInstalada,
    canal: 'estavel',
    feed: '',
    ligada: false,
    situacao: 'DESLIGADA',
    versaoDisponivel: null,
    progressoPct: 0,
    ultimaVerificacaoEm: null,
    ultimoResultado: 'Atualização automática desligada nesta execução',
    ultimoErro: null,
    prontaParaAplicar: false,
    motivoAdiamento: null,
    segundosParaReiniciar: null,
    versaoAnterior: null,
    log: [],
  };
}
