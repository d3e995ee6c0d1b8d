import {
  type FaixaHorario,
  lerFaixas,
  motivoForaDoHorario,
  terminalLiberado,
} from '../../../compartilhado/acesso/restricoes';
import type {
  Inatividade,
  OperadorLogado,
  OperadorQueConfirma,
  Recusa,
  Resposta,
  SessaoOperador,
} from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';
import { conferirPin } from '../../util/senha';
import { Tentativas } from './tentativas';

const EM_USO = (ultimoUso: number): Inatividade => ({ ultimoUso, bloqueada: false });

const ERROS_ATE_ESPERAR = { desbloqueio: 5, login: 10 };

interface LinhaOperador {
  id: string;
  nome: string;
  codigo_operador: number;
  pin_hash: string;
  limite_desconto_pct_mil: number;
  pode_cancelar_item: number;
  pode_cancelar_nfce: number;
  pode_reimprimir_nfce: number;
  pode_peso_manual: number;
  pode_abrir_gaveta: number;
  pode_precadastrar_pesavel: number;
  pode_alterar_preco: number;
  administrador: number;
  terminais_permitidos: string;
  horarios_permitidos: string;
  ativo: number;
}

/**
 * Who works at this terminal. It lives in memory alone: closing the program or a power cut ends the session,
 * and nobody finds the terminal logged in as the person before.
 */
export class ServicoSessao {
  private sessaoAtual: SessaoOperador | null = null;
  private uso: Inatividade = EM_USO(0);
  private desbloqueio = new Tentativas(ERROS_ATE_ESPERAR.desbloqueio);
  /** By typed code, also where nobody has it. */
  private readonly logins = new Map<number, Tentativas>();

  /** `terminalDeAcesso` is the terminal that an operator's allowed ones are compared with. */
  constructor(
    private readonly banco: Banco,
    terminalId: string,
    private readonly terminalDeAcesso: () => string = () => terminalId,
  ) {}

  /** Nothing writes these keys today; another build may have left a session behind. */
  descartarSessaoPersistida(): void {
    this.sessaoAtual = null;
    this.banco.prepare("delete from configuracao where chave in ('sessaoOperador', 'tokenOperador')").run();
  }

  entrar(codigoOperador: number | string, pin: string): Resposta<SessaoOperador> {
    const identificado = this.identificar(codigoOperador, pin);
    if (!identificado.ok) return identificado;
    const linha = identificado.dados;
    this.sessaoAtual = {
      operador: comoOperador(linha),
      iniciadaEm: agoraIso(),
      permissoes: this.banco
        .prepare('select permissao from perfil_permissao where operador_id = ? and concedida = 1')
        .pluck()
        .all(linha.id) as string[],
    };
    this.uso = EM_USO(Date.now());
    return { ok: true, dados: this.sessaoAtual };
  }

  /**
   * For what the login screen reaches too: somebody is logged in, or a code and PIN answer for this one change.
   * A terminal without operators is still being set up.
   */
  recusarSemOperador(quem: OperadorQueConfirma | undefined): Recusa | null {
    if (this.sessaoAtual || !this.temOperadores()) return null;
    if (!quem) {
      return {
        ok: false,
        erro: 'Mudar a rede da loja pede o código e a senha de um operador.',
        pedeOperador: true,
      };
    }
    const identificado = this.identificar(String(quem.codigo), String(quem.pin));
    return identificado.ok ? null : { ...identificado, pedeOperador: true };
  }

  private temOperadores(): boolean {
    return this.banco.prepare('select 1 from usuario_operador where ativo = 1 limit 1').get() !== undefined;
  }

