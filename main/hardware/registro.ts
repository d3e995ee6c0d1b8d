/*
 * Turns the station's stored settings into a scale and a printer, and keeps the pair in use. The
 * settings choose a transport, and the device is built around it; without a database, an active
 * configuration or a field the connection needs, a stub stands in. The registry swaps both devices
 * together, one rebuild after another, and passes status, test page and drawer requests to the
 * current ones. Test pages and drawer openings are also recorded when there is a database.
 */
import type { ConexaoDispositivo, ConfiguracaoDispositivo, DispositivoNaTela } from '../../compartilhado/api';
import type { Banco } from '../dados/conexao';
import { BalancaSerial } from './balanca-serial';
import { lerConfiguracao, registrarEventoHardware } from './configuracao';
import {
  type Balanca,
  BalancaStub,
  ID_BALANCA,
  ID_IMPRESSORA,
  type Impressora,
  ImpressoraTermicaStub,
} from './dispositivos';
import { limitarLinhasAntesDoCorte, type PaginaDeCodigo, type PerfilImpressora } from './escpos';
import { ImpressoraEscPos } from './impressora-escpos';
import { definirLarguras } from './larguras';
import * as transportes from './transportes';

type Chaves = Readonly<Record<string, unknown>>;

/**
 * Null and undefined become an empty text, which transporteDe treats as a missing setting.
 */
const texto = (valor: unknown) => (valor == null ? '' : String(valor));
/**
 * The default replaces null and undefined only; other values go through Number.
 */
const numero = (valor: unknown, padrao: number) => Number(valor ?? padrao);

/** Outlasts a run of receipts; then another register may print on the same printer. */
const OCIOSO_DA_IMPRESSORA_MS = 5000;

/** None when the connection lacks what it needs: the simulated device takes its place. */
export function transporteDe(
  conexao: ConexaoDispositivo,
  configuracao: Chaves,
  ociosoMs?: number,
): transportes.Transporte | null {
  const host = texto(configuracao.host);
  const fila = texto(configuracao.fila);
  const caminho = texto(configuracao.caminho);
  switch (conexao) {
    case 'REDE':
      // The undefined keeps the transport's own time limit. Without ociosoMs its idle limit is 0,
      // and the connection stays open between uses.
      return host
        ? new transportes.TransporteRede(host, numero(configuracao.porta, 9100), undefined, ociosoMs)
        : null;
    case 'SERIAL':
      // Never null, unlike the others: each serial field has a default to fall back on.
      return new transportes.TransporteSerial(serialDe(configuracao.serial));
    case 'SPOOLER':
      return fila ? new transportes.TransporteSpooler(fila) : null;
    case 'WINDOWS':
      return fila ? new transportes.TransporteWindows(fila) : null;
    case 'ARQUIVO':
      return caminho ? new transportes.TransporteArquivo(caminho) : null;
    default:
      return null;
  }
}

/**
 * Filled field by field: { baudRate: 4800 } alone gives COM1 at 4800, with 8 data bits, parity n
 * and 1 stop bit.
 */
function serialDe(valor: unknown): transportes.ConfiguracaoSerial {
  const padrao = transportes.SERIAL_PADRAO;
  const serial = (valor ?? {}) as Partial<Record<keyof transportes.ConfiguracaoSerial, unknown>>;
  return {
    porta: texto(serial.porta ?? padrao.porta),
    baudRate: numero(serial.baudRate, padrao.baudRate),
    dataBits: numero(serial.dataBits, padrao.dataBits),
    paridade: texto(serial.paridade ?? padrao.paridade),
    stopBits: numero(serial.stopBits, padrao.stopBits),
  };
}

/**
 * Typed as unknown so that includes accepts a raw setting, while satisfies still checks every name
 * against PaginaDeCodigo.
 */
const PAGINAS: readonly unknown[] = ['CP860', 'CP850', 'CP858', 'WPC1252'] satisfies PaginaDeCodigo[];

/**
 * Truncates before checking the range of 24 to 80: 42.9 gives 42, while 100 gives the default. So
 * does a text that is no number, because NaN fails both comparisons.
 */
function colunasDe(valor: unknown, padrao: number): number {
  const colunas = Math.trunc(Number(valor));
  return colunas >= 24 && colunas <= 80 ? colunas : padrao;
}

/**
 * The flags differ in what a missing value means: alturaDobrada needs an exact true, semAcentos
 * holds unless exactly false, and the Boolean ones are on when missing.
 */
export function perfilDe(configuracao: Chaves): PerfilImpressora {
  const { paginaDeCodigo } = configuracao;
  return {
    colunas: colunasDe(configuracao.colunas, 48),
    colunasCondensada: colunasDe(configuracao.colunasCondensada, 64),
    alturaDobrada: configuracao.alturaDobrada === true,
    semAcentos: configuracao.semAcentos !== false,
    paginaDeCodigo: PAGINAS.includes(paginaDeCodigo) ? (paginaDeCodigo as PaginaDeCodigo) : 'CP860',
    possuiGuilhotina: Boolean(configuracao.possuiGuilhotina ?? true),
    corteParcial: Boolean(configuracao.corteParcial ?? true),
    linhasAntesDoCorte: limitarLinhasAntesDoCorte(configuracao.linhasAntesDoCorte),
    possuiGaveta: Boolean(configuracao.possuiGaveta ?? true),
    pinoGaveta: numero(configuracao.pinoGaveta, 2),
    duracaoPulsoMs: numero(configuracao.duracaoPulsoMs, 120),
  };
}

