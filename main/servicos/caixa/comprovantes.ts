// Receipts of what went into or out of the drawer outside a sale.

import type { LancamentoCaixa } from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { finalizadoraPorId } from '../../dados/consultas';
import { centralizar, esquerdaDireita, LARGURA, linha } from '../documentos/termico/texto-termico';
import type { NucleoCaixa } from './nucleo';
import { dataHora, valor } from './texto-resumo';

const ASSINATURA = '_'.repeat(36);

/** Two copies to sign, one under the other. */
export function comprovanteMovimento(
  { sessao, terminalNome }: NucleoCaixa,
  movimento: LancamentoCaixa,
  observacao: string,
  reimpressao: boolean,
): string {
  const { numeroDocumento, contaDestino } = movimento;
  const operador = movimento.operadorNome ?? sessao.atual()?.operador.nome ?? '-';
  const via = (numero: number) => [
    centralizar(`COMPROVANTE DE ${movimento.tipo}`),
    ...(reimpressao ? [centralizar('REIMPRESSÃO')] : []),
    ...(numeroDocumento ? [centralizar(`Documento nº ${String(numeroDocumento).padStart(6, '0')}`)] : []),
    linha(),
    esquerdaDireita('Terminal', terminalNome),
    esquerdaDireita('Operador', operador),
    esquerdaDireita('Data', dataHora(movimento.criadoEm)),
    esquerdaDireita('Motivo', movimento.motivo || '-'),
    ...(contaDestino ? [esquerdaDireita('Conta destino', contaDestino)] : []),
    ...(observacao ? [`Obs.: ${observacao}`] : []),
    linha(),
    valor('VALOR', movimento.valorCentavos),
    linha(),
    ASSINATURA,
    'Assinatura do operador',
    ASSINATURA,
    'Assinatura do responsável',
    centralizar(`${numero}ª via`),
  ];
  return [...via(1), '', linha('='), ...via(2)].join('\n');
}

/** A store-credit receipt that the back office has settled, as far as this drawer is concerned. */
export interface RecebimentoNaGaveta {
  clienteNome: string;
  pagamentos: { finalizadoraId: string; valorCentavos: number }[];
  trocoCentavos: number;
  quantidadeTitulos: number;
}

const emUmaLinha = (texto: string) => texto.replace(/\s+/g, ' ').trim();

/** Never wider than the paper: names of customers and forms come from outside. */
function campo(rotulo: string, conteudo: string): string {
  const direita = emUmaLinha(conteudo);
  const esquerda = emUmaLinha(rotulo).slice(0, LARGURA - Math.min(direita.length, 20) - 1);
  return esquerdaDireita(esquerda, direita.slice(0, LARGURA - esquerda.length - 1));
}

export function reciboQuitacao(
  { banco, sessao, terminalNome }: NucleoCaixa,
  recebimento: RecebimentoNaGaveta,
  motivo: string,
  instante: string,
): string {
  const { clienteNome, pagamentos, trocoCentavos, quantidadeTitulos } = recebimento;
  const recebido = pagamentos.reduce((soma, pagamento) => soma + pagamento.valorCentavos, 0);
  return [
    centralizar('RECIBO DE QUITAÇÃO'),
    linha(),
    campo('Cliente', clienteNome),
    campo('Terminal', terminalNome),
    campo('Operador', sessao.atual()?.operador.nome ?? '-'),
    campo('Data', dataHora(instante)),
    campo(quantidadeTitulos === 1 ? 'Título quitado' : 'Títulos quitados', String(quantidadeTitulos)),
    linha(),
    ...pagamentos.map(({ finalizadoraId, valorCentavos }) =>
      campo(finalizadoraPorId(banco, finalizadoraId)?.nome ?? 'Pagamento', formatarReais(valorCentavos)),
    ),
    campo('RECEBIDO', formatarReais(recebido)),
    ...(trocoCentavos > 0 ? [campo('Troco', formatarReais(trocoCentavos))] : []),
    linha(),
    emUmaLinha(motivo).slice(0, LARGURA),
    centralizar('Documento não fiscal'),
  ].join('\n');
}
