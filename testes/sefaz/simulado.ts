/*
 * Simulates the tax authority in memory and supplies the messages, protocol numbers and refusals
 * used for its answers. Each operation counts its call first, then follows the configured
 * behaviour, and otherwise decides by the keys in `estado.autorizadas`. Transmission and `semear`
 * fill that map through `autorizar`; consultations and events read it. The protocol counter
 * belongs to the module and is shared by all providers in the process.
 */
import { decomporChave } from '../../compartilhado/fiscal/chave-acesso';
import { apenasDigitos } from '../../compartilhado/fiscal/documento';
import { MENSAGENS_SEFAZ } from '../../compartilhado/fiscal/mensagens-sefaz';
import { bloco, dataHoraFiscal, tag } from '../../compartilhado/fiscal/xml';
import type {
  FalhaSefaz,
  ProvedorSefaz,
  RespostaAutorizacao,
  RespostaConsultaProtocolo,
  RespostaEvento,
  RespostaStatusServico,
} from '../../main/servicos/fiscal/sefaz';

export type ComportamentoSefaz =
  | { tipo: 'AUTORIZA' | 'SEM_CONEXAO' | 'ENVIA_E_SOME' | 'PARALISADO' | 'DUPLICIDADE' }
  | { tipo: 'REJEITA'; codigo: number; mensagem?: string };

export interface Autorizacao {
  protocolo: string;
  autorizadoEm: string;
}

/**
 * Phase `CONEXAO` means that the request did not arrive, so nothing was recorded. The same object
 * is returned each time and must not be changed by a caller.
 */
const SEM_CONEXAO: FalhaSefaz = {
  ok: false,
  fase: 'CONEXAO',
  erro: 'Não foi possível alcançar a SEFAZ.',
};
/**
 * Phase `RESPOSTA` leaves the outcome open: under `ENVIA_E_SOME` the note has been authorised all
 * the same.
 */
export const SEM_RESPOSTA: FalhaSefaz = {
  ok: false,
  fase: 'RESPOSTA',
  erro: 'A SEFAZ não respondeu em 6 segundos.',
};

const semProtocolo = { protocolo: null, autorizadoEm: null, xmlProtocolo: null };

/**
 * Kept outside the class so that two providers do not give out the same protocol.
 */
let sequencialDeProtocolo = 1;

export function proximoProtocolo(): string {
  // Counts up before formatting, so the first protocol ends in 2: '135' and twelve digits,
  // 135000000000002.
  sequencialDeProtocolo++;
  return `135${String(sequencialDeProtocolo).padStart(12, '0')}`;
}

/**
 * Reads the key from the `Id` attribute and gives null unless exactly 44 digits follow `NFe`.
 */
export const chaveDoXml = (xml: string) => /\bId="NFe([0-9]{44})"/.exec(xml)?.[1] ?? null;

export const texto = (codigo: number) => MENSAGENS_SEFAZ[codigo] ?? 'Rejeição';

/**
 * `ok: true` says that an answer came, not that the note was accepted. An undefined message, as in
 * a `REJEITA` without one, falls back to the text of the code. `transmitir` also uses the result
 * as the base of its 100 and fills in the null fields.
 */
export function recusa(codigo: number, chaveAcesso: string | null, mensagem = texto(codigo)) {
  return {
    ok: true as const,
    codigo,
    mensagem,
    chaveAcesso,
    ...semProtocolo,
    xmlBruto: bloco('retEnviNFe', tag('cStat', codigo)),
  };
}

const protocoloDaNota = (conteudo: string) =>
  `<protNFe versao="4.00">${bloco('infProt', conteudo)}</protNFe>`;

/** A tax authority in memory that behaves as told, and remembers what it authorised. */
export class ProvedorSefazSimulado implements ProvedorSefaz {
  readonly nome: string = 'SEFAZ simulada';
  readonly estado = { autorizadas: new Map<string, Autorizacao>() };
  readonly chamadas = { transmitir: 0, status: 0, consulta: 0, evento: 0, inutilizacao: 0 };
  ultimoEnvio: { lote: string | null; xml: string | null } = { lote: null, xml: null };

  constructor(public comportamento: ComportamentoSefaz = { tipo: 'AUTORIZA' }) {}

  definirComportamento(comportamento: ComportamentoSefaz): void {
    this.comportamento = comportamento;
  }

  /** Takes the key for authorised, without a transmission. */
  semear(chaveAcesso: string): void {
    // Called for the error it throws on a malformed key; its result is not needed.
    decomporChave(chaveAcesso);
    // Stored as digits only, the form in which `consultarProtocolo` looks keys up.
    this.autorizar(apenasDigitos(chaveAcesso));
  }

