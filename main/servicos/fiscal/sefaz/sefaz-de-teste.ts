import type { OperacaoSefaz } from '../../../../compartilhado/fiscal/webservices-nfce';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';

const CHAVE = 'sefazDeTeste';

/** A stand-in for the tax authority, which a terminal of development asks in place of the state's test servers. */
export interface SefazDeTeste {
  enderecos: Record<OperacaoSefaz, string>;
  /** The root certificate of its server, PEM. */
  raiz: string;
}

export function lerSefazDeTeste(banco: Banco): SefazDeTeste | null {
  return JSON.parse(lerConfiguracao(banco, CHAVE, 'null')) as SefazDeTeste | null;
}

export function gravarSefazDeTeste(banco: Banco, { enderecos, raiz }: SefazDeTeste): void {
  gravarConfiguracao(banco, CHAVE, JSON.stringify({ enderecos, raiz }));
}
