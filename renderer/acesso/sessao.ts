import type { ValorContado } from '../../compartilhado/api';
import { teclaDa } from '../../compartilhado/atalhos';
import { formatarReais } from '../../compartilhado/dinheiro';
import { segurarTeclas, semDobrada } from '../kit';
import { ESTADO_VENDA_VAZIO, podeParearDeNovo, SEM_ORCAMENTO } from '../programa/estado';
import type { Programa, Resultado } from '../programa/programa';
import { abrirDepois, comTeclasParaDepois } from '../programa/teclas-para-depois';
import { tentar } from '../programa/tentar';

interface OperacoesDaSessao {
  entrarNaSessao(codigo: number, pin: string): Resultado;
  encerrarSessaoNaTela(): Promise<void>;
  destravarTela(pin: string): Resultado;
  abrirCaixaNaTela(fundoCentavos: number, observacao: string): Resultado;
  sincronizarNaTela(): Promise<void>;
  abrirRedeLojaDoLogin(): Promise<void>;
  abrirPareamento(): void;
  iniciarFechamento(): Promise<void>;
  fecharCaixaNaTela(contados: ValorContado[], justificativa: string): Resultado;
}

declare module '../programa/programa' {
  interface Programa extends OperacoesDaSessao {}
}

/** The next operator begins with nothing of the last one: no half-typed text, no open quote, no question to a supervisor. */
const SEM_OPERADOR = {
  bloqueadoPorInatividade: false,
  sessaoDoOperador: null,
  sessaoDeCaixa: null,
  entrada: '',
  quantidade: '',
  liberacaoPendente: null,
  ...SEM_ORCAMENTO,
} as const;

export function operacoesDaSessao(p: Programa): OperacoesDaSessao {
  /** With the first digits lost, the cash would open short, or another quantity be sold. */
  const entrar = (trabalho: () => Resultado) =>
    comTeclasParaDepois(p, () => tentar(trabalho), { escolher: semDobrada(['Enter']) });

  return {
    entrarNaSessao: (codigo, pin) =>
      entrar(async () => {
        const resposta = await p.pdv.sessao.login(String(codigo), pin);
        if (!resposta.ok) return resposta.erro;
        // Read before the screen changes: with an open cash the opening screen would flash by.
        const sessaoDeCaixa = await p.pdv.caixa.sessaoAberta();
        // A panel opened while the answer took its time would lie over the next screen, which takes the keys.
        p.mudar({
          sessaoDoOperador: resposta.dados,
          sessaoDeCaixa,
          overlayAberto: null,
          ultimoUso: Date.now(),
        });
        await p.recarregarVenda();
        return null;
      }),

    async encerrarSessaoNaTela() {
      if (p.ler().trocandoDeLoja) return p.avisarNaTela('Espere a troca terminar para sair.', 'alerta');
      const resposta = await comTeclasParaDepois(p, p.pdv.sessao.encerrar);
      if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
      p.mudar({
        ...SEM_OPERADOR,
        estadoDaVenda: ESTADO_VENDA_VAZIO,
        emFinalizacao: false,
        overlayAberto: null,
        buscaClienteAberta: false,
        subtelaCaixaBalcao: 'orcamentos',
      });
    },

    destravarTela: pin =>
      entrar(async () => {
        const resposta = await p.pdv.sessao.conferirPin(pin);
        if (!resposta.ok) return resposta.erro;
        p.mudar({ bloqueadoPorInatividade: false, ultimoUso: Date.now() });
        return null;
      }),

    abrirCaixaNaTela: (fundoCentavos, observacao) =>
      entrar(async () => {
        const resposta = await p.pdv.caixa.abrir(fundoCentavos, observacao);
        if (!resposta.ok) return resposta.erro;
        p.mudar({ sessaoDeCaixa: resposta.dados });
        return null;
      }),

    async sincronizarNaTela() {
      if (p.ler().sincronizando) return;
      p.mudar({ sincronizando: true });
      try {
        const resposta = await p.pdv.sync.sincronizarAgora();
        p.mudar({ statusSync: await p.pdv.sync.status() });
        if (resposta.ok) p.avisarNaTela(resposta.dados.mensagem, 'sucesso');
        else p.avisarNaTela(`Não sincronizou agora. O motivo está no ${teclaDa('sincronizar')}.`, 'alerta');
      } finally {
        p.mudar({ sincronizando: false });
      }
    },

    // Whoever logged in meanwhile is asked for the password first.
    abrirRedeLojaDoLogin: () =>
      abrirDepois(
        p,
        () => Promise.all([p.pdv.redeLoja.ler(), p.pdv.dav.ler()]),
        ([config, dav]) => p.abrirOverlay({ tipo: 'rede-loja', config, dav }),
      ),

    abrirPareamento() {
      // A product may have been scanned just now.
      if (podeParearDeNovo(p.ler())) p.mudar({ mostrarPareamentoNoBloqueio: true, overlayAberto: null });
    },

    async iniciarFechamento() {
      if (p.ler().estadoDaVenda.itens.length > 0) {
        return p.avisarNaTela('Finalize, salve ou cancele a venda em aberto antes de fechar o caixa', 'erro');
      }
      await abrirDepois(
        p,
        // At once: both wait for the same returns, for seconds while the network hangs.
        () => Promise.all([p.pdv.caixa.prepararFechamento(), p.pdv.caixa.resumoFechamento()]),
        ([preparo, resumo]) => {
          if (!preparo.ok) return p.avisarNaTela(preparo.erro, 'erro');
          p.abrirOverlay(
            resumo.ok
              ? { tipo: 'resumo-fechamento', resumo: resumo.dados, fechamento: preparo.dados }
              : { tipo: 'fechamento', resumo: preparo.dados },
          );
        },
      );
    },

    async fecharCaixaNaTela(contados, justificativa) {
      const fechar = async () => {
        const resposta = await p.pdv.caixa.fechar(contados, justificativa);
        if (!resposta.ok) return resposta.erro;
        const { quebraTotalCentavos, impressao } = resposta.dados;
        p.mudar({
          ...SEM_OPERADOR,
          overlayAberto: {
            tipo: 'documento',
            titulo: `Caixa fechado | quebra ${formatarReais(quebraTotalCentavos)}`,
            conteudo: impressao,
          },
        });
        return null;
      };
      // It takes seconds, and whatever is pressed meanwhile would put away the result, or the refusal, unread.
      const soltar = segurarTeclas();
      const recusa = await tentar(fechar);
      soltar(() => []);
      return recusa;
    },
  };
}
