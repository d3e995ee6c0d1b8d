// What thousands of quotes are asked. It runs in a thread of its own, or here when there is none.

import type { FiltroOrcamentos, PaginaOrcamentos } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import type { DavListado } from '../../loja-rede';
import { lerAbertos } from '../abertos';
import { listarOrcamentos } from '../orcamentos/lista';

export interface PerguntaDeOrcamentos {
  filtro: FiltroOrcamentos;
  terminalId: string;
  /** The quote that is being sold or edited at this moment. */
  naVenda: string | null;
  agora: Date;
}

export const LEITURAS = {
  /** All that waits to be sold, as the text that travels to the other terminals. */
  abertos: (banco: Banco, agora: Date): Uint8Array =>
    new TextEncoder().encode(JSON.stringify({ davs: lerAbertos(banco, agora) })),

  /** The page and the numbers beside it are of one moment, whoever writes meanwhile. */
  orcamentos: (
    banco: Banco,
    { filtro, terminalId, naVenda, agora }: PerguntaDeOrcamentos,
  ): PaginaOrcamentos =>
    banco.transaction(() =>
      listarOrcamentos(
        {
          banco,
          terminalId,
          agora: () => agora,
          venda: { estadoInterno: () => ({ origemPedidoId: naVenda }) },
        },
        filtro,
      ),
    )(),
};

/** What `abertos` read, for this computer itself. */
export function comoDavs(abertos: Uint8Array): DavListado[] {
  return (JSON.parse(new TextDecoder().decode(abertos)) as { davs: DavListado[] }).davs;
}

export type Leitura = keyof typeof LEITURAS;
export type Pergunta<L extends Leitura> = Parameters<(typeof LEITURAS)[L]>[1];
export type Lido<L extends Leitura> = ReturnType<(typeof LEITURAS)[L]>;
