/*
 * Runs what the page does without a key being pressed: it polls for approvals, waiting orders and
 * reservations, locks an idle screen, warns of rejected notes and fetches the last item's photo.
 * The watchers written here observe a value picked from the state and, where the answer lies
 * behind the bridge and may change, poll for it through perguntar and give its ending back to the
 * observer. Results go into the state with p.mudar, or out as a message or panel. What a watcher
 * has to remember between runs, such as a session already announced, stays in its closure.
 */
import { deveBloquearTela } from '../../../compartilhado/inatividade';
import { LARGAR_O_PAGAMENTO } from '../../../compartilhado/orcamentos';
import { segurarTeclas } from '../../kit';
import { repetirQuandoLiberado } from '../../liberacao/operacoes';
import { avisarAteVer, vigiarAvisosAteVer } from '../../programa/avisar-ate-ver';
import { soCodigosLidos } from '../../programa/codigo-lido';
import {
  caixaBalcao,
  type EstadoDaTela,
  estaCoberta,
  identidadePronta,
  listaOrcamentosVisivel,
  modoBalcao,
  telaAtual,
} from '../../programa/estado';
import { type Encerrar, observar, quando } from '../../programa/observar';
import type { Programa } from '../../programa/programa';
import { vigiarPixPagos } from '../../venda/operacoes/pix-pagos';

/** Until somebody who types sees that the screen has changed by itself. */
const ATE_VER_A_TELA_MS = 1000;

/** Asks at once and then at every interval, but not while an answer is still worked on; late ones are dropped. */
function perguntar<T>(
  cadaMs: number,
  pergunta: () => Promise<T>,
  responder: (resposta: T) => unknown,
): Encerrar {
  let encerrado = false;
  // A beat that finds the last one unfinished is skipped, not queued. With 3000 ms between beats
  // and an answer that takes 7 seconds, the beats at 3 and 6 seconds do nothing and the one at 9
  // asks again.
  let esperando = false;
  const bater = async () => {
    if (esperando) return;
    esperando = true;
    try {
      const resposta = await pergunta();
      // Awaited, so a responder that returns a promise holds back the next question too. Ending
      // the loop later does not stop a responder that has already begun.
      if (!encerrado) await responder(resposta);
    } catch {
      // The next beat asks again.
    } finally {
      esperando = false;
    }
  };
  void bater();
  const intervalo = setInterval(bater, cadaMs);
  return () => {
    encerrado = true;
    clearInterval(intervalo);
  };
}

/**
 * Either a request is still pending in the state, or the request panel is open and already has its
 * pedidoId. A panel without one has nothing to wait for yet.
 */
const esperaFiscal = ({ estadoLiberacao, overlayAberto }: EstadoDaTela) =>
  (estadoLiberacao?.pedidos.some(pedido => pedido.status === 'PENDENTE') ?? false) ||
  (overlayAberto?.tipo === 'pedir-liberacao' && overlayAberto.pedidoId !== undefined);

const pinTravado = ({ estadoLiberacao }: EstadoDaTela) => Boolean(estadoLiberacao?.bloqueioPinAte);

function vigiarLiberacoes(p: Programa): Encerrar {
  const receber = (estadoLiberacao: EstadoDaTela['estadoLiberacao']) => p.mudar({ estadoLiberacao });
  // The state is reduced to one word, so answers that leave the reason unchanged give the same
  // value again. A pending request comes before a PIN lock: the first polls atualizar, the second
  // only estado.
  return observar(
    p,
    e => (!identidadePronta(e) ? null : esperaFiscal(e) ? 'fiscal' : pinTravado(e) ? 'trava' : null),
    motivo =>
      motivo === 'fiscal'
        ? perguntar(3000, () => p.pdv.liberacao.atualizar(), receber)
        : motivo === 'trava'
          ? perguntar(3000, () => p.pdv.liberacao.estado(), receber)
          : undefined,
  );
}

