/*
 * Fills a terminal with the demo catalogue and takes it away again once the terminal is paired.
 * aplicarSeed empties the catalogue tables and writes the rows of seed-linhas in one transaction,
 * deriving codes and most fixed ids from list positions or types. limparDemonstracaoSePareado
 * later recognises the demo by those id prefixes, empties the same tables, quarantines unsent
 * events and closes open sessions. The two halves therefore share an agreement: changing an id
 * prefix in the first means changing the search in the second.
 */
import { agoraIso, uuidV7 } from '../util/identificadores';
import { gerarHashPin } from '../util/senha';
import { encerrarSessoesAbertas } from './caixa-abandonado';
import { type Banco, emTransacao } from './conexao';
import { gravarConfiguracao } from './configuracao';
import {
  CLIENTES,
  FINALIZADORAS,
  OPERADORES,
  PERMISSAO_DE_DESCONTO,
  PERMISSOES_DE_SUPERVISAO,
  PERMISSOES_DE_TODOS,
  PRODUTOS,
} from './seed-linhas';

/**
 * Written on each demo operator as its organisation.
 */
export const ORGANIZACAO_SEED = 'org-demo-mercado';

/**
 * Stored in the erro column of each event that the cleanup quarantines, so the row itself tells
 * why it was not sent.
 */
export const MOTIVO_QUARENTENA =
  'Feito sobre o catálogo de demonstração, com produto, operador e forma de pagamento que não existem na retaguarda. Guardado para registro; não sobe.';

/**
 * Dependent tables come before the ones they point to: barcodes hold a produto_id and permissions
 * an operador_id, so the reverse order would break wherever foreign keys are enforced.
 * mascara_balanca is absent because esvaziarCatalogo deletes a single row of it.
 */
const TABELAS_DO_CATALOGO = [
  'codigo_barras_produto',
  'produto',
  'cliente',
  'finalizadora',
  'perfil_permissao',
  'usuario_operador',
  'unidade_medida',
  'grupo_produto',
];

/**
 * Judges by products alone; customers or operators without a product still count as empty. LIMIT 1
 * spares a count of the whole table.
 */
export function catalogoVazio(banco: Banco): boolean {
  return banco.prepare('SELECT 1 FROM produto LIMIT 1').get() === undefined;
}

/** PINs of the demo operators, in code order; `PDV_PINS_DEMONSTRACAO` replaces the well-known ones. */
export function pinsDaDemonstracao(ajuste = process.env.PDV_PINS_DEMONSTRACAO): string[] {
  // Unset, empty or blank text all lead to the built-in PINs; only a setting with content is
  // checked.
  if (!ajuste?.trim()) return OPERADORES.map(operador => operador.pin);
  const pins = ajuste.split(',').map(pin => pin.trim());
  // One PIN per operator, neither more nor fewer. A trailing comma fails too: "1111,2222," splits
  // into three parts, but the last is empty and does not match the pattern.
  if (pins.length !== OPERADORES.length || !pins.every(pin => /^\d{4,6}$/.test(pin)))
    throw new Error('PDV_PINS_DEMONSTRACAO: informe três PINs de 4 a 6 dígitos, separados por vírgulas.');
  return pins;
}

