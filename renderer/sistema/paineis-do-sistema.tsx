/*
 * Connects the system panels to the program: each component reads the state it needs, hands it to
 * a panel as plain props and turns the panel's callbacks into program calls. Most of the logic
 * sits in two places. Sobre guards the update against an open sale, and Documento lets the next
 * customer's first key close the receipt and still count.
 */
import {
  assinaturaTecla,
  atalhosDoBalcao,
  CONTEXTOS_DA_TELA,
  resolverAcao,
  teclaDa,
} from '../../compartilhado/atalhos';
import { listaOrcamentosVisivel, modoBalcao, podeParearDeNovo, telaAtual } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';
import { comecaVenda } from '../programa/proxima-venda';
import { tentar } from '../programa/tentar';
import { CopiaDocumento } from './copia-documento';
import { MapaAtalhos } from './mapa-atalhos';
import { PainelSincronizacao } from './painel-sincronizacao';
import { SobrePdv } from './sobre-pdv';

export function Ajuda() {
  const p = usePrograma();
  const { finalizadoras } = useEstado('finalizadoras');
  return (
    <MapaAtalhos
      finalizadoras={finalizadoras}
      somente={modoBalcao(p.ler()) ? { titulo: 'Orçamento balcão', atalhos: atalhosDoBalcao() } : undefined}
      onFechar={p.fecharOverlay}
    />
  );
}

export function Sincronizacao() {
  const p = usePrograma();
  const { statusSync, sincronizando } = useEstado('statusSync', 'sincronizando');
  // When false, onParear is left undefined and the panel draws no pairing button.
  const { parear } = useDerivado(e => ({ parear: podeParearDeNovo(e) }));
  if (!statusSync) return null;
  return (
    <PainelSincronizacao
      status={statusSync}
      ocupado={sincronizando}
      onSincronizar={() => void p.executar(p.sincronizarNaTela)}
      onParear={parear ? p.abrirPareamento : undefined}
      onFechar={p.fecharOverlay}
    />
  );
}

export function Sobre({ overlay }: { overlay: OverlayDoTipo<'sobre'> }) {
  const p = usePrograma();
  // Until it is loaded the panel gets an empty name and number 0, and 0 makes it leave the number
  // out.
  const { infoDoApp } = useEstado('infoDoApp');
  const aplicar = async (forcar: boolean) => {
    // Read at the moment of the press, since a sale may have begun after the panel was opened.
    if (p.ler().estadoDaVenda.itens.length > 0) {
      return 'Existe venda em andamento. Finalize, salve ou cancele antes de atualizar.';
    }
    const resposta = await p.pdv.atualizacao.aplicarAgora(forcar);
    // Refreshed after a refusal too, so the rest of the program sees the state that the attempt
    // left behind.
    p.mudar({ atualizacao: await p.pdv.atualizacao.estado() });
    // Null means accepted; SobrePdv shows any text as the reason for the refusal.
    return resposta.ok ? null : resposta.erro;
  };
  return (
    <SobrePdv
      estadoInicial={overlay.estado}
      terminalNome={infoDoApp?.terminalNome ?? ''}
      numeroCaixa={infoDoApp?.numeroCaixa ?? 0}
      iniciarConfirmando={overlay.confirmando}
      onAplicar={forcar => tentar(() => aplicar(forcar))}
      onFechar={p.fecharOverlay}
    />
  );
}

export function Documento({ overlay }: { overlay: OverlayDoTipo<'documento'> }) {
  const p = usePrograma();
  const estado = p.ler();
  // This and naLista exclude each other. When both are false no onTecla is passed, and the copy
  // keeps all keys to itself.
  const naVenda = telaAtual(estado) === 'venda' && !modoBalcao(estado) && !listaOrcamentosVisivel(estado);
  const naLista = telaAtual(estado) === 'venda' && listaOrcamentosVisivel(estado);
  /**
   * The next customer's products are scanned, and paid, while the last receipt is still on the screen. Or his quote is
   * looked for: of "mesa 12" the number alone would be another customer's.
   */
  const seguir = (evento: KeyboardEvent) => {
    const { key, ctrlKey, altKey } = evento;
    // One visible character: "7" passes, while a space, "Enter" and "F5" do not.
    const digitada = !ctrlKey && !altKey && /^\S$/.test(key);
    const assinatura = assinaturaTecla(evento);
    const temVenda = p.ler().estadoDaVenda.itens.length > 0 || p.faltaLancar();
    // Stays null away from the sale screen. The finalizar key counts just when there is something
    // to pay for.
    const acao =
      naVenda && (comecaVenda(evento) || (temVenda && assinatura === teclaDa('finalizar')))
        ? resolverAcao(assinatura, CONTEXTOS_DA_TELA.venda)
        : null;
    // False leaves the key to the copy.
    if (!digitada && !acao) return false;
    // Closed before the key is passed on, so that it acts on the screen below. An action goes
    // first; otherwise the character goes to the quote search or to the end of the sale entry.
    p.fecharOverlay();
    if (acao) void p.executar(() => p.executarAcao(acao, evento));
    else if (naLista) p.ler().listaDeOrcamentos?.digitarNaBusca(key);
    else p.mudarEntrada(p.ler().entrada + key);
    return true;
  };
  return (
    <CopiaDocumento
      titulo={overlay.titulo}
      conteudo={overlay.conteudo}
      onTecla={naVenda || naLista ? seguir : undefined}
      onFechar={p.fecharOverlay}
    />
  );
}