function vigiarDiaAnterior(p: Programa): Encerrar {
  // Kept outside the observer, so a new operator or an emptied sale, which both start the question
  // again, does not bring up the same session's panel twice.
  let sessaoAvisada: string | null = null;
  // Whether the sale is empty is part of the key, so the question is put again as soon as the last
  // item goes, without waiting out the minute.
  return observar(
    p,
    ({ sessaoDoOperador, sessaoDeCaixa, estadoDaVenda }) =>
      sessaoDoOperador && sessaoDeCaixa
        ? `${sessaoDoOperador.operador.id} ${sessaoDeCaixa.id} ${estadoDaVenda.itens.length === 0}`
        : null,
    aberto =>
      aberto === null
        ? undefined
        : perguntar(
            60_000,
            () => p.pdv.caixa.diaAnterior(),
            aviso => {
              // An answer that comes in the middle of a sale is dropped before the session is
              // noted, so a later beat can still announce it.
              if (!aviso || p.ler().estadoDaVenda.itens.length > 0 || aviso.sessaoId === sessaoAvisada)
                return;
              sessaoAvisada = aviso.sessaoId;
              const { dataAbertura, mensagem } = aviso;
              if (!p.ler().overlayAberto) {
                p.abrirOverlay({ tipo: 'caixa-dia-anterior', aviso: { dataAbertura, mensagem } });
              }
            },
          ),
  );
}

/**
 * A configuration that has not been read yet counts as no, because only an explicit true passes.
 */
const mostrarDavsEsperando = (e: EstadoDaTela) =>
  telaAtual(e) === 'venda' &&
  !modoBalcao(e) &&
  !caixaBalcao(e) &&
  e.configDav?.mostrarNaVenda === true &&
  e.estadoDaVenda.itens.length === 0;

function vigiarDavs(p: Programa): Encerrar {
  return observar(p, mostrarDavsEsperando, mostrar => {
    if (!mostrar) return undefined;
    const encerrar = perguntar(
      5000,
      () => p.pdv.pedidos.listar(),
      pedidos =>
        p.mudar({
          davsEsperando: pedidos.filter(
            ({ origem, status, vencido }) => origem === 'BALCAO' && status === 'SALVO' && !vencido,
          ),
        }),
    );
    return () => {
      // The loop has to end before the list is emptied, or an answer still on its way could fill
      // it again on a screen that no longer shows it.
      encerrar();
      if (p.ler().davsEsperando.length > 0) p.mudar({ davsEsperando: [] });
    };
  });
}

/** Null unless the payment of a saved order is open. */
const pedidoEmPagamento = (e: EstadoDaTela) =>
  telaAtual(e) === 'finalizacao' ? e.estadoDaVenda.origemPedidoId : null;

/** Money that the bank has goes nowhere else: whoever has had the order, it is sold with that. */
const temPixPago = ({ pixPagos, estadoDaVenda }: EstadoDaTela) =>
  pixPagos.length > 0 || estadoDaVenda.pagamentos.some(({ cobrancaPixId }) => cobrancaPixId);

/** The order stays this terminal's until it is paid; one that others have had since leaves the payment. */
function vigiarPedidoEmPagamento(p: Programa): Encerrar {
  // Only an answered refusal leads out of the payment. A call that fails is swallowed by perguntar
  // and asked again a minute later, so a short loss of connection does not disturb whoever is
  // paying.
  return observar(p, pedidoEmPagamento, pedidoId =>
    pedidoId === null
      ? undefined
      : perguntar(
          60_000,
          () => p.pdv.pedidos.renovarReserva(),
          resposta => resposta.ok || p.executar(() => sairDoPagamento(p, pedidoId, resposta.erro)),
        ),
  );
}

async function sairDoPagamento(p: Programa, pedidoId: string, motivo: string): Promise<void> {
  // What lies over the payment has the keys.
  await quando(p, e => !e.finalizando && !estaCoberta(e));
  // The wait above may have been long. If another order or none is being paid by now, or PIX money
  // has come in, the refusal no longer applies.
  if (pedidoEmPagamento(p.ler()) !== pedidoId || temPixPago(p.ler())) return;
  // Keys are held from here until the finally, which lets them go even when leaving the payment
  // fails.
  const soltar = segurarTeclas();
  let saiu = false;
  try {
    await p.voltarDaFinalizacao();
    const { emFinalizacao, estadoDaVenda } = p.ler();
    saiu = !emFinalizacao;
    // Three outcomes: still in the payment, so the text tells how to drop it; out of it with items
    // left, so the sale has to be cancelled; out of it with nothing left, so the reason alone is
    // enough.
    const oQueFazer = emFinalizacao
      ? ` ${LARGAR_O_PAGAMENTO}`
      : estadoDaVenda.itens.length > 0
        ? ' Cancele esta venda (F4).'
        : '';
    avisarAteVer(p, motivo + oQueFazer, 'alerta', null);
    // Who was typing an amount would sell the product with that code.
    if (saiu) await new Promise(visto => setTimeout(visto, ATE_VER_A_TELA_MS));
  } finally {
    // After the payment was left, the held keys pass through soCodigosLidos; if it stayed open,
    // they are released without that filter.
    soltar(saiu ? soCodigosLidos : undefined);
  }
}

