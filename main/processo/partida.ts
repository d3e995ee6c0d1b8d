import { criarContexto } from '../contexto';
import { gravarConfiguracao, lerConfiguracao } from '../dados/configuracao';
import { registrarIpc, registrarIpcIdentidade } from '../ipc';
import { causaDoErro } from '../ipc/protegido';
import { garantirIdentidade } from '../servicos/identidade/identidade';
import { fixarServidorDaLoja } from '../servicos/loja-rede';
import { prepararIdentidadeDoBalcao } from '../servicos/loja-rede/balcao/identidade';
import { confiarNoComputador } from '../util/autoridades';
import { criarAtualizacao } from './atualizacao';
import { prepararBackup } from './backup';
import { comBancoCurto } from './banco-curto';
import { atualizarSegundoPlano } from './bandeja';
import type { Processo } from './estado';
import { criarImpressaoWindows } from './impressao';
import { criarJanela, mostrarJanela } from './janela-principal';
import { criarPontesIdentidade } from './pontes-identidade';
import { fecharPrograma, reabrirAgora } from './saida';
import { iniciarAtrasDaJanela, iniciarServicos } from './servicos';

/** From the first instruction to the window. Ends the process when another one holds the data folder. */
export async function iniciar(processo: Processo): Promise<void> {
  const { plataforma, ambiente } = processo;
  const { instancia } = plataforma;
  try {
    if (ambiente.fechar) return plataforma.terminar((await instancia.fecharOutra()) ? 0 : 1);
    const unica = await instancia.obter(
      () => aoSegundoInicio(processo),
      () => void fecharPrograma(processo),
    );
    if (!unica) {
      console.log('O programa já está aberto. Para abri-lo de novo, encerre-o antes.');
      return plataforma.terminar(0);
    }
    if (!plataforma.temTela) console.log('Sem tela neste computador: o programa segue sem mostrar a janela.');
    if (!processo.iniciarOculto) plataforma.janelas.adiantar();
    if (temIdentidade(processo)) montarContexto(processo);
    registrarIpcIdentidade(processo.ponte, criarPontesIdentidade(processo));
    const segundoPlano = seguirRedeDaLoja(processo);
    // Only a window that may stay hidden has to know whether there is an icon to bring it back.
    if (processo.iniciarOculto) await segundoPlano;
    // While the browser starts: the page's first questions go on to the back office.
    confiarNoComputador();
    await criarJanela(processo);
    if (processo.ctx) iniciarAtrasDaJanela(processo, processo.ctx);
  } catch (erro) {
    await avisarQueNaoAbriu(processo, erro);
  }
}

function temIdentidade({ ambiente }: Processo): boolean {
  return comBancoCurto(ambiente, banco => {
    if (ambiente.edicao === 'BALCAO') {
      // A mode chosen in the settings stays.
      if (!lerConfiguracao(banco, 'modoTerminal', '')) gravarConfiguracao(banco, 'modoTerminal', 'BALCAO');
      return prepararIdentidadeDoBalcao(banco) !== null;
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
  iniciarServicos(processo, ctx);
  prepararBackup(processo, ctx);
  const atualizacao = criarAtualizacao(processo, ctx);
  processo.atualizacao = atualizacao;
  registrarIpc(processo.ponte, ctx, {
    atualizacao,
    aposFechamento() {
      void processo.backupLocal?.().then(backup => backup.aposFechamento());
      atualizacao.aplicarSeSeguro();
    },
    aoAlterarRede: () => seguirRedeDaLoja(processo),
  });
}

/** The terminal sells all the same without its entry in the system. */
function seguirRedeDaLoja(processo: Processo): Promise<void> {
  return atualizarSegundoPlano(processo).catch(erro =>
    console.error('Não foi possível ajustar o início com o sistema:', erro),
  );
}

function aoSegundoInicio(processo: Processo): void {
  const { janela, fase } = processo;
  processo.iniciarOculto = false;
  // The update's installer opens the program by itself.
  if (fase === 'ATUALIZANDO') return;
  if (janela && (fase === 'ABERTO' || fase === 'SAINDO')) {
    void mostrarJanela(processo).catch(erro => console.error('Falha ao mostrar a janela:', erro));
  } else if (janela) {
    // It closes at this moment.
    processo.reabrirAoTerminar = true;
  } else if (fase !== 'ABERTO' || processo.janelaJaCriada) {
    // Stuck on its way out, behind a device or a network: a fresh process takes over.
    void reabrirAgora(processo);
  }
}

/** No invisible process may stay behind, holding the data folder. */
async function avisarQueNaoAbriu({ plataforma }: Processo, erro: unknown): Promise<void> {
  console.error('O programa não abriu:', erro);
  try {
    await plataforma.janelas.perguntar({
      titulo: 'O PDV não abriu',
      mensagem: 'O programa encontrou um problema ao iniciar.',
      detalhe: `${causaDoErro(erro)}\n\nTente abrir de novo. Se continuar, chame o suporte.`,
      botoes: ['Fechar'],
    });
  } catch (falha) {
    console.error('Também não foi possível mostrar o aviso:', falha);
  }
  plataforma.terminar(1);
}
