import type { Banco } from '../../main/dados/conexao';
import { lerIdentidade } from '../../main/servicos/identidade/identidade';
import { type AcessoRetaguarda, acessoRetaguarda } from '../../main/servicos/ligacao-retaguarda/acesso';

/** To the back office with which the test paired the terminal; until then to none. */
export const acessoDoTeste = (banco: Banco): AcessoRetaguarda =>
  acessoRetaguarda(banco, {
    get token() {
      return lerIdentidade(banco)?.token ?? '';
    },
  });
