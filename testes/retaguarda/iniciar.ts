/*
 * Runs the test back office as a program of its own, to try a register against it by hand. Each
 * line typed is a command with its argument: those of the families, and four more that set or
 * clear the server's failures. A timer prints the calls as they arrive.
 */
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { URL_DE_DESENVOLVIMENTO } from '../../main/servicos/ligacao-retaguarda/acesso';
import { iniciarRetaguarda } from '.';
import { CODIGO_DA_OUTRA_EMPRESA, CODIGO_DE_PAREAMENTO } from './terminais';

/**
 * A port given on the command line wins over that of the development URL.
 */
const porta = Number(process.argv[2] ?? new URL(URL_DE_DESENVOLVIMENTO).port);
const retaguarda = await iniciarRetaguarda(porta);

const comandos: Record<string, (argumento: string) => string> = {
  ...retaguarda.comandos,
  // The newest failure is looked at first and only one applies to a call: `atraso 500` followed by
  // `recusar` refuses at once, without the delay. Each lasts until `normal`.
  atraso: ms => {
    retaguarda.falhar({ atrasoMs: Number(ms) || 0 });
    return `Cada resposta demora ${Number(ms) || 0} ms.`;
  },
  recusar: erro => {
    retaguarda.falhar({ recusar: { status: 503, corpo: { erro: erro || 'Retaguarda em manutenção.' } } });
    return 'Toda chamada é recusada.';
  },
  perder: () => {
    retaguarda.falhar({ perderResposta: true });
    return 'Toda chamada é atendida e nenhuma resposta chega.';
  },
  normal: () => {
    retaguarda.semFalhas();
    return 'Tudo responde de novo.';
  },
};

console.log(`Retaguarda de teste em ${retaguarda.url}
Para abrir um caixa novo e pareá-lo com ela, feche antes o de demonstração e rode:
  PDV_EXIGIR_PAREAMENTO=1 PDV_BANCO=${path.join(tmpdir(), 'pdv-pareado', 'pdv.sqlite')} PDV_URL_RETAGUARDA=${retaguarda.url} npm start
Código de pareamento: ${CODIGO_DE_PAREAMENTO} (de outra empresa: ${CODIGO_DA_OUTRA_EMPRESA}). Cada um serve uma vez.
Comandos: ${Object.keys(comandos).join(', ')} (Ctrl+C encerra)`);

/**
 * How many calls were printed already. With 3 printed and 5 in the list, the next round prints the
 * last two.
 */
let mostradas = 0;
const relogio = setInterval(() => {
  for (const { rota, corpo } of retaguarda.chamadas.slice(mostradas)) {
    console.log(rota, corpo === null ? '' : JSON.stringify(corpo));
  }
  mostradas = retaguarda.chamadas.length;
}, 200);

const teclado = createInterface({ input: process.stdin });
teclado.on('line', linha => {
  const [nome = '', ...resto] = linha.trim().split(/\s+/);
  // Looks only at the object's own names, so typing `toString` is an unknown command and not a
  // call to the inherited method.
  const comando = Object.hasOwn(comandos, nome) ? comandos[nome] : undefined;
  if (nome) console.log(comando ? comando(resto.join(' ')) : `Comando desconhecido: ${nome}`);
});
// The timer, the reader and the server each keep the process alive, so all three must end. Since
// the handler runs once, a second Ctrl+C kills the process.
process.once('SIGINT', () => {
  clearInterval(relogio);
  teclado.close();
  void retaguarda.fechar();
});