  private identificar(codigoOperador: number | string, pin: string): Resposta<LinhaOperador> {
    // The database takes "01" for 1, too.
    const codigo = Number(codigoOperador);
    const tentativas = this.logins.get(codigo) ?? new Tentativas(ERROS_ATE_ESPERAR.login);
    const agora = Date.now();
    const espera = tentativas.recusa(agora);
    if (espera) return { ok: false, erro: espera };
    const linha = this.banco
      .prepare('select * from usuario_operador where codigo_operador = ?')
      .get(codigo) as LinhaOperador | undefined;
    // One text for both, so that nobody learns which codes exist.
    if (linha?.ativo !== 1 || !conferirPin(pin, linha.pin_hash)) {
      tentativas.errou(agora);
      this.logins.set(codigo, tentativas);
      return { ok: false, erro: 'Operador ou senha inválidos' };
    }
    this.logins.delete(codigo);
    // The rules come after the PIN: only the person in question may read why access is closed.
    const impedimento = this.acessoImpedido(linha);
    return impedimento ? { ok: false, erro: impedimento } : { ok: true, dados: linha };
  }

  encerrar(): void {
    this.sessaoAtual = null;
    this.desbloqueio = new Tentativas(ERROS_ATE_ESPERAR.desbloqueio);
  }

  /** Uncovers the screen after the idle lock; session, cash and sale stay as they are. */
  conferirPinDoOperador(pin: string, agora = Date.now()): Resposta {
    if (!this.sessaoAtual) return { ok: false, erro: 'Nenhum operador logado neste caixa.' };
    const espera = this.desbloqueio.recusa(agora);
    if (espera) return { ok: false, erro: espera };
    const linha = this.banco
      .prepare('select pin_hash from usuario_operador where id = ? and ativo = 1')
      .get(this.sessaoAtual.operador.id) as Pick<LinhaOperador, 'pin_hash'> | undefined;
    if (linha && conferirPin(pin, linha.pin_hash)) {
      this.desbloqueio.acertou();
      this.uso = EM_USO(agora);
      return { ok: true, dados: null };
    }
    const esperar = this.desbloqueio.errou(agora);
    // The window compares the shorter text to word its own message.
    return { ok: false, erro: `PIN incorreto.${esperar ? ' Muitas tentativas: espere 30 s.' : ''}` };
  }

  inatividade(): Inatividade | null {
    return this.sessaoAtual && this.uso;
  }

  /** Told by the window. Only the PIN uncovers the screen again. */
  registrarInatividade(uso: Inatividade): void {
    if (!this.uso.bloqueada) this.uso = uso;
  }

  /** Every login makes a new record: a consumer may compare by identity to notice that it changed. */
  atual(): SessaoOperador | null {
    return this.sessaoAtual;
  }

  exigirOperador(): SessaoOperador {
    if (!this.sessaoAtual) throw new Error('Nenhum operador autenticado no terminal');
    return this.sessaoAtual;
  }

  temPermissao(codigo: string): boolean {
    return this.sessaoAtual?.permissoes.includes(codigo) ?? false;
  }

  private acessoImpedido(linha: LinhaOperador): string | null {
    const terminais = linha.terminais_permitidos
      .split(',')
      .map(parte => parte.trim())
      .filter(parte => parte !== '');
    if (!terminalLiberado(terminais, this.terminalDeAcesso())) {
      return 'Seu acesso não está liberado neste caixa. Fale com o responsável.';
    }
    return motivoForaDoHorario(lerHorarios(linha.horarios_permitidos), new Date());
  }
}

/** Broken data means no restriction: it must never lock a register. */
function lerHorarios(texto: string): FaixaHorario[] {
  try {
    return lerFaixas(JSON.parse(texto));
  } catch {
    return [];
  }
}

function comoOperador(linha: LinhaOperador): OperadorLogado {
  return {
    id: linha.id,
    nome: linha.nome,
    codigoOperador: linha.codigo_operador,
    limiteDescontoPctMil: linha.limite_desconto_pct_mil,
    podeCancelarItem: linha.pode_cancelar_item === 1,
    podeCancelarNfce: linha.pode_cancelar_nfce === 1,
    podeReimprimirNfce: linha.pode_reimprimir_nfce === 1,
    podePesoManual: linha.pode_peso_manual === 1,
    podeAbrirGaveta: linha.pode_abrir_gaveta === 1,
    podePrecadastrarPesavel: linha.pode_precadastrar_pesavel === 1,
    podeAlterarPreco: linha.pode_alterar_preco === 1,
    administrador: linha.administrador === 1,
  };
}
