// A register whose every sale takes a note, for whoever wants to pull its plug. Its clock goes wrong now and then,
// and what people ask of the notes comes in the middle of everything. Prints the number of each sale once it was
// answered; with "acertar" it sells no more and ends when every note is settled. Between two sales it moves the clock
// on that it shares with the tax authority.
import { writeSync } from 'node:fs';
import { setTimeout as esperar } from 'node:timers/promises';
import { criarContexto } from '../../main/contexto';
import { criarSorteio } from '../apoio/sorteio';
import { RelogioComum } from './relogio';

const MINUTO = 60_000;

const [, , caminhoBanco = '', semente = '', arquivoDoRelogio = '', modo = ''] = process.argv;
const sortear = criarSorteio(Number(semente));
const relogio = new RelogioComum(arquivoDoRelogio);
let desvioMs = 0;

const Relogio = Date;
globalThis.Date = class extends Relogio {
  constructor(valor?: number) {
    super(valor ?? Date.now());
  }
  static override now() {
    return Relogio.now() + relogio.adiantadoMs + desvioMs;
  }
} as DateConstructor;
const cronometro = performance.now.bind(performance);
performance.now = () => cronometro() + relogio.adiantadoMs;

const { venda, caixa, sessao, fiscal } = criarContexto({
  caminhoBanco,
  versao: 'teste',
  identidadeDesenvolvimento: true,
});
const notas = fiscal.repositorioDeNotas();
const exigir = (resposta: { ok: true } | { ok: false; erro: string }) => {
  if (!resposta.ok) throw new Error(resposta.erro);
};

if (modo === 'acertar') {
  const resta = () => {
    const { pendentes, rejeitadas } = notas.resumo('');
    const cancelamentos = notas.comCancelamentoEmAberto(new Date(Date.now() + 60 * MINUTO)).length;
    return pendentes + rejeitadas + cancelamentos + notas.aSincronizar().length > 0;
  };
  for (let passada = 0; resta(); passada++) {
    if (passada > 100) throw new Error(`Notas sem fim: ${JSON.stringify(notas.resumo(''))}`);
    await fiscal.processarFila();
    for (const { id } of notas.listar({ status: ['REJEITADA'] })) await fiscal.processarNota(id);
    relogio.avancar(5 * 60);
  }
  process.exit(0);
}

exigir(sessao.entrar(1, '7351'));
if (!caixa.sessaoAberta()) exigir(await caixa.abrir(0));
for (;;) {
  if (sortear(30) === 0) desvioMs = (sortear(40) - 20) * MINUTO;
  else if (sortear(3) === 0) desvioMs = 0;
  for (let item = sortear(3); item >= 0; item--)
    exigir(venda.lancarEntrada(`${1 + sortear(3)}*${1 + sortear(12)}`));
  const valorCentavos = venda.estado().totalCentavos + sortear(500);
  exigir(venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos }));
  const resposta = await venda.finalizar();
  exigir(resposta);
  if (resposta.ok) writeSync(1, `${resposta.dados.numeroLocal}\n`);
  await esperar(sortear(60));
  relogio.avancar(sortear(30));
  // The queue's own timer knows nothing of this clock.
  if (sortear(2) === 0) void fiscal.processarFila().catch(() => {});
  // Nobody waits for these, and a refusal is one of their answers.
  const [alguma] = notas.listar({ limite: 1 + sortear(10) }).slice(-1);
  const [recusada = alguma] = notas.listar({ status: ['REJEITADA'], limite: 1 });
  const pedidos = [
    () => fiscal.transmitirPendentes(),
    () => fiscal.cancelar(alguma!.id, 'Cliente desistiu da compra', null),
    () => fiscal.reenviar(alguma!.id),
    () => fiscal.reenviar(recusada!.id),
  ];
  void pedidos[sortear(12)]?.().catch(() => {});
}
