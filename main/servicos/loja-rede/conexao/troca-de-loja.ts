import type { Resposta } from '../../../../compartilhado/api';
import { type Banco, emTransacao } from '../../../dados/conexao';
import { marcarCopiaRestaurada } from '../../identidade/copia-restaurada';
import { gravarIdentidade, type IdentidadeTerminal, lerIdentidade } from '../../identidade/identidade';
import { guardarPendencias, limparDadosDaEmpresa, retomarPendencias, temTabela } from './dados-da-empresa';

/** Why this cash register can't leave its company now; empty when it can. */
export function impedimentosDaTroca(
  banco: Banco,
  { vendaEmAndamento }: { vendaEmAndamento: boolean },
): string[] {
  const contar = (tabela: string, condicao = 'true') =>
    temTabela(banco, tabela)
      ? (banco.prepare(`SELECT count(*) FROM ${tabela} WHERE ${condicao}`).pluck().get() as number)
      : 0;
  const sessoes = contar('sessao_caixa', `status = 'ABERTA'`);
  const eventos = contar('fila_envio', `status NOT IN ('ENVIADO', 'QUARENTENA')`);
  const notas = contar(
    'nota_fiscal_consumidor',
    `historico_restaurado = 0
     AND (status IN ('EM_FILA', 'ENVIADA_SEM_RESPOSTA', 'CONTINGENCIA_PENDENTE')
       OR (sincronizada_em IS NULL AND chave_acesso IS NOT NULL AND xml_assinado IS NOT NULL))`,
  );
  const pedidos = contar('pedido_salvo', `status IN ('SALVO', 'EM_USO')`);
  const davs = contar('dav_envio_pendente');
  const recebimentos = contar(
    'recebimento_enviado',
    'organizacao_id = (SELECT organizacao_id FROM identidade_terminal WHERE id = 1)',
  );
  return [
    vendaEmAndamento &&
      'Há uma venda em andamento nesta tela. Termine, salve ou cancele antes de trocar de loja.',
    sessoes > 0 &&
      'O caixa está aberto. Feche o caixa (Ctrl+F10) antes de trocar de loja: o fechamento pertence à empresa atual.',
    eventos > 0 &&
      `Há ${eventos} registro(s) na fila de envio (vendas, aberturas ou fechamentos) que ainda não chegaram à retaguarda. Deixe o caixa com internet e sincronize (Ctrl+F9) até a fila zerar. Trocando agora, essas vendas ficariam presas à empresa anterior.`,
    notas > 0 &&
      `Há ${notas} nota(s) fiscal(is) ainda não transmitidas ou não confirmadas pela retaguarda. Elas usam o certificado da empresa atual: deixe a fila fiscal zerar antes de trocar.`,
    pedidos > 0 &&
      `Há ${pedidos} pedido(s) salvo(s) ou orçamento(s) em aberto com produtos da empresa atual. Venda, recupere ou cancele antes de trocar.`,
    davs > 0 && `Há ${davs} DAV(s) gravado(s) aqui que ainda não chegaram ao caixa do balcão.`,
    recebimentos > 0 &&
      `Há ${recebimentos} recebimento(s) de crediário sem resposta da retaguarda. Abra o programa de novo com internet e entre com o seu código, para ela responder, antes de trocar.`,
  ].filter(motivo => motivo !== false);
}

/** Wholly the other company's terminal, or still what it was. */
export function aplicarTrocaDeLoja(
  banco: Banco,
  identidade: IdentidadeTerminal,
  situacao: { vendaEmAndamento: boolean },
): Resposta<{ apagadas: number }> {
  return emTransacao(banco, () => {
    // Somebody may have sold while the back office was asked.
    const impedimentos = impedimentosDaTroca(banco, situacao);
    if (impedimentos.length > 0) return { ok: false, erro: impedimentos.join(' ') };
    return { ok: true, dados: { apagadas: mudarDeEmpresa(banco, identidade) } };
  });
}

/**
 * Writes what a pairing brought. One to another company leaves the former one's data behind, whatever is still
 * open: a blocked terminal could not finish it.
 */
