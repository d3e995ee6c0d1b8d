/*
 * Times the making of a signed fiscal note from a stored sale, beside the bare RSA signature. The
 * sale is written once straight into the tables, and the certificate is issued and opened once, so
 * neither is in the figures. Each timed call reads that same sale again, builds its document under
 * a new number and signs it.
 */
import { sign } from 'node:crypto';
import { abrirMaterial } from '../../main/servicos/fiscal/certificado/assinatura';
import { montarDocumentoDaVendaLocal } from '../../main/servicos/fiscal/documento/venda-local';
import { PACOTE_DE_TESTE, snapshotDeTeste } from '../../testes/fiscal/loja';
import { assinarNota } from '../../testes/fiscal/nota-assinada';
import { arquivoA1, emitirCertificado } from '../../testes/sefaz/certificados';
import type { Base } from '../medir-base';
import { cronometrar, type Medida } from '../medir-linha';

const ITENS = 30;

/** Thirty items under ten tax rules, with a discount on the whole sale. */
function gravarVenda(banco: Base['banco']): string {
  // 30 items of 1000 cents less 700 make 29,300, the amount that the sale and its payment must
  // both carry.
  const total = ITENS * 1000 - 700;
  banco
    .prepare(
      `INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status, subtotal_centavos,
         desconto_total_centavos, total_centavos, criada_em)
       VALUES ('medida-nota', 0, '', '', '', 'FINALIZADA', ?, 700, ?, '2026-03-01T12:00:00.000Z')`,
    )
    .run(ITENS * 1000, total);
  const inserirItem = banco.prepare(
    `INSERT INTO venda_item (id, venda_id, sequencia, produto_id, codigo_produto, descricao_snapshot, unidade_sigla,
       quantidade_milesimos, preco_unitario_centavos, total_centavos, fiscal_snapshot_json)
     VALUES (?, 'medida-nota', ?, '', ?, 'Produto vendido', 'UN', 1000, 1000, 1000, ?)`,
  );
  for (let i = 1; i <= ITENS; i++) {
    // Rates run from 10 to 19, three items each: item 1 gets 11, item 10 gets 10.
    inserirItem.run(`medida-nota-${i}`, i, i, snapshotDeTeste({ aliquotaIcms: 10 + (i % 10) }));
  }
  banco
    .prepare(
      `INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
       VALUES ('medida-nota', 'medida-nota', '', 'Dinheiro', 'DINHEIRO', ?)`,
    )
    .run(total);
  return 'medida-nota';
}

/** What the customer waits for before the tax authority is even asked. */
const medir: Medida = ({ banco }) => {
  const loja = emitirCertificado({ nome: 'LOJA DE TESTE:98765432000198' });
  const material = abrirMaterial(arquivoA1(loja, [loja], 'senha'), 'senha');
  const vendaId = gravarVenda(banco);
  // One number per note, 1 to 300, so that no two documents are equal.
  const numeros = Array.from({ length: 300 }, (_, i) => i + 1);
  // The reference signs a fixed 20 bytes with the same key; what lies above it is the cost of
  // reading, building and preparing the XML.
  return [
    {
      nome: `nota: documento, XML e assinatura de uma venda de ${ITENS} itens`,
      tempos: cronometrar(numeros, numero => {
        const opcoes = { serie: 1, numero, tipoEmissao: 1 };
        assinarNota(montarDocumentoDaVendaLocal(banco, vendaId, PACOTE_DE_TESTE, opcoes), material);
      }),
      referencia: {
        nome: 'só a conta da assinatura',
        tempos: cronometrar(numeros, () => sign('RSA-SHA1', Buffer.alloc(20), material.chavePrivada)),
      },
      limite: { ms: 10 },
    },
  ];
};
export default medir;
