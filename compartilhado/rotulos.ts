/** Stored codes never change form. One without a label shows as itself, so that support can find the record. */
function rotulador(rotulos: Record<string, string>): (codigo: string) => string {
  // Built once for each table as the module loads. Unlike a plain object, a Map finds no inherited
  // names, so a code such as "constructor" has no label either.
  const mapa = new Map(Object.entries(rotulos));
  // The match is exact, case included: rotuloCanalAtualizacao gives "Beta (teste)" for "beta" but
  // hands "BETA" back unchanged. The answer is thus a string for any code, and callers need no
  // check for a missing label.
  return codigo => mapa.get(codigo) ?? codigo;
}

export const rotuloTipoEvento = rotulador({
  VENDA_FINALIZADA: 'Vendas finalizadas',
  CAIXA_ABERTO: 'Aberturas de caixa',
  CAIXA_FECHADO: 'Fechamentos de caixa',
  MOVIMENTO_CAIXA: 'Sangrias e suprimentos',
  DEVOLUCAO_CAIXA: 'Devoluções no caixa',
  PEDIDO_SALVO: 'Pedidos salvos',
  PEDIDO_DESCARTADO: 'Pedidos descartados',
  PEDIDO_FINALIZADO: 'Pedidos virados em venda',
  ORCAMENTO_BALCAO: 'Orçamentos do balcão',
});

export const rotuloDirecaoSync = rotulador({
  SUBIDA: 'Enviado ao escritório',
  DESCIDA: 'Recebido do escritório',
  AGENDAMENTO: 'Ritmo do envio automático',
});

/**
 * These keys are in lower or camel case, unlike those of the direction table, and have to match
 * the stored code letter for letter: "codigobarras" would be shown raw.
 */
export const rotuloEntidadeSync = rotulador({
  agendamento: 'Próxima tentativa',
  eventos: 'Vendas e movimentos',
  catalogo: 'Catálogo e cadastros',
  produto: 'Produtos',
  codigoBarras: 'Códigos de barras',
  cliente: 'Clientes',
  finalizadora: 'Formas de pagamento',
  operador: 'Operadores',
});

export const rotuloSituacaoIdentidadeSync = rotulador({
  OK: 'Caixa reconhecido pela retaguarda',
  SEM_TOKEN: 'Caixa sem token de pareamento',
  TOKEN_RECUSADO: 'Retaguarda não reconheceu este caixa',
  REVOGADO: 'Caixa revogado na retaguarda',
});

/**
 * Two sorts of code share this table: VERIFICACAO and VERIFICACAO_MANUAL tell how a check was
 * started, the others how far it came or why it stopped.
 */
export const rotuloResultadoAtualizacao = rotulador({
  DESLIGADA: 'Desligada',
  ERRO_CONFIGURACAO: 'Erro de configuração',
  DISPONIVEL: 'Versão nova encontrada',
  EM_DIA: 'Já estava atualizado',
  BAIXADA: 'Versão nova baixada',
  FEED_INACESSIVEL: 'Servidor não respondeu',
  ADIADA: 'Adiada (caixa ocupado)',
  APLICANDO: 'Aplicando a versão nova',
  FALHA_AO_APLICAR: 'Falhou ao aplicar',
  VERIFICACAO: 'Verificação automática',
  VERIFICACAO_MANUAL: 'Verificação pedida pelo operador',
});

export const rotuloCanalAtualizacao = rotulador({
  estavel: 'Estável',
  beta: 'Beta (teste)',
});
