import { teclaDa } from '../../../compartilhado/atalhos';
import { deveBloquearTela } from '../../../compartilhado/inatividade';
import { avisarAteVer } from '../../programa/avisar-ate-ver';
import { type EstadoDaTela, identidadePronta, telaAtual } from '../../programa/estado';
import { type Encerrar, observar, quando } from '../../programa/observar';
import type { Programa } from '../../programa/programa';

const NOVA_TENTATIVA_MS = 2000;

/** One reading of the start; resolves after its first attempt, and tries again until it was answered. */
type Leitura = (ler: () => Promise<Partial<EstadoDaTela>>) => Promise<void>;

function criarLeitura(p: Programa): { leitura: Leitura; encerrar: Encerrar } {
  let encerrado = false;
  const esperas = new Set<ReturnType<typeof setTimeout>>();
  const leitura: Leitura = async ler => {
    try {
      const parte = await ler();
      if (!encerrado) p.mudar(parte);
    } catch {
      if (encerrado) return;
      const espera = setTimeout(() => {
        esperas.delete(espera);
        void leitura(ler);
      }, NOVA_TENTATIVA_MS);
      esperas.add(espera);
    }
  };
  const encerrar = () => {
    encerrado = true;
    for (const espera of esperas) clearTimeout(espera);
  };
  return { leitura, encerrar };
}

function avisarPixPagos(p: Programa, ids: string[]): void {
  const quantidade = ids.length;
  if (quantidade === 0) return;
  const pagos = quantidade === 1 ? 'PIX pendente foi confirmado' : 'PIX pendentes foram confirmados';
  const texto = `${quantidade} ${pagos} pelo banco. Confira na retaguarda antes de abrir o caixa.`;
  avisarAteVer(p, texto, 'alerta', () => p.pdv.pixDinamico.confirmarAviso(ids));
}

function avisarVendaInterrompida(p: Programa): void {
  const numero = p.ler().infoDoApp?.vendaInterrompida;
  if (numero == null) return;
  const texto =
    `A venda que estava aberta quando o PDV foi fechado foi guardada como pedido ${numero}. ` +
    `${teclaDa('listar-pedidos')} para recuperar.`;
  avisarAteVer(p, texto, 'informacao', () => p.pdv.app.confirmarVendaInterrompida());
}

/** Somebody may have to sign it. However many fail for the same reason, the last one is told for all of them. */
function avisarPapelQueFaltou(p: Programa, texto: string): void {
  const outros = p.ler().avisosAteVer.filter(aviso => aviso.texto !== texto);
  p.mudar({ avisosAteVer: [...outros, { texto, tipo: 'alerta', aoVer: async () => {} }] });
}

/** Whoever closes the window and opens it again finds it as covered as it was, or should be by now. */
async function lerOperador({ pdv }: Programa): Promise<Partial<EstadoDaTela>> {
  const [sessaoDoOperador, inatividade, parametrosVenda] = await Promise.all([
    pdv.sessao.atual(),
    pdv.sessao.inatividade(),
    pdv.parametros.ler(),
  ]);
  if (!inatividade) return { sessaoDoOperador, parametrosVenda };
  const { ultimoUso, bloqueada } = inatividade;
  const parada = deveBloquearTela(ultimoUso, Date.now(), parametrosVenda.bloqueioInatividadeMinutos, 'venda');
  return { sessaoDoOperador, parametrosVenda, ultimoUso, bloqueadoPorInatividade: bloqueada || parada };
}

/** Everything the screens need once the terminal knows who it is. */
function lerTerminal(p: Programa): Encerrar {
  const { pdv } = p;
  const { leitura, encerrar } = criarLeitura(p);
  const sessoes = [
    leitura(async () => ({ infoDoApp: await pdv.app.info() })),
    leitura(async () => ({ configRede: await pdv.redeLoja.ler() })),
    leitura(() => lerOperador(p)),
    leitura(async () => ({ sessaoDeCaixa: await pdv.caixa.sessaoAberta() })),
    // The window may have been closed and opened again in the middle of a sale, or of a quote.
    leitura(async () => {
      const [estadoDaVenda, dav] = await Promise.all([pdv.venda.estado(), pdv.balcao.davAberto()]);
      return {
        estadoDaVenda,
        itemSelecionadoId: estadoDaVenda.ultimoItemId,
        ...(dav && { numeroDav: dav.numero, vendedorDav: dav.vendedor, subtelaCaixaBalcao: 'orcamento' }),
      };
    }),
  ];
  void Promise.all(sessoes).then(() => p.mudar({ sessoesLidas: true }));
  void leitura(async () => ({ statusSync: await pdv.sync.status() }));
  void leitura(async () => ({ estadoFiscal: await pdv.fiscal.estado() }));
  void leitura(async () => ({ estadoLoja: await pdv.balcao.estadoLoja() }));
  void leitura(async () => ({ configDav: await pdv.dav.ler() }));
  void leitura(async () => ({ estadoLiberacao: await pdv.liberacao.estado() }));
  void leitura(async () => ({ fiscais: await pdv.liberacao.fiscais() }));
  void leitura(async () => ({ atualizacao: await pdv.atualizacao.estado() }));
  void leitura(async () => {
    const pagos = await pdv.pixDinamico.pendencias();
    avisarPixPagos(
      p,
      pagos.map(({ id }) => id),
    );
    return {};
  });
  // Only an operator can do anything about these.
  void quando(p, e => e.sessaoDoOperador !== null && e.infoDoApp !== null).then(() => {
    avisarVendaInterrompida(p);
    return leitura(async () => {
      await pdv.crediario.repetir();
      return {};
    });
  });
  return encerrar;
}

