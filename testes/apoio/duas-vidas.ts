import { setTimeout as esperar } from 'node:timers/promises';
import { vendaVazia } from '../../main/servicos/venda';
import { iniciarRetaguarda } from '../retaguarda';
import { abrirPareado, type ProgramaAberto } from './programa';
import { criarTeclado } from './teclado';

/** A hand that knows its keys by heart, and a program whose every answer is late. */
const ENTRE_TECLAS_MS = 150;
const ATRASO_MS = 400;
/** So long without a question: the page has nothing more to do with the last key. */
const CALMO_MS = 300;
/** Nobody answers a question before it is there. */
const LER = '?';
/** So long nothing seems to happen, and many people press the key again. */
const DE_NOVO = 'outra:';
const ATE_DE_NOVO_MS = 300;

const ehTexto = (tecla: string) => tecla.length === 1 && tecla !== LER;

/**
 * "12" is two keys, "Enter" one, "bip:789..." a scanned code, "clique:Sair" a press on that button, "outra:Enter" the
 * key pressed again by who doesn't wait.
 */
const teclasDa = (cena: string) =>
  cena
    .split(' ')
    .flatMap(parte => (/^([A-Z][a-z]{2,}|F\d|bip:|clique:|outra:)/.test(parte) ? [parte] : [...parte]));

/**
 * Lives scenes twice in one program: once each key waits for what the last one led to, once none does. The answer is
 * what each life has stored.
 */
export async function criarDuasVidas(programa: ProgramaAberto) {
  const { processo, ctx, pagina } = programa;
  const { apertar, bipar } = await criarTeclado(programa);
  let atraso = 0;
  let perguntas = 0;
  let respostas = 0;
  const { atender } = processo.ponte;
  processo.ponte.atender = async dados => {
    perguntas++;
    const resposta = await atender(dados);
    if (atraso > 0) await esperar(atraso);
    respostas++;
    return resposta;
  };
  /** By the clock of the page, which a busy computer holds up too. */
  const acalmar = async () => {
    for (let antes = -1; antes !== respostas || respostas !== perguntas; ) {
      antes = respostas;
      await pagina.evaluate(ms => new Promise(passou => setTimeout(passou, ms)), CALMO_MS);
    }
  };

  const clicar = async (texto: string) => {
    const botao = await pagina.waitForSelector(`::-p-xpath(//button[contains(., "${texto}")])`);
    await botao!.click();
  };

  const { banco, venda, caixa, sessao } = ctx;
  const linhas = (sql: string, ...parametros: unknown[]) => banco.prepare(sql).raw().all(parametros);
  const contar = (tabela: string) => banco.prepare(`SELECT count(*) FROM ${tabela}`).pluck().get();
  /** What the shop would find wrong tomorrow; numbers and times differ anyway. */
  const guardado = (vendas: unknown, movimentos: unknown) => {
    const { itens, pagamentos, clienteNome, cpfNaNota, totalCentavos, origemPedidoNumero } = venda.estado();
    return {
      naVenda: itens.map(i => [i.codigoProduto, i.quantidadeMilesimos / 1000, i.totalCentavos]),
      pago: pagamentos.map(p => [p.finalizadoraNome, p.valorCentavos]),
      cliente: clienteNome,
      cpf: cpfNaNota,
      total: totalCentavos,
      doPedido: origemPedidoNumero !== null,
      vendas: linhas(
        `SELECT total_centavos, troco_centavos, cliente_id, cpf_na_nota,
           (SELECT group_concat(codigo_produto || ' ' || quantidade_milesimos) FROM venda_item WHERE venda_id = v.id),
           (SELECT group_concat(finalizadora_nome || ' ' || valor_centavos) FROM venda_pagamento WHERE venda_id = v.id)
         FROM venda v ORDER BY rowid LIMIT -1 OFFSET ?`,
        vendas,
      ),
      gaveta: linhas(
        'SELECT tipo, valor_centavos FROM movimento_caixa ORDER BY rowid LIMIT -1 OFFSET ?',
        movimentos,
      ),
      pedidos: linhas('SELECT apelido, total_centavos, status FROM pedido_salvo ORDER BY rowid'),
      operador: sessao.atual()?.operador.codigoOperador,
      caixaAberto: caixa.sessaoAberta() !== null,
    };
  };

  const viver = async (teclas: string[], comecar: () => unknown, comPaciencia: boolean) => {
    atraso = 0;
    await venda.descartarVenda();
    venda.substituirEstado(vendaVazia());
    banco.exec('DELETE FROM pedido_salvo');
    if (sessao.atual()?.operador.codigoOperador !== 2) sessao.entrar(2, '4862');
    await comecar();
    await pagina.reload();
    await acalmar();
    const antes = [contar('venda'), contar('movimento_caixa')] as const;
    if (!comPaciencia) atraso = ATRASO_MS;
    for (const [i, tecla] of teclas.entries()) {
      if (tecla.startsWith(DE_NOVO)) {
        if (comPaciencia) continue;
        await esperar(ATE_DE_NOVO_MS - ENTRE_TECLAS_MS);
        await apertar(tecla.slice(DE_NOVO.length));
      } else if (tecla.startsWith('bip:')) await bipar(tecla.slice(4));
      else if (tecla.startsWith('clique:')) await clicar(tecla.slice(7));
      else if (ehTexto(tecla)) await pagina.keyboard.type(tecla);
      else if (tecla !== LER) await apertar(tecla);
      const noTexto = ehTexto(tecla) && ehTexto(teclas[i + 1] ?? LER);
      if (tecla === LER || (comPaciencia && !noTexto)) await acalmar();
      else await esperar(comPaciencia ? 50 : ENTRE_TECLAS_MS);
    }
    await acalmar();
    return guardado(...antes);
  };

  return async (cena: string, comecar: () => unknown) => ({
    comPaciencia: await viver(teclasDa(cena), comecar, true),
    semEsperar: await viver(teclasDa(cena), comecar, false),
  });
}

export type CaixaDeCenas = Awaited<ReturnType<typeof abrirCaixaDeCenas>>;

/** A paired register with a back office of its own. */
export async function abrirCaixaDeCenas(ambiente?: Parameters<typeof abrirPareado>[1]) {
  const retaguarda = await iniciarRetaguarda();
  const programa = await abrirPareado(retaguarda, ambiente);
  return {
    retaguarda,
    programa,
    viver: await criarDuasVidas(programa),
    async fechar() {
      await programa.fechar();
      await retaguarda.fechar();
    },
  };
}

/** Scenes mostly wait: several programs live them at once, one scene each. */
export function criarVezes<T>(programas: T[]): <R>(usar: (programa: T) => Promise<R>) => Promise<R> {
  const livres = [...programas];
  const fila: ((programa: T) => void)[] = [];
  return async usar => {
    const programa = livres.pop() ?? (await new Promise<T>(vez => fila.push(vez)));
    try {
      return await usar(programa);
    } finally {
      const proximo = fila.shift();
      if (proximo) proximo(programa);
      else livres.push(programa);
    }
  };
}
