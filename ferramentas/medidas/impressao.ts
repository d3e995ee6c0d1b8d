/*
 * Measures a receipt twice: turned into printer bytes, and stored and sent until the last byte
 * arrives. A local TCP server plays the printer, and both the print service and a plain socket
 * send to it. The clock stops on the server's byte count, not when the sender says it is done.
 * That works only while both sides send as many bytes as renderizar gives for the default profile.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import type { ItemVenda, PagamentoVenda } from '../../compartilhado/api';
import { PERFIL_PADRAO, renderizar } from '../../main/hardware/escpos';
import { ImpressoraEscPos } from '../../main/hardware/impressora-escpos';
import { TransporteRede } from '../../main/hardware/transportes';
import { ServicoImpressao } from '../../main/servicos/documentos/impressao';
import { montarCupomTermico } from '../../main/servicos/documentos/termico/cupom-termico';
import { cronometrar, type Medida } from '../medir-linha';

const CUPONS = 300;

/** Sixty lines on paper. */
function montarCupom(): string {
  // 1250 thousandths at 1999 cents make 2498.75, rounded to 2499; 36 such lines give the total of
  // 89,964.
  const itens = Array.from({ length: 36 }, (_, i) => ({
    sequencia: i + 1,
    codigoProduto: 7891000 + i,
    descricao: `Pão de açúcar nº ${i} maçã e limão`,
    unidadeSigla: 'UN',
    quantidadeMilesimos: 1250,
    precoUnitarioCentavos: 1999,
    totalCentavos: 2499,
  }));
  const pagamento = { finalizadoraNome: 'Dinheiro', parcelas: 1, valorCentavos: 89_964 };
  return montarCupomTermico(
    57,
    '2026-03-01T12:00:00.000Z',
    itens as ItemVenda[],
    [pagamento as PagamentoVenda],
    {
      clienteNome: null,
      cpfNaNota: null,
      subtotalCentavos: 89_964,
      descontoTotalCentavos: 0,
      totalCentavos: 89_964,
      trocoCentavos: 0,
    },
    false,
    {
      nome: 'Mercado',
      cnpj: '11.222.333/0001-81',
      inscricaoEstadual: '',
      endereco: 'Rua A, 1',
      telefone: '(11) 3333-4444',
    },
    'Maria',
    'Caixa 01',
  );
}

/** A printer that only counts: answers when as many bytes have arrived as were asked for. */
async function ligarContador() {
  // One count for all connections, so only one sender may be active at a time.
  let recebidos = 0;
  // Until the first aoReceber no amount is enough, so early bytes end no wait.
  let esperados = Infinity;
  let chegou = () => {};
  const servidor = createServer(socket =>
    socket.on('data', bytes => {
      // TCP may split a receipt into several pieces, so their lengths are added up.
      recebidos += bytes.length;
      if (recebidos >= esperados) chegou();
    }),
  ).listen(0, '127.0.0.1');
  // Port 0 lets the system choose, and the number is known only once the server listens.
  await once(servidor, 'listening');
  return {
    porta: (servidor.address() as AddressInfo).port,
    // Call it before sending, as it sets the count back to zero. A second call replaces the first,
    // whose promise would then stay open.
    aoReceber(quantos: number): Promise<void> {
      recebidos = 0;
      esperados = quantos;
      return new Promise(pronto => {
        chegou = pronto;
      });
    },
    desligar: () => servidor.close(),
  };
}

/** A receipt, from its text to the printer's last byte: stored first, so that no power cut loses it. */
const medir: Medida = async ({ banco }) => {
  const cupom = montarCupom();
  const bytes = renderizar(cupom, PERFIL_PADRAO);
  const contador = await ligarContador();
  const impressora = new ImpressoraEscPos(new TransporteRede('127.0.0.1', contador.porta));
  const impressao = new ServicoImpressao(banco, { impressora });
  // Without the delay that gathers small writes, the reference sends its bytes at once.
  const socket = connect(contador.porta, '127.0.0.1').setNoDelay();
  // Both connections are open before the first round, so connecting is in neither figure.
  await Promise.all([once(socket, 'connect'), impressora.abrir()]);

  const tempos: number[] = [];
  const referencia: number[] = [];
  const ateOFim = async (enviar: () => unknown) => {
    const fim = contador.aoReceber(bytes.length);
    const inicio = performance.now();
    const envio = enviar();
    await fim;
    const tempo = performance.now() - inicio;
    // Awaited after the time is taken: what the service still does once the bytes have arrived is
    // not counted, but must end before the next round.
    await envio;
    return tempo;
  };
  for (let vez = 0; vez < CUPONS; vez++) {
    tempos.push(await ateOFim(() => impressao.imprimir('Cupom da venda', cupom)));
    referencia.push(await ateOFim(() => socket.write(bytes)));
  }
  // The clients go first, since a closing server waits for its open connections.
  impressao.encerrar();
  await impressora.fechar();
  socket.destroy();
  contador.desligar();

  const vezes = Array<null>(CUPONS).fill(null);
  return [
    {
      nome: 'impressão: cupom de 60 linhas em bytes',
      tempos: cronometrar(vezes, () => renderizar(cupom, PERFIL_PADRAO)),
      referencia: { nome: 'o mesmo texto em UTF-8', tempos: cronometrar(vezes, () => Buffer.from(cupom)) },
      limite: { ms: 1 },
    },
    {
      nome: 'impressão: cupom guardado e na impressora',
      tempos,
      referencia: { nome: 'os mesmos bytes num socket', tempos: referencia },
      limite: { ms: 50 },
    },
  ];
};
export default medir;
