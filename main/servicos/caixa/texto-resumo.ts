// The texts that a summary and a closing share, and the summary itself.

import type { ResumoDeCaixa, SessaoCaixa } from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { emUmaLinha } from '../../../compartilhado/texto';
import { preparar } from '../../dados/conexao';
import { lerLojaDoDav } from '../documentos/loja-impressa';
import { cabecalhoDaLoja } from '../documentos/termico/cupom-termico';
import {
  centralizar,
  esquerdaDireita,
  LARGURA,
  linha,
  nomeEValor,
  quebrarComRotulo,
  quebrarEmLinhas,
  rotuloETexto,
} from '../documentos/termico/texto-termico';
import { caixaVeioDeCopia } from '../identidade/copia-restaurada';
import { lerIdentidade } from '../identidade/identidade';
import { devolvidoEmDinheiro, idDinheiro } from './gaveta';
import type { NucleoCaixa } from './nucleo';
import { totaisDoSistema } from './totais';

/** The back office tells of a register's sales, and of no other money in its drawer. */
const SEM_OS_MOVIMENTOS =
  'Este caixa voltou de uma cópia. Não estão na conta as sangrias, os suprimentos e os recebimentos de crediário feitos depois dela.';

/**
 * Shown in the time zone of this computer, since none is given. The stored instants are in UTC, so
 * the printed hour may differ from the one in the table.
 */
export function dataHora(instante: string): string {
  return new Date(instante).toLocaleString('pt-BR');
}

/**
 * May answer more than one line, which is why callers spread it.
 */
export function valor(rotulo: string, centavos: number): string[] {
  return nomeEValor(rotulo, formatarReais(centavos));
}

/** The reprint of the last thermal document finds the session by the title and the "Sessão" lines. */
export function cabecalhoDoCaixa(
  { banco, terminalNome }: NucleoCaixa,
  titulo: string,
  sessao: SessaoCaixa,
  fechadoEm: string | null,
): string[] {
  // Without an identity the register's line is left out of the header. Number 3 prints as "CAIXA
  // 03".
  const identidade = lerIdentidade(banco);
  return [
    ...cabecalhoDaLoja(lerLojaDoDav(banco), LARGURA),
    centralizar(titulo),
    linha(),
    ...(identidade ? [centralizar(`CAIXA ${String(identidade.numeroCaixa).padStart(2, '0')}`)] : []),
    ...quebrarComRotulo('Terminal: ', terminalNome, LARGURA),
    ...quebrarComRotulo('Sessão: ', sessao.id, LARGURA),
    esquerdaDireita('Aberto em', dataHora(sessao.abertoEm)),
    esquerdaDireita('Fechado em', fechadoEm ? dataHora(fechadoEm) : 'Em aberto'),
  ];
}

/** A session brought back from the back office has no movements here, but may carry these two totals. */
export function dinheiroRestaurado(
  { banco }: NucleoCaixa,
  sessaoId: string,
): { vendasCentavos?: unknown; sistemaCentavos?: unknown } {
  const linhaDaSessao = preparar<{ json: string | null }>(
    banco,
    'SELECT resumo_dinheiro_json AS json FROM sessao_caixa WHERE id = ?',
  ).get(sessaoId);
  try {
    // The fallback after the parse is for a column holding the JSON text `null`: callers
    // destructure the answer, and null would throw there. The fields stay unknown, so callers must
    // check that they are numbers.
    return JSON.parse(linhaDaSessao?.json ?? '{}') ?? {};
  } catch {
    // Unreadable JSON counts as nothing restored, so the callers fall back to the local records
    // and the print still comes out.
    return {};
  }
}

