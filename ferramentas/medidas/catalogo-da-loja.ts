import { fork } from 'node:child_process';
import { once } from 'node:events';
import type { Medida } from '../medir-linha';
import { abrirServidor } from '../medir-servidor';

const RITMO_MS = 20;
const VEZES = 8;

/** The store server's own cashier sells while a counter compares its whole catalogue: from the scan to its answer. */
const medir: Medida = async base => {
  const { ctx, endereco, bipar, fechar } = abrirServidor(base);
  ctx.servidorLoja.definirAtualizacaoComRetaguarda(async () => true);
  const emPaz: number[] = [];
  while (emPaz.length < 200) emPaz.push(await bipar(RITMO_MS));

  const balcao = fork(new URL('../balcao.ts', import.meta.url), [JSON.stringify([endereco, VEZES])]);
  let produtos = 0;
  void once(balcao, 'message').then(([quantos]) => {
    produtos = quantos;
  });
  const tempos: number[] = [];
  while (produtos === 0) {
    tempos.push(await bipar(RITMO_MS));
    // Every few scans a price changes, so that there is always something to assemble.
    if (tempos.length % 50 === 0) {
      ctx.banco.exec('UPDATE produto SET preco_venda_centavos = preco_venda_centavos + 1 WHERE codigo = 30');
    }
  }
  const [pior, semBalcao] = [tempos, emPaz].map(lista => Math.max(...lista).toFixed(1));
  console.log(
    `Catálogo de ${produtos} produtos pedido ${VEZES} vezes: um bipe esperou no máximo ${pior} ms; sem balcão, ${semBalcao} ms.`,
  );
  await fechar();
  return [
    {
      nome: 'bipe enquanto um balcão compara o catálogo',
      tempos,
      referencia: { nome: 'o mesmo, sem balcão', tempos: emPaz },
      limite: { ms: 50 },
    },
  ];
};
export default medir;
