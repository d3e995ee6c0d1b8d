import { fork } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { criarContexto } from '../../main/contexto';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import type { Medida } from '../medir-linha';

const RITMO_MS = 20;
const VEZES = 8;
const PORTA = 17_410;
const CHAVE = 'A1B2C3';

/** The store server's own cashier sells while a counter compares its whole catalogue: from the scan to its answer. */
const medir: Medida = async ({ banco, caminho }) => {
  gravarConfiguracao(banco, 'lojaServidorAtivo', '1');
  gravarConfiguracao(banco, 'lojaChave', CHAVE);
  gravarConfiguracao(banco, 'lojaPorta', String(PORTA));
  const ctx = criarContexto({ caminhoBanco: caminho, versao: '', identidadeDesenvolvimento: true });
  ctx.servidorLoja.definirAtualizacaoComRetaguarda(async () => true);
  ctx.servidorLoja.aplicar();
  const servidor = { endereco: `http://127.0.0.1:${PORTA}`, chave: CHAVE, organizacaoId: ctx.organizacaoId };

  const bipar = async () => {
    const devido = performance.now() + RITMO_MS;
    await setTimeout(RITMO_MS);
    ctx.venda.lancarEntrada('7891000100103');
    const tempo = performance.now() - devido;
    ctx.venda.substituirEstado({ ...ctx.venda.estadoInterno(), itens: [] });
    return tempo;
  };
  const emPaz: number[] = [];
  while (emPaz.length < 200) emPaz.push(await bipar());

  const balcao = fork(new URL('../balcao.ts', import.meta.url), [JSON.stringify([servidor, VEZES])]);
  let produtos = 0;
  void once(balcao, 'message').then(([quantos]) => {
    produtos = quantos;
  });
  const tempos: number[] = [];
  while (produtos === 0) {
    tempos.push(await bipar());
    // Every few scans a price changes, so that there is always something to assemble.
    if (tempos.length % 50 === 0) {
      banco.exec('UPDATE produto SET preco_venda_centavos = preco_venda_centavos + 1 WHERE codigo = 30');
    }
  }
  const [pior, semBalcao] = [tempos, emPaz].map(lista => Math.max(...lista).toFixed(1));
  console.log(
    `Catálogo de ${produtos} produtos pedido ${VEZES} vezes: um bipe esperou no máximo ${pior} ms; sem balcão, ${semBalcao} ms.`,
  );
  ctx.servidorLoja.parar();
  ctx.banco.close();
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
