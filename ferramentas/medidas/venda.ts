/*
 * Times how `ServicoVenda` takes in one more barcode when the sale already has 50 items. The
 * service works on the real database, while login, cash session, drawer and printing are fixed
 * answers that cost next to nothing. `medir` fills one sale and keeps its state, and `bipes` puts
 * that state back before each timed scan. The baseline reads the stock of those same items one by
 * one.
 */
import type { SessaoCaixa } from '../../compartilhado/api';
import type { Banco } from '../../main/dados/conexao';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { EmissorNfceNaoConfigurado, ServicoVenda } from '../../main/servicos/venda';
import { cronometrar, type Medida } from '../medir-linha';

const LANCAMENTOS = 400;
const ITENS = 50;
const CLIENTE = 'cliente-1';

function montarVenda(banco: Banco): ServicoVenda {
  return new ServicoVenda({
    banco,
    terminalId: 'terminal-desenvolvimento',
    terminalNome: 'Caixa 1',
    sessao: { atual: () => null },
    caixa: {
      sessaoAberta: () => ({ id: 'sessao' }) as SessaoCaixa,
      travaDiaAnterior: () => null,
      gravarMovimento: () => '',
      abrirGaveta: async () => {},
    },
    fila: new ServicoFilaEnvio(banco, 'org-demo-mercado', 'dispositivo-desenvolvimento'),
    impressao: { guardar: () => {} },
    emissorFiscal: new EmissorNfceNaoConfigurado(),
  });
}

/** A scanned barcode late in a large sale to a regular customer, up to the answer that travels to the page. */
const medir: Medida = ({ banco, sortear }) => {
  banco.prepare('update venda set cliente_id = ? where numero_local % 100 = 0').run(CLIENTE);
  const codigos = banco
    .prepare('select codigo from codigo_barras_produto order by codigo limit 100000')
    .pluck()
    .all() as string[];
  const sortearCodigo = () => codigos[sortear(codigos.length)]!;
  const venda = montarVenda(banco);
  // Counts the items in the sale, not the scans, so a scan that adds no item is simply followed by
  // another.
  while (venda.estadoInterno().itens.length < ITENS) venda.lancarEntrada(sortearCodigo());
  const inicial = { ...venda.estadoInterno(), clienteId: CLIENTE };

  // `cronometrar` asks for the next element before it starts its clock, so neither the reset nor
  // the draw is timed. Without the reset, items would pile up from round to round. The clone keeps
  // `inicial` intact whatever a scan changes in the state.
  function* bipes() {
    for (let vez = 0; vez < LANCAMENTOS; vez++) {
      venda.substituirEstado(structuredClone(inicial));
      yield sortearCodigo();
    }
  }
  const lerEstoque = banco.prepare('select estoque_milesimos from produto where id = ?').pluck();
  return [
    {
      nome: `venda: código de barras com ${ITENS} itens`,
      tempos: cronometrar(bipes(), codigo => {
        const resposta = venda.lancarEntrada(codigo);
        if (!resposta.ok) throw new Error(resposta.erro);
        JSON.stringify(resposta);
      }),
      referencia: {
        nome: 'ler o estoque de cada item',
        tempos: cronometrar(Array(LANCAMENTOS).fill(inicial.itens), itens => {
          for (const item of itens) lerEstoque.get(item.produtoId);
        }),
      },
      limite: { ms: 5 },
    },
  ];
};
export default medir;
