import type { Contexto } from '../contexto';
import { PONTE } from '../ipc';
import { iniciarCicloDaLoja } from './ciclo-da-loja';
import { enviarParaJanela, type Processo } from './estado';
import { aquecerImpressao } from './impressao';

/**
 * What the first screen relies on, in order, before the window exists. Whatever starts here or below names its
 * end in `Paradas`, which knows when it comes.
 */
export function iniciarServicos(processo: Processo, ctx: Contexto): void {
  const { paradas } = processo;
  const { pedidos, dispositivos, impressao, fiscal, sessao, banco, servidorLoja } = ctx;
  ctx.crediario.avisar = aviso => enviarParaJanela(processo, PONTE.crediario.aoAvisar, aviso);
  let parada = false;
  paradas.definir('edicao', () => pedidos.descartarEdicao());
  paradas.definir('numeroDav', () => pedidos.liberarNumeroAberto(true));
  paradas.definir('dispositivos', () => dispositivos.fecharTodos());
  paradas.definir('sessao', () => sessao.encerrar());
  paradas.definir('listas', () => pedidos.encerrar());
  paradas.definir('banco', () => banco.close());
  paradas.definir('fiscal', () => fiscal.encerrar());
  paradas.definir('impressao', () => {
    parada = true;
    return impressao.encerrar();
  });
  // A device that does not answer must not keep the window away; the queue waits for it.
  void dispositivos.abrirTodos().then(() => {
    if (!parada) impressao.iniciar();
  });
  servidorLoja.aplicar();
  paradas.definir('servidorLoja', () => servidorLoja.parar());
  paradas.definir('relogioOrcamentos', iniciarCicloDaLoja(ctx));
}

/** Behind the window: what takes long, talks to the network, and is not needed for the first screen. */
export function iniciarAtrasDaJanela(processo: Processo, ctx: Contexto): void {
  const { paradas } = processo;
  const { identidade, sync, comandosAgente, catalogoBalcao } = ctx;
  paradas.definir('aquecimento', aquecerImpressao(processo));
  if (catalogoBalcao) {
    // A linked counter talks to its store server alone.
    catalogoBalcao.iniciar(estado => enviarParaJanela(processo, PONTE.balcao.aoMudarLoja, estado));
    paradas.definir('catalogoBalcao', () => catalogoBalcao.parar());
  } else {
    identidade.iniciar(estado => enviarParaJanela(processo, PONTE.identidade.aoMudar, estado));
    paradas.definir('identidade', () => identidade.parar());
    sync.iniciar(status => enviarParaJanela(processo, PONTE.sync.aoMudar, status));
    paradas.definir('sync', () => sync.encerrar());
    comandosAgente.iniciar();
    paradas.definir('comandosAgente', () => comandosAgente.encerrar());
  }
  void processo.backupLocal?.();
  processo.atualizacao?.iniciar(estado => enviarParaJanela(processo, PONTE.atualizacao.aoMudar, estado));
  paradas.definir('atualizacao', () => processo.atualizacao?.parar());
}
