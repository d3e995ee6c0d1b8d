import type { Banco } from '../../../dados/conexao';
import { comoRegistro } from '../../../util/leitura';
import type { ChamadaRetaguarda } from '../../ligacao-retaguarda/chamada-retaguarda';
import { cabecalhosDaLoja, pedirAoCaixa } from './chamadas';
import { lerLigacaoBalcao, ligacaoCompleta } from './identidade';

/** Longer than the store server waits for the back office. */
const TEMPO_LIMITE_LIBERACAO_MS = 9_000;

/** A counter has no token of its own: its requests for a release go through the store server. */
export function transporteLiberacaoDoBalcao(banco: Banco): ChamadaRetaguarda {
  return async (metodo, rota, corpo) => {
    const ligacao = lerLigacaoBalcao(banco);
    if (!ligacaoCompleta(ligacao)) throw new Error('Balcão sem ligação com o caixa do balcão.');
    const rotaDaLoja = rota.replace(/^\/api\/pdv\/liberacoes/, '/liberacoes');
    const { status, ok, dados } = await pedirAoCaixa(ligacao.endereco, rotaDaLoja, {
      metodo,
      corpo,
      cabecalhos: {
        'Content-Type': 'application/json',
        ...cabecalhosDaLoja(ligacao),
        'x-terminal-balcao': ligacao.terminalId,
        'x-nome-balcao': encodeURIComponent(ligacao.nome),
      },
      tempoLimiteMs: TEMPO_LIMITE_LIBERACAO_MS,
    });
    if (ok) return dados;
    const { erro } = comoRegistro(dados);
    throw new Error(typeof erro === 'string' && erro ? erro : `O caixa do balcão respondeu ${status}.`);
  };
}
