/*
 * Turns the link state of the counter into a flag and a full sentence, in the shape that
 * BarraJanela takes as conexaoCaixaBalcao.
 */
import type { EstadoBalcaoLoja } from '../../compartilhado/api';

/** What the counter's network sign tells about its link to the counter cash register. */
export function estadoConexaoBalcao(loja: EstadoBalcaoLoja): { conectado: boolean; titulo: string } {
  // An empty servidor or endereco is skipped as well as a missing one.
  const nome = loja.servidor || loja.endereco || 'caixa do balcão';
  // Stays empty before the first load, and both sentences then leave the time out.
  const carga = loja.ultimaCargaEm && new Date(loja.ultimaCargaEm).toLocaleString('pt-BR');
  if (loja.conectado) {
    const conferidos = carga ? ` Produtos e preços conferidos em ${carga}.` : '';
    return {
      conectado: true,
      titulo: `Conectado ao caixa do balcão (${nome}).${conferidos} F6 sincroniza na hora.`,
    };
  }
  const motivo = loja.erro ?? 'Confira se ele está ligado.';
  return {
    conectado: false,
    titulo:
      `Sem conexão com o caixa do balcão (${loja.endereco || nome}). ${motivo} Pode continuar: o DAV fica ` +
      'guardado aqui e segue sozinho quando o caixa do balcão voltar. Produtos e preços são os da última ' +
      `carga${carga ? ` (${carga})` : ''}.`,
  };
}
