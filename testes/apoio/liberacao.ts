/*
 * Builds a release service on a test database and puts rows into `fiscal_liberador` of that same
 * database. The service gets `logado` through closures, so a test that changes its fields changes
 * the answer to the next question about who is logged in.
 */
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { ServicoLiberacao, type TransporteLiberacao } from '../../main/servicos/liberacao';
import { acessoRetaguarda } from '../../main/servicos/ligacao-retaguarda/acesso';
import { abrirBancoDeTeste } from './banco';

/** A terminal that asks for releases; whoever is logged in can be changed. */
export function montarLiberacao(urlRetaguarda: string, token: string, transporte?: TransporteLiberacao) {
  const { banco, fechar } = abrirBancoDeTeste();
  // As a person may have typed it.
  gravarConfiguracao(banco, 'urlRetaguarda', `${urlRetaguarda}/`);
  const logado = { codigo: 7, administrador: null as string | null };
  const liberacao = new ServicoLiberacao(
    banco,
    acessoRetaguarda(banco, { token }),
    () => logado.codigo,
    undefined,
    transporte,
    () => logado.administrador,
  );
  return { banco, liberacao, logado, fechar };
}

export type TerminalComLiberacao = ReturnType<typeof montarLiberacao>;

export function cadastrarFiscal(
  { banco }: Pick<TerminalComLiberacao, 'banco'>,
  colunas: { nome: string; pin_hash: string | null } & Record<string, string | number | null>,
): void {
  // The caller's columns are spread last and win over these defaults: a given `id` replaces
  // `fiscal-${nome}`.
  const linha = {
    id: `fiscal-${colunas.nome}`,
    organizacao_id: 'org',
    atualizado_em: '2026-01-01',
    ...colunas,
  };
  const nomes = Object.keys(linha);
  banco.prepare(`insert into fiscal_liberador (${nomes}) values (${nomes.map(n => `@${n}`)})`).run(linha);
}
