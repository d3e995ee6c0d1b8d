import { X509Certificate } from 'node:crypto';
import { parentPort } from 'node:worker_threads';
import { listas } from './autoridades';

/** Windows also keeps authorities below these, long after they ran out, and they would take the place of valid ones. */
function ehRaiz(pem: string): boolean {
  const { issuer, subject } = new X509Certificate(pem);
  return issuer === subject;
}

parentPort!.postMessage(listas.getCACertificates!('system').filter(ehRaiz));
