/*
 * Answers the page's look-ups of products, customers and payment methods with queries on the local
 * database, and tells whether a scanned code is a scale label. Nothing is written or kept here.
 */
import { decodificarEtiqueta } from '../../compartilhado/etiqueta-balanca';
import type { Banco } from '../dados/conexao';
import * as consultas from '../dados/consultas';
import type { Tratadores } from './contrato';
import { comoTexto } from './identidade';

export function tratadoresDoCatalogo(banco: Banco): Tratadores<'catalogo'> {
  return {
    buscarProdutos: (_, termo) => consultas.buscarProdutos(banco, termo),
    // An offset that is no number becomes 0. A limit that is no number, or is 0, becomes 30, so a
    // page can't ask for zero rows.
    pesquisarProdutos: (_, termo, offset, limite) =>
      consultas.pesquisarProdutos(banco, comoTexto(termo), Number(offset) || 0, Number(limite) || 30),
    listarProdutos: (_, pagina, porPagina) => consultas.listarProdutos(banco, pagina, porPagina),
    buscarClientes: (_, termo) => consultas.buscarClientes(banco, termo),
    listarClientes: (_, pagina, porPagina) => consultas.listarClientes(banco, pagina, porPagina),
    finalizadoras: () => consultas.listarFinalizadoras(banco),
    detalheProduto: (_, produtoId) => consultas.detalheProduto(banco, produtoId),
    detalheProdutoPorCodigo: (_, codigo) => consultas.detalheProdutoPorCodigo(banco, comoTexto(codigo)),
    etiquetaBalanca: (_, codigo) => {
      // The masks are read on every call, so changed ones apply to the next scan.
      const leitura = decodificarEtiqueta(codigo, consultas.mascarasBalanca(banco));
      // A misread label is still a label: nobody should be asked for its quantity.
      return leitura.ok || leitura.motivo === 'DIGITO_VERIFICADOR';
    },
  };
}
