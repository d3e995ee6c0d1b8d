import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { agoraIso } from '../../../util/identificadores';
import {
  aplicarCatalogoDaLoja,
  aplicarDeltaDaLoja,
  aplicarDeltaDaLojaEmLotes,
  copiaTemTodasAsColunas,
} from './aplicacao';
import {
  baixarCatalogo,
  baixarDelta,
  cabecalhosDaLoja,
  chamarServidor,
  consultarVersao,
  pedirAtualizacaoDaRetaguarda,
} from './chamadas';
import { lerHashesDoCatalogo } from './hashes';
import { type LigacaoBalcao, lerLigacaoBalcao, ligacaoCompleta } from './identidade';

export const INTERVALO_CATALOGO_RAPIDO_MS = 15_000;
/** For an older server, which only sends whole catalogues. */
export const INTERVALO_CATALOGO_MS = 60_000;

export interface EntradaCicloCatalogo {
  /** Asks the store server to bring the back office's changes first. */
  comRetaguarda: boolean;
  davEmAndamento: boolean;
  intervaloMs: number;
}

export interface ResultadoCicloCatalogo {
  erro: string | null;
  /** Null when it was not asked. */
  retaguarda: 'ok' | 'sem-internet' | 'indisponivel' | null;
  intervaloMs: number;
}

/** Brings this counter's catalogue up to date with its store server. What goes wrong is part of the result. */
export async function executarCicloDoCatalogo(
  banco: Banco,
  entrada: EntradaCicloCatalogo,
  emBlocos: boolean,
): Promise<ResultadoCicloCatalogo> {
  const resultado: ResultadoCicloCatalogo = {
    erro: null,
    retaguarda: null,
    intervaloMs: entrada.intervaloMs,
  };
  const ligacao = lerLigacaoBalcao(banco);
  if (!ligacaoCompleta(ligacao)) return resultado;
  try {
    if (entrada.comRetaguarda) resultado.retaguarda = await pedirAtualizacaoDaRetaguarda(ligacao);
    await atualizar(banco, ligacao, entrada.davEmAndamento, emBlocos, resultado);
  } catch (erro) {
    resultado.erro = (erro as Error).message || String(erro);
  }
  return resultado;
}

async function atualizar(
  banco: Banco,
  ligacao: LigacaoBalcao,
  davEmAndamento: boolean,
  emBlocos: boolean,
  resultado: ResultadoCicloCatalogo,
): Promise<void> {
  const conferido = () => gravarConfiguracao(banco, 'balcaoUltimaCargaEm', agoraIso());
  // Without version and hashes everything comes again.
  const completa = copiaTemTodasAsColunas(banco);
  const versao = completa ? lerConfiguracao(banco, 'balcaoVersaoCatalogo', '') : '';
  const versaoDoServidor = await consultarVersao(ligacao);
  if (versaoDoServidor !== null) resultado.intervaloMs = INTERVALO_CATALOGO_RAPIDO_MS;
  if (versaoDoServidor !== null && versaoDoServidor === versao) return conferido();

  const delta = await baixarDelta(ligacao, versao, completa ? lerHashesDoCatalogo(banco) : {});
  if (delta === 'antigo') {
    resultado.intervaloMs = INTERVALO_CATALOGO_MS;
    if (davEmAndamento) {
      // The whole replacement waits for the quote on the screen; the link is confirmed all the same.
      await chamarServidor(ligacao.endereco, '/saude', cabecalhosDaLoja(ligacao));
      return;
    }
    const catalogo = await baixarCatalogo(ligacao, versao);
    if (!catalogo) return conferido();
    aplicarCatalogoDaLoja(banco, catalogo);
    return;
  }
  resultado.intervaloMs = INTERVALO_CATALOGO_RAPIDO_MS;
  if (!delta) return conferido();
  if (emBlocos) await aplicarDeltaDaLojaEmLotes(banco, delta);
  else aplicarDeltaDaLoja(banco, delta);
}
