import type { Edicao } from '../../../../compartilhado/edicao';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { feedDaEdicao } from '../../../edicao';

export type Canal = 'estavel' | 'teste';

/** What the program was built with. */
export interface Instalacao {
  edicao: Edicao;
  homologacao: boolean;
  /** Of the cashier's releases. */
  feedPadrao: string;
  /** The staging build's own. */
  feedAtualizacao: string;
}

export function feedDaInstalacao(instalacao: Instalacao): string {
  const { edicao, homologacao, feedPadrao, feedAtualizacao } = instalacao;
  if (!homologacao) return feedDaEdicao(feedPadrao, edicao);
  return feedAtualizacao || feedPadrao.replace('/estavel/', '/homologacao/');
}

export function feedDoCanal(feed: string, canal: Canal): string {
  return canal === 'teste' ? feed.replace(/canal\/([^/]+)\/$/, 'canal/$1-teste/') : feed;
}

export function lerCanal(banco: Banco): Canal {
  return lerConfiguracao(banco, 'canalAtualizacao', 'estavel') === 'teste' ? 'teste' : 'estavel';
}

/** An address given to one run, for a diagnosis in the shop, stays in force in the next ones. */
export function resolverFeed(
  banco: Banco,
  instalacao: Instalacao,
  doAmbiente = process.env.PDV_FEED_ATUALIZACAO,
): string {
  const proprio = feedDaInstalacao(instalacao);
  // Whoever tries a release out must never end up with the shops' program, nor the other way round.
  if (instalacao.homologacao) return feedDoCanal(proprio, lerCanal(banco));
  const dado = doAmbiente?.trim();
  if (!dado) return lerConfiguracao(banco, 'feedAtualizacao', proprio);
  gravarConfiguracao(banco, 'feedAtualizacao', dado);
  return dado;
}
