// Usage: npm run impressora [-- port]. Shows what a thermal printer would print.
import { createInterface } from 'node:readline';
import { desenhar } from './desenho';
import { ImpressoraDeTeste } from './impressora-de-teste';

const porta = Number(process.argv[2] ?? 9100);
/**
 * `isTTY` is undefined when the output goes to a file or a pipe; the lines then carry no colour
 * codes.
 */
const cores = process.stdout.isTTY === true;
const impressora = await ImpressoraDeTeste.ligar(porta, impresso => {
  for (const linha of desenhar(impresso, cores)) console.log(linha);
});
console.log(`Impressora térmica em 127.0.0.1:${impressora.porta}. Ctrl+C desliga.`);
console.log('Ligue-a ao caixa em Configurações deste caixa (Ctrl+H), como impressora de rede.');
console.log('Enter depois da letra: p acaba o papel ou põe bobina nova, t abre ou fecha a tampa.');

// A letter counts only after Enter, since readline gives whole lines.
for await (const linha of createInterface({ input: process.stdin })) {
  const tecla = linha.trim().toLowerCase();
  // Switches between full and finished only; `pouco` is not reached from the keyboard.
  if (tecla === 'p') impressora.papel = impressora.papel === 'acabou' ? 'cheio' : 'acabou';
  if (tecla === 't') impressora.tampaAberta = !impressora.tampaAberta;
  // Shows the state after any line, so an unknown letter or a bare Enter just reports it.
  console.log(`Papel: ${impressora.papel}. Tampa: ${impressora.tampaAberta ? 'aberta' : 'fechada'}.`);
}
