/*
 * Opens the page over a scripted back end and goes to payment with F5. `pegarForma` types into the
 * field that has the keyboard, so the page must be open first.
 */
import { criarPdvFalso, type Roteiro } from '../../renderer/apoio/pdv-falso';
import { vendaQueRecebe } from '../../renderer/apoio/venda-que-recebe';
import { abrirPagina, digitar, tecla } from './pagina-aberta';

/** The payment screen of a sale of R$ 187,43. */
export async function pagar(roteiro: Roteiro = vendaQueRecebe()) {
  const falso = criarPdvFalso(roteiro);
  const { feitas } = await abrirPagina(falso);
  await tecla('F5');
  // Keeps just the first argument of each call.
  const de = (nome: string) => feitas(nome).map(([primeiro]) => primeiro);
  return { ...falso, adicionados: () => de('venda.adicionarPagamento'), de };
}

export async function pegarForma(numero: number) {
  await digitar(String(numero));
  await tecla('Enter');
}
