/*
 * Builds a terminal that can sell over a test database, with the till, the sale, the releases and
 * the outbox all on the same `banco`. The login lives in one variable, `sessao`, which the
 * services read through closures, so a call to `entrar` or `sair` is seen at their next look. The
 * drawer's row goes in before the sale service is built. A test then adds the products, payment
 * forms and customers it needs by the helpers, which write straight to the tables, and drives
 * `venda`.
 */
import type { OperadorLogado, Recusa, SessaoOperador, SugestaoLiberacao } from '../../compartilhado/api';
import { type DependenciasCaixa, ServicoCaixa } from '../../main/servicos/caixa';
import { ServicoLiberacao } from '../../main/servicos/liberacao';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { type DependenciasVenda, EmissorNfceNaoConfigurado, ServicoVenda } from '../../main/servicos/venda';
import { agoraIso, uuidV7 } from '../../main/util/identificadores';
import { abrirBancoDeTeste } from './banco';
import { acessoDoTeste } from './retaguarda';

/**
 * A row by column name; it admits no booleans, so flags are written as 1 or 0.
 */
type Linha = Record<string, string | number | null>;

const OPERADOR: OperadorLogado = {
  id: 'operador-1',
  nome: 'Joana',
  codigoOperador: 1,
  limiteDescontoPctMil: 500,
  podeCancelarItem: true,
  podeCancelarNfce: false,
  podeReimprimirNfce: false,
  podePesoManual: false,
  podeAbrirGaveta: false,
  podePrecadastrarPesavel: false,
  podeAlterarPreco: false,
  administrador: false,
};

/**
 * `gaveta` is named apart because the till and the sale share it. The other neighbours reach the
 * sale alone, except `agora`, which the till gets too.
 */
export type OutrosVizinhos = Partial<DependenciasVenda & Pick<DependenciasCaixa, 'gaveta'>>;
export type TerminalDeTeste = ReturnType<typeof montarTerminal>;

