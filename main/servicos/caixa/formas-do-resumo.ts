// What was sold in each payment form of a session, and what is left of it after the returns.

import type { FormaNoResumo } from '../../../compartilhado/api';
import { multiplicarEDividir } from '../../../compartilhado/dinheiro';
import { ID_CREDITO_DEVOLUCAO } from '../../../compartilhado/tipos';
import { preparar } from '../../dados/conexao';
import { listarFinalizadoras } from '../../dados/consultas';
import type { NucleoCaixa } from './nucleo';

interface GrupoPago {
  id: string;
  nome: string;
  tipo: string;
  quantidade: number;
  valor: number;
}

export interface FormasDaSessao {
  porForma: FormaNoResumo[];
  crediarioCentavos: number;
  /** Money that came in: neither sold on credit nor paid with the credit of a return. */
  totalRecebidoCentavos: number;
}

export function formasDaSessao(nucleo: NucleoCaixa, sessaoId: string): FormasDaSessao {
  const vendido = preparar<GrupoPago>(
    nucleo.banco,
    `SELECT p.finalizadora_id AS id, p.finalizadora_nome AS nome, p.tipo,
       count(DISTINCT p.venda_id) AS quantidade, sum(p.valor_centavos) AS valor
     FROM venda v JOIN venda_pagamento p ON p.venda_id = v.id
     WHERE v.sessao_id = ? AND v.status = 'FINALIZADA'
     GROUP BY p.finalizadora_id, p.finalizadora_nome, p.tipo`,
  ).all(sessaoId);
  const devolvido = preparar<{ id: string; tipo: string; valor: number }>(
    nucleo.banco,
    `SELECT f.finalizadora_id AS id, f.tipo, sum(f.valor_centavos) AS valor
     FROM devolucao_caixa d JOIN devolucao_caixa_forma f ON f.devolucao_id = d.id
     WHERE d.sessao_id = ? GROUP BY f.finalizadora_id, f.tipo`,
  ).all(sessaoId);

  // A return may come out of a form that sold nothing in this session; the totals count it all the same.
  const liquido = (serve: (grupo: { id: string; tipo: string }) => boolean) =>
    somar(vendido.filter(serve)) - somar(devolvido.filter(serve));
  const totalVendido = somar(vendido);
  const posicoes = new Map(listarFinalizadoras(nucleo.banco).map((forma, posicao) => [forma.id, posicao]));
  const posicao = (forma: FormaNoResumo) => posicoes.get(forma.finalizadoraId) ?? posicoes.size;
  return {
    porForma: vendido
      .map(({ id, nome, quantidade, valor }) => ({
        finalizadoraId: id,
        nome,
        quantidade,
        valorCentavos: valor,
        percentual: totalVendido > 0 ? multiplicarEDividir(valor, 1000, totalVendido) / 10 : 0,
      }))
      .sort((a, b) => posicao(a) - posicao(b) || a.nome.localeCompare(b.nome, 'pt-BR')),
    crediarioCentavos: liquido(({ tipo }) => tipo === 'PRAZO'),
    totalRecebidoCentavos: liquido(({ id, tipo }) => tipo !== 'PRAZO' && id !== ID_CREDITO_DEVOLUCAO),
  };
}

function somar(grupos: { valor: number }[]): number {
  return grupos.reduce((soma, grupo) => soma + grupo.valor, 0);
}
