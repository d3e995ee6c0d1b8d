/*
 * Answers the page's back-end API from a table of functions keyed by family and member.
 * criarPdvFalso fills the table with roteiroBase and lays the caller's Roteiro over it. Two levels
 * of Proxy then turn a property read into either a recorded call that looks up its answer or, for
 * names such as aoMudar, a subscription that emitir feeds. The table, the listeners and the record
 * belong to one fake, but the exported constants are shared between fakes, so copy them instead of
 * changing them.
 */
import type {
  ApiPdv,
  EstadoAtualizacao,
  EstadoIdentidade,
  StatusSincronizacao,
} from '../../compartilhado/api';
import { ESTADO_VENDA_VAZIO } from '../programa/estado';
import { CAIXA_ABERTO, FINALIZADORAS, OPERADORA, PRODUTOS } from './dados';

/** Answers that a test or picture gives in place of the usual ones. */
export type Roteiro = { [Familia in keyof ApiPdv]?: Partial<ApiPdv[Familia]> };

export interface PdvFalso {
  pdv: ApiPdv;
  /** Every call in order, as ["venda.finalizar", argument, ...]. */
  chamadas: [nome: string, ...argumentos: unknown[]][];
  /** Pushes an event to the page, as `emitir('sync.aoMudar', status)`. */
  emitir(evento: string, dados: unknown): void;
  /**
   * Puts new answers over the present ones, also after the page has started; members not named
   * keep theirs.
   */
  roteirizar(roteiro: Roteiro): void;
}

/**
 * app.info in roteiroBase repeats several of these values, such as the terminal, the series and
 * the store name, so change both together.
 */
export const IDENTIDADE: EstadoIdentidade = {
  fase: 'PRONTO',
  identidade: {
    terminalId: 'terminal-1',
    numeroCaixa: 1,
    nomeTerminal: 'Caixa 01',
    serieNfce: 1,
    lojaId: 'loja-1',
    nomeLoja: 'Mercado Bom Preço',
    organizacaoId: 'organizacao-1',
    nomeOrganizacao: 'Mercado Bom Preço Ltda',
    dispositivoId: 'dispositivo-1',
    urlRetaguarda: 'https://retaguarda.exemplo.com.br',
    origem: 'PAREAMENTO',
    pareadoEm: '2026-01-05T09:00:00Z',
    revogadoEm: null,
    ultimaConferenciaEm: '2026-03-02T11:00:00Z',
  },
  urlRetaguardaSugerida: 'https://retaguarda.exemplo.com.br',
  apelidoDispositivo: 'FRENTE-01',
  sistema: 'Windows 11',
  motivoBloqueio: null,
  ultimoRetorno: null,
  versao: '1.4.0',
};

export const SYNC_EM_DIA: StatusSincronizacao = {
  online: true,
  urlRetaguarda: 'https://retaguarda.exemplo.com.br',
  pendentes: [],
  totalPendentes: 0,
  ultimaSubidaEm: '2026-03-02T17:31:40Z',
  ultimaDescidaEm: '2026-03-02T17:30:00Z',
  ultimoErro: null,
  situacaoIdentidade: 'OK',
  avisoIdentidade: null,
  automatica: true,
  emAndamento: false,
  ultimoSucessoEm: '2026-03-02T17:31:40Z',
  falhasSeguidas: 0,
  intervaloAtualMs: 15_000,
  proximaTentativaEm: '2026-03-02T17:32:10Z',
  catalogoAdiado: false,
  atrasoPreocupante: false,
  desvioRelogioMs: 0,
  avisoRelogio: null,
  avisosEtapas: [],
  log: [],
};

/**
 * versaoInstalada repeats the version in IDENTIDADE and in app.info; the three should move
 * together.
 */
export const ATUALIZACAO_EM_DIA: EstadoAtualizacao = {
  versaoInstalada: '1.4.0',
  canal: 'estavel',
  feed: '',
  ligada: true,
  situacao: 'EM_DIA',
  versaoDisponivel: null,
  progressoPct: 0,
  ultimaVerificacaoEm: '2026-03-02T11:00:00Z',
  ultimoResultado: null,
  ultimoErro: null,
  prontaParaAplicar: false,
  motivoAdiamento: null,
  segundosParaReiniciar: null,
  versaoAnterior: null,
  log: [],
};