function ligacaoDe(
  banco: Banco | null,
  id: string,
): [ConfiguracaoDispositivo, transportes.Transporte] | null {
  const configuracao = banco && lerConfiguracao(banco, id);
  // Only the printer lets go of an idle connection; the scale gets no such limit.
  const ocioso = id === ID_IMPRESSORA ? OCIOSO_DA_IMPRESSORA_MS : undefined;
  const transporte = configuracao?.ativo ? transporteDe(configuracao.conexao, configuracao, ocioso) : null;
  return configuracao && transporte && [configuracao, transporte];
}

export function montarImpressora(banco: Banco | null): Impressora {
  const ligacao = ligacaoDe(banco, ID_IMPRESSORA);
  if (!ligacao) return new ImpressoraTermicaStub();
  const [configuracao, transporte] = ligacao;
  const perfil = perfilDe(configuracao);
  // The widths are shared by the whole program, so they are set from the same profile the printer
  // gets. A stub returns earlier and leaves them as they were.
  definirLarguras(perfil.colunas, perfil.colunasCondensada);
  return new ImpressoraEscPos(transporte, perfil);
}

export function montarBalanca(banco: Banco | null): Balanca {
  const ligacao = ligacaoDe(banco, ID_BALANCA);
  if (!ligacao) return new BalancaStub();
  const [{ protocolo, casasDecimais }, transporte] = ligacao;
  return new BalancaSerial(transporte, texto(protocolo ?? 'TOLEDO_9091'), numero(casasDecimais, 3));
}

/** The one way to the station's scale and printer, which it rebuilds whenever their settings change. */
export class RegistroDispositivos {
  static readonly ID_IMPRESSORA = ID_IMPRESSORA;
  static readonly ID_BALANCA = ID_BALANCA;
  // Read through the registry at every use: a rebuilt device takes the old one's place.
  balanca: Balanca;
  impressora: Impressora;
  /**
   * The end of the queue of rebuilds; it starts resolved, so the first one need not wait.
   */
  private reconfiguracao: Promise<void> = Promise.resolve();

  constructor(private readonly banco: Banco | null = null) {
    // Built but not opened: abrirTodos does that.
    this.balanca = this.novaBalanca();
    this.impressora = this.novaImpressora();
  }

  novaBalanca(): Balanca {
    return montarBalanca(this.banco);
  }

  novaImpressora(): Impressora {
    return montarImpressora(this.banco);
  }

  /** One after the other, and closing first: a serial port belongs to one device at a time. */
  reconfigurar(): Promise<void> {
    const vez = this.reconfiguracao.then(async () => {
      const antigos = this.todos();
      // Before they close: whoever asked one of them for something meanwhile would have it take its port again.
      this.balanca = this.novaBalanca();
      this.impressora = this.novaImpressora();
      // Both pairs may name the same port, so the old one must let go before the new one opens.
      await this.fecharTodos(antigos);
      await this.abrirTodos();
    });
    // The queue forgets a failure, or every later rebuild would be skipped; the caller still gets
    // it through vez.
    this.reconfiguracao = vez.catch(() => {});
    return vez;
  }

  todos(): [Balanca, Impressora] {
    return [this.balanca, this.impressora];
  }

  /** Never fails: the terminal sells without them. */
  async abrirTodos(): Promise<void> {
    // The printer is looked up at its turn: it may be another one by then.
    await this.balanca.abrir().catch(() => {});
    await this.impressora.abrir().catch(() => {});
  }

  async fecharTodos(dispositivos = this.todos()): Promise<void> {
    // One at a time, and a device that fails to close does not keep the next from closing.
    for (const dispositivo of dispositivos) await dispositivo.fechar().catch(() => {});
  }

  async statusParaTela(): Promise<DispositivoNaTela[]> {
    const linhas: DispositivoNaTela[] = [];
    // The pair is taken once, so a rebuild during the loop does not mix old and new devices in one
    // answer.
    for (const dispositivo of this.todos()) {
      const { estado, detalhe } = await dispositivo.status();
      linhas.push({ id: dispositivo.id, nome: dispositivo.nome, tipo: dispositivo.tipo, estado, detalhe });
    }
    return linhas;
  }

  async imprimirTeste(): Promise<string> {
    // Held in a constant so that the name recorded after the await belongs to the printer that got
    // the page, even if it was replaced meanwhile.
    const { impressora } = this;
    if (!(impressora instanceof ImpressoraEscPos)) {
      return 'Nenhuma impressora configurada nesta estação: a saída é simulada.';
    }
    await impressora.imprimirTeste();
    this.registrar('TESTE', { detalhe: impressora.nome });
    return 'Página de teste enviada para a impressora.';
  }

  async abrirGaveta(motivo: string, operadorId: string | null): Promise<string> {
    const { detalhe } = await this.impressora.executar({ tipo: 'abrir_gaveta' });
    // Reached only when executar did not throw. A register without a drawer is recorded too, with
    // detalhe saying so.
    this.registrar('GAVETA', { operadorId, motivo, detalhe });
    return detalhe;
  }

  private registrar(
    evento: string,
    dados: { operadorId?: string | null; motivo?: string; detalhe: string },
  ): void {
    // The drawer's events also go under the printer's id, since its pulse is sent through the
    // printer.
    if (this.banco) registrarEventoHardware(this.banco, { dispositivo: ID_IMPRESSORA, evento, ...dados });
  }

  balancaEhReal(): boolean {
    return this.balanca instanceof BalancaSerial;
  }

  impressoraEhReal(): boolean {
    return this.impressora instanceof ImpressoraEscPos;
  }
}