/** Replaces the catalogue by the demo one, with which an unpaired terminal can sell from its first start. */
export function aplicarSeed(banco: Banco, pins = pinsDaDemonstracao()): number {
  // By now the default for pins has been evaluated, so an unreadable setting throws before
  // anything is deleted. The one time taken here is shared by all rows that carry it.
  const atualizado_em = agoraIso();
  return emTransacao(banco, () => {
    esvaziarCatalogo(banco);
    const inserir = (tabela: string, linha: Record<string, string | number | null>) => {
      const colunas = Object.keys(linha);
      banco
        .prepare(`INSERT INTO ${tabela} (${colunas}) VALUES (${colunas.map(coluna => `@${coluna}`)})`)
        .run(linha);
    };

    // Products refer to these two by sigla, not by id, so UN and KG must match the texts chosen in
    // the loop below.
    inserir('unidade_medida', { id: uuidV7(), sigla: 'UN', descricao: 'Unidade', permite_fracao: 0 });
    inserir('unidade_medida', { id: uuidV7(), sigla: 'KG', descricao: 'Quilograma', permite_fracao: 1 });
    const grupo_id = uuidV7();
    inserir('grupo_produto', { id: grupo_id, nome: 'Mercearia', atualizado_em });

    // The product code is the position plus one. Inserting a product in the middle of PRODUTOS
    // shifts the codes of those after it.
    for (const [indice, produto] of PRODUTOS.entries()) {
      const produto_id = uuidV7();
      // Compared with undefined and not tested for truth, so a scale code of 0 would still make a
      // weighed product. Kept as 0 or 1 because SQLite has no boolean type, and used for
      // permite_fracao as well.
      const pesavel = produto.codigoBalanca === undefined ? 0 : 1;
      inserir('produto', {
        id: produto_id,
        codigo: indice + 1,
        descricao: produto.descricao,
        descricao_reduzida: produto.reduzida,
        grupo_id,
        unidade_sigla: pesavel ? 'KG' : 'UN',
        permite_fracao: pesavel,
        preco_venda_centavos: produto.preco,
        pesavel,
        codigo_balanca: produto.codigoBalanca ?? null,
        estoque_milesimos: produto.estoque,
        atualizado_em,
      });
      // Weighed products have no list and write nothing here. For the milk, 7891000600108 becomes
      // the main code and 7891000600115 gets principal 0.
      for (const [ordem, codigo] of (produto.codigosBarras ?? []).entries())
        inserir('codigo_barras_produto', {
          id: uuidV7(),
          produto_id,
          codigo,
          principal: ordem === 0 ? 1 : 0,
        });
    }

    // Without it, a scale label read on a demo terminal would find no product.
    inserir('mascara_balanca', {
      id: 'mascara-seed',
      nome: 'Padrão de balança',
      prefixo: '2',
      formato: 'PESO',
      digitos_codigo: 6,
      digitos_valor: 5,
      casas_decimais: 3,
      ativa: 1,
      atualizado_em,
    });

    for (const [indice, forma] of FINALIZADORAS.entries()) {
      // CARTAO_DEBITO gives "finalizadora-cartao_debito". Two entries of the same tipo would get
      // the same id, and pareadoComDemonstracao looks for this prefix.
      const id = `finalizadora-${forma.tipo.toLowerCase()}`;
      // The entry's own columns are spread in, and they differ from row to row; ordem follows the
      // list, so cash comes first.
      inserir('finalizadora', { id, ...forma, ordem: indice + 1, atualizado_em });
    }

    // Takes the PIN at the same position as the operator. A caller that passes its own pins must
    // give one for each operator, as pinsDaDemonstracao does.
    for (const [indice, operador] of OPERADORES.entries()) {
      // The prefix is one of the marks by which the cleanup knows the demo, and permissions point
      // to this id.
      const operador_id = `operador-${indice + 1}`;
      const supervisiona = operador.supervisiona ? 1 : 0;
      inserir('usuario_operador', {
        id: operador_id,
        organizacao_id: ORGANIZACAO_SEED,
        nome: operador.nome,
        codigo_operador: indice + 1,
        pin_hash: gerarHashPin(pins[indice]!),
        limite_desconto_pct_mil: operador.descontoPctMil,
        pode_peso_manual: supervisiona,
        pode_abrir_gaveta: supervisiona,
        pode_precadastrar_pesavel: supervisiona,
        atualizado_em,
      });
      // The discount permission carries the operator's limit as its parameter, the same number as
      // limite_desconto_pct_mil above; the other permissions carry null.
      for (const permissao of [...PERMISSOES_DE_TODOS, ...(supervisiona ? PERMISSOES_DE_SUPERVISAO : [])])
        inserir('perfil_permissao', {
          id: uuidV7(),
          operador_id,
          permissao,
          concedida: 1,
          parametro: permissao === PERMISSAO_DE_DESCONTO ? operador.descontoPctMil : null,
        });
    }

    // The balances cover different cases for credit sales: the third customer owes 19_800 of
    // 20_000 and so has 2.00 left, and the fourth owes nothing but is blocked.
    for (const [indice, cliente] of CLIENTES.entries())
      inserir('cliente', {
        id: `cliente-${indice + 1}`,
        codigo: indice + 1,
        nome: cliente.nome,
        cpf_cnpj: cliente.documento,
        limite_credito_centavos: cliente.limite,
        saldo_devedor_centavos: cliente.saldo,
        crediario_bloqueado: cliente.bloqueado,
        atualizado_em,
      });

    // Settings are passed as text, even numbers; 500 centavos is a tolerance of 5.00.
    gravarConfiguracao(banco, 'toleranciaQuebraCentavos', '500');
    gravarConfiguracao(banco, 'prazoPrimeiroVencimentoDias', '30');
    return PRODUTOS.length;
  });
}

