import { parentPort, workerData } from 'node:worker_threads';
import { abrirConexao } from '../main/dados/conexao';
import { iniciarRetaguarda } from '../testes/retaguarda';

// A back office with the large catalogue, in a thread of its own: its work must not count as the terminal's.
const retaguarda = await iniciarRetaguarda();
const catalogo = retaguarda.sincronizacao.catalogo('org-1');
catalogo.esvaziar();
const banco = abrirConexao(workerData as string);
catalogo.copiar(banco);
banco.close();
parentPort?.postMessage({ url: retaguarda.url, token: retaguarda.token });
