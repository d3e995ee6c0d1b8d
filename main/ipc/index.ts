/*
 * Joins the page's calls to the services behind them, one family of channels at a time. Start-up
 * hands over the bridge, the context with the services and the few things kept beside it; each
 * family gets the whole context, one service out of it, or just the database. The handlers hold on
 * to what they receive here, so the services must be built before registration.
 */
import type { Contexto } from '../contexto';
import type { ServicoAtualizacao } from '../servicos/manutencao/atualizacao';
import { tratadoresDaAparencia } from './aparencia';
import { tratadoresDoApp } from './app';
import { tratadoresDaAtualizacao } from './atualizacao';
import { tratadoresDoBalcao } from './balcao';
import { tratadoresDoCaixa } from './caixa';
import { tratadoresDoCatalogo } from './catalogo';
import { type Ponte, registrarFamilia } from './contrato';
import { tratadoresDoCrediario } from './crediario';
import { tratadoresDoDav } from './dav';
import { tratadoresFiscais } from './fiscal';
import { tratadoresDoHardware } from './hardware';
import { comoTexto } from './identidade';
import { tratadoresDaImpressaoDeDocumentos } from './impressao-documentos';
import { tratadoresDaLiberacao } from './liberacao';
import { tratadoresDaLojaDoBalcao } from './loja-do-balcao';
import { tratadoresDosParametros } from './parametros';
import { tratadoresDosPedidos } from './pedidos';
import { tratadoresDoPixDinamico } from './pix-dinamico';
import { tratadoresDoPrecadastro } from './precadastro';
import { tratadoresDaRedeLoja } from './rede-loja';
import { tratadoresDaSessao } from './sessao';
import { tratadoresDoSync } from './sync';
import { tratadoresDaVenda } from './venda';

export { CANAIS, PONTE } from './canais';
export type { Ponte, Remetente } from './contrato';
export { type PontesIdentidade, registrarIpcIdentidade } from './identidade';
export { protegido } from './protegido';

/** What start-up keeps beside the context. */
export interface VizinhosDoContexto {
  /**
   * Null is passed on as it is to the update handlers, beside the program's version.
   */
  atualizacao: ServicoAtualizacao | null;
  /** The day was closed: what waited for that may begin. It neither waits nor fails. */
  aposFechamento(): void;
  /** Brings start at login and tray icon in line with the store-network settings. */
  aoAlterarRede(): unknown;
}

/** Registers every family whose service exists; a call to any other fails at once. */
export function registrarIpc(ponte: Ponte, ctx: Contexto, vizinhos: VizinhosDoContexto): void {
  registrarFamilia(ponte, 'app', tratadoresDoApp(ctx));
  registrarFamilia(ponte, 'aparencia', tratadoresDaAparencia(ctx.banco));
  registrarFamilia(ponte, 'parametros', tratadoresDosParametros(ctx.banco));
  registrarFamilia(ponte, 'catalogo', tratadoresDoCatalogo(ctx.banco));
  // The one family written in place: the id goes through comoTexto before the photo service gets
  // it.
  registrarFamilia(ponte, 'produtos', { foto: (_, id) => ctx.fotoProduto.doProduto(comoTexto(id)) });
  registrarFamilia(ponte, 'sessao', tratadoresDaSessao(ctx));
  // The only family that receives the whole of vizinhos; the others that need something from it
  // get a single member.
  registrarFamilia(ponte, 'caixa', tratadoresDoCaixa(ctx, vizinhos));
  registrarFamilia(ponte, 'hardware', tratadoresDoHardware(ctx));
  registrarFamilia(ponte, 'fiscal', tratadoresFiscais(ctx));
  registrarFamilia(ponte, 'liberacao', tratadoresDaLiberacao(ctx.liberacao));
  registrarFamilia(ponte, 'venda', tratadoresDaVenda(ctx));
  registrarFamilia(ponte, 'pedidos', tratadoresDosPedidos(ctx.pedidos));
  registrarFamilia(ponte, 'balcao', tratadoresDoBalcao(ctx));
  // Second part of the same family: it brings only sincronizar and estadoLoja, so both
  // registrations are needed for balcao to be whole.
  registrarFamilia(ponte, 'balcao', tratadoresDaLojaDoBalcao(ctx));
  // The function travels detached from its object, so an implementation that relies on `this`
  // would break when the settings are saved.
  registrarFamilia(ponte, 'redeLoja', tratadoresDaRedeLoja(ctx, vizinhos.aoAlterarRede));
  registrarFamilia(ponte, 'dav', tratadoresDoDav(ctx.banco));
  // Takes the database, the print service and impressaoWindows out of the context; the last may be
  // null.
  registrarFamilia(ponte, 'impressaoDocumentos', tratadoresDaImpressaoDeDocumentos(ctx));
  registrarFamilia(ponte, 'precadastro', tratadoresDoPrecadastro(ctx.precadastro));
  registrarFamilia(ponte, 'crediario', tratadoresDoCrediario(ctx.crediario));
  registrarFamilia(ponte, 'pixDinamico', tratadoresDoPixDinamico(ctx.pixDinamico));
  registrarFamilia(ponte, 'atualizacao', tratadoresDaAtualizacao(vizinhos.atualizacao, ctx.versao));
  // catalogoBalcao is read out of the context at this moment, and its presence decides where
  // sincronizarAgora goes. Filling it in later would not change these handlers.
  registrarFamilia(ponte, 'sync', tratadoresDoSync(ctx));
}