/**
 * Cures a terminal that got the demo catalogue before it was paired, once, before its first download.
 * What was sold on it stays for the record and never goes up: the back office knows none of its products.
 */
export function limparDemonstracaoSePareado(banco: Banco): { limpou: boolean; emQuarentena: number } {
  // Terminals that an earlier version cured still have it, long after their first download.
  banco.exec(`DELETE FROM mascara_balanca WHERE id = 'mascara-seed'
    AND EXISTS (SELECT 1 FROM identidade_terminal WHERE id = 1 AND origem = 'PAREAMENTO')`);
  // Comes after the mask deletion above, which applies to a paired terminal even when there is no
  // other trace of the demo to clean.
  if (!pareadoComDemonstracao(banco)) return { limpou: false, emQuarentena: 0 };
  return emTransacao(banco, () => {
    esvaziarCatalogo(banco);
    // Spares only what has already been sent. changes is the number of rows the update touched,
    // which becomes emQuarentena.
    const emQuarentena = banco
      .prepare(`UPDATE fila_envio SET status = 'QUARENTENA', erro = ? WHERE status <> 'ENVIADO'`)
      .run(MOTIVO_QUARENTENA).changes;
    // Clears the pending mark of all saved orders, so that none made on the demo still counts as
    // waiting for the back office.
    banco.exec('UPDATE pedido_salvo SET retaguarda_pendente = 0');
    encerrarSessoesAbertas(banco, 'sessão de teste sobre o catálogo de demonstração');
    return { limpou: true, emQuarentena };
  });
}

/**
 * Needs three things at once: a pairing, no sync cursor yet, and at least one row with a demo id.
 * Products are not looked at, because their ids are fresh UUIDs that do not show where they came
 * from. The query yields 1 or 0. After a cleanup the three searched tables are empty, so it
 * answers false from then on.
 */
function pareadoComDemonstracao(banco: Banco): boolean {
  const sinais = banco.prepare(`
    SELECT EXISTS (SELECT 1 FROM identidade_terminal WHERE id = 1 AND origem = 'PAREAMENTO')
      AND NOT EXISTS (SELECT 1 FROM cursor_sync)
      AND (EXISTS (SELECT 1 FROM usuario_operador WHERE id LIKE 'operador-%')
        OR EXISTS (SELECT 1 FROM finalizadora WHERE id LIKE 'finalizadora-%')
        OR EXISTS (SELECT 1 FROM cliente WHERE id LIKE 'cliente-%'))`);
  return sinais.pluck().get() === 1;
}

/**
 * Both callers run it inside their transaction, together with what follows the deletion.
 */
function esvaziarCatalogo(banco: Banco): void {
  for (const tabela of TABELAS_DO_CATALOGO) banco.prepare(`DELETE FROM ${tabela}`).run();
  // A store's labels may hold a price where this one reads a weight. The other masks came from a back office.
  banco.prepare("DELETE FROM mascara_balanca WHERE id = 'mascara-seed'").run();
}