  async transmitir(xml: string, lote: string): Promise<RespostaAutorizacao | FalhaSefaz> {
    this.chamadas.transmitir++;
    // Noted before the behaviour is looked at, so a send that fails is remembered as well.
    this.ultimoEnvio = { lote, xml };
    const chave = chaveDoXml(xml);
    const { comportamento } = this;
    switch (comportamento.tipo) {
      case 'SEM_CONEXAO':
        return SEM_CONEXAO;
      case 'ENVIA_E_SOME':
        // Authorises first and then reports no answer, which lets a later consultation find the
        // note.
        if (chave) this.autorizar(chave);
        return SEM_RESPOSTA;
      case 'PARALISADO':
        return recusa(108, chave);
      case 'REJEITA':
        return recusa(comportamento.codigo, chave, comportamento.mensagem);
      case 'DUPLICIDADE':
        return recusa(204, chave);
    }
    // Only `AUTORIZA` gets past the switch; every other behaviour has returned by now.
    if (!chave) return { ok: false, fase: 'RESPOSTA', erro: 'XML enviado sem chave de acesso.' };
    // Has to come before `autorizar`, which would replace the protocol and time already stored for
    // the key.
    if (this.estado.autorizadas.has(chave)) return recusa(204, chave);
    const autorizacao = this.autorizar(chave);
    const xmlProtocolo = protocoloDaNota(
      tag('tpAmb', 2) +
        tag('chNFe', chave) +
        tag('dhRecbto', autorizacao.autorizadoEm) +
        tag('nProt', autorizacao.protocolo) +
        tag('cStat', 100) +
        tag('xMotivo', texto(100)),
    );
    const xmlBruto = bloco('retEnviNFe', xmlProtocolo);
    // The order of the spreads matters: `recusa` sets protocol, time and XML to null or to a bare
    // code, and the later values replace them.
    return { ...recusa(100, chave), ...autorizacao, xmlProtocolo, xmlBruto };
  }

  async consultarStatus(): Promise<RespostaStatusServico | FalhaSefaz> {
    this.chamadas.status++;
    if (this.comportamento.tipo === 'SEM_CONEXAO') return SEM_CONEXAO;
    // `PARALISADO` alone stops the service: 108 with a wait of 5. The other behaviours that reach
    // this line give 107 with a wait of 1.
    const emOperacao = this.comportamento.tipo !== 'PARALISADO';
    const codigo = emOperacao ? 107 : 108;
    return { ok: true, codigo, mensagem: texto(codigo), emOperacao, tempoMedioEspera: emOperacao ? 1 : 5 };
  }

  async consultarProtocolo(chaveAcesso: string): Promise<RespostaConsultaProtocolo | FalhaSefaz> {
    this.chamadas.consulta++;
    if (this.comportamento.tipo === 'SEM_CONEXAO') return SEM_CONEXAO;
    const chave = apenasDigitos(chaveAcesso);
    const autorizacao = this.estado.autorizadas.get(chave);
    // Apart from `SEM_CONEXAO` the behaviour plays no part here: a stored key gives 100 and an
    // unknown one 217, even under `PARALISADO`.
    const codigo = autorizacao ? 100 : 217;
    const resposta = { ok: true as const, codigo, mensagem: texto(codigo) };
    if (!autorizacao) {
      return { ...resposta, ...semProtocolo, xmlBruto: bloco('retConsSitNFe', tag('cStat', codigo)) };
    }
    const xmlProtocolo = protocoloDaNota(
      tag('chNFe', chave) +
        tag('dhRecbto', autorizacao.autorizadoEm) +
        tag('nProt', autorizacao.protocolo) +
        tag('cStat', codigo) +
        tag('xMotivo', resposta.mensagem),
    );
    return { ...resposta, ...autorizacao, xmlProtocolo, xmlBruto: bloco('retConsSitNFe', xmlProtocolo) };
  }

  async enviarEvento(xml: string, lote: string): Promise<RespostaEvento | FalhaSefaz> {
    this.chamadas.evento++;
    this.ultimoEnvio = { lote, xml };
    if (this.comportamento.tipo === 'SEM_CONEXAO') return SEM_CONEXAO;
    const chave = /<chNFe>([0-9]{44})<\/chNFe>/.exec(xml)?.[1];
    // An event in which no `chNFe` is found skips this check and is registered.
    if (chave && !this.estado.autorizadas.has(chave)) {
      const xmlBruto = bloco('retEnvEvento', tag('cStat', 217));
      return { ok: true, codigo: 217, mensagem: texto(217), protocolo: null, registradoEm: null, xmlBruto };
    }
    // The map is left as it is, so a consultation after the event still answers 100.
    return this.registrar(135, conteudo => bloco('retEnvEvento', bloco('retEvento', conteudo)));
  }

  async inutilizar(xml: string): Promise<RespostaEvento | FalhaSefaz> {
    this.chamadas.inutilizacao++;
    // Replaces the XML and keeps the batch of the previous send, as this operation has none.
    this.ultimoEnvio = { ...this.ultimoEnvio, xml };
    if (this.comportamento.tipo === 'SEM_CONEXAO') return SEM_CONEXAO;
    return this.registrar(102, conteudo => bloco('retInutNFe', bloco('infInut', conteudo)));
  }

  /**
   * Protected, so a subclass can put a clock of its own under all the dates of the provider.
   */
  protected agora(): string {
    return dataHoraFiscal(new Date());
  }

  private autorizar(chave: string): Autorizacao {
    const autorizacao = { protocolo: proximoProtocolo(), autorizadoEm: this.agora() };
    this.estado.autorizadas.set(chave, autorizacao);
    return autorizacao;
  }

  /**
   * Builds the answer common to events and voided numbers; `envolver` puts the code into the
   * elements of each. Every call uses up a protocol.
   */
  private registrar(codigo: number, envolver: (conteudo: string) => string): RespostaEvento {
    return {
      ok: true,
      codigo,
      mensagem: texto(codigo),
      protocolo: proximoProtocolo(),
      registradoEm: this.agora(),
      xmlBruto: envolver(tag('cStat', codigo)),
    };
  }
}
