/*
 * Runs the store switch and the pairing on a fresh database that belongs to company 'a' and holds
 * one row or more for each stored obstacle. The switch refuses while any of them is open, so its
 * tests call `terminarTudo` before they expect success. Pairing never asks for obstacles, so its
 * tests leave everything open and look at what is set aside, kept or brought back. Results are
 * read straight from the tables with `contar`.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import type { Banco } from '../../../dados/conexao';
import { lerConfiguracao } from '../../../dados/configuracao';
import { aplicarSeed } from '../../../dados/seed';
import { gravarIdentidade, identidadeDeDesenvolvimento, lerIdentidade } from '../../identidade/identidade';
import { ServicoFilaEnvio } from '../../ligacao-retaguarda/fila-envio';
import { aplicarPareamento, aplicarTrocaDeLoja, impedimentosDaTroca } from './troca-de-loja';

let teste: BancoDeTeste;
let banco: Banco;

/**
 * The origin matters: `aplicarPareamento` compares companies only when the present identity came
 * from a pairing. Company 'a' gives terminal 'caixa-a', the one that the rows below carry.
 */
const identidade = (organizacaoId: string, terminalId = `caixa-${organizacaoId}`) => ({
  ...identidadeDeDesenvolvimento(),
  origem: 'PAREAMENTO' as const,
  dispositivoId: crypto.randomUUID(),
  organizacaoId,
  terminalId,
});
const contar = (tabela: string, condicao = 'true') =>
  banco.prepare(`SELECT count(*) FROM ${tabela} WHERE ${condicao}`).pluck().get();
/**
 * A sale on the screen isn't read from the database, so the caller has to report it.
 */
const parada = { vendaEmAndamento: false };

/** A terminal in the middle of its day: everything that a store switch waits for. */
beforeEach(() => {
  teste = abrirBancoDeTeste();
  banco = teste.banco;
  aplicarSeed(banco);
  gravarIdentidade(banco, identidade('a'));
  new ServicoFilaEnvio(banco, 'a', 'd').enfileirar('VENDA_FINALIZADA', { id: 'v1' });
  // The two receipts belong to different companies. Only the one of 'a' matches the stored
  // identity, which is why the refusal below counts 1 and not 2.
  banco.exec(`
    INSERT INTO configuracao VALUES ('corRetaguarda', '#102030', '');
    UPDATE estado_contingencia SET em_contingencia = 1, motivo = 'sem rede';
    INSERT INTO cursor_sync VALUES ('produto', '9');
    INSERT INTO regra_sem_produto VALUES ('p', '{}');
    INSERT INTO sessao_caixa (id, terminal_id, operador_abertura_id, aberto_em) VALUES ('s', 'caixa-a', 'o', '');
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status, subtotal_centavos,
      total_centavos, criada_em) VALUES ('v1', 1, 's', 'caixa-a', 'o', 'FINALIZADA', 1, 1, '');
    INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, ambiente, status, criada_em, atualizada_em)
      VALUES ('n', 'v1', 'caixa-a', 'PRODUCAO', 'CONTINGENCIA_PENDENTE', '', '');
    INSERT INTO pedido_salvo (id, numero, terminal_origem_id, operador_id, itens_json, total_centavos, criado_em)
      VALUES ('p', 1, 'caixa-a', 'o', '{}', 1, '');
    INSERT INTO dav_envio_pendente (pedido_id, criado_em) VALUES ('p', '');
    INSERT INTO recebimento_enviado (chave, organizacao_id, cliente_id, cliente_nome, corpo, criado_em)
      VALUES ('r', 'a', 'c', '', '{}', ''), ('de outra empresa', 'c', 'c', '', '{}', '');`);
});
afterEach(() => teste.fechar());

/**
 * Closes each stored obstacle by its own rule: a final status for event, drawer, note and quote,
 * and no rows left for unsent DAVs and receipts.
 */
function terminarTudo(): void {
  banco.exec(`
    UPDATE fila_envio SET status = 'ENVIADO';
    UPDATE sessao_caixa SET status = 'FECHADA';
    UPDATE nota_fiscal_consumidor SET status = 'AUTORIZADA';
    UPDATE pedido_salvo SET status = 'FINALIZADO';
    DELETE FROM dav_envio_pendente;
    DELETE FROM recebimento_enviado;`);
}

