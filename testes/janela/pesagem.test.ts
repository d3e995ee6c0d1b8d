import { afterEach, expect, test, vi } from 'vitest';
import { gravarConfiguracao } from '../../main/hardware/configuracao';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';
import { BalancaDeTeste } from '../balanca/balanca-de-teste';

let programa: ProgramaAberto;
let balanca: BalancaDeTeste;
afterEach(async () => {
  await programa.fechar();
  await balanca.desligar();
});

test('weighs at the register for a cashier who may not type a weight, however fast', async () => {
  balanca = await BalancaDeTeste.naRede();
  programa = await abrirPrograma();
  const { apertar, digitar, bipar, ver, abrirCaixa } = await criarTeclado(programa);
  const { ctx, pagina } = programa;
  const { venda, dispositivos, banco } = ctx;
  const rede = { host: '127.0.0.1', ...balanca.endereco };
  gravarConfiguracao(banco, 'balanca-checkout', 'BALANCA', 'REDE', rede, true);
  await dispositivos.reconfigurar();
  await abrirCaixa();
  await ver('Venda vazia');

  await digitar('13');
  await ver('Peso: Banana Prata');
  balanca.corpo = 'IIIII';
  await apertar('F8');
  await ver('A balança ainda está oscilando.');
  balanca.corpo = '01250';
  await apertar('F8');
  await ver('Peso lido: 1,250 kg');

  // The scale takes its time, and the cashier none.
  balanca.pausaNoMeio = 300;
  for (const codigo of ['14', '15']) {
    await digitar(codigo);
    await apertar('F8');
  }
  await digitar('7891000100103');
  await expect
    .poll(() => venda.estado().itens.map(i => [i.codigoProduto, i.quantidadeMilesimos, i.origemPeso]))
    .toEqual([
      [13, 1250, 'BALANCA_CHECKOUT'],
      [14, 1250, 'BALANCA_CHECKOUT'],
      [15, 1250, 'BALANCA_CHECKOUT'],
      [1, 1000, null],
    ]);

  // The next goods lie on the scale when the key comes again, and once more after a code that sells nothing.
  const pesagens = balanca.pedidos;
  await digitar('16');
  await apertar('F8', 'F8');
  await expect.poll(() => balanca.pedidos).toBe(pesagens + 1);
  balanca.corpo = '00300';
  await ver('Queijo Mussarela');
  await digitar('99');
  await apertar('F8');
  await ver('O último código não entrou na venda');
  await pagina.keyboard.type('17');
  await apertar('F8');
  await ver('Confirme o código com Enter');
  expect(balanca.pedidos).toBe(pesagens + 1);
  expect(venda.estado().itens.at(-1)?.quantidadeMilesimos).toBe(1250);

  // With the next code waiting already, the key pressed twice leaves it to the goods that come to lie there.
  await apertar('Backspace', 'Backspace', 'F4');
  await expect.poll(() => venda.estado().itens).toEqual([]);
  const lancar = venda.lancarEntrada.bind(venda);
  let destravar = () => {};
  const trava = new Promise<void>(pronto => {
    destravar = pronto;
  });
  vi.spyOn(venda, 'lancarEntrada').mockImplementationOnce(
    (...dados) => trava.then(() => lancar(...dados)) as never,
  );
  // What is sold by the kilo may have a barcode too.
  const pao = banco.prepare('SELECT id FROM produto WHERE codigo = 17').pluck().get();
  banco.prepare('UPDATE codigo_barras_produto SET produto_id = ? WHERE codigo = ?').run(pao, '7891000900101');
  for (const codigo of ['7891000100103', '16']) await digitar(codigo);
  await bipar('7891000900101');
  // So short a code may go on: its Enter waits a little.
  await new Promise(passou => setTimeout(passou, 300));
  destravar();
  await ver('Peso: Queijo Mussarela');
  await apertar('F8', 'F8');
  await ver('Peso: Pão Francês');
  await new Promise(passou => setTimeout(passou, 1000));
  expect(balanca.pedidos).toBe(pesagens + 2);
  balanca.corpo = '00450';
  await apertar('F8');
  await expect
    .poll(() =>
      venda
        .estado()
        .itens.map(i => [i.codigoProduto, i.quantidadeMilesimos])
        .sort(),
    )
    .toEqual([
      [1, 1000],
      [16, 300],
      [17, 450],
    ]);
});
