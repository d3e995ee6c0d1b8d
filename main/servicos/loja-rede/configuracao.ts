// The place of this computer on the store's local network: store server, counter, register that takes the
// counters' quotes, or none of them.

import { randomBytes } from 'node:crypto';
import { setDefaultResultOrder } from 'node:dns';
import { hostname, networkInterfaces } from 'node:os';
import type { ConfigRede, EntradaConfigRede } from '../../../compartilhado/api';
import { type Banco, emTransacao } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';

export const PORTA_PADRAO = 7410;

// Store servers listen on IPv4 only, while Windows answers a computer's name with its IPv6 address first. It holds for
// one thread: here all of them come by that call a store server.
setDefaultResultOrder('ipv4first');

/** Read afresh at every use: a change counts from the next one. */
export function lerConfigRede(banco: Banco): ConfigRede {
  const ler = (chave: string) => lerConfiguracao(banco, chave, '');
  const porta = Number(ler('lojaPorta'));
  return {
    modo: modoBalcao(banco) ? 'BALCAO' : 'CAIXA',
    servidorAtivo: ler('lojaServidorAtivo') === '1',
    porta: Number.isInteger(porta) && porta > 1023 && porta < 65_536 ? porta : PORTA_PADRAO,
    chave: ler('lojaChave'),
    // Asking the system takes longer than all the rest, and only the settings screen shows them.
    get enderecosLocais() {
      return enderecosLocais();
    },
    enderecoServidor: ler('lojaEnderecoServidor'),
    chaveServidor: ler('lojaChaveServidor'),
    servidorFixo: ler('lojaPapelFixo') === 'SERVIDOR',
    balcaoFixo: ler('balcaoTerminalId') !== '',
    nomeBalcao: ler('balcaoNome'),
  };
}

/** A counter takes no money, and its numbers and quotes go through the store server. */
export function modoBalcao(banco: Banco): boolean {
  return lerConfiguracao(banco, 'modoTerminal', '') === 'BALCAO';
}

/** What stays as it is, or why it can't be stored, is known before anybody is asked to allow the change. */
export function conferirConfigRede(
  banco: Banco,
  entrada: EntradaConfigRede,
): { recusa: string } | { muda: boolean } {
  const chaves = chavesDaRede(banco, entrada);
  if (typeof chaves === 'string') return { recusa: chaves };
  const padroes: Record<string, string> = { modoTerminal: 'CAIXA', lojaServidorAtivo: '0' };
  const muda = Object.entries(chaves).some(
    ([chave, valor]) =>
      chave !== 'lojaChave' && lerConfiguracao(banco, chave, padroes[chave] ?? '') !== valor,
  );
  return { muda };
}

/** Answers why the settings can't be stored, or null when they are. */
export function gravarConfigRede(banco: Banco, entrada: EntradaConfigRede): string | null {
  const chaves = chavesDaRede(banco, entrada);
  if (typeof chaves === 'string') return chaves;
  const { lojaChaveServidor: chave } = chaves;
  if (chave !== undefined && chave !== lerConfigRede(banco).chaveServidor) deixarServidor(banco);
  gravarChaves(banco, chaves);
  return null;
}

/**
 * Another key is another register. It lacks this terminal's quotes because the former one has them, and may sell them:
 * only a person sends them on.
 */
export function deixarServidor(banco: Banco): void {
  banco.exec(`UPDATE pedido_salvo SET servidor_avisado = 1
    WHERE status IN ('SALVO', 'EM_USO') AND servidor_remoto = 0`);
}

function chavesDaRede(banco: Banco, entrada: EntradaConfigRede): string | Record<string, string> {
  const { servidorFixo, balcaoFixo, chave } = lerConfigRede(banco);
  if (servidorFixo) return chavesDoServidorFixo(banco);
  const balcao = entrada.modo === 'BALCAO';
  const servidor = entrada.servidorAtivo === true;
  if (balcaoFixo && (!balcao || servidor)) {
    return 'Este programa é o balcão da loja: ele só aponta para o caixa do balcão.';
  }
  if (balcao && servidor) {
    return 'O servidor da loja roda num caixa. No balcão, informe o endereço do servidor.';
  }
  const endereco = normalizarEndereco(entrada.enderecoServidor);
  if (balcao && !endereco) {
    return 'Informe o nome ou o endereço do caixa que é o servidor da loja (ex.: CAIXA-LOJA ou 192.168.0.10).';
  }
  return {
    modoTerminal: balcao ? 'BALCAO' : 'CAIXA',
    lojaServidorAtivo: servidor ? '1' : '0',
    ...(servidor && !chave && { lojaChave: novaChave() }),
    // Those of a linked counter hold together with its catalogue and identity, which only a new link brings.
    ...(!balcaoFixo && {
      lojaEnderecoServidor: servidor ? '' : endereco,
      lojaChaveServidor: servidor ? '' : entrada.chaveServidor.trim().toUpperCase(),
    }),
  };
}

/** For the edition whose cash register always serves the counters: run at every start, it undoes any other choice. */
export function fixarServidorDaLoja(banco: Banco): void {
  gravarChaves(banco, chavesDoServidorFixo(banco));
}

const chavesDoServidorFixo = (banco: Banco): Record<string, string> => ({
  lojaPapelFixo: 'SERVIDOR',
  modoTerminal: 'CAIXA',
  lojaServidorAtivo: '1',
  lojaEnderecoServidor: '',
  lojaChaveServidor: '',
  ...(!lerConfiguracao(banco, 'lojaChave', '') && { lojaChave: novaChave() }),
});

/** Scheme, host and port of what somebody typed; empty when it is no address. */
export function normalizarEndereco(texto: string): string {
  const limpo = texto.trim().replace(/^\\+|\/+$/g, '');
  if (limpo === '' || /\s/.test(limpo)) return '';
  try {
    const url = new URL(/^https?:\/\//i.test(limpo) ? limpo : `http://${limpo}`);
    if (!url.port) url.port = String(PORTA_PADRAO);
    return url.origin;
  } catch {
    return '';
  }
}

/** As people read an address aloud. */
export function semEsquema(endereco: string): string {
  return endereco.replace(/^https?:\/\//i, '');
}

/** The computer's name comes first: the router may hand out another address tomorrow. */
export function enderecosLocais(): string[] {
  const nome = hostname().trim().toUpperCase();
  const placas = Object.values(networkInterfaces()).flatMap(enderecos => enderecos ?? []);
  const enderecos = placas.filter(({ family, internal }) => family === 'IPv4' && !internal);
  return [...(nome ? [nome] : []), ...enderecos.map(({ address }) => address)];
}

function gravarChaves(banco: Banco, valores: Record<string, string>): void {
  emTransacao(banco, () => {
    for (const [chave, valor] of Object.entries(valores)) gravarConfiguracao(banco, chave, valor);
  });
}

/** Short enough to be read out loud from one counter to the other. */
function novaChave(): string {
  return randomBytes(3).toString('hex').toUpperCase();
}
