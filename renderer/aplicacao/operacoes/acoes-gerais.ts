/*
 * Builds the table of actions that belong to the cash drawer, the printers, the session and the
 * program itself, keyed by the name of the shortcut. Most panels open through abrirCom, which
 * first reads what the panel shows and then puts data and overlay into the state in one change.
 * Leaving and closing the cash session wait for the launch queue first. The drawer and the reprint
 * go their own way, because the hardware may take long to answer.
 */
import type { TipoMovimentoManual } from '../../../compartilhado/api';
import { teclasApertadas } from '../../kit';
import type { EstadoDaTela } from '../../programa/estado';
import { mesmaTela } from '../../programa/mesma-tela';
import type { Acoes, Programa } from '../../programa/programa';
import { abrirDepois, comTeclasParaDepois } from '../../programa/teclas-para-depois';
import type { FilaDeLancamentos } from '../../venda/operacoes/fila-lancamentos';

/** A supervisor is asked for at once; a printer that is off lets nobody know for much longer. */
const RESPOSTA_DA_GAVETA_MS = 1000;

/** Keys of the cash drawer and of the program itself. */
export function acoesGerais(p: Programa, fila: FilaDeLancamentos): Acoes {
  const temItens = () => p.ler().estadoDaVenda.itens.length > 0;

  /** Opens a panel with what had to be read for it. */
  const abrirCom = (ler: () => Promise<Partial<EstadoDaTela>>) => abrirDepois(p, ler, p.mudar);

  // The panel opens with the present status first, so that the synchronisation runs in view.
  const sincronizar = async () => {
    await abrirCom(async () => ({ statusSync: await p.pdv.sync.status(), overlayAberto: { tipo: 'sync' } }));
    await p.sincronizarNaTela();
  };

  const reimprimir = async () => {
    // The screen and the count of pressed keys are noted before printing. If either differs
    // afterwards, the copy is not shown, as it would cover what the operator is doing by then.
    const aindaAqui = mesmaTela(p);
    const apertadas = teclasApertadas();
    p.mudar({ reimprimindo: true });
    const resposta = await p
      .imprimirUmaVez('último', p.pdv.hardware.reimprimirUltimo)
      .finally(() => p.mudar({ reimprimindo: false }));
    if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
    // A printer takes its time, and the sale may go on meanwhile.
    if (!aindaAqui() || teclasApertadas() !== apertadas) return;
    p.abrirOverlay({
      tipo: 'documento',
      titulo: 'Reimpressão do último documento',
      conteudo: resposta.dados.impressao,
    });
  };

  // Stays set until the hardware has answered, which may be long after the one second wait is
  // over; further presses are ignored meanwhile.
  let abrindoGaveta = false;
  const pedirGaveta = async (liberacaoId?: string) => {
    abrindoGaveta = true;
    const resposta = await p.pdv.hardware.abrirGaveta('manual', liberacaoId).finally(() => {
      abrindoGaveta = false;
    });
    if (resposta.ok) p.avisarNaTela(resposta.dados.mensagem, 'sucesso');
    else p.tratarRecusa(resposta, abrirGaveta);
  };
  const abrirGaveta = async (liberacaoId?: string): Promise<void> => {
    if (abrindoGaveta) return;
    const aberta = p.executar(() => pedirGaveta(liberacaoId));
    const esperou = new Promise<void>(passou => setTimeout(passou, RESPOSTA_DA_GAVETA_MS));
    // Whichever comes first ends the wait: an answer after 300 ms ends it at 300, one after 8
    // seconds leaves it at 1000 and tells its result later.
    await comTeclasParaDepois(p, () => Promise.race([aberta, esperou]));
  };

  const movimento = (tipo: TipoMovimentoManual) => () =>
    abrirCom(async () => ({
      overlayAberto: { tipo: 'movimento', movimento: tipo, saldo: await p.pdv.caixa.saldoDinheiro() },
    }));

  // A product read just before the key still makes it an open sale.
  const sair = () =>
    abrirDepois(p, fila.tudoLancado, () =>
      temItens() ? p.avisarNaTela('Existe venda em aberto neste terminal', 'erro') : p.encerrarSessaoNaTela(),
    );
  // Waits for the queue as sair does, so closing does not begin with a product still on its way
  // into the sale.
  const fecharCaixa = () => abrirDepois(p, fila.tudoLancado, p.iniciarFechamento);

  const sobre = () =>
    abrirCom(async () => ({
      overlayAberto: { tipo: 'sobre', estado: await p.pdv.atualizacao.estado(), confirmando: false },
    }));

  // Applies nothing yet: it reads the update state afresh, turns back if nothing is ready or the
  // sale has items, and otherwise opens the panel at its confirmation.
  const aplicarAtualizacao = () =>
    abrirDepois(p, p.pdv.atualizacao.estado, atualizacao => {
      p.mudar({ atualizacao });
      if (!atualizacao.prontaParaAplicar) {
        return p.avisarNaTela('Nenhuma atualização baixada esperando para ser aplicada');
      }
      if (temItens()) {
        return p.avisarNaTela('Finalize, salve ou cancele a venda em aberto antes de atualizar', 'erro');
      }
      p.abrirOverlay({ tipo: 'sobre', estado: atualizacao, confirmando: true });
    });

  return {
    ajuda: () => p.abrirOverlay({ tipo: 'ajuda' }),
    sincronizar,
    reimprimir,
    'abrir-gaveta': () => abrirGaveta(),
    'resumo-diario': () => p.abrirOverlay({ tipo: 'resumo-diario' }),
    sangria: movimento('SANGRIA'),
    suprimento: movimento('SUPRIMENTO'),
    'fechar-caixa': fecharCaixa,
    'rede-loja': () => p.abrirOverlay({ tipo: 'senha-rede-loja' }),
    'sair-operador': sair,
    sobre,
    'notas-fiscais': () =>
      abrirCom(async () => ({
        estadoFiscal: await p.pdv.fiscal.estado(),
        overlayAberto: { tipo: 'notas-fiscais' },
      })),
    perifericos: () =>
      abrirCom(async () => ({
        dispositivos: await p.pdv.hardware.dispositivos(),
        overlayAberto: { tipo: 'hardware' },
      })),
    impressoras: () => p.abrirOverlay({ tipo: 'impressoras' }),
    'aplicar-atualizacao': aplicarAtualizacao,
    'fechar-overlay': () => p.mudarEntrada(''),
  };
}
