/*
 * Links a counter to the store server that the user typed in, replacing the link it had.
 * Everything that needs the network comes first: the server says which organisation it belongs to,
 * then sends its whole catalogue. Only then does one transaction drop what belonged to the former
 * link, load the catalogue, store the new settings and renew the identity. Refusals and thrown
 * errors alike reach the caller as an answer with ok false.
 */
import { randomUUID } from 'node:crypto';
import type { Resposta } from '../../../../compartilhado/api';
import { type Banco, emTransacao } from '../../../dados/conexao';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { deixarServidor, normalizarEndereco } from '../configuracao';
import { aplicarCatalogoDaLoja } from './aplicacao';
import { CONFIGS_DO_BALCAO } from './catalogo';
import { apresentarServidor, baixarCatalogo } from './chamadas';
import { lerLigacaoBalcao, nomeSugeridoDoBalcao, prepararIdentidadeDoBalcao } from './identidade';

const MAIOR_NOME = 40;

export interface LigacaoFeita {
  servidor: string;
  produtos: number;
  operadores: number;
}

/**
 * Links this counter to a store server, whole or not at all. `aoGravar` comes before the first write, once nothing
 * is left that the network could refuse.
 */
export async function ligarBalcao(
  banco: Banco,
  entrada: { endereco: string; chave: string; nome: string },
  aoGravar: () => Promise<void> = async () => {},
): Promise<Resposta<LigacaoFeita>> {
  try {
    return await ligar(banco, entrada, aoGravar);
  } catch (erro) {
    return { ok: false, erro: (erro as Error).message || String(erro) };
  }
}

async function ligar(
  banco: Banco,
  entrada: { endereco: string; chave: string; nome: string },
  aoGravar: () => Promise<void>,
): Promise<Resposta<LigacaoFeita>> {
  // Blanks alone fall back to the suggested name; " balcão 2 " becomes "BALCÃO 2".
  const nome = entrada.nome.trim().toUpperCase().slice(0, MAIOR_NOME) || nomeSugeridoDoBalcao();
  const { organizacaoId, servidor } = await apresentarServidor(entrada.endereco, entrada.chave);
  const anterior = lerLigacaoBalcao(banco);
  const pendentes = banco.prepare('SELECT count(*) FROM dav_envio_pendente').pluck().get() as number;
  // Unsent quotes block only a change of organisation. With 3 pending, another server of the same
  // organisation is accepted, and so is a first link, whose former organizacaoId is empty.
  if (anterior.organizacaoId && anterior.organizacaoId !== organizacaoId && pendentes > 0) {
    return {
      ok: false,
      erro: `Este caixa do balcão é de outra empresa, e há ${pendentes} DAV(s) deste balcão que ainda não chegaram ao caixa anterior. Ligue o caixa anterior para eles subirem antes de trocar.`,
    };
  }
  const endereco = normalizarEndereco(entrada.endereco);
  const chave = entrada.chave.trim().toUpperCase();
  // The empty version asks for the whole catalogue, whatever this counter already holds.
  const catalogo = await baixarCatalogo({ endereco, chave, organizacaoId }, '');
  if (!catalogo) throw new Error('O caixa do balcão não mandou o catálogo.');
  // Covers a missing table as well as an empty one, and refuses while the counter's present copy
  // is still untouched.
  if (!catalogo.tabelas.usuario_operador?.length) {
    return {
      ok: false,
      erro: 'O caixa do balcão ainda não tem operadores. Abra o caixa do balcão e sincronize antes.',
    };
  }
  // The last wait before the writes: the transaction's callback is synchronous and makes no
  // request. If aoGravar rejects, nothing has been written.
  await aoGravar();
  return emTransacao(banco, () => {
    const daMesmaEmpresa = anterior.organizacaoId === organizacaoId;
    if (!daMesmaEmpresa) esquecerConfiguracoes(banco);
    // Within the same organisation a changed key is enough to bring this about, while a new
    // address with the same key is not.
    if (!daMesmaEmpresa || anterior.chave !== chave) deixarServidor(banco);
    const carga = aplicarCatalogoDaLoja(banco, catalogo);
    const chaves = {
      modoTerminal: 'BALCAO',
      lojaServidorAtivo: '0',
      lojaEnderecoServidor: endereco,
      lojaChaveServidor: chave,
      balcaoOrganizacaoId: organizacaoId,
      balcaoNome: nome,
      // Its quotes and numbers stay its own, whichever server it is linked to.
      balcaoTerminalId: anterior.terminalId || `balcao-${randomUUID()}`,
      balcaoUltimoErro: '',
    };
    for (const [nomeDaChave, valor] of Object.entries(chaves)) gravarConfiguracao(banco, nomeDaChave, valor);
    // Has to follow the loop above, because it reads the link back from the settings just written.
    prepararIdentidadeDoBalcao(banco);
    return { ok: true, dados: { servidor, ...carga } };
  });
}

/** The server sends only those that it has: the papers of one company would go on naming the other. */
function esquecerConfiguracoes(banco: Banco): void {
  banco
    .prepare('DELETE FROM configuracao WHERE chave IN (SELECT value FROM json_each(?))')
    .run(JSON.stringify(CONFIGS_DO_BALCAO));
}
