import type * as caixa from './caixa';
import type * as catalogo from './catalogo';
import type * as fiscal from './fiscal';
import type * as impressao from './impressao';
import type * as liberacao from './liberacao';
import type * as pedidos from './pedidos';
import type * as programa from './programa';
import type * as rede from './rede-loja';
import type { Resposta } from './resposta';
import type * as venda from './venda';

export type * from './caixa';
export type * from './catalogo';
export type * from './fiscal';
export type * from './impressao';
export type * from './liberacao';
export type * from './pedidos';
export type * from './programa';
export type * from './rede-loja';
export type * from './resposta';
export type * from './venda';

type Estado = Promise<Resposta<venda.EstadoVenda>>;
type Lancamento = Promise<Resposta<venda.EntradaLancada>>;
/** Listens to a pushed event; calling the answer removes the listener. */
type Assinatura<T> = (ouvinte: (dados: T) => void) => () => void;

/** Everything the window can ask of the back end, and the events that the back end pushes. */
export interface ApiPdv {
  backup: {
    estado(): Promise<programa.EstadoBackup>;
    fazerAgora(): Promise<programa.EstadoBackup>;
    abrirPasta(): Promise<Resposta<undefined>>;
  };
  app: {
    info(): Promise<programa.InfoPrograma>;
    /** An operator has read of it. */
    confirmarVendaInterrompida(): Promise<void>;
    recarregarSeed(): Promise<Resposta<{ produtos: number }>>;
  };
  identidade: {
    estado(): Promise<programa.EstadoIdentidade>;
    parear(urlRetaguarda: string, codigo: string): Promise<Resposta<programa.IdentidadeUi>>;
    conferirAgora(): Promise<programa.EstadoIdentidade>;
    aoMudar: Assinatura<programa.EstadoIdentidade>;
    ligacaoBalcao(): Promise<{ endereco: string; chave: string; nome: string; nomeSugerido: string }>;
    testarBalcao(endereco: string, chave: string): Promise<Resposta<{ mensagem: string }>>;
    ligarBalcao(
      endereco: string,
      chave: string,
      nome: string,
      operador?: caixa.OperadorQueConfirma,
    ): Promise<Resposta<{ mensagem: string }>>;
  };
  conexao: {
    ler(): Promise<rede.DadosConexaoLoja>;
    iniciarComWindows(ativo: boolean): Promise<Resposta<rede.DadosConexaoLoja>>;
    trocarDeLoja(entrada: {
      fiscal: string;
      senha: string;
      urlRetaguarda: string;
      codigo: string;
    }): Promise<Resposta<{ mensagem: string }>>;
    procurarCaixasDoBalcao(): Promise<rede.CaixaAchado[]>;
    trocarCaixaDoBalcao(entrada: {
      fiscal: string;
      senha: string;
      endereco: string;
      chave: string;
    }): Promise<Resposta<{ mensagem: string }>>;
  };
  sessao: {
    login(codigoOperador: string, pin: string): Promise<Resposta<caixa.SessaoOperador>>;
    atual(): Promise<caixa.SessaoOperador | null>;
    encerrar(): Promise<Resposta>;
    conferirPin(pin: string): Promise<Resposta>;
    /** Null without an operator. */
    inatividade(): Promise<caixa.Inatividade | null>;
    registrarInatividade(inatividade: caixa.Inatividade): Promise<void>;
  };
  caixa: {
    sessaoAberta(): Promise<caixa.SessaoCaixa | null>;
    abrir(valor: number, observacao?: string | null): Promise<Resposta<caixa.SessaoCaixa>>;
    sangria(
      valor: number,
      motivo: string,
      observacao?: string | null,
      liberacaoId?: string | null,
      imprimir?: boolean,
      funcionarioId?: string | null,
      contaDestino?: string | null,
    ): Promise<Resposta<caixa.LancamentoCaixa>>;
    suprimento(
      valor: number,
      motivo: string,
      observacao?: string | null,
      imprimir?: boolean,
      contaDestino?: string | null,
    ): Promise<Resposta<caixa.LancamentoCaixa>>;
    contasDestino(): Promise<{ contas: string[]; daTesouraria: boolean }>;
    definirContasDestino(contas: string[]): Promise<string[]>;
    reimprimirMovimento(id: string): Promise<Resposta>;
    saldoDinheiro(): Promise<number>;
    movimentos(): Promise<caixa.LancamentoCaixa[]>;
    prepararFechamento(): Promise<Resposta<caixa.PreparoFechamento>>;
    resumoFechamento(sessaoId?: string): Promise<Resposta<caixa.ResumoComMovimentos>>;
    consultarFechamentos(filtro: caixa.FiltroFechamentos): Promise<Resposta<caixa.ConsultaFechamentos>>;
    diaAnterior(): Promise<caixa.CaixaDiaAnterior | null>;
    fechamentoAsCegas(): Promise<boolean>;
    definirFechamentoAsCegas(ligado: boolean): Promise<boolean>;
    motivosMovimento(tipo: caixa.TipoMovimentoManual): Promise<string[]>;
    definirMotivosMovimento(tipo: caixa.TipoMovimentoManual, motivos: string[]): Promise<string[]>;
    imprimirResumoFechamento(): Promise<Resposta<string>>;
    reimprimirFechamento(sessaoId?: string): Promise<Resposta<string>>;
    resumoDoDia(fiscal: string, senha: string): Promise<Resposta<caixa.TotaisDoDia & { fiscalNome: string }>>;
    fechar(
      contados: caixa.ValorContado[],
      justificativa?: string | null,
    ): Promise<Resposta<caixa.ResultadoFechamento>>;
  };
  venda: {
    estado(): Promise<venda.EstadoVenda>;
    /** `produtoId` tells whose code the text holds, when the operator picked the product. */
    lancarEntrada(
      texto: string,
      liberacaoId?: string | null,
      precoBalcaoId?: string | null,
      produtoId?: string | null,
    ): Lancamento;
    prepararPrecoBalcao(
      produtoId: string,
      preco: number,
      liberacaoId?: string | null,
    ): Promise<Resposta<{ id: string }>>;
    decidirProdutoRepetido(decisao: 'SOMAR' | 'NOVA'): Promise<void>;
    lancarProduto(
      produtoId: string,
      quantidade: number,
      precoBalcaoId?: string | null,
      origemPeso?: venda.OrigemPeso,
    ): Lancamento;
    alterarQuantidade(
      itemId: string,
      quantidade: number,
      origemPeso?: venda.OrigemPeso,
      liberacaoId?: string | null,
    ): Estado;
    descontoItemPercentual(itemId: string, percentual: number, liberacaoId?: string | null): Estado;
    descontoItemValor(itemId: string, valor: number, liberacaoId?: string | null): Estado;
    alterarPreco(itemId: string, precoCentavos: number, liberacaoId?: string | null): Estado;
    descontoVendaPercentual(percentual: number, liberacaoId?: string | null): Estado;
    descontoVendaRateado(tipo: 'PERCENTUAL' | 'VALOR', valor: number, liberacaoId?: string | null): Estado;
    cancelarItem(itemId: string, liberacaoId?: string | null): Estado;
    cancelarVenda(liberacaoId?: string | null): Estado;
    vincularCliente(clienteId: string | null): Estado;
    definirCpfNaNota(cpf: string | null): Estado;
    adicionarPagamento(entrada: venda.EntradaPagamento): Estado;
    /** Null: the agreed payment that is only offered yet. */
    removerPagamento(pagamentoId: string | null): Estado;
    finalizar(opcoes?: venda.OpcoesFinalizacao): Promise<Resposta<venda.ResultadoFinalizacao>>;
  };
  catalogo: {
    buscarProdutos(termo: string): Promise<catalogo.Produto[]>;
    pesquisarProdutos(termo: string, offset?: number, limite?: number): Promise<catalogo.PaginaProdutos>;
    listarProdutos(pagina: number, porPagina: number): Promise<catalogo.PaginaProdutos>;
    buscarClientes(termo: string): Promise<catalogo.Cliente[]>;
    listarClientes(pagina: number, porPagina: number): Promise<catalogo.PaginaClientes>;
    finalizadoras(): Promise<catalogo.Finalizadora[]>;
    detalheProduto(produtoId: string): Promise<catalogo.DetalheProduto | null>;
    detalheProdutoPorCodigo(codigo: string): Promise<catalogo.DetalheProduto | null>;
    etiquetaBalanca(codigo: string): Promise<boolean>;
  };
  redeLoja: {
    ler(): Promise<rede.ConfigRedeComPendencias>;
    gravar(
      entrada: rede.EntradaConfigRede,
      operador?: caixa.OperadorQueConfirma,
    ): Promise<Resposta<rede.ConfigRedeComPendencias>>;
    testar(): Promise<Resposta<{ mensagem: string }>>;
  };
  dav: {
    ler(): Promise<impressao.ConfiguracaoDav>;
    gravar(entrada: impressao.EntradaConfiguracaoDav): Promise<Resposta<impressao.ConfiguracaoDav>>;
    impressoras(): Promise<string[]>;
  };
  impressaoDocumentos: {
    ler(): Promise<impressao.DestinoImpressao[]>;
    gravar(destinos: impressao.DestinoImpressao[]): Promise<Resposta<impressao.DestinoImpressao[]>>;
    testar(destino: impressao.DestinoImpressao): Promise<Resposta<impressao.TesteDeImpressao>>;
    aoAvisar: Assinatura<string>;
  };
  balcao: {
    gravarDav(
      apelido: string | null,
      observacao?: string,
      entrega?: boolean,
    ): Promise<Resposta<{ numero: number; enviado: boolean; impressao: string }>>;
    formaPagamento(
      finalizadora: string | venda.EntradaFormaOrcamento[],
      liberacaoId?: string | null,
      parcelas?: number,
    ): Estado;
    proximoNumeroDav(): Promise<number | null>;
    davAberto(): Promise<pedidos.DavIniciado | null>;
    iniciarDav(vendedorId?: string | null): Promise<Resposta<pedidos.DavIniciado>>;
    vendedores(): Promise<pedidos.Vendedor[]>;
    sincronizar(): Promise<
      Resposta<{
        estado: rede.EstadoBalcaoLoja;
        retaguarda: 'ok' | 'sem-internet' | 'indisponivel';
        davsPendentes: number;
        catalogoEsperando: boolean;
      }>
    >;
    orcamentos(filtro: pedidos.FiltroOrcamentos): Promise<pedidos.PaginaOrcamentos>;
    orcamento(id: string): Promise<pedidos.DetalheOrcamento | null>;
    atualizarSituacoes(): Promise<void>;
    editar(id: string): Estado;
    recuperarNumero(numero: number): Estado;
    descartarEdicao(): Promise<Resposta>;
    cancelar(id: string): Promise<Resposta>;
    entrega(
      id: string,
      entrada: Omit<pedidos.DadosEntrega, 'alteradaEm'>,
    ): Promise<Resposta<pedidos.Orcamento>>;
    entregadores(): Promise<string[]>;
    enviarAoCaixa(id: string): Promise<Resposta<{ enviado: boolean; mensagem: string }>>;
    visualizar(id: string): Promise<Resposta<{ impressao: string }>>;
    converter(id: string): Estado;
    emitirNfe(id: string): Promise<Resposta<{ mensagem: string }>>;
    dadosNfeReferenciada(id: string): Promise<Resposta<pedidos.DadosNfeReferenciada>>;
    emitirNfeReferenciada(id: string, clienteId: string): Promise<Resposta<{ mensagem: string }>>;
    devolvidos(id: string): Promise<Resposta<pedidos.QuantidadeDevolvida[]>>;
    devolverVenda(
      id: string,
      itens: pedidos.QuantidadeDevolvida[],
      motivo: string,
      finalizadoraId?: string,
      opcoes?: pedidos.OpcoesDevolucao,
    ): Promise<Resposta<{ mensagem: string }>>;
    devolver(): Promise<Resposta>;
    estadoLoja(): Promise<rede.EstadoBalcaoLoja | null>;
    aoMudarLoja: Assinatura<rede.EstadoBalcaoLoja>;
  };
  pedidos: {
    salvar(apelido: string | null): Promise<Resposta<{ numero: number; id: string }>>;
    listar(): Promise<pedidos.PedidoListado[]>;
    recuperar(pedidoId: string): Estado;
    /** For the order that is being paid; refuses when it is no longer this terminal's. */
    renovarReserva(): Promise<Resposta>;
    descartar(pedidoId: string): Promise<Resposta>;
    imprimir(
      pedidoId: string,
      opcoes?: { comoDav?: boolean; naTermica?: boolean },
    ): Promise<Resposta<{ impressao: string }>>;
  };
  sync: {
    status(): Promise<programa.StatusSincronizacao>;
    sincronizarAgora(): Promise<Resposta<programa.ResultadoSincronizacao>>;
    aoMudar: Assinatura<programa.StatusSincronizacao>;
  };
  liberacao: {
    estado(): Promise<liberacao.EstadoLiberacao>;
    atualizar(): Promise<liberacao.EstadoLiberacao>;
    pedir(entrada: liberacao.EntradaPedidoLiberacao): Promise<Resposta<liberacao.PedidoLiberacao>>;
    cancelar(pedidoId: string): Promise<Resposta>;
    fiscais(): Promise<liberacao.FiscalLiberacao[]>;
    dispensar(pedidoId: string): Promise<liberacao.EstadoLiberacao>;
    porPin(
      pedidoId: string,
      identificadorFiscal: string,
      pin: string,
    ): Promise<Resposta<liberacao.PedidoLiberacao>>;
  };
  pixDinamico: {
    disponivel(): Promise<boolean>;
    criar(entrada: venda.EntradaCobrancaPix): Promise<Resposta<venda.CobrancaPix>>;
    consultar(id: string, forcar?: boolean): Promise<Resposta<venda.CobrancaPix>>;
    cancelar(id: string): Promise<Resposta>;
    /** Charges that were paid and belong to no sale, until an operator has read of them. */
    pendencias(): Promise<venda.CobrancaPix[]>;
    confirmarAviso(ids: string[]): Promise<void>;
  };
  produtos: {
    foto(produtoId: string): Promise<string | null>;
  };
  precadastro: {
    disponivel(): Promise<{ pode: boolean; motivo: string | null }>;
    criar(entrada: venda.EntradaPrecadastro): Promise<Resposta<{ produtoId: string; descricao: string }>>;
  };
  crediario: {
    consultar(clienteId: string): Promise<venda.CadernetaCliente | { erro: string }>;
    receber(entrada: venda.RecebimentoCaderneta): Promise<venda.ResultadoRecebimento>;
    /** Asks again about the receipts that nobody answered; what becomes of them comes through `aoAvisar`. */
    repetir(): Promise<void>;
    confirmarAviso(chave: string): Promise<void>;
    aoAvisar: Assinatura<venda.AvisoDeRecebimento>;
  };
  fiscal: {
    estado(): Promise<fiscal.EstadoFiscal>;
    notas(filtro?: fiscal.FiltroNotas): Promise<fiscal.NotaUi[]>;
    detalhe(notaId: string): Promise<Resposta<{ nota: fiscal.NotaUi; eventos: fiscal.EventoNota[] }>>;
    reimprimir(notaId: string): Promise<Resposta<{ impressao: string }>>;
    reenviar(notaId: string): Promise<Resposta<{ status: fiscal.StatusNfce; mensagem: string }>>;
    transmitirPendentes(): Promise<Resposta<{ processadas: number; resolvidas: number }>>;
    cancelar(
      notaId: string,
      justificativa: string,
      liberacaoId?: string | null,
    ): Promise<Resposta<{ mensagem: string; protocolo: string | null }>>;
  };
  parametros: {
    ler(): Promise<catalogo.ParametrosVenda>;
  };
  aparencia: {
    ler(): Promise<programa.Aparencia>;
    salvar(cor: string | null, tema: string | null): Promise<Resposta<programa.Aparencia>>;
    corDaJanela(cor: string): Promise<void>;
  };
  hardware: {
    dispositivos(): Promise<impressao.DispositivoNaTela[]>;
    lerPesoBalanca(): Promise<Resposta<{ pesoMilesimos: number; estavel: boolean }>>;
    reimprimirUltimo(): Promise<Resposta<{ impressao: string }>>;
    configuracao(): Promise<impressao.ConfiguracaoHardware>;
    portasSeriais(): Promise<string[]>;
    salvarConfiguracao(
      dispositivo: 'impressora' | 'balanca',
      conexao: impressao.ConexaoDispositivo,
      configuracao: Record<string, unknown>,
      ativo: boolean,
    ): Promise<Resposta<{ mensagem: string }>>;
    testarImpressora(): Promise<Resposta<{ mensagem: string }>>;
    abrirGaveta(motivo?: string, liberacaoId?: string | null): Promise<Resposta<{ mensagem: string }>>;
  };
  atualizacao: {
    estado(): Promise<programa.EstadoAtualizacao>;
    verificarAgora(): Promise<programa.EstadoAtualizacao>;
    aplicarAgora(forcar?: boolean): Promise<Resposta>;
    confirmarNovidade(): Promise<programa.EstadoAtualizacao>;
    definirCanalTeste(ligado: boolean): Promise<programa.EstadoAtualizacao>;
    aoMudar: Assinatura<programa.EstadoAtualizacao>;
  };
}
