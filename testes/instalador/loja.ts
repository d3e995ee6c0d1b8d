/*
 * Sets up the surroundings of a register under wine and hands back the printer, a way to pair a
 * database with them, and a way to shut them down. The scale and the printer appear as COM8 and
 * COM9, the printer through a relay between its socket and a serial cable. The back office is
 * reached through a TLS server whose authority is written into wine's registry. `ligarCaixa` then
 * stores these ports and that address in the register's database.
 */
import { X509Certificate } from 'node:crypto';
import { symlinkSync } from 'node:fs';
import { type AddressInfo, connect } from 'node:net';
import path from 'node:path';
import { pipeline } from 'node:stream';
import { createServer } from 'node:tls';
import forge from 'node-forge';
import type { Banco } from '../../main/dados/conexao';
import { gravarConfiguracao } from '../../main/hardware/configuracao';
import { gravarIdentidade } from '../../main/servicos/identidade/identidade';
import { PortaSerialDeTeste } from '../apoio/porta-serial';
import { identidadePareada } from '../apoio/retaguarda';
import { BalancaDeTeste } from '../balanca/balanca-de-teste';
import { ImpressoraDeTeste } from '../impressora/impressora-de-teste';
import { iniciarRetaguarda } from '../retaguarda';
import { emitirCertificado } from '../sefaz/certificados';

/**
 * What a register under wine works with: a scale and a printer on serial ports, and a back office behind an
 * antivirus, which only Windows trusts.
 */
export async function abrirLoja(
  pastaDoWine: string,
  wine: (...argumentos: string[]) => Promise<number | null>,
) {
  const balanca = await BalancaDeTeste.noCabo();
  const impressora = await ImpressoraDeTeste.ligar();
  const cabo = await PortaSerialDeTeste.ligar();
  // Joins the printer's socket to the cable in both directions, so that its status answers also
  // get back to the register.
  const papel = connect(impressora.porta, '127.0.0.1').on('data', bytes => cabo.enviar(bytes));
  cabo.aoReceber = bytes => papel.write(bytes);
  const { caminho } = balanca.endereco as { caminho: string };
  // wine takes its COM ports from links in `dosdevices`; the names must match the ports that
  // `ligarCaixa` stores.
  symlinkSync(caminho, path.join(pastaDoWine, 'dosdevices/com8'));
  symlinkSync(cabo.caminho, path.join(pastaDoWine, 'dosdevices/com9'));

  // Adds a certificate to the current user's store. The key is named by the SHA-1 fingerprint
  // without colons, and the value is three 32-bit numbers followed by the certificate in DER: one
  // of 800 bytes gives a value of 812, with 800 as the third number.
  const confiar = (pem: string, lista: 'Root' | 'CA') => {
    const { raw, fingerprint } = new X509Certificate(pem);
    const chave = `HKCU\\Software\\Microsoft\\SystemCertificates\\${lista}\\Certificates\\${fingerprint.replaceAll(':', '')}`;
    const cabecalho = Buffer.from(new Uint32Array([32, 1, raw.length]).buffer);
    const valor = Buffer.concat([cabecalho, raw]);
    return wine('reg', 'add', chave, '/v', 'Blob', '/t', 'REG_BINARY', '/d', valor.toString('hex'));
  };
  const retaguarda = await iniciarRetaguarda();
  const raiz = emitirCertificado({ nome: 'Antivírus', uso: 'autoridade' });
  const abaixo = emitirCertificado({ nome: 'Antivírus neste computador', uso: 'autoridade', emissor: raiz });
  const { chavePem: key, pem } = emitirCertificado({ nome: 'localhost', uso: 'servidor', emissor: abaixo });
  // Sends its own certificate and the one in between, so a client needs to trust only the root.
  // What it decrypts goes on to the back office's port.
  const antivirus = createServer({ key, cert: pem + abaixo.pem }, conexao => {
    const servidor = connect(Number(new URL(retaguarda.url).port), '127.0.0.1');
    // One pipeline carries both directions and destroys both sockets if either fails. The empty
    // callback is required and lets a broken connection pass quietly.
    pipeline(conexao, servidor, conexao, () => {});
  });
  await new Promise<void>(pronto => antivirus.listen(0, '127.0.0.1', pronto));
  await confiar(raiz.pem, 'Root');
  // Windows also keeps what such an authority had before.
  abaixo.certificado.validity.notAfter = new Date('2021-01-01');
  // The new date makes the old signature invalid, so it is signed again. The server keeps sending
  // the earlier, valid copy; the store gets an expired one with the same name and key.
  abaixo.certificado.sign(raiz.chave, forge.md.sha256.create());
  await confiar(forge.pki.certificateToPem(abaixo.certificado), 'CA');

  return {
    impressora,
    // Writes to the database directly, so the caller does this while the program is closed and
    // closes the database afterwards.
    ligarCaixa(banco: Banco) {
      const url = `https://127.0.0.1:${(antivirus.address() as AddressInfo).port}`;
      gravarIdentidade(banco, identidadePareada({ url, token: retaguarda.token }));
      const na = (porta: string) => ({ serial: { porta } });
      gravarConfiguracao(banco, 'balanca-checkout', 'BALANCA', 'SERIAL', na('COM8'), true);
      gravarConfiguracao(banco, 'impressora-termica', 'IMPRESSORA_TERMICA', 'SERIAL', na('COM9'), true);
    },
    async fechar() {
      antivirus.close();
      // One after another; ending the printer also ends the relay's socket.
      for (const aparelho of [balanca, cabo, impressora]) await aparelho.desligar();
      await retaguarda.fechar();
    },
  };
}
