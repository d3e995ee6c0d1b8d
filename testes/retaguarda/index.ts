import type { AcessoRetaguarda } from '../../main/servicos/ligacao-retaguarda/acesso';
import { Caderneta } from './caderneta';
import { Comandos } from './comandos';
import { Devolucoes } from './devolucoes';
import { Entregas } from './entregas';
import { Fiscal } from './fiscal';
import { Fotos } from './fotos';
import { Liberacoes } from './liberacoes';
import { Orcamentos } from './orcamentos';
import { CobrancasPix } from './pix';
import { type Familia, iniciarServidor } from './servidor';
import { Sincronizacao } from './sincronizacao';
import { Terminais } from './terminais';
import { Tesouraria } from './tesouraria';

export type Retaguarda = Awaited<ReturnType<typeof iniciarRetaguarda>>;

/**
 * A stand-in of the back office: a real HTTP server with state, which can be slow, refuse or lose its answers.
 * Each family of endpoints is a file of its own and one line here.
 */
export async function iniciarRetaguarda(porta = 0) {
  const terminais = new Terminais();
  const sincronizacao = new Sincronizacao();
  terminais.maioresNumeros = empresa => ({
    maiorNumeroVenda: Math.max(0, ...sincronizacao.vendas(empresa).map(({ numeroLocal }) => numeroLocal)),
    maiorNumeroPedido: Math.max(0, ...sincronizacao.pedidos(empresa).map(({ numero }) => numero)),
  });
  const fiscal = new Fiscal();
  sincronizacao.notaDe = venda => fiscal.notas.findLast(({ vendaId }) => vendaId === venda);
  const devolucoes = new Devolucoes();
  devolucoes.vendas = () => sincronizacao.vendas();
  const familias = {
    terminais,
    liberacoes: new Liberacoes(),
    tesouraria: new Tesouraria(),
    devolucoes,
    pix: new CobrancasPix(),
    caderneta: new Caderneta(),
    sincronizacao,
    fiscal,
    entregas: new Entregas(),
    comandosAgente: new Comandos(),
    fotos: new Fotos(),
    // Last: its route names no `acao` and would take the questions of the others.
    orcamentos: new Orcamentos(),
  };
  const lista: Familia[] = Object.values(familias);
  const servidor = await iniciarServidor(
    lista,
    (token, cabecalhos) => terminais.conferir(token, cabecalhos),
    porta,
  );
  const comandos: NonNullable<Familia['comandos']> = Object.assign(
    {},
    ...lista.map(({ comandos }) => comandos),
  );
  const { token } = terminais;
  /** As a paired terminal has it. */
  const acesso: AcessoRetaguarda = { urlRetaguarda: () => servidor.url, token: () => token };
  return { ...familias, ...servidor, token, acesso, comandos };
}
