import { comoRegistro } from '../../../util/leitura';
import { limitarTempo } from '../../../util/tempo-limite';
import { pedirRetaguarda, type RespostaRetaguarda } from '../../ligacao-retaguarda/transporte';
import type { NucleoSincronizacao } from './nucleo';

export const TOLERANCIA_RELOGIO_MS = 300_000;
/** For a cancelled request that does not end. */
const FOLGA_DO_CANCELAMENTO_MS = 2_000;
/** Some other page in between answered, such as the log-in of a public network. */
const DE_OUTRO = 'A resposta não veio da retaguarda.';

/** The back office answers, and does not accept who asks: no problem of the network. */
export class ErroIdentidade extends Error {
  override readonly name = 'ErroIdentidade';
  constructor(
    /** Only a revocation blocks the terminal; with a refused token it sells on and asks to be paired. */
    readonly situacao: 'TOKEN_RECUSADO' | 'REVOGADO',
    mensagem: string,
  ) {
    super(mensagem);
  }
}

type Pedido = [nucleo: NucleoSincronizacao, rota: string, corpo: object, tempoLimiteMs?: number];

export async function postar(...pedido: Pedido): Promise<unknown> {
  const { dados } = await postarComTeto(...pedido);
  if (dados === null) throw new Error(DE_OUTRO);
  return dados;
}

/** For answers so large that reading them here would keep the sale waiting. */
export async function postarSemLer(...pedido: Pedido): Promise<Uint8Array> {
  const { bytes } = await postarComTeto(...pedido);
  if (!bytes.toString('latin1', 0, 64).trimStart().startsWith('{')) throw new Error(DE_OUTRO);
  return bytes;
}

function postarComTeto(...[nucleo, rota, corpo, tempoLimiteMs = nucleo.opcoes.tempoLimiteMs]: Pedido) {
  return limitarTempo(
    postarSemTeto(nucleo, rota, corpo, tempoLimiteMs),
    tempoLimiteMs + FOLGA_DO_CANCELAMENTO_MS,
    'A retaguarda não respondeu no tempo limite.',
  );
}

async function postarSemTeto(
  nucleo: NucleoSincronizacao,
  rota: string,
  corpo: object,
  tempoLimiteMs: number,
): Promise<RespostaRetaguarda> {
  const resposta = await pedirRetaguarda({
    urlBase: nucleo.identidade.urlRetaguarda(),
    rota,
    corpo,
    token: nucleo.identidade.token(),
    cabecalhos: { 'X-Dispositivo-Id': nucleo.dispositivoId, 'X-Organizacao-Id': nucleo.organizacaoId },
    tempoLimiteMs,
  });
  const { ok, status, cabecalhos } = resposta;
  conferirRelogio(nucleo, cabecalhos.get('date'));
  if (ok) return resposta;
  const { erro, revogado } = comoRegistro(resposta.dados);
  const texto = typeof erro === 'string' ? erro.trim() : '';
  if (status === 401) {
    throw new ErroIdentidade('TOKEN_RECUSADO', texto || 'A retaguarda não reconheceu o token deste caixa.');
  }
  if (status === 403) {
    throw new ErroIdentidade(
      revogado === true ? 'REVOGADO' : 'TOKEN_RECUSADO',
      texto || 'Este caixa foi revogado na retaguarda.',
    );
  }
  throw new Error(texto || `Retaguarda respondeu ${status}`);
}

/** The tax authority refuses a note whose time is off: the operator learns of a wrong clock before that. */
function conferirRelogio(nucleo: NucleoSincronizacao, data: string | null): void {
  const instante = Date.parse(data ?? '');
  if (Number.isNaN(instante)) return;
  const desvio = Date.now() - instante;
  nucleo.desvioRelogioMs = Math.abs(desvio) <= TOLERANCIA_RELOGIO_MS ? 0 : desvio;
}
