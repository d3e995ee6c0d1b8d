/*
 * Signs a thousand drawn notes with one certificate and hands the whole batch to the outside
 * tools, which must be installed.
 */
import { expect, test } from 'vitest';
import { abrirMaterial } from '../../main/servicos/fiscal/certificado/assinatura';
import { criarSorteio } from '../apoio/sorteio';
import { arquivoA1, emitirCertificado } from '../sefaz/certificados';
import { errosNaAssinatura, errosNoEsquema } from './esquema';
import { assinarNota } from './nota-assinada';
import { notaSorteada } from './notas';

test('writes notes that the official schema accepts, with a signature that another tool verifies', () => {
  const sortear = criarSorteio(16);
  const loja = emitirCertificado({ nome: 'LOJA DE TESTE:98765432000100' });
  // The certificate is alone in its chain, so its own PEM serves below as the root.
  const material = abrirMaterial(arquivoA1(loja, [loja], 'senha'), 'senha');
  // `i + 1` numbers the notes from 1 to 1000.
  const xmls = Array.from(
    { length: 1000 },
    (_, i) => assinarNota(notaSorteada(sortear, i + 1), material).xml,
  );
  expect(errosNoEsquema(xmls)).toBe('');
  expect(errosNaAssinatura(xmls, 'infNFe', loja.pem)).toBe('');
});
