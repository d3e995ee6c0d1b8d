import { abrirBanco, type Banco } from './dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from './dados/configuracao';
import { aplicarSeed, catalogoVazio, limparDemonstracaoSePareado } from './dados/seed';
import { RegistroDispositivos } from './hardware/registro';
import { ServicoCaixa } from './servicos/caixa';
import { ServicoImpressao } from './servicos/documentos/impressao';
import type { ImpressaoWindows } from './servicos/documentos/saida';
import { lerSefazDeTeste, RepositorioFiscal, ServicoFiscal } from './servicos/fiscal';
import { garantirIdentidade, lerIdentidade, TerminalNaoPareado } from './servicos/identidade/identidade';
import { ServicoIdentidade } from './servicos/identidade/servico-identidade';
import { ServicoLiberacao } from './servicos/liberacao';
import { acessoRetaguarda } from './servicos/ligacao-retaguarda/acesso';
import { ServicoFilaEnvio } from './servicos/ligacao-retaguarda/fila-envio';
import { urlDestaExecucao } from './servicos/ligacao-retaguarda/identidade-ambiente';
import { ClienteLoja, modoBalcao } from './servicos/loja-rede';
import { ServicoCatalogoBalcao } from './servicos/loja-rede/balcao';
import { transporteLiberacaoDoBalcao } from './servicos/loja-rede/balcao/liberacoes';
import { ServicoCargaBalanca } from './servicos/manutencao/carga-balanca';
import { ServicoEtiquetadora } from './servicos/manutencao/etiquetadora';
import { ServicoSessao } from './servicos/operadores/sessao';
import { ServicoPedidos } from './servicos/pedidos';
import { ServicoCrediario } from './servicos/recebimentos/crediario';
import { ServicoPixDinamico } from './servicos/recebimentos/pix-dinamico';
import { ServicoComandosAgente } from './servicos/retaguarda/comandos';
import { ServicoFotoProduto } from './servicos/retaguarda/fotos';
import { ServicoSincronizacao } from './servicos/retaguarda/sincronizacao';
import { ServidorLoja } from './servicos/servidor-loja';
import { ServicoVenda } from './servicos/venda';
import { ServicoPrecadastro } from './servicos/venda/precadastro';
import {
  esquecerVendaInterrompida,
  guardarVendaInterrompida,
  lerVendaInterrompida,
} from './servicos/venda/venda-interrompida';

export interface OpcoesContexto {
  caminhoBanco: string;
  versao: string;
  identidadeDesenvolvimento: boolean;
  /** False keeps the notes, and what follows a cycle with the back office, from starting by themselves. */
  fiscalAutomatico?: boolean;
  /** Without it every document comes out on the thermal printer. */
  impressaoWindows?: ImpressaoWindows;
}

/** Every long-lived service of a working terminal, each built once. */
export type Contexto = ReturnType<typeof criarContexto>;

export function criarContexto(opcoes: OpcoesContexto) {
  const banco = abrirBanco(opcoes.caminhoBanco);
  try {
    return montar(banco, opcoes);
  } catch (erro) {
    banco.close();
    throw erro;
  }
}

