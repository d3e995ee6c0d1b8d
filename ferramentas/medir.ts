// Usage: npm run medir [-- area ...], an area being the name of a file in medidas/.
import { readdirSync } from 'node:fs';
import { criarBase } from './medir-base';
import { dentroDoLimite, formatarTabela, type Linha, type Medida } from './medir-linha';

const pasta = new URL('./medidas/', import.meta.url);
const existentes = readdirSync(pasta).map(arquivo => arquivo.replace(/\.ts$/, ''));
const pedidas = process.argv.length > 2 ? process.argv.slice(2) : existentes;
const desconhecidas = pedidas.filter(area => !existentes.includes(area));
if (desconhecidas.length > 0) {
  console.error(`Sem medida: ${desconhecidas.join(', ')}. Há: ${existentes.join(', ')}.`);
  process.exit(2);
}

console.log('Preenchendo 130 mil produtos e 300 mil vendas…');
const base = criarBase();
// Also when interrupted: the folder takes 700 MB.
process.on('exit', () => base.fechar());
process.on('SIGINT', () => process.exit(130));

const linhas: Linha[] = [];
for (const area of pedidas) {
  try {
    const { default: medir } = (await import(new URL(`${area}.ts`, pasta).href)) as { default: Medida };
    linhas.push(...(await medir(base)));
  } catch (erro) {
    // One area that breaks does not cost the minutes that the others took.
    console.error(`A medida "${area}" falhou:`, erro);
    process.exitCode = 1;
  }
}
console.log(formatarTabela(linhas));
if (!linhas.every(dentroDoLimite)) process.exitCode = 1;
