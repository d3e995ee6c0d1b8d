/*
 * Times lookups on fiscal notes against a long sales history. `gravarNotas` first gives the base
 * its notes, then the service is built over the same database, with an empty identity and a
 * `guardar` that does nothing. Its state is compared with the counts just written before any
 * timing starts. Both rows use the same kind of baseline, a single stock read by product code. The
 * notes stay in the database for the areas that run afterwards.
 */
import { RepositorioFiscal, ServicoFiscal } from '../../main/servicos/fiscal';
import { criarCertificados } from '../../testes/sefaz/certificados';
import { prepararTerminal } from '../../testes/sefaz/terminal';
import type { Base } from '../medir-base';
import { cronometrar, type Medida } from '../medir-linha';

const PERGUNTAS = 400;

/** By their order: other measurements leave gaps in the numbers. */
const ULTIMAS = 'SELECT id FROM nota_fiscal_consumidor ORDER BY numero DESC LIMIT';

/** A note for every sale; the last thousand are today's, and half of those wait for the tax authority to be back. */
function gravarNotas(banco: Base['banco']): void {
  // The order of the statements matters: `dh_contingencia` copies the `criada_em` that the update
  // before it has just set to now. With sales numbered 1 to 300,000, notes 299,001 to 300,000
  // become today's, and 299,501 to 300,000 also wait, each with an XML of 12,000 digits.
  banco.exec(`
    INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, ambiente, serie, numero, chave_acesso, tp_emis,
        status, dh_contingencia, xml_assinado, sincronizada_em, criada_em, atualizada_em)
      SELECT id, id, terminal_id, 'PRODUCAO', 1, numero_local, printf('%044d', numero_local), 1, 'AUTORIZADA', NULL,
        '<NFe/>', criada_em, criada_em, criada_em
      FROM venda WHERE numero_local > 0;
    UPDATE nota_fiscal_consumidor SET criada_em = strftime('%Y-%m-%dT%H:%M:%fZ')
      WHERE id IN (${ULTIMAS} 1000);
    UPDATE nota_fiscal_consumidor SET status = 'CONTINGENCIA_PENDENTE', dh_contingencia = criada_em,
        xml_assinado = printf('%012000d', numero)
      WHERE id IN (${ULTIMAS} 500);`);
}

/** The page asks after every item of a sale. */
const medir: Medida = ({ banco, caminho }) => {
  gravarNotas(banco);
  prepararTerminal(banco, { enderecos: {} as never, certificados: criarCertificados() });
  const repositorio = new RepositorioFiscal(banco, caminho, 'dispositivo-desenvolvimento');
  const identidade = { terminalId: '', token: () => '', urlRetaguarda: () => '' };
  const fiscal = new ServicoFiscal(banco, repositorio, { guardar: () => {} }, identidade, {
    ritmoAutomatico: false,
  });
  const { pendentes, emitidasHoje, motivoIndisponivel } = fiscal.estado();
  // Today's 1,000 less the 500 that wait leave 500. Other counts would mean timing another load,
  // so the area fails here and `medir.ts` goes on to the next.
  if (pendentes !== 500 || emitidasHoje !== 500 || motivoIndisponivel)
    throw new Error('As notas da medida não estão como deviam.');
  const notas = fiscal.repositorioDeNotas();
  const vezes = Array(PERGUNTAS).fill(0);
  const lerEstoque = banco.prepare('select estoque_milesimos from produto where codigo = ?').pluck();
  return [
    {
      nome: 'notas: estado fiscal com 300 mil notas',
      tempos: cronometrar(vezes, () => JSON.stringify(fiscal.estado())),
      referencia: { nome: 'ler um estoque', tempos: cronometrar(vezes, () => lerEstoque.get(1)) },
      limite: { ms: 1 },
    },
    {
      nome: 'notas: o que cada passada da fila procura, com 500 à espera',
      tempos: cronometrar(vezes, () => {
        // Timed together, so the 30 ms cover the sum of these lookups.
        notas.pendentes();
        notas.comCancelamentoEmAberto();
        notas.aSincronizar(100);
      }),
      referencia: { nome: 'ler um estoque', tempos: cronometrar(vezes, () => lerEstoque.get(1)) },
      limite: { ms: 30 },
    },
  ];
};
export default medir;
