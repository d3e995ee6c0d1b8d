/*
 * Passes a counter's requests for releases on to the release service and returns its answers. A
 * route under /liberacoes first needs the service, then the counter's id from a header, and only
 * then is the body read. What the service or the reading of the body throws comes back as a 422
 * with its message.
 */
import type { IncomingHttpHeaders } from 'node:http';
import { comoRegistro, texto } from '../../util/leitura';
import type { ServicoLiberacao } from '../liberacao';
import { type RespostaDaRede, recusar } from './resposta';

export type LiberacoesDoBalcao = Pick<
  ServicoLiberacao,
  'pedidosDoBalcao' | 'receberDoBalcao' | 'cancelarDoBalcao' | 'decisaoLocalDoBalcao'
>;

const LIMITE_NOME = 60;

/** A counter asks for releases here as a register asks the back office. Null when no route takes it. */
export async function atenderLiberacoes(
  liberacoes: LiberacoesDoBalcao | null,
  rota: string,
  cabecalhos: IncomingHttpHeaders,
  lerCorpo: () => Promise<unknown>,
): Promise<RespostaDaRede | null> {
  // Takes the path and what lies under it with any method; a longer word such as /liberacoesx is
  // left to others.
  if (!/^\S+ \/liberacoes(\/|$)/.test(rota)) return null;
  if (!liberacoes) {
    return recusar(404, 'Este caixa ainda não repassa liberações. Atualize o caixa do balcão.');
  }
  const balcaoId = texto(cabecalhos['x-terminal-balcao']).trim();
  if (!balcaoId) return recusar(400, 'Balcão sem identificação.');
  try {
    switch (rota) {
      case 'GET /liberacoes':
        return [200, liberacoes.pedidosDoBalcao(balcaoId)];
      case 'POST /liberacoes': {
        const nome = lerNome(texto(cabecalhos['x-nome-balcao']));
        return [200, await liberacoes.receberDoBalcao(balcaoId, nome, await lerCorpo())];
      }
      case 'POST /liberacoes/cancelar':
        await liberacoes.cancelarDoBalcao(balcaoId, texto(comoRegistro(await lerCorpo()).pedidoLocalId));
        return [200, { ok: true }];
      case 'POST /liberacoes/senha-local':
        await liberacoes.decisaoLocalDoBalcao(balcaoId, await lerCorpo());
        return [200, { ok: true }];
      default:
        return null;
    }
  } catch (erro) {
    return recusar(422, (erro as Error).message || 'Liberação recusada.');
  }
}

/**
 * Cut after decoding, so that the limit counts letters and not escapes. A broken escape costs the
 * counter its name, not its request.
 */
function lerNome(codificado: string): string {
  try {
    return decodeURIComponent(codificado).slice(0, LIMITE_NOME);
  } catch {
    return '';
  }
}