function assinarEventos(p: Programa): Encerrar {
  const { pdv } = p;
  const cancelar = [
    pdv.sync.aoMudar(statusSync => {
      p.mudar({ statusSync });
      pdv.fiscal.estado().then(
        estadoFiscal => p.mudar({ estadoFiscal }),
        () => {},
      );
    }),
    pdv.atualizacao.aoMudar(atualizacao => p.mudar({ atualizacao })),
    pdv.balcao.aoMudarLoja(estadoLoja => p.mudar({ estadoLoja })),
    pdv.impressaoDocumentos.aoAvisar(texto => avisarPapelQueFaltou(p, texto)),
    pdv.crediario.aoAvisar(({ chave, texto, resolvido }) =>
      avisarAteVer(
        p,
        texto,
        resolvido ? 'sucesso' : 'alerta',
        chave === null ? null : () => pdv.crediario.confirmarAviso(chave),
      ),
    ),
  ];
  return () => {
    for (const fim of cancelar) fim();
  };
}

/**
 * Payment forms come at once from the local catalogue; those of dynamic PIX join when the bank's link has
 * answered. While somebody is paying, the numbers on the screen keep their forms.
 */
function manterFinalizadoras(p: Programa): Encerrar {
  let pixDinamico = false;
  const ler = async () => {
    const podeMudar = () => telaAtual(p.ler()) !== 'finalizacao' || p.ler().finalizadoras.length === 0;
    const todas = await p.pdv.catalogo.finalizadoras();
    const mostrar = () => {
      if (!podeMudar()) return;
      p.mudar({
        finalizadoras: todas.filter(f => pixDinamico || !(f.tipo === 'PIX' && f.pixDinamico)),
      });
    };
    mostrar();
    pixDinamico = await p.pdv.pixDinamico.disponivel().catch(() => false);
    mostrar();
  };
  return observar(
    p,
    // The sale screen may have stood there for hours: what came since is there when this sale is paid.
    estado => identidadePronta(estado) && `${telaAtual(estado)} ${estado.estadoDaVenda.itens.length > 0}`,
    pronta => {
      if (pronta && telaAtual(p.ler()) !== 'finalizacao') ler().catch(() => {});
      return undefined;
    },
  );
}

export function iniciarLeituras(p: Programa): Encerrar {
  const { leitura, encerrar } = criarLeitura(p);
  void leitura(async () => {
    const identidadeAtual = await p.pdv.identidade.estado();
    // An event that arrived meanwhile is newer.
    return p.ler().identidadeAtual ? {} : { identidadeAtual };
  });
  const fins = [
    encerrar,
    p.pdv.identidade.aoMudar(identidadeAtual => p.mudar({ identidadeAtual })),
    observar(p, identidadePronta, pronta => {
      if (!pronta) return undefined;
      const fimDasLeituras = lerTerminal(p);
      const fimDosEventos = assinarEventos(p);
      return () => {
        fimDasLeituras();
        fimDosEventos();
      };
    }),
    observar(
      p,
      // A counter copies what the back office has set with each load of the catalogue.
      e => `${e.identidadeAtual?.identidade?.ultimaConferenciaEm} ${e.estadoLoja?.ultimaCargaEm}`,
      () => {
        void leitura(async () => ({ parametrosVenda: await p.pdv.parametros.ler() }));
        void leitura(() => p.pdv.aparencia.ler());
        return undefined;
      },
    ),
    observar(
      p,
      // The check may bring new names, and the first catalogue ends the call for one.
      ({ identidadeAtual, infoDoApp, statusSync }) =>
        `${identidadeAtual?.identidade?.ultimaConferenciaEm} ${(infoDoApp?.temCatalogoLocal === false && statusSync?.ultimaDescidaEm) || ''}`,
      () => {
        if (p.ler().infoDoApp) void leitura(async () => ({ infoDoApp: await p.pdv.app.info() }));
        return undefined;
      },
    ),
    manterFinalizadoras(p),
  ];
  return () => {
    for (const fim of fins) fim();
  };
}
