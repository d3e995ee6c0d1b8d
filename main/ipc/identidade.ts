/*
 * Connects the page's requests about pairing, the counter link and the store connection with
 * functions supplied at start-up. Both families are registered through the same bridge, and the
 * handlers hold no state. Text arguments are converted first, so the supplied functions receive
 * strings whatever the page sends.
 */
import type {
  CaixaAchado,
  DadosConexaoLoja,
  EstadoIdentidade,
  IdentidadeUi,
  OperadorQueConfirma,
  Resposta,
} from '../../compartilhado/api';
import { type Ponte, registrarFamilia } from './contrato';

type Mensagem = Promise<Resposta<{ mensagem: string }>>;

/** What start-up does for the window before, and also after, a context exists. */
export interface PontesIdentidade {
  estado(): EstadoIdentidade;
  parear(urlRetaguarda: string, codigo: string): Promise<Resposta<IdentidadeUi>>;
  conferir(): Promise<EstadoIdentidade>;
  ligacaoBalcao(): { endereco: string; chave: string; nome: string; nomeSugerido: string };
  testarBalcao(endereco: string, chave: string): Mensagem;
  /**
   * The operator is optional and is passed on as received, without conversion.
   */
  ligarBalcao(endereco: string, chave: string, nome: string, operador?: OperadorQueConfirma): Mensagem;
  conexaoLer(): DadosConexaoLoja;
  conexaoIniciarComWindows(ativo: boolean): Promise<Resposta<DadosConexaoLoja>>;
  conexaoTrocarDeLoja(entrada: {
    fiscal: string;
    senha: string;
    urlRetaguarda: string;
    codigo: string;
  }): Mensagem;
  conexaoProcurarCaixasDoBalcao(): Promise<CaixaAchado[]>;
  conexaoTrocarCaixaDoBalcao(entrada: {
    fiscal: string;
    senha: string;
    endereco: string;
    chave: string;
  }): Mensagem;
}

/**
 * Needs only the bridge and these functions, so it can run before a context exists.
 */
export function registrarIpcIdentidade(ponte: Ponte, pontes: PontesIdentidade): void {
  registrarFamilia(ponte, 'identidade', {
    estado: () => pontes.estado(),
    parear: (_, url, codigo) => pontes.parear(comoTexto(url), comoTexto(codigo)),
    conferirAgora: () => pontes.conferir(),
    ligacaoBalcao: () => pontes.ligacaoBalcao(),
    testarBalcao: (_, endereco, chave) => pontes.testarBalcao(comoTexto(endereco), comoTexto(chave)),
    ligarBalcao: (_, endereco, chave, nome, operador) =>
      pontes.ligarBalcao(comoTexto(endereco), comoTexto(chave), comoTexto(nome), operador),
  });
  registrarFamilia(ponte, 'conexao', {
    ler: () => pontes.conexaoLer(),
    // Refused rather than converted, because a text such as 'false' would count as true.
    iniciarComWindows: (_, ativo) =>
      typeof ativo === 'boolean'
        ? pontes.conexaoIniciarComWindows(ativo)
        : { ok: false, erro: 'Opção de inicialização inválida.' },
    // A missing entry doesn't throw here: its four fields arrive as empty texts, and the called
    // function has to judge them. Copying field by field also drops anything else the page added.
    trocarDeLoja: (_, entrada) =>
      pontes.conexaoTrocarDeLoja({
        fiscal: comoTexto(entrada?.fiscal),
        senha: comoTexto(entrada?.senha),
        urlRetaguarda: comoTexto(entrada?.urlRetaguarda),
        codigo: comoTexto(entrada?.codigo),
      }),
    procurarCaixasDoBalcao: () => pontes.conexaoProcurarCaixasDoBalcao(),
    trocarCaixaDoBalcao: (_, entrada) =>
      pontes.conexaoTrocarCaixaDoBalcao({
        fiscal: comoTexto(entrada?.fiscal),
        senha: comoTexto(entrada?.senha),
        endereco: comoTexto(entrada?.endereco),
        chave: comoTexto(entrada?.chave),
      }),
  });
}

/** An argument from the page as text; absent becomes the empty text. */
export function comoTexto(valor: unknown): string {
  // Just null and undefined become empty; 0 gives '0' and false gives 'false', which a plain truth
  // test would lose.
  return valor === undefined || valor === null ? '' : String(valor);
}
