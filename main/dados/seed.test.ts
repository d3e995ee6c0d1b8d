/*
 * Checks the demo catalogue against a fresh test database: that it fills an empty terminal, that
 * it can be applied again without piling up rows, and that it is removed once from a paired
 * terminal. The first group reads the seeded rows back through the same queries and label decoder
 * that the program uses. The second group seeds, pairs the terminal by hand with plain SQL, and
 * then looks at what the cleanup deletes, holds back or leaves alone. Both depend on the database
 * that is opened before each test and closed after it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { decodificarEtiqueta } from '../../compartilhado/etiqueta-balanca';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../testes/apoio/banco';
import { conferirPin } from '../util/senha';
import type { Banco } from './conexao';
import { buscarClientes, listarFinalizadoras, mascarasBalanca, produtoPorCodigoBalanca } from './consultas';
import { aplicarSeed, catalogoVazio, limparDemonstracaoSePareado, pinsDaDemonstracao } from './seed';

/**
 * Replaced before each test, so the helpers below must read banco when they are called and not
 * keep an earlier one.
 */
let teste: BancoDeTeste;
let banco: Banco;

beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
});
afterEach(() => teste.fechar());

/**
 * The table name is put into the SQL text because SQLite cannot bind a name as a parameter. pluck
 * returns the count itself instead of a row object.
 */
const contar = (tabela: string) => banco.prepare(`SELECT count(*) FROM ${tabela}`).pluck().get();
/**
 * Looks up by operator code, which follows the order of OPERADORES: 2 is the one with PIN 4862.
 */
const hashDe = (codigo: number) =>
  banco
    .prepare('SELECT pin_hash FROM usuario_operador WHERE codigo_operador = ?')
    .pluck()
    .get(codigo) as string;

/**
 * Derived from the seed lists: 15 barcode products give 16 barcodes because the milk has two, and
 * the permissions are 3 × 6 for everyone plus 2 × 3 for the supervisors. Change the lists and
 * these totals have to follow.
 */
const TOTAIS = {
  produto: 20,
  codigo_barras_produto: 16,
  unidade_medida: 2,
  grupo_produto: 1,
  mascara_balanca: 1,
  finalizadora: 6,
  usuario_operador: 3,
  perfil_permissao: 24,
  cliente: 4,
};

describe('demo catalogue', () => {
  // The second aplicarSeed must replace the rows of the first; if it only added, the totals would
  // double or the fixed ids would collide.
  test('fills an empty terminal, and gives the same when applied again', () => {
    expect(catalogoVazio(banco)).toBe(true);
    expect([aplicarSeed(banco), aplicarSeed(banco)]).toEqual([20, 20]);
    expect(catalogoVazio(banco)).toBe(false);
    expect(Object.fromEntries(Object.keys(TOTAIS).map(tabela => [tabela, contar(tabela)]))).toEqual(TOTAIS);

    expect(conferirPin('4862', hashDe(2))).toBe(true);
    expect(listarFinalizadoras(banco)[0]).toMatchObject({
      id: 'finalizadora-dinheiro',
      permiteTroco: true,
      abreGaveta: true,
    });
    // Searched in lower case and without accents, yet it has to find "Cliente Demonstração Três",
    // the one customer with blocked credit.
    expect(buscarClientes(banco, 'demonstracao tres')).toMatchObject([{ crediarioBloqueado: true }]);

    // The label splits by the seeded mask: prefix 2, six digits 000005 for scale code 5, five
    // digits 01250 for 1.250 kg, and a last check digit 1.
    const etiqueta = decodificarEtiqueta('2000005012501', mascarasBalanca(banco));
    expect(etiqueta).toMatchObject({ leitura: { codigoBalanca: 5, quantidadeMilesimos: 1250 } });
    expect(produtoPorCodigoBalanca(banco, 5)).toMatchObject({ codigo: 17, descricao: 'Pão Francês' });
  });

  test('takes the PINs of the setting, and refuses a setting that it cannot read', () => {
    // The blanks around the second PIN are trimmed, and lengths may differ between four and six
    // digits.
    aplicarSeed(banco, pinsDaDemonstracao('1111, 2222,333333'));
    expect([conferirPin('2222', hashDe(2)), conferirPin('4862', hashDe(2))]).toEqual([true, false]);
    // One list is a PIN short and the other has letters in its third; both must throw instead of
    // falling back on the built-in PINs.
    for (const ajuste of ['1111,2222', '1111,2222,abcd']) expect(() => pinsDaDemonstracao(ajuste)).toThrow();
  });
});

