// Usage: npm run balanca [-- port]. A checkout scale whose weight is typed.
import { createInterface } from 'node:readline';
import { BalancaDeTeste } from './balanca-de-teste';

const porta = Number(process.argv[2] ?? 9001);
const balanca = await BalancaDeTeste.naRede(porta);
// `Number` drops the leading zero: "01250" is shown as 1250 g.
console.log(`Balança em 127.0.0.1:${porta}, com ${Number(balanca.corpo)} g. Ctrl+C desliga.`);
console.log('Ligue-a ao caixa em Configurações deste caixa (Ctrl+H), como balança de rede.');
console.log('Digite o peso em gramas, I para oscilando ou S para sobrecarga, e Enter.');

// The open server keeps the process running even after the input ends.
for await (const linha of createInterface({ input: process.stdin })) {
  const corpo = linha.trim().toUpperCase();
  if (!/^(\d{1,5}|I|S)$/.test(corpo)) continue;
  // The scale's body has five characters: "750" becomes "00750", and "i" becomes "IIIII".
  balanca.corpo = /\d/.test(corpo) ? corpo.padStart(5, '0') : corpo.repeat(5);
  console.log(`A balança mostra ${balanca.corpo}.`);
}
