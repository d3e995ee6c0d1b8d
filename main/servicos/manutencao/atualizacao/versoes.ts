/**
 * Compares versions number by number, then by what follows the first hyphen.
 */
const partes = (versao: string) => {
  const [numeros = '', ...sufixo] = versao.split('-');
  return { numeros: numeros.split('.').map(Number), sufixo: sufixo.join('-') };
};

/** As in 1.10.0 over 1.9.2, and 1.10.0 over 1.10.0-beta.2. */
export function ehMaisNova(versao: string, que: string): boolean {
  const [uma, outra] = [partes(versao), partes(que)];
  for (const [posicao, numero] of uma.numeros.entries()) {
    const diferenca = numero - (outra.numeros[posicao] ?? 0);
    if (diferenca) return diferenca > 0;
  }
  // With equal numbers, the one without a suffix is newer; two without are equal, hence false.
  if (!uma.sufixo || !outra.sufixo) return !uma.sufixo && outra.sufixo !== '';
  // Numeric order puts beta.10 after beta.2.
  return uma.sufixo.localeCompare(outra.sufixo, 'en', { numeric: true }) > 0;
}
