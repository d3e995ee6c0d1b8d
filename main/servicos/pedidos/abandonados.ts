// A new quote is saved here only once the store server has it. What the operator gives up in between, or loses with
// the power, is taken back there: no register may sell it. The list is kept on disk for that. What another terminal
// has changed by then is that one's.

import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { ErroServidorLoja } from '../loja-rede';
import { lerPedido } from './modelo';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';

const CHAVE = 'davsEnviadosSemGravar';

const lerLista = (banco: Banco) => lerConfiguracao(banco, CHAVE, '').split(' ').filter(Boolean);

/** Before the first try. */
export function anotarEnvio(banco: Banco, id: string): void {
  const ids = lerLista(banco);
  if (!ids.includes(id)) gravarConfiguracao(banco, CHAVE, [...ids, id].join(' '));
}

/** On the transaction that saves it. */
export function esquecerEnvio(banco: Banco, id: string): void {
  const ids = lerLista(banco);
  if (ids.includes(id)) gravarConfiguracao(banco, CHAVE, ids.filter(outro => outro !== id).join(' '));
}

export async function descartarAbandonados(nucleo: NucleoPedidos): Promise<void> {
  const { banco, terminalId } = nucleo;
  const loja = lojaConfigurada(nucleo);
  if (!loja) return;
  for (const id of lerLista(banco)) {
    // On its way, or on screen for another try.
    if (nucleo.gravacaoEmAndamento || id === nucleo.idDavPendente) continue;
    // Told twice at a time, the refusal of the older word would pass for the end of it.
    if (nucleo.desistindo.has(id)) continue;
    nucleo.desistindo.add(id);
    try {
      if (!lerPedido(banco, id)) await loja.desistir(id, terminalId);
    } catch (erro) {
      if (!(erro instanceof ErroServidorLoja)) return;
      const resolvido = erro.status === 404 || (erro.status === 409 && erro.situacao !== 'EM_USO');
      if (!resolvido) continue;
    } finally {
      nucleo.desistindo.delete(id);
    }
    esquecerEnvio(banco, id);
  }
}
