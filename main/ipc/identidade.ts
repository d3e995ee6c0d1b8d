import type {
  CaixaAchado,
  DadosConexaoLoja,
  EstadoIdentidade,
  IdentidadeUi,
  Resposta,
} from '../../compartilhado/api';
import { type Ponte, registrarFamilia } from './contrato';

type LigacaoFeita = Resposta<{ servidor: string; produtos: number; operadores: number }>;

/** What start-up does for the window before, and also after, a context exists. */
export interface PontesIdentidade {
  estado(): EstadoIdentidade;
  parear(urlRetaguarda: string, codigo: string): Promise<Resposta<IdentidadeUi>>;
  conferir(): Promise<EstadoIdentidade>;
  ligacaoBalcao(): { endereco: string; chave: string; nome: string; nomeSugerido: string };
  testarBalcao(endereco: string, chave: string): Promise<Resposta<{ servidor: string }>>;
  ligarBalcao(endereco: string, chave: string, nome: string): Promise<LigacaoFeita>;
  conexaoLer(): DadosConexaoLoja | Promise<DadosConexaoLoja>;
  conexaoIniciarComWindows(ativo: boolean): Promise<Resposta<DadosConexaoLoja>>;
  conexaoTrocarDeLoja(entrada: {
    fiscal: string;
    senha: string;
    urlRetaguarda: string;
    codigo: string;
  }): Promise<Resposta<{ mensagem: string; empresaAnterior: string | null; empresaNova: string | null }>>;
  conexaoProcurarCaixasDoBalcao(): Promise<CaixaAchado[]>;
  conexaoTrocarCaixaDoBalcao(entrada: {
    fiscal: string;
    senha: string;
    endereco: string;
    chave: string;
  }): Promise<LigacaoFeita>;
}

/** Functions that don't exist yet leave their operation without a handler: its calls fail at once. */
export function registrarIpcIdentidade(ponte: Ponte, pontes: Partial<PontesIdentidade>): void {
  const { estado, parear, conferir, ligacaoBalcao, testarBalcao, ligarBalcao } = pontes;
  registrarFamilia(ponte, 'identidade', {
    ...(estado && { estado: () => estado() }),
    ...(parear && { parear: (_, url, codigo) => parear(comoTexto(url), comoTexto(codigo)) }),
    ...(conferir && { conferirAgora: () => conferir() }),
    ...(ligacaoBalcao && { ligacaoBalcao: () => ligacaoBalcao() }),
    ...(testarBalcao && {
      testarBalcao: async (_, endereco, chave) => {
        const resposta = await testarBalcao(comoTexto(endereco), comoTexto(chave));
        if (!resposta.ok) return resposta;
        const mensagem = `Caixa do balcão encontrado: ${resposta.dados.servidor || 'sem nome'}.`;
        return { ok: true, dados: { mensagem } };
      },
    }),
    ...(ligarBalcao && {
      ligarBalcao: async (_, endereco, chave, nome) => {
        const resposta = await ligarBalcao(comoTexto(endereco), comoTexto(chave), comoTexto(nome));
        if (!resposta.ok) return resposta;
        const { servidor, produtos, operadores } = resposta.dados;
        const carga = `${produtos} produto(s) e ${operadores} operador(es)`;
        const mensagem = `Ligado ao ${servidor || 'caixa do balcão'}: ${carga}. Reabrindo...`;
        return { ok: true, dados: { mensagem } };
      },
    }),
  });
  const { conexaoLer, conexaoIniciarComWindows, conexaoTrocarDeLoja } = pontes;
  const { conexaoProcurarCaixasDoBalcao, conexaoTrocarCaixaDoBalcao } = pontes;
  registrarFamilia(ponte, 'conexao', {
    ...(conexaoLer && { ler: () => conexaoLer() }),
    ...(conexaoIniciarComWindows && {
      iniciarComWindows: (_, ativo) =>
        typeof ativo === 'boolean'
          ? conexaoIniciarComWindows(ativo)
          : { ok: false, erro: 'Opção de inicialização inválida.' },
    }),
    ...(conexaoTrocarDeLoja && {
      trocarDeLoja: (_, entrada) =>
        conexaoTrocarDeLoja({
          fiscal: comoTexto(entrada?.fiscal),
          senha: comoTexto(entrada?.senha),
          urlRetaguarda: comoTexto(entrada?.urlRetaguarda),
          codigo: comoTexto(entrada?.codigo),
        }),
    }),
    ...(conexaoProcurarCaixasDoBalcao && {
      procurarCaixasDoBalcao: () => conexaoProcurarCaixasDoBalcao(),
    }),
    ...(conexaoTrocarCaixaDoBalcao && {
      trocarCaixaDoBalcao: (_, entrada) =>
        conexaoTrocarCaixaDoBalcao({
          fiscal: comoTexto(entrada?.fiscal),
          senha: comoTexto(entrada?.senha),
          endereco: comoTexto(entrada?.endereco),
          chave: comoTexto(entrada?.chave),
        }),
    }),
  });
}

/** An argument from the page as text; absent becomes the empty text. */
export function comoTexto(valor: unknown): string {
  return valor === undefined || valor === null ? '' : String(valor);
}