describe('leftovers of the demo catalogue on a paired terminal', () => {
  // Runs after the outer beforeEach, on its fresh database. The identity row names no origem, so
  // the column's default applies, and the cleanup has to take it for a pairing. The queue gets one
  // event in each of three states, to show which ones are held back.
  beforeEach(() => {
    aplicarSeed(banco);
    banco.exec(`
      INSERT INTO identidade_terminal (id, terminal_id, numero_caixa, nome_terminal, organizacao_id, dispositivo_id,
        token, url_retaguarda, pareado_em) VALUES (1, 't', 1, 'Caixa', 'o', 'd', '', '', '');
      INSERT INTO sessao_caixa (id, terminal_id, operador_abertura_id, aberto_em, observacao) VALUES
        ('s1', 't', 'operador-1', '', NULL), ('s2', 't', 'operador-1', '', 'manhã');
      INSERT INTO fila_envio (id_evento, dispositivo_id, organizacao_id, sequencia_local, tipo, payload, status, criado_em)
        VALUES ('1', 'd', 'o', 1, '', '{}', 'ENVIADO', ''), ('2', 'd', 'o', 2, '', '{}', 'ERRO', ''),
          ('3', 'd', 'o', 3, '', '{}', 'PENDENTE', '');`);
  });

  test('removes the leftovers once, and keeps back what was sold on them', () => {
    // Two of the three events are quarantined, ERRO and PENDENTE; the one already sent keeps its
    // status.
    expect(limparDemonstracaoSePareado(banco)).toEqual({ limpou: true, emQuarentena: 2 });
    expect([catalogoVazio(banco), contar('cliente'), contar('mascara_balanca')]).toEqual([true, 0, 0]);
    expect(banco.prepare('SELECT status FROM fila_envio ORDER BY sequencia_local').pluck().all()).toEqual([
      'ENVIADO',
      'QUARENTENA',
      'QUARENTENA',
    ]);
    const aviso = '[encerrada: sessão de teste sobre o catálogo de demonstração]';
    expect(banco.prepare('SELECT status, observacao FROM sessao_caixa ORDER BY id').raw().all()).toEqual([
      ['FECHADA', aviso],
      ['FECHADA', `manhã ${aviso}`],
    ]);
    // Nothing is left to recognise the demo by after the first cleanup, so a second call does
    // nothing.
    expect(limparDemonstracaoSePareado(banco).limpou).toBe(false);
  });

  // Each case breaks one condition of the cleanup: the terminal was not paired, a download has
  // left its cursor, or no row carries a demo id any more. The last number is how many label masks
  // remain: the mask goes whenever the origin is PAREAMENTO, even if the rest of the catalogue
  // stays.
  test.each([
    ['another origin', `UPDATE identidade_terminal SET origem = 'DESENVOLVIMENTO'`, 1],
    ['a finished download', `INSERT INTO cursor_sync VALUES ('produto', '1')`, 0],
    ['real rows only', 'DELETE FROM usuario_operador; DELETE FROM finalizadora; DELETE FROM cliente', 0],
  ])('keeps the leftovers with %s, but no scale labels once paired', (_, sql, mascaras) => {
    banco.exec(sql);
    expect(limparDemonstracaoSePareado(banco)).toEqual({ limpou: false, emQuarentena: 0 });
    expect([contar('produto'), contar('sessao_caixa'), contar('mascara_balanca')]).toEqual([20, 2, mascaras]);
  });
});