export function detalheDoDinheiro(nucleo: NucleoCaixa, sessao: SessaoCaixa): string[] {
  const dinheiro = idDinheiro(nucleo);
  // Sums payments and not sales: one paid with 3,000 in cash and 2,000 by another form adds 3,000.
  // The sum without GROUP BY answers one row even with no sales, so the `!` holds.
  const { total: vendido } = preparar<{ total: number }>(
    nucleo.banco,
    `SELECT coalesce(sum(p.valor_centavos), 0) AS total FROM venda v JOIN venda_pagamento p ON p.venda_id = v.id
     WHERE v.sessao_id = ? AND v.status = 'FINALIZADA' AND p.finalizadora_id = ?`,
  ).get(sessao.id, dinheiro)!;
  const abertura = sessao.valorAberturaCentavos;
  const { vendasCentavos, sistemaCentavos } = dinheiroRestaurado(nucleo, sessao.id);
  // A restored figure is used as it is, zero included. Otherwise the cash given back in returns
  // comes off the local sum.
  const vendas =
    typeof vendasCentavos === 'number' ? vendasCentavos : vendido - devolvidoEmDinheiro(nucleo, sessao.id);
  // Decides two things: where the expected total comes from, and whether the notice about the
  // restored copy may appear.
  const contadoNaRetaguarda = typeof sistemaCentavos === 'number';
  // `totaisDoSistema` puts the float under the cash form, so its map has that key and the zero
  // only satisfies the type.
  const esperado = contadoNaRetaguarda
    ? sistemaCentavos
    : (totaisDoSistema(nucleo, sessao.id, abertura).get(dinheiro) ?? 0);
  // The other movements are what remains after sales and float, so the three lines add up to the
  // total. With 30,000 expected, 25,000 sold and a float of 10,000 the line shows -5,000, as after
  // a withdrawal of 5,000.
  return [
    linha(),
    'Dinheiro esperado na gaveta',
    ...valor('Vendas em dinheiro', vendas),
    ...valor('Gaveta (abertura)', abertura),
    ...valor('Outros movimentos (líquido)', esperado - vendas - abertura),
    ...valor('TOTAL ESPERADO EM DINHEIRO', esperado),
    ...(!contadoNaRetaguarda && caixaVeioDeCopia(nucleo.banco, sessao.id)
      ? quebrarEmLinhas(SEM_OS_MOVIMENTOS, LARGURA)
      : []),
    linha(),
  ];
}

function linhaDaForma(rotulo: string, centavos: number, percentual: string): string {
  // Normally 21 characters: 12 for the amount, 3 for the separator and 6 for the percentage.
  // Padding does not cut, so a longer amount widens the column.
  const colunas = `${formatarReais(centavos).padStart(12)} | ${percentual.padStart(6)}`;
  // The name gives way, not the figures: on a line of 40 it gets 18 characters, one more being
  // kept for the gap. At least one character is left.
  const nome = emUmaLinha(rotulo).slice(0, Math.max(1, LARGURA - colunas.length - 1));
  return esquerdaDireita(nome, colunas);
}

export function textoResumoFechamento(
  nucleo: NucleoCaixa,
  resumo: ResumoDeCaixa,
  sessao: SessaoCaixa,
): string {
  const { operadorNome, operadorAberturaNome, porForma, totalDevolucoesCentavos: devolvido } = resumo;
  // One decimal and a comma, so 33.333 becomes "33,3%".
  const porcento = (numero: number) => `${numero.toFixed(1).replace('.', ',')}%`;
  // The forms hold the amounts before returns, so these come off once here: 7,000 and 3,000 with
  // 1,000 returned give 9,000. The returns have a negative line of their own below, which makes
  // the printed lines add up to the total.
  const total = porForma.reduce((soma, forma) => soma + forma.valorCentavos, 0) - devolvido;
  // The header gets null as its closing time and so says "Em aberto". The time of the summary goes
  // on the "Emissão" line instead.
  return [
    ...cabecalhoDoCaixa(nucleo, 'RESUMO DE CAIXA', sessao, null),
    esquerdaDireita('Emissão', dataHora(resumo.fechamentoEm)),
    ...rotuloETexto('Operador', operadorNome),
    ...(operadorAberturaNome && operadorAberturaNome !== operadorNome
      ? rotuloETexto('Aberto por', operadorAberturaNome)
      : []),
    ...valor('Abertura (gaveta)', sessao.valorAberturaCentavos),
    linha(),
    ...valor(`Total de vendas (${resumo.quantidadeVendas})`, resumo.totalVendasCentavos),
    ...valor('Total recebido', resumo.totalRecebidoCentavos),
    ...valor(`Total de sangrias (${resumo.quantidadeSangrias})`, resumo.totalSangriasCentavos),
    ...valor(`Total de suprimentos (${resumo.quantidadeSuprimentos})`, resumo.totalSuprimentosCentavos),
    ...detalheDoDinheiro(nucleo, sessao),
    ...valor('SALDO EM CAIXA', resumo.saldoEmCaixaCentavos),
    linha(),
    'Resumo por forma de pagamento',
    ...porForma.map(forma =>
      linhaDaForma(`${forma.nome} (${forma.quantidade})`, forma.valorCentavos, porcento(forma.percentual)),
    ),
    ...(devolvido > 0 ? [linhaDaForma(`Devoluções (${resumo.quantidadeDevolucoes})`, -devolvido, '')] : []),
    linhaDaForma('TOTAL', total, porcento(total !== 0 && porForma.length > 0 ? 100 : 0)),
    linha(),
  ].join('\n');
}
