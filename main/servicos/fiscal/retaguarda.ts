// What emission asks of the back office: package, credentials and numbers down, notes up. Without the network
// the terminal goes on with what it has.

import { preparar } from '../../dados/conexao';
import { limitarTempo } from '../../util/tempo-limite';
import { esperaHistorico } from '../identidade/copia-restaurada';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import {
  enderecoDaRetaguarda,
  type PedidoRetaguarda,
  pedirRetaguarda,
} from '../ligacao-retaguarda/transporte';
import type { NucleoFiscal } from './nucleo';
import type { CredenciaisRecebidas, PacoteFiscal } from './pacote';
import type { NotaNfce } from './repositorio-notas';

const MINIMO_NUMEROS_EM_MAO = 20;
const INTERVALO_PACOTE_MS = 10 * 60_000;
const TEMPO_LIMITE_MS = 8000;
const TETO_MS = 10_000;
const NOTAS_POR_SUBIDA = 100;
/** A back office that hangs must not keep the queue from SEFAZ. */
const LIMITE_DA_SUBIDA_MS = 30_000;

export interface IdentidadeDaEmissao extends AcessoRetaguarda {
  readonly terminalId: string;
}

type Chamada = Omit<PedidoRetaguarda, 'urlBase' | 'token'>;

export async function baixarConfiguracao(
  nucleo: NucleoFiscal,
  identidade: IdentidadeDaEmissao,
  forcar = false,
): Promise<boolean> {
  const { repositorio } = nucleo;
  if (!forcar && temPacoteRecente(nucleo)) return true;
  try {
    const pacote = (await chamar(identidade, { rota: '/api/pdv/fiscal' })) as PacoteFiscal;
    if (!pacote?.emitente?.cnpj) return false;
    // SEFAZ refuses a note whose QR code was made with the CSC of the other environment.
    repositorio.descartarCredenciaisDeOutro(pacote.ambiente);
    repositorio.gravarPacote(pacote);
    const rota = `/api/pdv/fiscal/credenciais?ambiente=${encodeURIComponent(pacote.ambiente)}`;
    exigirCanalSeguro(identidade.urlRetaguarda());
    const credenciais = (await chamar(identidade, { rota, semDesvios: true })) as CredenciaisRecebidas;
    if (credenciais?.pfxBase64) repositorio.gravarCredenciais(credenciais);
    return true;
  } catch {
    return false;
  }
}

/** The store's certificate would sign anything for whoever reads it on the way. */
function exigirCanalSeguro(urlBase: string): void {
  const { protocol, hostname } = new URL(enderecoDaRetaguarda(urlBase));
  const aqui = hostname === 'localhost' || hostname === '[::1]' || /^127\.[\d.]+$/.test(hostname);
  if (protocol !== 'https:' && !aqui)
    throw new Error('O certificado digital só é recebido por uma conexão segura (https).');
}

export function temPacoteRecente({ repositorio, agora }: NucleoFiscal): boolean {
  const baixadoEm = repositorio.baixadoEm();
  if (!baixadoEm || !repositorio.pacote() || !repositorio.credenciais()) return false;
  const idade = agora().getTime() - Date.parse(baixadoEm);
  return idade >= 0 && idade < INTERVALO_PACOTE_MS;
}

export async function garantirNumeracao(
  { repositorio }: NucleoFiscal,
  identidade: IdentidadeDaEmissao,
  forcar = false,
): Promise<boolean> {
  const pacote = repositorio.pacote();
  if (!pacote) return false;
  const { ambiente, serie } = pacote;
  if (!forcar && repositorio.numerosDisponiveis(ambiente, serie) > MINIMO_NUMEROS_EM_MAO) return true;
  try {
    const faixa = (await chamar(identidade, {
      rota: '/api/pdv/fiscal/numeracao',
      corpo: { ambiente, numeroMinimo: repositorio.pisoDaNumeracao(ambiente, serie) },
    })) as { serie?: number; numeroInicial?: unknown; numeroFinal?: unknown } | null;
    const { numeroInicial, numeroFinal } = faixa ?? {};
    if (!Number.isSafeInteger(numeroInicial) || !Number.isSafeInteger(numeroFinal)) return false;
    repositorio.gravarFaixa({
      ambiente,
      serie: faixa?.serie ?? serie,
      numeroInicial: numeroInicial as number,
      numeroFinal: numeroFinal as number,
    });
    return true;
  } catch {
    return false;
  }
}