/** A terminal that sells: real sale, open drawer, releases and outbox on a real file. Give `outros` to swap a neighbour. */
export function montarTerminal({ gaveta, ...outros }: OutrosVizinhos = {}) {
  const { banco, caminho, fechar } = abrirBancoDeTeste();
  let sessao: SessaoOperador | null = null;
  const entrar = (operador: Partial<OperadorLogado> = {}) => {
    sessao = { operador: { ...OPERADOR, ...operador }, iniciadaEm: agoraIso(), permissoes: [] };
  };
  // A terminal starts with the default operator logged in; a test for nobody at the till calls
  // `sair` first.
  entrar();

  // The closures look at `sessao` when they are called, so the service follows later logins. The
  // last one gives a name only while an administrator is logged in.
  const liberacao = new ServicoLiberacao(
    banco,
    acessoDoTeste(banco),
    () => sessao?.operador.codigoOperador ?? null,
    undefined,
    undefined,
    () => (sessao?.operador.administrador ? sessao.operador.nome : null),
  );
  const fila = new ServicoFilaEnvio(banco, 'organizacao', 'dispositivo');
  const inserir = (tabela: string, linha: Linha) => {
    const colunas = Object.keys(linha);
    const valores = colunas.map(coluna => `@${coluna}`);
    banco.prepare(`insert into ${tabela} (${colunas}) values (${valores})`).run(linha);
  };

  const comuns = {
    banco,
    terminalId: 'terminal',
    terminalNome: 'Caixa 1',
    sessao: { atual: () => sessao, encerrar: () => (sessao = null) },
    fila,
    impressao: { guardar: () => {}, imprimir: async (_: string, texto: string) => texto },
    liberacao,
    gaveta,
    agora: outros.agora ?? (() => new Date()),
  };
  const caixa = new ServicoCaixa(comuns);
  // The terminal's id must be the one in `comuns`, and the opening is stamped by the same clock
  // that the services use.
  inserir('sessao_caixa', {
    id: 'sessao-caixa',
    terminal_id: 'terminal',
    operador_abertura_id: OPERADOR.id,
    aberto_em: comuns.agora().toISOString(),
  });
  // `outros` is spread last, so it wins over the defaults; a key given as undefined also replaces
  // its default.
  const venda = new ServicoVenda({
    ...comuns,
    caixa,
    emissorFiscal: new EmissorNfceNaoConfigurado(),
    ...outros,
  });

  return {
    venda,
    caixa,
    sessao: comuns.sessao,
    banco,
    caminho,
    fila,
    fechar,
    inserir,
    /** Logs an operator in; every login is a new session. */
    entrar,
    sair: () => {
      sessao = null;
    },
    /** The id is "p" and the code; the barcode is "789" and the code in ten digits. */
    produto(codigo: number, precoCentavos: number, colunas: Linha = {}): string {
      const id = `p${codigo}`;
      inserir('produto', {
        id,
        codigo,
        descricao: `Produto ${codigo}`,
        descricao_reduzida: `Produto ${codigo}`,
        unidade_sigla: 'UN',
        preco_venda_centavos: precoCentavos,
        estoque_milesimos: 100_000,
        atualizado_em: agoraIso(),
        ...colunas,
      });
      // Code 7 gives 7890000000007: always 13 digits for codes of up to ten, with no check digit
      // worked out.
      const codigoBarras = `789${String(codigo).padStart(10, '0')}`;
      inserir('codigo_barras_produto', {
        id: `b${codigo}`,
        produto_id: id,
        codigo: codigoBarras,
        principal: 1,
      });
      return id;
    },
    pesavel(codigo: number, precoCentavos: number, codigoBalanca: number, colunas: Linha = {}): string {
      const peso = { unidade_sigla: 'KG', permite_fracao: 1, pesavel: 1, codigo_balanca: codigoBalanca };
      // It goes through `this`, so it must be called on the terminal and not taken out as a loose
      // function. `colunas` wins over the scale's columns.
      return this.produto(codigo, precoCentavos, { ...peso, ...colunas });
    },
    /** An active payment form, whose name is its id. */
    forma(id: string, tipo: string, colunas: Linha = {}): void {
      // Change is allowed for cash alone, unless `colunas` says otherwise.
      const permite_troco = tipo === 'DINHEIRO' ? 1 : 0;
      inserir('finalizadora', { id, nome: id, tipo, permite_troco, atualizado_em: '', ...colunas });
    },
    cliente(id: string, limiteCentavos: number, colunas: Linha = {}): void {
      // "Ana" gives 3 * 100 + 65 = 365. Two ids of equal length and first letter get the same
      // code.
      const codigo = id.length * 100 + id.charCodeAt(0);
      const limite_credito_centavos = limiteCentavos;
      inserir('cliente', { id, codigo, nome: id, limite_credito_centavos, atualizado_em: '', ...colunas });
    },
    /** What a supervisor does with the request that the window would raise for this refusal. */
    aprovar(recusa: unknown, mudanca: Partial<SugestaoLiberacao> = {}): string {
      // `mudanca` lets a test approve something other than what was asked, such as a lower value.
      const sugestao = { ...(recusa as Recusa).liberacao!, ...mudanca };
      const id = uuidV7();
      // The request is born already approved and decided, with no pending stage in between.
      inserir('liberacao_pedido', {
        id,
        acao: sugestao.acao,
        alvo_item_id: sugestao.alvoItemId,
        cliente_id: sugestao.clienteId,
        valor_centavos: sugestao.valorCentavos,
        motivo: 'Cliente pediu',
        contexto_json: JSON.stringify(sugestao.contexto),
        status: 'APROVADO',
        criado_em: agoraIso(),
        decidido_em: agoraIso(),
        decidido_por: 'Fiscal',
        canal: 'SENHA_LOCAL',
      });
      return id;
    },
  };
}
