/*
 * Connects the quotes screen to the program. State flows down as props, while what the operator
 * asks for goes back through handlers that call the program, many of them by way of `executar`.
 * The handlers are built once per program object and the displayed values are read again on each
 * render.
 */
import { useMemo } from 'react';
import type { Orcamento } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import type { ListaDeOrcamentos } from '../programa/estado';
import { useEstado, usePrograma } from '../programa/programa';
import { TelaOrcamentos } from './tela-orcamentos';

/** The quotes list with what it shows and what its quotes can be asked for. */
export function AreaDeOrcamentos() {
  const p = usePrograma();
  // The fields read from `estado` below are the ones named here; keep the two in step when a prop
  // is added.
  const estado = useEstado(
    'sessaoDoOperador',
    'sessaoDeCaixa',
    'infoDoApp',
    'aviso',
    'versaoOrcamentos',
    'finalizadoras',
  );
  // A `ref` function that changed on each render would make React call the old one with null and
  // the new one with the list, writing to the state each time.
  const acoes = useMemo(() => {
    // The async wrapper turns a plain throw into a rejection, so `executar` gets a promise from
    // both kinds of operation.
    const com =
      <T,>(operacao: (orcamento: T) => Promise<void> | void) =>
      (orcamento: T) =>
        void p.executar(async () => operacao(orcamento));
    return {
      // React passes null on unmount, so the state keeps no list that is gone.
      ref: (lista: ListaDeOrcamentos | null) => p.mudar({ listaDeOrcamentos: lista }),
      onSair: () => void p.executar(() => p.executarAcao('sair-operador')),
      onEntregaAberta: (entregaAberta: boolean) => p.mudar({ entregaAberta }),
      onNovo: p.novoOrcamentoNaTela,
      onVisualizar: com(p.visualizarOrcamentoA4),
      onImprimir: com(p.imprimirOrcamentoNaTela),
      onConverter: com(p.converterOrcamento),
      onCancelar: com<Orcamento>(p.pedirCancelamentoOrcamento),
      onEditar: com(p.editarOrcamentoNaTela),
      onNfeReferenciada: com(p.abrirNfeReferenciada),
      onReimprimirDav: com(p.reimprimirDavNaTela),
      onAcao: (acao: AcaoAtalho) => void p.executar(() => p.executarAcao(acao)),
      onAviso: p.avisarNaTela,
    };
  }, [p]);
  return (
    <TelaOrcamentos
      {...acoes}
      operadorNome={estado.sessaoDoOperador?.operador.nome ?? ''}
      numeroCaixa={estado.infoDoApp?.numeroCaixa ?? null}
      caixaAbertoEm={estado.sessaoDeCaixa?.abertoEm ?? null}
      aviso={estado.aviso}
      versao={estado.versaoOrcamentos}
      finalizadoras={estado.finalizadoras}
    />
  );
}