/**
 * The back office keeps the definitive copy. Those that it refuses don't hold back the others, however many they
 * are: `tentadas` tells when each was last sent in vain, and the longest ago goes first.
 */
export async function subirNotas(
  nucleo: NucleoFiscal,
  identidade: IdentidadeDaEmissao,
  tentadas: Map<string, number>,
): Promise<number> {
  const fim = performance.now() + LIMITE_DA_SUBIDA_MS;
  const vez = ({ id }: { id: string }) => tentadas.get(id) ?? 0;
  const aSubir = nucleo.notas
    .aSincronizar(NOTAS_POR_SUBIDA + tentadas.size)
    .sort((a, b) => vez(a) - vez(b))
    .slice(0, NOTAS_POR_SUBIDA);
  let aceitas = 0;
  for (const { id } of aSubir) {
    if (performance.now() > fim) break;
    tentadas.set(id, performance.now());
    // SEFAZ may have answered since the list was read.
    const nota = nucleo.notas.porId(id)!;
    try {
      // What a copy says of it may be older than what the back office knows.
      if (esperaHistorico(nucleo.banco, nota.criadaEm, nucleo.agora())) continue;
      await chamar(identidade, { rota: '/api/pdv/fiscal', corpo: comoSobe(nota) });
      tentadas.delete(id);
      if (marcarSubida(nucleo, nota)) aceitas++;
    } catch {
      // It stays marked, and goes up with a later pass.
    }
  }
  return aceitas;
}

/** What changed while it was on its way has to go up again. */
function marcarSubida({ banco, agora }: NucleoFiscal, nota: NotaNfce): boolean {
  const { changes } = preparar(
    banco,
    `UPDATE nota_fiscal_consumidor SET sincronizada_em = ?
     WHERE id = ? AND status = ? AND chave_acesso IS ? AND atualizada_em = ?`,
  ).run(agora().toISOString(), nota.id, nota.status, nota.chaveAcesso, nota.atualizadaEm);
  return changes === 1;
}

const comoSobe = (nota: NotaNfce) => ({
  vendaId: nota.vendaId,
  operadorId: nota.operadorId,
  ambiente: nota.ambiente,
  serie: nota.serie,
  numero: nota.numero,
  chaveAcesso: nota.chaveAcesso,
  tpEmis: nota.tpEmis,
  status: nota.status,
  valorTotal: nota.valorTotalCentavos / 100,
  dhEmissao: nota.dhEmissao,
  dhContingencia: nota.dhContingencia,
  justContingencia: nota.justContingencia,
  protocolo: nota.protocolo,
  dhAutorizacao: nota.dhAutorizacao,
  xmlAssinado: nota.xmlAssinado,
  xmlProtocolo: nota.xmlProtocolo,
  codigoRejeicao: nota.codigoRejeicao,
  motivoRejeicao: nota.motivoRejeicao,
  cpfCnpjConsumidor: nota.cpfCnpjConsumidor,
});

async function chamar(identidade: IdentidadeDaEmissao, chamada: Chamada): Promise<unknown> {
  const urlBase = identidade.urlRetaguarda();
  if (!urlBase) throw new Error('Caixa sem URL da retaguarda.');
  const { ok, status, dados } = await limitarTempo(
    pedirRetaguarda({
      ...chamada,
      urlBase,
      token: identidade.token(),
      cabecalhos: { 'Content-Type': 'application/json' },
      tempoLimiteMs: TEMPO_LIMITE_MS,
    }),
    TETO_MS,
    'A retaguarda não respondeu a tempo.',
  );
  // A page that a router or a proxy puts in between answers 200 as well.
  if (ok && dados !== null) return dados;
  const { erro } = (dados ?? {}) as { erro?: unknown };
  throw new Error(typeof erro === 'string' && erro.trim() ? erro : `Retaguarda respondeu ${status}`);
}
