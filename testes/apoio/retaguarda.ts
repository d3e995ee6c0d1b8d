import type { Banco } from '../../main/dados/conexao';
import {
  type IdentidadeTerminal,
  identidadeDeDesenvolvimento,
  lerIdentidade,
} from '../../main/servicos/identidade/identidade';
import { type AcessoRetaguarda, acessoRetaguarda } from '../../main/servicos/ligacao-retaguarda/acesso';

/** To the back office with which the test paired the terminal; until then to none. */
export const acessoDoTeste = (banco: Banco): AcessoRetaguarda =>
  acessoRetaguarda(banco, {
    get token() {
      return lerIdentidade(banco)?.token ?? '';
    },
  });

/** Of a register that was paired with this back office. */
export const identidadePareada = ({ url, token }: { url: string; token: string }): IdentidadeTerminal => ({
  ...identidadeDeDesenvolvimento(),
  origem: 'PAREAMENTO',
  organizacaoId: 'org-1',
  terminalId: 'terminal-1',
  token,
  urlRetaguarda: url,
});
