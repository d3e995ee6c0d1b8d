// Usage: npm run sefaz [-- port]. A tax authority for the demo terminal, which gets what it needs to issue notes.
import { createInterface } from 'node:readline';
import { abrirBanco, type Banco } from '../../main/dados/conexao';
import { aplicarSeed, catalogoVazio } from '../../main/dados/seed';
import { gravarConfiguracao, lerConfiguracao } from '../../main/hardware/configuracao';
import { ID_IMPRESSORA } from '../../main/hardware/dispositivos';
import { lerAmbiente } from '../../main/processo/ambiente';
import { desenhar } from '../impressora/desenho';
import { ImpressoraDeTeste } from '../impressora/impressora-de-teste';
import { type ChamadaSefaz, iniciarSefaz } from '.';
import { criarCertificados } from './certificados';
import type { ComportamentoSefaz } from './simulado';
import { CNPJ_DA_LOJA, esquecerPacote, notasAceitas, prepararTerminal } from './terminal';

const PORTA_DA_IMPRESSORA = 9100;

/**
 * Must be listening before the terminal is prepared, because the addresses handed over are filled
 * in only once the port is known. The port is the first argument, or 9443.
 */
const sefaz = await iniciarSefaz({
  porta: Number(process.argv[2] ?? 9443),
  certificados: criarCertificados(CNPJ_DA_LOJA),
});
const { caminhoBanco } = lerAmbiente();
/**
 * Opens the database for one job and closes it even when the job throws, so it isn't held between
 * jobs. The job has to be synchronous: a promise would outlive the connection.
 */
const noTerminal = <T>(trabalho: (banco: Banco) => T): T => {
  const banco = abrirBanco(caminhoBanco);
  try {
    return trabalho(banco);
  } finally {
    banco.close();
  }
};
/**
 * True only when the printer entry was written here; on exit that decides whether it is removed
 * again.
 */
const impressoraEmprestada = noTerminal(banco => {
  if (catalogoVazio(banco)) aplicarSeed(banco);
  prepararTerminal(banco, sefaz);
  // The authority starts with an empty memory. Without this, a number used in an earlier run would
  // be free again and an old note couldn't be marked as cancelled.
  for (const nota of notasAceitas(banco)) sefaz.autoridade.lembrar(nota);
  if (lerConfiguracao(banco, ID_IMPRESSORA)) return false;
  const rede = { host: '127.0.0.1', porta: PORTA_DA_IMPRESSORA };
  gravarConfiguracao(banco, ID_IMPRESSORA, 'IMPRESSORA_TERMICA', 'REDE', rede, true);
  return true;
});
// With the port taken, "npm run impressora" is on and shows the paper.
const impressora = await ImpressoraDeTeste.ligar(PORTA_DA_IMPRESSORA, impresso => {
  // `desenhar` is told whether the output is a real terminal or a pipe or file.
  for (const linha of desenhar(impresso, process.stdout.isTTY === true)) console.log(linha);
}).catch(() => null);

const comandos: Record<string, (argumento: string) => ComportamentoSefaz> = {
  normal: () => ({ tipo: 'AUTORIZA' }),
  fora: () => ({ tipo: 'SEM_CONEXAO' }),
  parada: () => ({ tipo: 'PARALISADO' }),
  perder: () => ({ tipo: 'ENVIA_E_SOME' }),
  // "recusar 539" refuses with 539; a missing, zero or non-numeric code falls back to 778.
  recusar: codigo => ({ tipo: 'REJEITA', codigo: Number(codigo) || 778 }),
};

console.log(`SEFAZ de teste em ${new URL(sefaz.enderecos.autorizacao).origin}, para o caixa de demonstração em ${caminhoBanco}
Feche o caixa, se estiver aberto, abra-o com "npm start" em outro terminal e venda: a nota sai autorizada e o DANFE aparece aqui.
Comandos: ${Object.keys(comandos).join(', ')} (Ctrl+C encerra)`);

const contar = ({ operacao, resposta }: ChamadaSefaz) => {
  // An answer can hold several statuses, the batch's before the note's, so the last one counts.
  // The slice drops the seven characters of the opening tag: `<cStat>100` becomes 100.
  const codigo = resposta
    ?.match(/<cStat>\d+/g)
    ?.at(-1)
    ?.slice(7);
  const motivo = resposta
    ?.match(/<xMotivo>[^<]*/g)
    ?.at(-1)
    ?.slice(9);
  console.log(`${operacao}: ${resposta ? `${codigo} ${motivo}` : 'sem resposta'}`);
};
const relogio = setInterval(() => {
  // `splice(0)` empties the very array that the server pushes to, so each call is printed once and
  // the list doesn't grow.
  for (const chamada of sefaz.chamadas.splice(0)) contar(chamada);
}, 200);

const teclado = createInterface({ input: process.stdin });
teclado.on('line', linha => {
  const [nome = '', argumento = ''] = linha.trim().split(/\s+/);
  // `Object.hasOwn` keeps words such as "constructor" from finding something inherited.
  const comando = Object.hasOwn(comandos, nome) ? comandos[nome] : undefined;
  // Holds until the next command. An empty line changes nothing and prints nothing.
  if (comando) sefaz.autoridade.definirComportamento(comando(argumento));
  if (nome) console.log(comando ? `De agora em diante: ${linha.trim()}.` : `Comando desconhecido: ${nome}`);
});
// A handler for SIGINT takes away Node's default exit, so the process ends only after the timer,
// keyboard, printer and server are all released. As it is registered once, a second Ctrl+C ends it
// at once.
process.once('SIGINT', () => {
  clearInterval(relogio);
  teclado.close();
  noTerminal(banco => {
    // Nobody answers any more: the demo's next sale would wait for it, and its note go into contingency.
    esquecerPacote(banco);
    // A printer that was configured beforehand stays.
    if (impressoraEmprestada) banco.prepare('DELETE FROM dispositivo_local WHERE id = ?').run(ID_IMPRESSORA);
  });
  // Null when the port was taken at the start, and then there is nothing to switch off.
  void impressora?.desligar();
  void sefaz.fechar();
});