/**
 * Without as const, ok would widen to boolean and no longer fit the success branch of a union told
 * apart by ok.
 */
const sim = async () => ({ ok: true, dados: null }) as const;

/**
 * An open register with an empty sale, in sync and with nothing pending. A member that is not
 * listed here has no answer, and calling it fails until a Roteiro gives one.
 */
function roteiroBase(): Roteiro {
  return {
    app: {
      info: async () => ({
        versao: '1.4.0',
        terminalId: 'terminal-1',
        terminalNome: 'Caixa 01',
        numeroCaixa: 1,
        serieNfce: 1,
        organizacaoId: 'organizacao-1',
        nomeOrganizacao: 'Mercado Bom Preço Ltda',
        nomeLoja: 'Mercado Bom Preço',
        nomeLojaCabecalho: 'Mercado Bom Preço',
        origemIdentidade: 'PAREAMENTO',
        bancoCaminho: '',
        temCatalogoLocal: true,
        vendaInterrompida: null,
      }),
      confirmarVendaInterrompida: async () => {},
    },
    identidade: { estado: async () => IDENTIDADE, conferirAgora: async () => IDENTIDADE },
    sessao: {
      atual: async () => OPERADORA,
      login: async () => ({ ok: true, dados: OPERADORA }),
      encerrar: sim,
      conferirPin: sim,
      // The clock is read at each call, so the last use is the present moment and no idle time
      // builds up from this answer.
      inatividade: async () => ({ ultimoUso: Date.now(), bloqueada: false }),
      registrarInatividade: async () => {},
    },
    caixa: {
      sessaoAberta: async () => CAIXA_ABERTO,
      abrir: async () => ({ ok: true, dados: CAIXA_ABERTO }),
      diaAnterior: async () => null,
      saldoDinheiro: async () => 84_550,
    },
    venda: { estado: async () => ESTADO_VENDA_VAZIO },
    catalogo: {
      finalizadoras: async () => FINALIZADORAS,
      // The search text is ignored: a query finds the full list, and total agrees with it.
      pesquisarProdutos: async () => ({ produtos: PRODUTOS, total: PRODUTOS.length }),
      listarProdutos: async () => ({ produtos: PRODUTOS, total: PRODUTOS.length }),
      buscarClientes: async () => [],
      detalheProdutoPorCodigo: async () => null,
      etiquetaBalanca: async () => false,
    },
    produtos: { foto: async () => null },
    parametros: {
      ler: async () => ({
        prazoPrimeiroVencimentoDias: 30,
        prazoIntervaloDias: 30,
        bloqueioInatividadeMinutos: 5,
      }),
    },
    aparencia: {
      ler: async () => ({ corFaixaTotal: 'NEUTRA', corTema: 'VERMELHA', corRetaguarda: null }),
      corDaJanela: async () => {},
    },
    sync: { status: async () => SYNC_EM_DIA },
    fiscal: {
      estado: async () => ({
        configurado: true,
        ambiente: 'PRODUCAO',
        serie: 1,
        emContingencia: false,
        pendentes: 0,
        rejeitadas: 0,
        emitidasHoje: 42,
        contingenciaMaisAntiga: null,
        certificadoDiasParaVencer: 210,
        numerosDisponiveis: 500,
        motivoIndisponivel: null,
      }),
    },
    liberacao: {
      // atualizar below gives the same answer, so no request is waiting unless a script says so.
      estado: async () => ({ pedidos: [], bloqueioPinAte: null, temFiscalComPin: true }),
      atualizar: async () => ({ pedidos: [], bloqueioPinAte: null, temFiscalComPin: true }),
      fiscais: async () => [
        { id: 'fiscal-1', nome: 'Marcos Vieira', codigoOperador: 9, alcadaCentavos: null },
      ],
    },
    pixDinamico: {
      disponivel: async () => false,
      pendencias: async () => [],
      confirmarAviso: async () => {},
    },
    crediario: { repetir: async () => {}, confirmarAviso: async () => {} },
    pedidos: { listar: async () => [] },
    redeLoja: {
      ler: async () => ({
        modo: 'CAIXA',
        servidorAtivo: false,
        porta: 7410,
        chave: '',
        enderecosLocais: [],
        enderecoServidor: '',
        chaveServidor: '',
        servidorFixo: false,
        balcaoFixo: false,
        nomeBalcao: '',
        davsPendentes: 0,
      }),
    },
    balcao: { estadoLoja: async () => null, vendedores: async () => [], davAberto: async () => null },
    dav: {
      ler: async () => ({
        mostrarNaVenda: false,
        validadeDias: 7,
        impressao: 'TERMICA',
        impressora: '',
        margemSuperiorFx890Mm: 0,
        letraNativaFx890: true,
        letraFx890: 'roman',
        negritoFx890: false,
        perguntarFaturar: 'NUNCA',
        mostrarCopiaDav: true,
        cupomImpressao: 'TERMICA',
        cupomImpressora: '',
      }),
    },
    atualizacao: {
      estado: async () => ATUALIZACAO_EM_DIA,
    },
  };
}

