/*
 * Builds a cash drawer service for tests on a real database file, with an operator logged in and
 * four forms of payment on record. The services read the session through functions, so a change of
 * operator or a logout during a test reaches them at once. Sales and returns are written straight
 * into the tables, and both need a session opened through caixa first. Each test has to call
 * fechar at the end.
 */
import type { OperadorLogado, SessaoOperador } from '../../compartilhado/api';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { type DependenciasCaixa, ServicoCaixa } from '../../main/servicos/caixa';
import { ServicoLiberacao } from '../../main/servicos/liberacao';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { uuidV7 } from '../../main/util/identificadores';
import { abrirBancoDeTeste } from './banco';
import { acessoDoTeste } from './retaguarda';

export type CaixaDeTeste = ReturnType<typeof montarCaixa>;

/** Money given for a sale: the value applied, and the change that the drawer gave back. */
type Pagamento = [forma: string, valorCentavos: number, trocoCentavos?: number];

/** A cash drawer on a real file, with real releases and outbox. Forms: dinheiro, debito, pix and prazo. */
export function montarCaixa(outros: Partial<DependenciasCaixa> = {}) {
  // The file belongs to this drawer alone, so tests do not see each other's rows.
  const { banco, fechar } = abrirBancoDeTeste();
  // Shared by entrar, encerrar and the functions handed to the services; null means that nobody is
  // logged in.
  let sessao: SessaoOperador | null = null;
  // Replaces whoever was logged in. It writes no row, and every operator gets the code 1 whatever
  // the name.
  const entrar = (nome = 'Joana', administrador = false) => {
    const operador = { id: nome.toLowerCase(), nome, codigoOperador: 1, administrador } as OperadorLogado;
    sessao = { operador, iniciadaEm: '', permissoes: [] };
  };
  entrar();
  // An array inside a template is joined with commas, which gives both the columns and their @
  // parameters. Names go into the SQL as they are, so they have to come from the test code.
  const inserir = (tabela: string, linha: Record<string, string | number | null>) => {
    const colunas = Object.keys(linha);
    banco
      .prepare(`INSERT INTO ${tabela} (${colunas}) VALUES (${colunas.map(coluna => `@${coluna}`)})`)
      .run(linha);
  };
  const formas = [
    ['dinheiro', 'Dinheiro', 'DINHEIRO'],
    ['debito', 'Cartão de débito', 'CARTAO_DEBITO'],
    ['pix', 'PIX', 'PIX'],
    ['prazo', 'Crediário', 'PRAZO'],
  ] as const;
  for (const [ordem, [id, nome, tipo]] of formas.entries()) {
    // Only cash can give change.
    const permite_troco = tipo === 'DINHEIRO' ? 1 : 0;
    inserir('finalizadora', { id, nome, tipo, ordem, permite_troco, atualizado_em: '' });
  }
  const operador = { organizacao_id: 'org', pin_hash: '', atualizado_em: '' };
  // The row that operador_id in vender points to, whoever is logged in by then.
  inserir('usuario_operador', { ...operador, id: 'joana', nome: 'Joana', codigo_operador: 1 });

  const impressos: { documento: string; texto: string }[] = [];
  const retaguarda = acessoDoTeste(banco);
  // Gets the operator's code and the administrator's name as functions. The second gives null for
  // an operator who is no administrator.
  const liberacao = new ServicoLiberacao(
    banco,
    retaguarda,
    () => sessao?.operador.codigoOperador ?? null,
    undefined,
    undefined,
    () => (sessao?.operador.administrador ? sessao.operador.nome : null),
  );
  const fila = new ServicoFilaEnvio(banco, 'organizacao', 'dispositivo');
  // Whatever outros holds is spread last and replaces the part built here, while the returned
  // liberacao stays the one from above.
  const caixa = new ServicoCaixa({
    banco,
    terminalId: 'terminal',
    terminalNome: 'Caixa 1',
    sessao: {
      atual: () => sessao,
      encerrar: () => {
        sessao = null;
      },
    },
    fila,
    impressao: { imprimir: async (documento, texto) => impressos.push({ documento, texto }) },
    liberacao,
    retaguarda,
    ...outros,
  });

  return {
    caixa,
    banco,
    fechar,
    inserir,
    entrar,
    impressos,
    liberacao,
    operador: () => sessao?.operador.nome ?? null,
    configurar: (chave: string, valor: string) => gravarConfiguracao(banco, chave, valor),
    // Keeps only the type and content of the events in the next batch, which is what tests
    // compare.
    eventos: () => fila.proximoLote().map(({ tipo, payload }) => ({ tipo, payload })),
    /** Writes what finishing a sale writes, as far as the drawer sees it. */
    vender(...pagamentos: Pagamento[]): void {
      const id = uuidV7();
      // Throws when no session is open.
      const sessaoId = caixa.sessaoAberta()!.id;
      // Adds the values applied, without the change.
      const total = pagamentos.reduce((soma, [, valor]) => soma + valor, 0);
      inserir('venda', {
        id,
        numero_local: 1,
        sessao_id: sessaoId,
        terminal_id: 'terminal',
        operador_id: 'joana',
        status: 'FINALIZADA',
        subtotal_centavos: total,
        total_centavos: total,
        criada_em: '',
      });
      for (const [forma, valor, troco = 0] of pagamentos) {
        // A form that is not on record gets its own id as name and the type OUTRO.
        const [, nome, tipo] = formas.find(candidata => candidata[0] === forma) ?? ['', forma, 'OUTRO'];
        inserir('venda_pagamento', {
          id: uuidV7(),
          venda_id: id,
          finalizadora_id: forma,
          finalizadora_nome: nome,
          tipo,
          valor_centavos: valor,
        });
        // These are kept as payments of the sale but move no money in the drawer.
        if (tipo === 'PRAZO' || tipo === 'OUTRO') continue;
        // The customer's whole money enters and the change leaves: with a value of 1000 and change
        // of 500, 1500 goes in and 500 out, which leaves 1000.
        caixa.gravarMovimento(sessaoId, 'VENDA', 'ENTRADA', valor + troco, 'Venda 1', id, forma);
        if (troco > 0) caixa.gravarMovimento(sessaoId, 'TROCO', 'SAIDA', troco, 'Troco', id, forma);
      }
    },
    // Writes the return and its form, but no movement of the drawer.
    devolver(forma: string, valorCentavos: number): void {
      // Unlike in vender, an unknown form throws here.
      const [, nome, tipo] = formas.find(candidata => candidata[0] === forma)!;
      const id = uuidV7();
      inserir('devolucao_caixa', {
        id,
        sessao_id: caixa.sessaoAberta()!.id,
        valor_centavos: valorCentavos,
        criado_em: '',
      });
      inserir('devolucao_caixa_forma', {
        devolucao_id: id,
        finalizadora_id: forma,
        finalizadora_nome: nome,
        tipo,
        valor_centavos: valorCentavos,
      });
    },
  };
}
