import type { Resposta } from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerNumero } from '../../dados/configuracao';
import { nomeLivreDoPedido, VENDA_INTERROMPIDA } from './comprovantes';

const CHAVE = 'vendaInterrompida';

interface Dependencias {
  banco: Banco;
  venda: { estado(): { itens: unknown[]; origemPedidoId: string | null } };
  pedidos: { salvar(apelido: string): Resposta<{ numero: number }> };
  agora?: () => Date;
}

/** Saves the sale in progress as an order, for the operator to find at the next start. */
export function guardarVendaInterrompida({
  banco,
  venda,
  pedidos,
  agora = () => new Date(),
}: Dependencias): Resposta<{ numero: number | null }> {
  const { itens, origemPedidoId } = venda.estado();
  if (itens.length === 0) return { ok: true, dados: { numero: null } };
  const hora = agora().toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit', hour12: false });
  // The customer of an order that was taken up comes back and asks for it by its name.
  const nome = nomeLivreDoPedido({ banco }, origemPedidoId) ?? `${VENDA_INTERROMPIDA} ${hora}`;
  const salvo = pedidos.salvar(nome);
  if (!salvo.ok) return salvo;
  const { numero } = salvo.dados;
  gravarConfiguracao(banco, CHAVE, String(numero));
  return { ok: true, dados: { numero } };
}

/** The order's number, until an operator has read of it. */
export function lerVendaInterrompida(banco: Banco): number | null {
  return lerNumero(banco, CHAVE, 0) || null;
}

export function esquecerVendaInterrompida(banco: Banco): void {
  gravarConfiguracao(banco, CHAVE, '');
}