describe('store switch', () => {
  test('waits for everything that belongs to the company, and then changes nothing', () => {
    const motivos = impedimentosDaTroca(banco, { vendaEmAndamento: true });
    // The order is that of the list in `impedimentosDaTroca`, with the sale on the screen first.
    // The first 25 characters are enough to tell the reasons apart and still take in the counts.
    expect(motivos.map(motivo => motivo.slice(0, 25))).toEqual([
      'Há uma venda em andamento',
      'O caixa está aberto. Fech',
      'Há 1 registro(s) na fila ',
      'Há 1 nota(s) fiscal(is) a',
      'Há 1 pedido(s) salvo(s) o',
      'Há 1 DAV(s) gravado(s) aq',
      'Há 1 recebimento(s) de cr',
    ]);
    // The obstacles are counted again inside the transaction, which returns before
    // `mudarDeEmpresa`. Identity and catalogue are therefore still those of 'a'.
    const recusa = aplicarTrocaDeLoja(banco, identidade('b'), { vendaEmAndamento: true });
    expect(recusa).toEqual({ ok: false, erro: motivos.join(' ') });
    expect([lerIdentidade(banco)?.organizacaoId, contar('produto') === 0]).toEqual(['a', false]);

    terminarTudo();
    // An authorised note still blocks when it has an access key and signed XML but no
    // `sincronizada_em`: the back office hasn't confirmed it.
    banco.exec(`UPDATE nota_fiscal_consumidor SET chave_acesso = 'c', xml_assinado = 'x'`);
    expect(impedimentosDaTroca(banco, parada)).toHaveLength(1);
  });

  test('leaves no catalogue, operator or fiscal secret of the company behind, and keeps its history', () => {
    terminarTudo();
    expect(aplicarTrocaDeLoja(banco, identidade('b'), parada)).toMatchObject({ ok: true });
    const vazias = [
      'produto',
      'regra_sem_produto',
      'produto_busca',
      'produto_busca_pendente',
      'usuario_operador',
      'cursor_sync',
    ];
    expect(vazias.map(tabela => contar(tabela))).toEqual(vazias.map(() => 0));
    expect(contar('pedido_salvo', 'retaguarda_pendente = 1')).toBe(0);
    expect(contar('estado_contingencia', 'em_contingencia = 0 AND motivo IS NULL')).toBe(1);
    // The colour '#102030' set up above must not show under the next company; it ends up as an
    // empty string.
    expect(lerConfiguracao(banco, 'corRetaguarda', null)).toBe('');
    const historia = ['venda', 'nota_fiscal_consumidor', 'sessao_caixa', 'pedido_salvo'];
    expect(historia.map(tabela => contar(tabela))).toEqual([1, 1, 1, 1]);
    // The next company must not be asked whether it has these, nor get them.
    expect(contar('venda', 'historico_restaurado = 0')).toBe(0);
    expect(lerIdentidade(banco)?.organizacaoId).toBe('b');
  });
});

describe('pairing', () => {
  test('keeps from another company what waited for the first one, until the terminal is back there', () => {
    // Nothing was finished here, yet the pairing goes through. The open work is set aside before
    // the tables are cleared, so no obstacle is found afterwards.
    aplicarPareamento(banco, identidade('b'));
    expect([contar('produto'), impedimentosDaTroca(banco, parada)]).toEqual([0, []]);
    const filaDeB = new ServicoFilaEnvio(banco, 'b', 'd');
    expect(filaDeB.proximoLote()).toEqual([]);
    // Gives 'b' an event of its own, which must be set aside in turn when the terminal goes back
    // to 'a'.
    filaDeB.enfileirar('CAIXA_ABERTO', {});

    aplicarPareamento(banco, identidade('a'));
    // The same queue object now yields the sale of 'a' and not CAIXA_ABERTO: each company gets
    // back only what waited for it.
    expect(filaDeB.proximoLote().map(({ tipo }) => tipo)).toEqual(['VENDA_FINALIZADA']);
    const daqui = `historico_restaurado = 0`;
    // Back at their own company, the sale and its note count as made here again, unlike after the
    // switch above, where no sale does.
    expect([contar('venda', daqui), contar('nota_fiscal_consumidor', daqui)]).toEqual([1, 1]);
  });

  test('keeps catalogue, queue and open drawer within the company, also as another register', () => {
    const produtos = contar('produto');
    // With the company unchanged only the identity is written, and the open drawer moves from
    // 'caixa-a' to 'caixa-9'. Without that move it would stay under a number that this terminal no
    // longer has.
    aplicarPareamento(banco, identidade('a', 'caixa-9'));
    expect([contar('produto'), contar('fila_envio', `status = 'PENDENTE'`)]).toEqual([produtos, 1]);
    expect(contar('sessao_caixa', `status = 'ABERTA' AND terminal_id = 'caixa-9'`)).toBe(1);
  });

  test('asks for the whole catalogue again in another store of the company, and only there', () => {
    aplicarPareamento(banco, identidade('a'));
    expect(contar('cursor_sync')).toBe(1);
    // Without its cursor the catalogue is fetched from the beginning, but the products stay in
    // place meanwhile, so the table isn't empty.
    aplicarPareamento(banco, { ...identidade('a'), lojaId: 'outra loja' });
    expect([contar('cursor_sync'), contar('produto') === 0]).toEqual([0, false]);
  });

  test('writes nothing of a change of company that fails half-way', () => {
    // The error has to leave the transaction for the rollback to happen. Catalogue and waiting
    // event of 'a' must then be there as before, whatever `mudarDeEmpresa` had already done.
    expect(() => aplicarPareamento(banco, { ...identidade('b'), maiorNumeroVenda: -1 })).toThrow();
    expect([contar('produto') === 0, contar('fila_envio', `status = 'PENDENTE'`)]).toEqual([false, 1]);
  });
});
