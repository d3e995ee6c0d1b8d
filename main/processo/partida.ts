import { criarContexto } from '../contexto';
import { gravarConfiguracao, lerConfiguracao } from '../dados/configuracao';
import { registrarIpc, registrarIpcIdentidade } from '../ipc';
import { mensagemDoErro } from '../ipc/protegido';
import { garantirIdentidade } from '../servicos/identidade/identidade';
import { estadoSemIdentidade } from '../servicos/identidade/servico-identidade';
import { fixarServidorDaLoja } from '../servicos/loja-rede';
import { comBancoCurto } from './banco-curto';
import { atualizarSegundoPlano } from './bandeja';
import { iniciarCicloDaLoja } from './ciclo-da-loja';
import type { Processo } from './estado';
import { aquecerImpressao, criarImpressaoWindows } from './impressao';
import { criarJanela, mostrarJanela } from './janela-principal';

/** From the first instruction to the window. Ends the process when another one holds the data folder. */
export async function iniciar(processo: Processo): Promise<void> {
  const { ambiente, plataforma } = processo;
  try {
    if (!(await plataforma.instancia.obter(() => aoSegundoInicio(processo)))) return plataforma.terminar(0);
    if (!plataforma.temTela) console.log('Sem tela neste computador: o programa segue sem mostrar a janela.');
    if (!processo.iniciarOculto) plataforma.janelas.adiantar();
    if (temIdentidade(processo)) montarContexto(processo);
    registrarIpcIdentidade(processo.ponte, {
      estado: () => {
        if (processo.ctx) return processo.ctx.identidade.estado();
        const estado = estadoSemIdentidade(ambiente.versao, processo.ultimoRetornoPareamento);
        return ambiente.edicao === 'BALCAO' ? { ...estado, fase: 'LIGAR_BALCAO' } : estado;
      },
    });
    const segundoPlano = seguirRedeDaLoja(processo);
    // Only a window that may stay hidden has to know whether there is an icon to bring it back.
    if (processo.iniciarOculto) await segundoPlano;
    await criarJanela(processo);
  } catch (erro) {
    await avisarQueNaoAbriu(processo, erro);
  }
}

function temIdentidade({ ambiente }: Processo): boolean {
  return comBancoCurto(ambiente, banco => {
    if (ambiente.edicao === 'BALCAO') {
      // A mode chosen in the settings stays.
      if (!lerConfiguracao(banco, 'modoTerminal', '')) gravarConfiguracao(banco, 'modoTerminal', 'BALCAO');
      return false;
    }
    if (ambiente.edicao === 'CAIXA_BALCAO') fixarServidorDaLoja(banco);
    return garantirIdentidade(banco, ambiente.identidadeDesenvolvimento) !== null;
  });
}

/** Complete before the window exists, so that the page never asks for a channel that is not there yet. */
function montarContexto(processo: Processo): void {
  const { caminhoBanco, versao, identidadeDesenvolvimento } = processo.ambiente;
  const impressaoWindows = criarImpressaoWindows(processo);
  const ctx = criarContexto({ caminhoBanco, versao, identidadeDesenvolvimento, impressaoWindows });
  processo.ctx = ctx;
  // A device that does not answer must not keep the window away; the queue waits for it.
  void ctx.dispositivos.abrirTodos().then(() => {
    if (!processo.encerramentoDosServicos) ctx.impressao.iniciar();
  });
  registrarIpc(processo.ponte, ctx, () => seguirRedeDaLoja(processo));
  processo.paradas.push(iniciarCicloDaLoja(ctx), aquecerImpressao(processo));
}

/** The terminal sells all the same without its entry in the system. */
function seguirRedeDaLoja(processo: Processo): Promise<void> {
  return atualizarSegundoPlano(processo).catch(erro =>
    console.error('Não foi possível ajustar o início com o sistema:', erro),
  );
}

function aoSegundoInicio(processo: Processo): void {
  processo.iniciarOculto = false;
  if (processo.janela) {
    void mostrarJanela(processo).catch(erro => console.error('Falha ao mostrar a janela:', erro));
  } else if (processo.encerrando || processo.janelaJaCriada) {
    // Stuck on its way out, behind a device or a network: a fresh process takes over.
    processo.plataforma.reabrir();
    processo.plataforma.terminar(0);
  }
}

/** No invisible process may stay behind, holding the data folder. */
async function avisarQueNaoAbriu({ plataforma }: Processo, erro: unknown): Promise<void> {
  console.error('O programa não abriu:', erro);
  try {
    await plataforma.janelas.perguntar({
      titulo: 'O PDV não abriu',
      mensagem: 'O programa encontrou um problema ao iniciar.',
      detalhe: `${mensagemDoErro(erro)}\n\nTente abrir de novo. Se continuar, chame o suporte.`,
      botoes: ['Fechar'],
    });
  } catch (falha) {
    console.error('Também não foi possível mostrar o aviso:', falha);
  }
  plataforma.terminar(1);
}
