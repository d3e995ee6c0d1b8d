import forge from 'node-forge';

export interface ArquivoCertificado {
  chave: forge.pki.rsa.PrivateKey | null;
  /** The holder's first, then the authorities' in the order of the file. */
  certificados: forge.pki.Certificate[];
}

/**
 * Opens an A1 certificate file. The runtime's own cryptography refuses the 40-bit RC2 of older ones,
 * which stores still hold.
 */
export function abrirArquivo(pfx: Uint8Array, senha: string): ArquivoCertificado {
  const asn1 = forge.asn1.fromDer(forge.util.createBuffer(Buffer.from(pfx).toString('binary')), false);
  const arquivo = forge.pkcs12.pkcs12FromAsn1(asn1, false, senha);
  const sacos = (tipo: string) => arquivo.getBags({ bagType: tipo })[tipo] ?? [];

  const chave = sacos(forge.pki.oids.pkcs8ShroudedKeyBag!).find(({ key }) => key)?.key ?? null;
  const certificados = sacos(forge.pki.oids.certBag!).flatMap(({ cert }) => cert ?? []);
  const doTitular = (certificado: forge.pki.Certificate) =>
    chave !== null && (certificado.publicKey as forge.pki.rsa.PublicKey).n.equals(chave.n);
  return {
    chave,
    certificados: [
      ...certificados.filter(doTitular),
      ...certificados.filter(certificado => !doTitular(certificado)),
    ],
  };
}
