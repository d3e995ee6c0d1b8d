/** What the program asks of the desktop. Only start-up knows this layer; services get plain functions. */
export interface Plataforma {
  /** Without a display the program runs all the same, and its window can still be captured. */
  temTela: boolean;
  instancia: InstanciaUnica;
  janelas: Janelas;
  sistema: Sistema;
  impressao: ImpressaoDePaginas;
  /** Fails where the desktop shows no tray icons. */
  criarBandeja(opcoes: OpcoesBandeja): Promise<Bandeja>;
  /** Starts the program again in a process of its own. The caller ends this one right after. */
  reabrir(): void;
  /** Ends the process at once, and every window with it. */
  terminar(codigo: number): void;
}

export interface InstanciaUnica {
  /** False when another process holds the folder; that one is told of this start. */
  obter(aoSegundoInicio: () => void, aoPedirFim: () => void): Promise<boolean>;
  /** Asks the process that holds the folder to end, and waits for it; false when it stays. */
  fecharOutra(): Promise<boolean>;
  soltar(): void;
}

export interface Janelas {
  /** Starts what takes longest of the first window, while the program gets ready. */
  adiantar(): void;
  criar(opcoes: OpcoesJanela): Janela;
  /** A question in a window of its own; answers the button's position. Without a browser it is only told. */
  perguntar(pergunta: Pergunta): Promise<number>;
}

export interface OpcoesJanela {
  titulo: string;
  endereco: string;
  corDaBarra: string;
  /** Runs in the page before the page's own scripts. */
  script: string;
  /** The one function, by its global name, through which the page reaches the back end. */
  pedir: { nome: string; atender(dados: unknown): Promise<unknown> };
  /** The close button, or the system's close keys. */
  aoPedirFechamento(): DecisaoDeFechamento;
  /** The window is gone for good; hiding it is no closing. */
  aoFechar(): void;
  /** The window fell and can't be opened again. Showing it tries anew. */
  aoNaoVoltar(erro: unknown): void;
}

export type DecisaoDeFechamento = 'FECHAR' | 'ESCONDER' | 'MANTER';

/** Created hidden. What the page holds may be lost while it is hidden: it asks the back end again. */
export interface Janela {
  /** Shows, restores and focuses it. */
  mostrar(): Promise<void>;
  esconder(): Promise<void>;
  /** As the close button does; false when the close was refused. */
  fechar(): Promise<boolean>;
  /** Calls a global function of the page; nobody hears it while the window is hidden. */
  avisar(funcao: string, ...argumentos: unknown[]): void;
  pintarBarra(cor: string): void;
  /** A question over the page, which takes no key or press until it is answered. */
  perguntar(pergunta: Pergunta): Promise<number>;
  /** What the window shows, as a PNG image. */
  capturar(): Promise<Uint8Array>;
}

export interface Pergunta {
  titulo: string;
  mensagem: string;
  detalhe: string;
  /** The first one has the focus, and is the answer when the question is dismissed. */
  botoes: string[];
}

export interface OpcoesBandeja {
  icone: string;
  dica: string;
  menu: { texto: string; aoEscolher(): void }[];
  /** The icon is gone without having been removed. */
  aoSumir(): void;
}

export interface Bandeja {
  remover(): void;
}

export interface Sistema {
  impressoras(): Promise<string[]>;
  abrirPasta(pasta: string): Promise<void>;
  /** The user's folder for documents, wherever they moved it. Never fails. */
  documentos(): Promise<string>;
  /**
   * Starts a set-up that replaces this program without asking anything, and goes on when this process has ended.
   * Fails at once when it can't start.
   */
  instalar(instalador: string, reabrir: boolean): void;
  /** Opens the program with these arguments at every login, or no longer. Only Windows has this. */
  iniciarComOSistema(entrada: { ligado: boolean; nome: string; argumentos: string[] }): Promise<void>;
}

/** Pages for the system's printers, through one browser out of sight that is kept between documents. */
export interface ImpressaoDePaginas {
  /** Prints without asking, one document at a time in the order of the calls; fails with the printer's reason. */
  imprimir(html: string, opcoes: OpcoesImpressaoPagina): Promise<void>;
  /** Starts the browser, so that the first document does not wait for it. Never fails. */
  aquecer(): Promise<void>;
  encerrar(): Promise<void>;
}

export interface OpcoesImpressaoPagina {
  impressora: string;
  papel: PapelImpressao;
  /** Names the document in the log. */
  rotulo?: string;
}

export type PapelImpressao = 'A4' | { larguraMicrometros: number; alturaMicrometros: number };
