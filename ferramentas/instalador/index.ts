// Builds one set-up for Windows per edition, each in the folder that its update feed has:
// npm run instalador [trelvo-balcao ...]

import { execFileSync } from 'node:child_process';
import { statSync } from 'node:fs';
import path from 'node:path';
import { metadadosDoPrograma } from '../../main/edicao';
import { noCaminho } from '../../main/plataforma/achar-navegador.mjs';
import { RAIZ } from '../preparar.mjs';
import { variantes } from './edicoes';
import { empacotar } from './empacotar';
import { montarPrograma } from './montar';

const {
  PDV_CHAVE_ATUALIZACAO: chave = '',
  PDV_FEED_PADRAO: feed = '',
  PDV_ASSINADOR: assinador = '',
} = process.env;
const SAIDA = path.join(RAIZ, 'instaladores');
const PROGRAMA = path.join(SAIDA, 'programa');

const { name, version, enderecoRetaguarda } = metadadosDoPrograma() as Record<string, string>;

const faltam = Object.entries({ makensis: 'nsis', 'x86_64-w64-mingw32-gcc': 'gcc-mingw-w64-x86-64' })
  .filter(([programa]) => !noCaminho(programa))
  .map(([, pacote]) => pacote);
if (faltam.length > 0) {
  console.error(`Falta instalar: ${faltam.join(', ')} (no Debian: apt-get install ${faltam.join(' ')}).`);
  process.exit(1);
}
if (feed && !/^https:\/\/.+\/canal\/estavel\/$/.test(feed)) {
  console.error('PDV_FEED_PADRAO precisa começar com https:// e terminar com /canal/estavel/.');
  process.exit(1);
}

const pedidas = process.argv.slice(2);
const escolhidas = variantes(name!).filter(
  ({ arquivo }) => pedidas.length === 0 || pedidas.includes(arquivo),
);
if (escolhidas.length === 0) {
  console.error(
    `Não existe: ${pedidas.join(', ')}. Há ${variantes(name!)
      .map(v => v.arquivo)
      .join(', ')}.`,
  );
  process.exit(1);
}

await montarPrograma(PROGRAMA);
if (assinador) {
  for (const arquivo of ['pdv.exe', 'recursos/impressora.exe'])
    execFileSync(assinador, [path.join(PROGRAMA, arquivo)], { stdio: 'inherit' });
}
const opcoes = {
  versao: version!,
  enderecoRetaguarda: enderecoRetaguarda!,
  programa: PROGRAMA,
  saida: SAIDA,
  feed,
  chave,
  assinador,
  compressao: 'lzma',
};
for (const instalador of await Promise.all(escolhidas.map(variante => empacotar(variante, opcoes))))
  console.log(`${path.relative(RAIZ, instalador)} (${Math.round(statSync(instalador).size / 1e6)} MB)`);

if (!chave) console.warn('Sem PDV_CHAVE_ATUALIZACAO: estes programas não se atualizam sozinhos.');
if (!feed) console.warn('Sem PDV_FEED_PADRAO: estes programas não sabem onde procurar atualizações.');
if (!assinador) console.warn('Sem PDV_ASSINADOR: o Windows vai avisar que o programa não é conhecido.');
