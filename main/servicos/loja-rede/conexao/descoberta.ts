import { networkInterfaces } from 'node:os';
import type { CaixaAchado } from '../../../../compartilhado/api';
import { comoRegistro } from '../../../util/leitura';
import { pedirRetaguarda } from '../../ligacao-retaguarda/transporte';
import { normalizarEndereco, PORTA_PADRAO, semEsquema } from '../configuracao';

const TEMPO_SONDA_MS = 900;
const SIMULTANEAS = 48;
const MAIOR_RESPOSTA_BYTES = 10_000;

type CaixaSondado = Omit<CaixaAchado, 'ligado'>;

/** The store server at this address; null when nobody, or another program, answers there. */
export async function sondarServidorDaLoja(
  endereco: string,
  tempoLimiteMs = TEMPO_SONDA_MS,
): Promise<CaixaSondado | null> {
  const urlBase = normalizarEndereco(endereco);
  if (!urlBase) return null;
  const pedido = { urlBase, rota: '/quem-sou', semDesvios: true };
  const limites = { tempoLimiteMs, maiorRespostaBytes: MAIOR_RESPOSTA_BYTES };
  const resposta = await pedirRetaguarda({ ...pedido, ...limites }).catch(() => null);
  const { ok, servidor, terminalId, caixaDoBalcao } = comoRegistro(resposta?.ok && resposta.dados);
  if (ok !== true || typeof servidor !== 'string') return null;
  return {
    endereco: semEsquema(urlBase),
    servidor,
    terminalId: typeof terminalId === 'string' ? terminalId : '',
    caixaDoBalcao: caixaDoBalcao === true,
  };
}

/** Every address of the local networks, as far as each fits into the last number: a bigger one would take minutes. */
export function enderecosParaVarrer(placas = networkInterfaces(), porta = PORTA_PADRAO): string[] {
  const enderecos = new Set<string>();
  for (const { family, internal, address, netmask } of Object.values(placas).flatMap(lista => lista ?? [])) {
    const partes = octetos(address);
    const mascara = octetos(netmask);
    if (family !== 'IPv4' || internal || !partes || !mascara) continue;
    const ultimo = mascara.slice(0, 3).every(octeto => octeto === 255) ? mascara[3]! : 0;
    const rede = partes[3]! & ultimo;
    for (let host = rede + 1; host <= rede + 254 - ultimo; host++) {
      enderecos.add(`${partes.slice(0, 3).join('.')}.${host}:${porta}`);
    }
  }
  return [...enderecos];
}

function octetos(endereco: string): number[] | null {
  const partes = endereco.split('.').map(Number);
  return partes.length === 4 && partes.every(Number.isInteger) ? partes : null;
}

interface OpcoesDaDescoberta {
  sondar?: (endereco: string) => Promise<CaixaSondado | null>;
  /** Asked first, wherever they are. */
  extras?: string[];
  candidatos?: string[];
  /** The server that this counter is linked to, whose address may have changed since. */
  ligadoA?: string;
  ligadoTerminalId?: string;
}

/** The store servers that answer on the local network, the linked one first. */
export async function descobrirCaixasDoBalcao({
  sondar = endereco => sondarServidorDaLoja(endereco),
  extras = [],
  candidatos = enderecosParaVarrer(),
  ligadoA = '',
  ligadoTerminalId = '',
}: OpcoesDaDescoberta = {}): Promise<CaixaAchado[]> {
  const fila = [...new Set([...extras, ...candidatos])].values();
  const achados = new Map<string, CaixaSondado>();
  const trabalhar = async () => {
    for (const endereco of fila) {
      const caixa = await sondar(endereco);
      // One server may answer both by its name and by its address.
      const chave = caixa && (caixa.terminalId || caixa.endereco);
      if (chave && !achados.has(chave)) achados.set(chave, caixa);
    }
  };
  await Promise.all(Array.from({ length: SIMULTANEAS }, trabalhar));
  const ligado = semEsquema(normalizarEndereco(ligadoA)).toLowerCase();
  return [...achados.values()]
    .map(caixa => ({
      ...caixa,
      ligado:
        caixa.endereco.toLowerCase() === ligado ||
        (caixa.terminalId !== '' && caixa.terminalId === ligadoTerminalId),
    }))
    .sort((a, b) => Number(b.ligado) - Number(a.ligado) || a.servidor.localeCompare(b.servidor, 'pt-BR'));
}