export function aplicarPareamento(banco: Banco, identidade: IdentidadeTerminal): void {
  emTransacao(banco, () => {
    const atual = lerIdentidade(banco);
    // A token opens only where it was stored. Elsewhere this may be an old copy.
    const deCopia = atual?.origem === 'PAREAMENTO' && !atual.token;
    if (deCopia) marcarCopiaRestaurada(banco, identidade.pareadoEm);
    // What was done under a development identity has its own way out, at the next start.
    if (atual?.origem === 'PAREAMENTO' && atual.organizacaoId !== identidade.organizacaoId) {
      mudarDeEmpresa(banco, identidade);
      return;
    }
    gravarIdentidade(banco, identidade);
    if (atual?.origem === 'PAREAMENTO') {
      // Prices and stock are the store's own: all of them come again.
      if (atual.lojaId !== identidade.lojaId) banco.exec('DELETE FROM cursor_sync');
      // Its next notes are long issued.
      if (deCopia) banco.exec('UPDATE faixa_numeracao SET proximo_numero = numero_final + 1');
      // The drawer with its money stays this computer's, under whatever number.
      banco
        .prepare(`UPDATE sessao_caixa SET terminal_id = ? WHERE status = 'ABERTA' AND terminal_id = ?`)
        .run(identidade.terminalId, atual.terminalId);
    }
  });
}

export interface EntradaTrocaDeLoja {
  codigo: string;
  fiscal: string;
  senha: string;
  urlRetaguarda: string;
}

export interface GanchosDaTroca {
  vendaEmAndamento(): boolean;
  conferirFiscal(fiscal: string, senha: string): Resposta<unknown>;
  parear(entrada: { urlRetaguarda: string; codigo: string }): Promise<Resposta<IdentidadeTerminal>>;
  /** From here on the only way is a fresh start of the program. */
  pararServicos(): Promise<void>;
  /** Puts quotes that changed into the outbox, some at a time; answers how many. */
  varrerOrcamentos(): number;
}

type RespostaDaTroca = Resposta<{
  mensagem: string;
  empresaAnterior: string | null;
  empresaNova: string | null;
}>;

/** What costs the operator least comes first, and what uses up the pairing code last. */
export async function trocarDeLoja(
  banco: Banco,
  { codigo, fiscal, senha, urlRetaguarda }: EntradaTrocaDeLoja,
  ganchos: GanchosDaTroca,
): Promise<RespostaDaTroca> {
  const recusar = (erro: string) => ({ ok: false, erro }) as const;
  if (!codigo.trim()) return recusar('Informe o código de pareamento gerado na retaguarda da outra loja.');
  if (!fiscal.trim() || !senha) {
    return recusar('Informe o fiscal ou administrador e a senha dele para trocar de loja.');
  }
  varrerTudo(ganchos);
  const impedimentos = impedimentosDaTroca(banco, { vendaEmAndamento: ganchos.vendaEmAndamento() });
  if (impedimentos.length > 0) {
    return recusar(`Não dá para trocar de loja agora. ${impedimentos.join(' ')}`);
  }
  const conferido = ganchos.conferirFiscal(fiscal, senha);
  if (!conferido.ok) return conferido;

  const anterior = lerIdentidade(banco);
  const pareado = await ganchos.parear({ urlRetaguarda, codigo });
  if (!pareado.ok) return pareado;
  const nova = pareado.dados;
  await ganchos.pararServicos();
  varrerTudo(ganchos);
  const aplicada = aplicarTrocaDeLoja(banco, nova, { vendaEmAndamento: ganchos.vendaEmAndamento() });
  if (!aplicada.ok) return aplicada;
  const empresaNova = nomeDaEmpresa(nova);
  return {
    ok: true,
    dados: {
      mensagem: `Ligado a ${empresaNova ?? 'outra loja'} como ${nova.nomeTerminal}. O catálogo da empresa anterior foi apagado e o da nova será baixado ao abrir.`,
      empresaAnterior: anterior && nomeDaEmpresa(anterior),
      empresaNova,
    },
  };
}

/** A quote that has not even reached the outbox would be lost to the company as well. */
function varrerTudo({ varrerOrcamentos }: GanchosDaTroca): void {
  while (varrerOrcamentos() > 0);
}

function nomeDaEmpresa({ nomeOrganizacao, nomeLoja }: IdentidadeTerminal): string | null {
  return nomeOrganizacao || nomeLoja || null;
}

function mudarDeEmpresa(banco: Banco, identidade: IdentidadeTerminal): number {
  if (lerIdentidade(banco)?.organizacaoId !== identidade.organizacaoId) guardarPendencias(banco);
  const apagadas = limparDadosDaEmpresa(banco);
  gravarIdentidade(banco, identidade);
  retomarPendencias(banco, identidade.organizacaoId);
  return apagadas;
}
