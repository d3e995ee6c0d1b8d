import { setTimeout } from 'node:timers/promises';
import type { HashesDoCatalogo } from '../main/servicos/loja-rede/balcao/catalogo';
import {
  baixarDelta,
  pedirAtualizacaoDaRetaguarda,
  type ServidorDoBalcao,
} from '../main/servicos/loja-rede/balcao/chamadas';

// A counter that asks for the changes again and again, with all its hashes. It is another computer, and so a process
// of its own: threads of one process hold each other up whenever they take memory.
const [servidor, vezes] = JSON.parse(process.argv[2]!) as [ServidorDoBalcao, number];
let hashes: HashesDoCatalogo = {};
for (let vez = 0; vez < vezes; vez++) {
  await pedirAtualizacaoDaRetaguarda(servidor);
  const delta = await baixarDelta(servidor, '', hashes);
  if (delta && delta !== 'antigo') hashes = delta.hashes;
  await setTimeout(200);
}
process.send?.(Object.keys(hashes.produto ?? {}).length);
