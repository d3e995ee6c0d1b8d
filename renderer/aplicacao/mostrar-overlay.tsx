/*
 * Maps the type of the open overlay to the component that draws it. The state holds at most one
 * overlay in overlayAberto; its tipo picks the component from the table, and the whole overlay is
 * passed on as a prop, so a panel finds there what was read for it before it opened. With no
 * overlay open, nothing is drawn.
 */
import type { ComponentType } from 'react';
import { DescontoDoDav, FormaDoDav, GravarDav, VendedorDoDav } from '../balcao/paineis';
import { CaixaDiaAnterior, Fechamento, Movimento, ResumoDiario, ResumoFechamento } from '../caixa/paineis';
import { Conexao, Hardware, Impressoras } from '../configuracoes/paineis';
import { RedeDaLoja, SenhaDaRede } from '../configuracoes/paineis-da-rede';
import { LigarLiberarComPin, LigarPedirLiberacao } from '../liberacao/liberacoes';
import { NotasFiscais } from '../notas/paineis';
import { EntregaDoOrcamento, FolhaDoOrcamento, NfeReferenciada } from '../orcamentos/paineis';
import type { OverlayAberto, OverlayDoTipo, TipoOverlay } from '../programa/overlays';
import { useEstado } from '../programa/programa';
import { Ajuda, Documento, Sincronizacao, Sobre } from '../sistema/paineis-do-sistema';
import { AlterarPreco } from '../venda/alterar-preco';
import {
  CancelarOrcamento,
  Cliente,
  Crediario,
  Faturar,
  Pedidos,
  Pesquisa,
  PrecadastroPesavel,
  ProdutoRepetido,
} from '../venda/paineis';
import {
  AlterarQuantidade,
  DescontoNaVenda,
  DescontoNoItem,
  PesoDoProduto,
  SalvarPedido,
} from '../venda/paineis-de-valores';

/**
 * Ties each key to a component that takes exactly that overlay. A new type of overlay without an
 * entry in the table, or with a panel made for other data, does not compile.
 */
type Telas = { [T in TipoOverlay]: ComponentType<{ overlay: OverlayDoTipo<T> }> };

const TELAS: Telas = {
  'resumo-diario': ResumoDiario,
  'produto-repetido': ProdutoRepetido,
  'cancelar-orcamento': CancelarOrcamento,
  ajuda: Ajuda,
  sync: Sincronizacao,
  pesquisa: Pesquisa,
  'peso-produto': PesoDoProduto,
  crediario: Crediario,
  faturar: Faturar,
  cliente: Cliente,
  quantidade: AlterarQuantidade,
  'desconto-item': DescontoNoItem,
  'alterar-preco': AlterarPreco,
  'desconto-venda': DescontoNaVenda,
  'salvar-pedido': SalvarPedido,
  pedidos: Pedidos,
  movimento: Movimento,
  'caixa-dia-anterior': CaixaDiaAnterior,
  'resumo-fechamento': ResumoFechamento,
  fechamento: Fechamento,
  sobre: Sobre,
  documento: Documento,
  'precadastro-pesavel': PrecadastroPesavel,
  'pedir-liberacao': LigarPedirLiberacao,
  'liberar-pin': LigarLiberarComPin,
  'notas-fiscais': NotasFiscais,

  // Quotes and the counter
  'orcamento-a4': FolhaDoOrcamento,
  'nfe-referenciada': NfeReferenciada,
  'entrega-orcamento': EntregaDoOrcamento,
  'forma-dav': FormaDoDav,
  'gravar-dav': GravarDav,
  vendedor: VendedorDoDav,
  'desconto-balcao': DescontoDoDav,
  // Settings
  'senha-rede-loja': SenhaDaRede,
  'rede-loja': RedeDaLoja,
  hardware: Hardware,
  conexao: Conexao,
  impressoras: Impressoras,
};

/** Draws the one open overlay. */
export function OverlayAtual() {
  const { overlayAberto } = useEstado('overlayAberto');
  if (!overlayAberto) return null;
  // Indexing with a union loses the link between the type and its component, so the cast is
  // needed. It holds because the key and the prop come from the same overlay.
  const Tela = TELAS[overlayAberto.tipo] as ComponentType<{ overlay: OverlayAberto }>;
  // Replacing an overlay by another of the same type keeps the mounted component and its local
  // state, since React sees the same component in the same place. Closing it in between starts
  // afresh.
  return <Tela overlay={overlayAberto} />;
}
