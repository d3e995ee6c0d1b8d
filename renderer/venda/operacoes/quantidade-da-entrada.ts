const QUANTIDADE_VALIDA = /^[0-9]{1,7}(?:[.,][0-9]{1,3})?$/;

export const QUANTIDADE_INVALIDA = 'Quantidade inválida. Use apenas números, com até três casas.';

export const semBrancos = (texto: string) => texto.replace(/\s/g, '');

/** An empty field is no mistake: it means one unit, or a weight asked later. */
export const quantidadeValida = (texto: string) => texto === '' || QUANTIDADE_VALIDA.test(texto);

/** "3*789..." brings its own quantity; the field's doesn't count then. */
export const trazQuantidade = (texto: string) => /[*x]/i.test(texto);

export const comQuantidade = (quantidade: string, codigo: string) =>
  quantidade ? `${quantidade}*${semBrancos(codigo)}` : codigo;
