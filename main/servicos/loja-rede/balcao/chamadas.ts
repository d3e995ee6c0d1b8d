import { comoRegistro, texto } from '../../../util/leitura';
import { pedirRetaguarda, type RespostaRetaguarda } from '../../ligacao-retaguarda/transporte';
import { normalizarEndereco, semEsquema } from '../configuracao';
import type { CatalogoDaLoja, DeltaDaLoja, HashesDoCatalogo } from './catalogo';

const TEMPO_LIMITE_MS = 8_000;
const TEMPO_LIMITE_CATALOGO_MS = 30_000;
/** Longer than the store server waits for the back office. */
const TEMPO_LIMITE_RETAGUARDA_MS = 15_000;
/** A catalogue of 130,000 products takes about 60 MB. */
const MAIOR_CATALOGO_BYTES = 256 * 1024 * 1024;

const CHAVE_ERRADA = 'A chave da loja não confere com a do caixa do balcão.';
const CATALOGO_INCOMPLETO = 'O caixa do balcão mandou um catálogo incompleto.';

/** The store server as a counter knows it. */
export interface ServidorDoBalcao {
  endereco: string;
  chave: string;
  organizacaoId: string;
}

export interface ServidorApresentado {
  organizacaoId: string;
  servidor: string;
  terminalId: string;
}

export function cabecalhosDaLoja({ chave, organizacaoId }: Omit<ServidorDoBalcao, 'endereco'>) {
  return { 'x-chave-loja': chave, 'x-organizacao': organizacaoId };
}

interface Pedido {
  cabecalhos: Record<string, string>;
  corpo?: unknown;
  metodo?: 'GET' | 'POST' | 'DELETE';
  tempoLimiteMs?: number;
}

/** One exchange, whatever its status. */
export async function pedirAoCaixa(
  origem: string,
  rota: string,
  pedido: Pedido,
): Promise<RespostaRetaguarda> {
  try {
    return await pedirRetaguarda({
      tempoLimiteMs: TEMPO_LIMITE_MS,
      maiorRespostaBytes: MAIOR_CATALOGO_BYTES,
      ...pedido,
      urlBase: origem,
      rota,
      // The store's key would go along to whatever address is named.
      semDesvios: true,
    });
  } catch (cause) {
    throw new Error(
      `O caixa do balcão não respondeu em ${semEsquema(origem)}. Confira se ele está ligado, com o programa aberto, e se o nome ou o endereço está certo.`,
      { cause },
    );
  }
}

function lerResposta({ status, ok, dados }: RespostaRetaguarda): Record<string, unknown> {
  const registro = comoRegistro(dados);
  if (ok) return registro;
  if (status === 401) throw new Error(CHAVE_ERRADA);
  const seguro = status === 429 && 'Muitas tentativas com a chave errada. Espere alguns minutos.';
  throw new Error(texto(registro.erro) || seguro || `O caixa do balcão respondeu ${status}.`);
}

export async function chamarServidor(
  origem: string,
  rota: string,
  cabecalhos: Record<string, string>,
  tempoLimiteMs = TEMPO_LIMITE_MS,
): Promise<Record<string, unknown>> {
  return lerResposta(await pedirAoCaixa(origem, rota, { cabecalhos, tempoLimiteMs }));
}

/** Whose store it is: all that a counter knows before is what somebody typed. */
export async function apresentarServidor(endereco: string, chave: string): Promise<ServidorApresentado> {
  const origem = normalizarEndereco(endereco);
  if (!origem) {
    throw new Error(
      'Informe o nome do computador ou o endereço do caixa do balcão (ex.: CAIXA-LOJA ou 192.168.0.10).',
    );
  }
  const limpa = chave.trim().toUpperCase();
  if (!limpa) throw new Error('Informe a chave da loja, que aparece no F8 do caixa do balcão.');
  const { organizacaoId, servidor, terminalId } = await chamarServidor(origem, '/apresentar', {
    'x-chave-loja': limpa,
  });
  if (typeof organizacaoId !== 'string' || !organizacaoId) {
    throw new Error('Este endereço não é de um caixa do balcão desta versão. Atualize o caixa do balcão.');
  }
  return { organizacaoId, servidor: texto(servidor), terminalId: texto(terminalId) };
}

/** Null when the version held is the current one; an empty version always brings everything. */
export async function baixarCatalogo(
  servidor: ServidorDoBalcao,
  versao: string,
): Promise<CatalogoDaLoja | null> {
  const rota = `/catalogo?versao=${encodeURIComponent(versao)}`;
  const cabecalhos = cabecalhosDaLoja(servidor);
  const recebido = await chamarServidor(servidor.endereco, rota, cabecalhos, TEMPO_LIMITE_CATALOGO_MS);
  return recebido.igual === true ? null : (exigirCatalogo(recebido) as unknown as CatalogoDaLoja);
}

/** It never fails: without an answer the counter takes what the store server already has. */
export async function pedirAtualizacaoDaRetaguarda(
  servidor: ServidorDoBalcao,
): Promise<'ok' | 'sem-internet' | 'indisponivel'> {
  const pedido = { metodo: 'POST', tempoLimiteMs: TEMPO_LIMITE_RETAGUARDA_MS } as const;
  const cabecalhos = cabecalhosDaLoja(servidor);
  const resposta = await pedirAoCaixa(servidor.endereco, '/atualizar-retaguarda', {
    ...pedido,
    cabecalhos,
  }).catch(() => null);
  const { disponivel, atualizada } = comoRegistro(resposta?.ok && resposta.dados);
  if (disponivel !== true) return 'indisponivel';
  return atualizada === true ? 'ok' : 'sem-internet';
}

/** Null from an older server, or from none: the request that follows says what is wrong. */
export async function consultarVersao(servidor: ServidorDoBalcao): Promise<string | null> {
  const cabecalhos = cabecalhosDaLoja(servidor);
  const resposta = await pedirAoCaixa(servidor.endereco, '/versao', { cabecalhos }).catch(() => null);
  const { versao } = comoRegistro(resposta?.ok && resposta.dados);
  return typeof versao === 'string' && versao !== '' ? versao : null;
}

/** Null when nothing changed; "antigo" from a server that only knows whole catalogues. */
export async function baixarDelta(
  servidor: ServidorDoBalcao,
  versao: string,
  hashes: HashesDoCatalogo,
): Promise<DeltaDaLoja | 'antigo' | null> {
  const resposta = await pedirAoCaixa(servidor.endereco, '/catalogo-delta', {
    cabecalhos: cabecalhosDaLoja(servidor),
    corpo: { versao, hashes },
    tempoLimiteMs: TEMPO_LIMITE_CATALOGO_MS,
  });
  if (resposta.status === 404 || resposta.status === 405) return 'antigo';
  const recebido = lerResposta(resposta);
  if (recebido.igual === true) return null;
  if (!recebido.hashes) throw new Error(CATALOGO_INCOMPLETO);
  return exigirCatalogo(recebido) as unknown as DeltaDaLoja;
}

function exigirCatalogo(recebido: Record<string, unknown>): Record<string, unknown> {
  const { tabelas, versao } = recebido;
  if (typeof tabelas !== 'object' || tabelas === null || typeof versao !== 'string') {
    throw new Error(CATALOGO_INCOMPLETO);
  }
  return recebido;
}
