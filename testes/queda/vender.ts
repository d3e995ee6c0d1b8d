// A register that never stops selling, for whoever wants to pull its plug. Prints the number of each sale
// once it was answered.
import { writeSync } from 'node:fs';
import { criarContexto } from '../../main/contexto';
import { PRODUTOS } from '../../main/dados/seed-linhas';
import { criarSorteio } from '../apoio/sorteio';

const [, , caminhoBanco = '', semente] = process.argv;
const sortear = criarSorteio(Number(semente));
const { venda, caixa, sessao } = criarContexto({
  caminhoBanco,
  versao: 'teste',
  identidadeDesenvolvimento: true,
});
const exigir = (resposta: { ok: true } | { ok: false; erro: string }) => {
  if (!resposta.ok) throw new Error(resposta.erro);
};

exigir(sessao.entrar(1, '7351'));
if (!caixa.sessaoAberta()) exigir(await caixa.abrir(0));
for (;;) {
  for (const produto of [1, 2, 3, 2]) exigir(venda.lancarEntrada(`${1 + sortear(3)}*${produto}`));
  exigir(venda.lancarEntrada(PRODUTOS[4]!.codigosBarras![0]!));
  const valorCentavos = venda.estado().totalCentavos + 500;
  exigir(venda.adicionarPagamento({ finalizadoraId: 'finalizadora-dinheiro', valorCentavos }));
  const resposta = await venda.finalizar();
  exigir(resposta);
  if (resposta.ok) writeSync(1, `${resposta.dados.numeroLocal}\n`);
}
