import { setTimeout as esperar } from 'node:timers/promises';
import type { Resposta, ResultadoSincronizacao, StatusSincronizacao } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import { comoRegistro } from '../../../util/leitura';
import { esperarComTeto } from '../../../util/tempo-limite';
import type { ServicoFilaEnvio } from '../../ligacao-retaguarda/fila-envio';
import { desligar, executar, ligar } from './ciclo';
import {
  criarNucleo,
  type IdentidadeDaSincronizacao,
  type NucleoSincronizacao,
  type OpcoesSincronizacao,
  TEMPO_LIMITE_ENCERRAMENTO_MS,
} from './nucleo';
import { conferirToken } from './passos';
import { postar } from './pedidos';
import { ROTA_SITUACAO } from './restauracoes';
import { status } from './status';
import { subir } from './subida';

export type { EtapaAposCiclo, OpcoesSincronizacao } from './nucleo';

const TEMPO_LIMITE_CONTAS_MS = 4_000;
const TEMPO_PARA_LOJA_MS = 10_000;
const ESPERA_PELA_VEZ_MS = 150;

/**
 * The terminal's link to the back office: what was sold goes up, the catalogue comes down. No sale ever waits for
 * it, since every fact stands in the local database before a cycle sees it.
 */
export class ServicoSincronizacao {
  private readonly nucleo: NucleoSincronizacao;

  constructor(
    banco: Banco,
    organizacaoId: string,
    dispositivoId: string,
    fila: ServicoFilaEnvio,
    identidade: IdentidadeDaSincronizacao,
    opcoes: OpcoesSincronizacao = {},
  ) {
    this.nucleo = criarNucleo({ banco, organizacaoId, dispositivoId, fila, identidade }, opcoes);
    // An old copy of the register has to be paired before it sells, not once a cycle has failed.
    if (identidade.urlRetaguarda()) conferirToken(this.nucleo);
  }

  /** Switches the automatic cycle on. `aoMudar` hears of every change; the last one given counts. */
  iniciar(aoMudar: (status: StatusSincronizacao) => void): void {
    this.nucleo.aoMudar = aoMudar;
    ligar(this.nucleo);
  }

  parar(): void {
    desligar(this.nucleo);
  }

  /** The last quick upload on the way out; answers how many events it delivered. The rest goes up after the start. */
  async encerrar(tempoLimiteMs = TEMPO_LIMITE_ENCERRAMENTO_MS): Promise<number> {
    const { nucleo } = this;
    desligar(nucleo);
    if (nucleo.emAndamento) {
      nucleo.encerrando = true;
      return 0;
    }
    if (nucleo.fila.totalPendentes() === 0) return 0;
    nucleo.emAndamento = true;
    nucleo.cicloIniciadoEm = Date.now();
    try {
      let enviados = 0;
      const subida = subir(nucleo, tempoLimiteMs).then(total => {
        enviados = total;
      });
      if (!(await esperarComTeto(subida, tempoLimiteMs + 500))) nucleo.encerrando = true;
      return enviados;
    } finally {
      nucleo.emAndamento = false;
    }
  }

  /** At the operator's wish: the catalogue comes too, even in the middle of a sale. */
  sincronizarAgora(): Promise<Resposta<ResultadoSincronizacao>> {
    return executar(this.nucleo, 'MANUAL');
  }

  /** For the counters, which take their catalogue from here. True only when a whole cycle succeeded in time. */
  async sincronizarParaLoja(tempoMs = TEMPO_PARA_LOJA_MS): Promise<boolean> {
    const { nucleo } = this;
    const limite = Date.now() + tempoMs;
    await this.esperarCiclo(tempoMs);
    if (nucleo.emAndamento) return false;
    let ok = false;
    const ciclo = executar(nucleo, 'MANUAL').then(resposta => {
      ok = resposta.ok;
    });
    return (await esperarComTeto(ciclo, Math.max(1_000, limite - Date.now()))) && ok;
  }

  /** Until the cycle that runs has ended, if there is one. It may outlast the limit. */
  async esperarCiclo(tempoMs: number): Promise<void> {
    const limite = Date.now() + tempoMs;
    while (this.nucleo.emAndamento && Date.now() < limite) await esperar(ESPERA_PELA_VEZ_MS);
  }

  status(): StatusSincronizacao {
    return status(this.nucleo);
  }

  /** The company's money accounts, or null when the back office does not tell. */
  async contasTesouraria(): Promise<string[] | null> {
    try {
      const pergunta = { acao: 'contasTesouraria' };
      const { contas } = comoRegistro(
        await postar(this.nucleo, ROTA_SITUACAO, pergunta, TEMPO_LIMITE_CONTAS_MS),
      );
      return Array.isArray(contas) ? contas.filter(conta => typeof conta === 'string') : null;
    } catch {
      return null;
    }
  }
}