/** Nothing here waits: devices, queues and cycles are start-up's. The notes alone begin by themselves, later on. */
function montar(banco: Banco, opcoes: OpcoesContexto) {
  const { caminhoBanco, versao, identidadeDesenvolvimento, impressaoWindows = null } = opcoes;
  const fiscalAutomatico = opcoes.fiscalAutomatico !== false;
  prepararCatalogo(banco);
  const identidadeLida = garantirIdentidade(banco, identidadeDesenvolvimento === true);
  if (!identidadeLida) throw new TerminalNaoPareado();
  const { organizacaoId, terminalId, nomeTerminal, dispositivoId, nomeLoja } = identidadeLida;
  const balcaoLigado = identidadeLida.origem === 'BALCAO_LOJA';
  const retaguarda = acessoRetaguarda(banco, identidadeLida);
  // An address that was given to one run alone ends with it.
  gravarConfiguracao(banco, 'urlRetaguarda', urlDestaExecucao() || identidadeLida.urlRetaguarda);

  const dispositivos = new RegistroDispositivos(banco);
  // The sequence of the events belongs to the device, so its id always comes from the identity.
  const fila = new ServicoFilaEnvio(banco, organizacaoId, dispositivoId);
  const impressao = new ServicoImpressao(banco, dispositivos, fila, retaguarda);
  // Nobody waits for the drawer: a printer that hangs would hold up the sale's answer.
  const gaveta = {
    abrirGaveta: async (motivo: string, operadorId: string | null) => {
      void dispositivos.abrirGaveta(motivo, operadorId).catch(() => {});
    },
  };

  const sessao = new ServicoSessao(
    banco,
    terminalId,
    balcaoLigado ? () => lerConfiguracao(banco, 'balcaoTerminalServidorId', terminalId) : undefined,
  );
  sessao.descartarSessaoPersistida();
  const operador = () => sessao.atual()?.operador;

  // Before the cash and the sale: both consult its approvals.
  const liberacao = new ServicoLiberacao(
    banco,
    retaguarda,
    () => operador()?.codigoOperador ?? null,
    undefined,
    balcaoLigado ? transporteLiberacaoDoBalcao(banco) : undefined,
    () => (operador()?.administrador ? operador()!.nome : null),
  );
  const comuns = {
    banco,
    terminalId,
    terminalNome: nomeTerminal,
    sessao,
    fila,
    impressao,
    impressaoWindows,
    liberacao,
    gaveta,
    retaguarda,
  };
  const caixa = new ServicoCaixa(comuns);
  const repositorioFiscal = new RepositorioFiscal(banco, caminhoBanco, dispositivoId);
  const emDesenvolvimento = identidadeDesenvolvimento && identidadeLida.origem === 'DESENVOLVIMENTO';
  const fiscal = new ServicoFiscal(
    banco,
    repositorioFiscal,
    impressao,
    { ...retaguarda, terminalId },
    {
      ritmoAutomatico: fiscalAutomatico,
      // A store's terminal follows no address but the state's own, whatever stands in its database.
      sefazDeTeste: () => (emDesenvolvimento ? lerSefazDeTeste(banco) : null),
    },
  );
  const venda = new ServicoVenda({
    ...comuns,
    caixa,
    emissorFiscal: fiscal,
    modoBalcao: () => modoBalcao(banco),
    nomeDaLoja: () => nomeLoja,
  });
  if (impressaoWindows) {
    // Without the line in between: whoever sells must know whether the receipt came out.
    venda.imprimirDocumento = impressaoWindows.imprimirDocumento;
    venda.avisarImpressao = impressaoWindows.avisarImpressao;
  }
  const precadastro = new ServicoPrecadastro(banco, sessao, fila, repositorioFiscal);
  const clienteLoja = new ClienteLoja(banco, organizacaoId);
  const pedidos = new ServicoPedidos({
    ...comuns,
    venda,
    loja: clienteLoja,
    travaDiaAnterior: () => caixa.travaDiaAnterior(),
    abrirGaveta: (motivo, finalizadoraIds) => caixa.abrirGaveta(motivo, finalizadoraIds),
  });
  const crediario = new ServicoCrediario(banco, retaguarda, caixa);
  const pixDinamico = new ServicoPixDinamico(banco, retaguarda, undefined, undefined, () =>
    venda.estado().pagamentos.map(({ cobrancaPixId }) => cobrancaPixId),
  );
  const identidade = new ServicoIdentidade(
    banco,
    identidadeLida,
    retaguarda,
    versao,
    () => venda.estado().itens.length === 0,
  );
  const fotoProduto = new ServicoFotoProduto({ ...retaguarda, banco });
  const comandosAgente = new ServicoComandosAgente({ ...retaguarda, impressao, dispositivos });
  const cargaBalanca = new ServicoCargaBalanca(banco, retaguarda);
  const etiquetadora = new ServicoEtiquetadora(banco, retaguarda);
  const identidadeDoSync = {
    ...retaguarda,
    marcarRevogado: (detalhe: string) => identidade.marcarRevogado(detalhe),
  };
  const sync = new ServicoSincronizacao(banco, organizacaoId, dispositivoId, fila, identidadeDoSync, {
    vendaEmAndamento: () => venda.estado().itens.length > 0,
    // One after the other: what a note needs before the notes, and last what can wait for another cycle.
    etapasAposCiclo: fiscalAutomatico
      ? [
          { nome: 'do pacote fiscal', rodar: () => fiscal.baixarConfiguracao() },
          { nome: 'da numeração fiscal', rodar: () => fiscal.garantirNumeracao() },
          { nome: 'das notas fiscais (SEFAZ)', rodar: () => fiscal.processarFila() },
          { nome: 'das liberações', rodar: () => liberacao.reenviar() },
          { nome: 'da carga da balança', rodar: () => cargaBalanca.processar() },
          { nome: 'da etiquetadora', rodar: () => etiquetadora.processar() },
        ]
      : [],
  });

  const servidorLoja = new ServidorLoja({
    banco,
    organizacaoId,
    terminalNome: nomeTerminal,
    terminalId,
    liberacoes: liberacao,
  });
  servidorLoja.definirAtualizacaoComRetaguarda(() => sync.sincronizarParaLoja());

  const catalogoBalcao = balcaoLigado
    ? new ServicoCatalogoBalcao({
        banco,
        cliente: clienteLoja,
        davEmAndamento: () => pedidos.davAberto() !== null || venda.estado().itens.length > 0,
        // A counter that started while its server was off has numbers to give back, and may have releases to tell.
        aoFalarComOCaixa: () => {
          void pedidos.inicializarNumeracao().catch(() => {});
          void liberacao.reenviar().catch(() => {});
        },
      })
    : null;

  return {
    banco,
    bancoCaminho: caminhoBanco,
    organizacaoId,
    terminalId,
    terminalNome: nomeTerminal,
    numeroCaixa: identidadeLida.numeroCaixa,
    serieNfce: identidadeLida.serieNfce,
    versao,
    identidade,
    dispositivos,
    impressao,
    impressaoWindows,
    sessao,
    caixa,
    fiscal,
    repositorioFiscal,
    cargaBalanca,
    etiquetadora,
    fotoProduto,
    comandosAgente,
    liberacao,
    precadastro,
    crediario,
    pixDinamico,
    venda,
    pedidos,
    clienteLoja,
    fila,
    servidorLoja,
    catalogoBalcao,
    sync,
    temCatalogoLocal: () => !catalogoVazio(banco),
    recarregarSeed: () => aplicarSeed(banco),
    guardarVendaInterrompida: () => guardarVendaInterrompida({ banco, venda, pedidos }),
    lerVendaInterrompida: () => lerVendaInterrompida(banco),
    esquecerVendaInterrompida: () => esquecerVendaInterrompida(banco),
  };
}

/** The demo catalogue leaves a paired terminal, and fills an empty one that no store feeds. */
function prepararCatalogo(banco: Banco): void {
  const origem = lerIdentidade(banco)?.origem;
  if (origem === 'PAREAMENTO') limparDemonstracaoSePareado(banco);
  else if (origem !== 'BALCAO_LOJA' && catalogoVazio(banco)) aplicarSeed(banco);
}
