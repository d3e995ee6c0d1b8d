/*
 * Names the scenes of the screens around access to the till: login, opening, inactivity lock,
 * pairing, linking a counter and the blocked till. A scene pairs either a script of answers for
 * the fake PDV or an element of its own with the keys to press once it is up. The constants before
 * the list are partial scripts which the scenes spread and extend. A later spread replaces a whole
 * top-level key, so a scene that adds a call to a group has to spread that group again.
 */
import type { EstadoIdentidade } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { criarPdvFalso, IDENTIDADE, type Roteiro, SYNC_EM_DIA } from '../apoio/pdv-falso';
import { BarraJanela } from '../sistema/barra-janela';
import { TelaBloqueioInatividade } from './tela-bloqueio-inatividade';

const NINGUEM: Roteiro = { sessao: { atual: async () => null } };
/**
 * The other fields come from the answer of a fresh fake, so a field added to the info needs no
 * change here.
 */
const SEM_CATALOGO: Roteiro = {
  app: {
    info: async () => ({
      ...(await criarPdvFalso().pdv.app.info()),
      terminalNome: 'Caixa Frente',
      temCatalogoLocal: false,
    }),
  },
};
const CAIXA_FECHADO: Roteiro = { caixa: { sessaoAberta: async () => null } };

/**
 * What is passed in wins over the default identity. The result holds just the `estado` call, and
 * scenes spread it to put `parear` or `ligarBalcao` beside it.
 */
const naFase = (parte: Partial<EstadoIdentidade>): Roteiro['identidade'] => ({
  estado: async () => ({ ...IDENTIDADE, ...parte }),
});
const PAREAMENTO = naFase({ fase: 'PAREAMENTO', identidade: null });
const BALCAO = {
  ...naFase({ fase: 'LIGAR_BALCAO', identidade: null, apelidoDispositivo: 'BALCAO-02' }),
  ligacaoBalcao: async () => ({ endereco: '', chave: '', nome: '', nomeSugerido: 'BALCAO-02' }),
};

/**
 * Mounted directly with fixed props, so no script has to wait for the idle time. Unlocking is
 * refused here whatever is typed: 1234 and Enter end with the message shown and the PIN field
 * emptied.
 */
const bloqueio = (temVendaAberta: boolean) => (
  <div className="moldura">
    <BarraJanela
      versao="1.4.0"
      balcao={false}
      caixaBalcao={false}
      nomeLoja={null}
      identificacaoNaFaixa={false}
      conexaoCaixaBalcao={null}
      numeroCaixa={1}
      caixaAbertoEm="2026-03-02T08:05:00"
      operador="Joana Ribeiro"
      onSair={() => {}}
    />
    <TelaBloqueioInatividade
      operadorNome="Joana Ribeiro"
      codigoOperador={2}
      minutos={5}
      temVendaAberta={temVendaAberta}
      onDestravar={async () => 'PIN incorreto.'}
      onTrocarOperador={() => {}}
    />
  </div>
);

/**
 * The steps lean on the focus order of the screens. In the refused login, 2 goes to the code
 * field, Enter moves to the PIN, 1234 goes there and the second Enter submits. The synchronising
 * scene answers with a promise that never settles, which keeps the progress band on screen.
 */
export const cenas: Cena[] = [
  { nome: 'login', roteiro: NINGUEM, passos: [{ digitar: '2' }] },
  {
    nome: 'login-recusado',
    roteiro: {
      ...SEM_CATALOGO,
      sessao: { ...NINGUEM.sessao, login: async () => ({ ok: false, erro: 'Código ou PIN incorreto.' }) },
    },
    passos: [{ digitar: '2' }, 'Enter', { digitar: '1234' }, 'Enter'],
  },
  { nome: 'login-sem-dados', roteiro: { ...NINGUEM, ...SEM_CATALOGO } },
  {
    nome: 'login-sem-pareamento',
    roteiro: {
      ...NINGUEM,
      sync: { status: async () => ({ ...SYNC_EM_DIA, online: false, situacaoIdentidade: 'SEM_TOKEN' }) },
    },
  },
  {
    nome: 'login-sincronizando',
    roteiro: { ...NINGUEM, ...SEM_CATALOGO, sync: { sincronizarAgora: () => new Promise(() => {}) } },
    passos: ['F9'],
  },
  { nome: 'abertura', roteiro: CAIXA_FECHADO },
  { nome: 'abertura-recusada', roteiro: CAIXA_FECHADO, passos: [{ digitar: 'cem' }, 'Enter'] },
  { nome: 'bloqueio', elemento: () => bloqueio(false) },
  { nome: 'bloqueio-na-venda', elemento: () => bloqueio(true), passos: [{ digitar: '1234' }, 'Enter'] },
  { nome: 'pareamento', roteiro: { identidade: PAREAMENTO }, passos: [{ digitar: 'kx7' }] },
  {
    nome: 'pareamento-recusado',
    roteiro: {
      identidade: {
        ...PAREAMENTO,
        parear: async () => ({
          ok: false,
          erro: 'Este código já foi usado ou passou da validade. Gere outro na tela de caixas da retaguarda.',
        }),
      },
    },
    passos: [{ digitar: 'kx7-402' }, 'Enter'],
  },
  {
    nome: 'pareamento-feito',
    roteiro: {
      identidade: { ...PAREAMENTO, parear: async () => ({ ok: true, dados: IDENTIDADE.identidade! }) },
    },
    passos: [{ digitar: 'kx7-402' }, 'Enter'],
  },
  { nome: 'ligar-balcao', roteiro: { identidade: BALCAO } },
  {
    nome: 'ligar-balcao-feito',
    roteiro: {
      identidade: {
        ...BALCAO,
        // Two Tabs lead from the address over the key to the name, where Enter saves. The key is
        // typed in small letters to pass through the screen's upper-casing.
        ligarBalcao: async () => ({
          ok: true,
          dados: {
            mensagem: 'Ligado ao CAIXA-BALCAO: 4218 produto(s) e 12 operador(es). Reabrindo...',
          },
        }),
      },
    },
    passos: [{ digitar: 'caixa-balcao' }, 'Tab', { digitar: 'k7m2x9' }, 'Tab', 'Enter'],
  },
  { nome: 'caixa-bloqueado', roteiro: { identidade: naFase({ fase: 'BLOQUEADO' }) } },
  {
    nome: 'caixa-bloqueado-codigo',
    roteiro: { identidade: naFase({ fase: 'BLOQUEADO' }) },
    passos: ['Tab', 'Enter'],
  },
];
