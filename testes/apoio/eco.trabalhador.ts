/*
 * Posts back its start data and a new id's length, once.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { uuidV7 } from '../../main/util/identificadores';

parentPort?.postMessage({ workerData, id: uuidV7().length });
