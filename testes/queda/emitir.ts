// A register whose every sale takes a note, for whoever wants to pull its plug. Its clock goes wrong now and then,
// and what people ask of the notes comes in the middle of everything. Prints the number of each sale once it was
// answered; with "acertar" it sells no more and ends when every note is settled.
import { writeSync } from 'node:fs';
import { setTimeout as esperar } from 'node:timers/promises';
import { criarContexto } from '../../main/contexto';
import { criarSorteio } from '../apoio/sorteio';

const [, , caminhoBanco = '', semente = '', adiantamento = '', modo = ''] = process.argv;
const sortear = criarSorteio(Number(semente));
const horaCerta = Number(adiantamento);
let adiantado = horaCerta;

const Relogio = Date;
globalThis.Date = class extends Relogio {
  constructor(valor?: number) {
    super(valor ?? Relogio.now() + adiantado);
  }
  static override now() {
    return Relogio.now() + adiantado;
  }
} as DateConstructor;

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
  // By now nothing that was sent before is still in work.
  adiantado += 2 * 60_000;
  const cronometro = performance.now.bind(performance);
  performance.now = () => cronometro() + 2 * 60_000;
  const resta = () => {
    const { pendentes, rejeitadas } = notas.resumo('');
    return pendentes + rejeitadas + notas.comCancelamentoEmAberto().length + notas.aSincronizar().length > 0;
  };
  while (resta()) {
    await fiscal.processarFila();
    for (const { id } of notas.listar({ status: ['REJEITADA'] })) await fiscal.processarNota(id);
    await esperar(20);
  }
  process.exit(0);
}

exigir(sessao.entrar(1, '7351'));
if (!caixa.sessaoAberta()) exigir(await caixa.abrir(0));
for (;;) {
  if (sortear(30) === 0) adiantado = horaCerta + (sortear(40) - 20) * 60_000;
  else if (sortear(3) === 0) adiantado = horaCerta;
  for (let item = sortear(3); item >= 0; item--)
    exigir(venda.lancarEntrada(`${1 + sortear(3)}*${1 + sortear(12)}`));
  const valorCentavos = venda.estado().totalCentavos + sortear(500);
  exigir(venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos }));
  const resposta = await venda.finalizar();
  exigir(resposta);
  if (resposta.ok) writeSync(1, `${resposta.dados.numeroLocal}\n`);
  await esperar(sortear(60));
  // Nobody waits for these, and a refusal is one of their answers.
  const [alguma] = notas.listar({ limite: 1 + sortear(10) }).slice(-1);
  const [recusada = alguma] = notas.listar({ status: ['REJEITADA'], limite: 1 });
  const pedidos = [
    () => fiscal.processarFila(),
    () => fiscal.processarFila(),
    () => fiscal.cancelar(alguma!.id, 'Cliente desistiu da compra', null),
    () => fiscal.reenviar(alguma!.id),
    () => fiscal.reenviar(recusada!.id),
  ];
  void pedidos[sortear(12)]?.().catch(() => {});
}