function vigiarInatividade(p: Programa): Encerrar {
  // Kept out of the state: it changes with every move of the mouse.
  let tocadaEm = 0;
  const tocar = () => {
    tocadaEm = Date.now();
  };
  // Until the first touch in this window tocadaEm is 0, and the time from the state counts
  // instead, so merely opening a window does not count as use.
  const ultimoUso = () => tocadaEm || p.ler().ultimoUso;
  const eventos = ['keydown', 'pointerdown', 'mousemove', 'wheel'] as const;
  // Capturing on the window sees the event even when a component below stops it.
  for (const evento of eventos) window.addEventListener(evento, tocar, { capture: true, passive: true });
  const fim = observar(
    p,
    e => e.sessaoDoOperador && (e.bloqueadoPorInatividade ? 'coberta' : 'aberta'),
    tela => {
      /** For the next window of this session. */
      const guardar = () => {
        const uso = { ultimoUso: ultimoUso(), bloqueada: tela === 'coberta' };
        p.pdv.sessao.registrarInatividade(uso).catch(() => {});
      };
      // Covering the screen is recorded once, here; an open screen is recorded by the interval
      // below.
      if (tela === 'coberta') guardar();
      if (tela !== 'aberta') return undefined;
      // Each beat either locks or records the last use. Locking needs no record of its own,
      // because the change to 'coberta' brings the observer back to the line above.
      const intervalo = setInterval(() => {
        // Whatever the pairing screen covers is only an Esc away.
        const fase = telaAtual({ ...p.ler(), mostrarPareamentoNoBloqueio: false });
        const { bloqueioInatividadeMinutos } = p.ler().parametrosVenda;
        if (deveBloquearTela(ultimoUso(), Date.now(), bloqueioInatividadeMinutos, fase)) {
          p.mudar({ bloqueadoPorInatividade: true });
        } else {
          guardar();
        }
      }, 5000);
      return () => clearInterval(intervalo);
    },
  );
  return () => {
    fim();
    for (const evento of eventos) window.removeEventListener(evento, tocar, { capture: true });
  };
}

function vigiarNotasRejeitadas(p: Programa): Encerrar {
  // Follows the count down as well as up: going from 2 to 1 is silent, and going back to 2 warns
  // again. Starting at 0, it also warns of notes that were already rejected when the page opened.
  let vistas = 0;
  return observar(
    p,
    e => e.estadoFiscal?.rejeitadas ?? 0,
    rejeitadas => {
      if (rejeitadas > vistas) p.avisarNaTela('NFC-e rejeitada. Ctrl+N abre as notas.', 'alerta');
      vistas = rejeitadas;
      return undefined;
    },
  );
}

function manterFoto(p: Programa): Encerrar {
  return observar(
    p,
    ({ estadoDaVenda: { itens, ultimoItemId } }) => itens.find(({ id }) => id === ultimoItemId)?.produtoId,
    produtoId => {
      // The old photo goes before the new one is asked for, so a product without a photo never
      // stands beside the previous one's.
      if (p.ler().fotoUltimoItem) p.mudar({ fotoUltimoItem: null });
      if (!produtoId) return undefined;
      // Turned off by the ending, so a slow answer for an earlier product cannot replace the photo
      // of the current one.
      let atual = true;
      p.pdv.produtos.foto(produtoId).then(
        fotoUltimoItem => atual && p.mudar({ fotoUltimoItem }),
        () => {},
      );
      return () => {
        atual = false;
      };
    },
  );
}

/** A quote that became a sale, or an order that was pulled, leaves the list by itself. */
function abrirVendaDaLista(p: Programa): Encerrar {
  return observar(
    p,
    e => listaOrcamentosVisivel(e) && e.estadoDaVenda.itens.length > 0,
    temVenda => {
      if (temVenda) p.mudar({ subtelaCaixaBalcao: 'venda' });
      return undefined;
    },
  );
}

/** What the page watches by itself, for its whole life. */
export function iniciarVigias(p: Programa): Encerrar {
  const fins = [
    vigiarLiberacoes,
    repetirQuandoLiberado,
    vigiarDiaAnterior,
    vigiarDavs,
    vigiarPedidoEmPagamento,
    vigiarInatividade,
    vigiarNotasRejeitadas,
    manterFoto,
    abrirVendaDaLista,
    vigiarAvisosAteVer,
    vigiarPixPagos,
  ].map(vigiar => vigiar(p));
  return () => {
    for (const fim of fins) fim();
  };
}