/** A stand-in for the back end: usual answers, those of the test over them, and a record of the calls. */
export function criarPdvFalso(roteiro: Roteiro = {}): PdvFalso {
  // Filled by roteirizar and read at the moment of each call.
  const respostas = new Map<string, (...argumentos: unknown[]) => unknown>();
  const ouvintes = new Map<string, Set<(dados: unknown) => void>>();
  const chamadas: PdvFalso['chamadas'] = [];

  const roteirizar = (novo: Roteiro) => {
    for (const [familia, membros] of Object.entries(novo)) {
      for (const [membro, resposta] of Object.entries(membros)) {
        // One slot for each member: the later script wins there and leaves the rest of the family
        // in place. A member given as undefined takes the usual answer away, and calls to it then
        // fail.
        respostas.set(`${familia}.${membro}`, resposta as (...argumentos: unknown[]) => unknown);
      }
    }
  };
  // The base must go in first, or it would cover the caller's answers.
  roteirizar(roteiroBase());
  roteirizar(roteiro);

  // Subscribing returns the function that ends it. A Set holds a listener once, so subscribing the
  // same function twice still means one delivery and one removal.
  const assinar = (nome: string) => (ouvinte: (dados: unknown) => void) => {
    const lista = ouvintes.get(nome) ?? new Set();
    // add returns the Set itself, so this stores a new list or puts the same one back.
    ouvintes.set(nome, lista.add(ouvinte));
    return () => lista.delete(ouvinte);
  };
  const membroDe = (familia: string, membro: string) => {
    const nome = `${familia}.${membro}`;
    // Names with ao and a capital are events. They are settled before the table is looked at, so a
    // subscription is not recorded in chamadas and a Roteiro cannot answer for it.
    if (/^ao[A-Z]/.test(membro)) return assinar(nome);
    return async (...argumentos: unknown[]) => {
      // Recorded before the lookup, so a call without an answer, or one whose answer throws, is in
      // the list too.
      chamadas.push([nome, ...argumentos]);
      // Looked up now and not when the member was read, so a function the page kept from earlier
      // still gets the answers that roteirizar sets later.
      const resposta = respostas.get(nome);
      // Inside an async function this reaches the caller as a rejected promise, and the message
      // names the member that the script lacks.
      if (!resposta) throw new Error(`Sem resposta no roteiro: pdv.${nome}`);
      return resposta(...argumentos);
    };
  };
  // One object per family, as the real bridge has: effects may depend on it.
  const familias = new Map<string, object>();
  const familiaDe = (familia: string) => {
    // The family object stays the same, but each read of a member makes a new function, so only
    // the family is fit for an effect's dependencies. A name without an answer also reads as a
    // function and fails only when called.
    const pronta =
      familias.get(familia) ?? new Proxy({}, { get: (_, membro) => membroDe(familia, String(membro)) });
    familias.set(familia, pronta);
    return pronta;
  };

  return {
    pdv: new Proxy({}, { get: (_, familia) => familiaDe(String(familia)) }) as ApiPdv,
    chamadas,
    // The copy fixes who hears this round: a listener added during it waits for the next event,
    // and one removed during it still gets this one. An event without listeners is dropped, not
    // kept for later.
    emitir: (evento, dados) => {
      for (const ouvinte of [...(ouvintes.get(evento) ?? [])]) ouvinte(dados);
    },
    roteirizar,
  };
}
