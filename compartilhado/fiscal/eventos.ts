import { decomporChave } from './chave-acesso';
import { apenasDigitos } from './documento';
import type { AmbienteFiscal } from './documento-nfce';
import { dataHoraFiscal, NS_NFE, tag, textoFiscal } from './xml';

export const EVENTO_CANCELAMENTO = '110111';
export const VERSAO_EVENTO = '1.00';
export const TAMANHO_MINIMO_JUSTIFICATIVA = 15;
export const TAMANHO_MAXIMO_JUSTIFICATIVA = 255;

const VERSAO_INUTILIZACAO = '4.00';

export interface DadosCancelamento {
  chaveAcesso: string;
  /** Of the note's authorisation. */
  protocolo: string;
  cnpjEmitente: string;
  ambiente: AmbienteFiscal;
  justificativa: string;
  ocorridoEm: Date;
  /** Counts the events of this type on the same note. */
  sequencia?: number;
  minutosDeFuso?: number;
}

export interface DadosInutilizacao {
  numeroInicial: number;
  numeroFinal: number;
  justificativa: string;
  cnpjEmitente: string;
  ano: number;
  /** IBGE code of the state. */
  codigoUf: number;
  modelo: number;
  serie: number;
  ambiente: AmbienteFiscal;
}

export interface PrazoCancelamento {
  dentroDoPrazo: boolean;
  minutosRestantes: number;
  motivo: string | null;
}

export type Justificativa = { ok: true; texto: string } | { ok: false; erro: string };

const codigoAmbiente = (ambiente: string) => (ambiente === 'PRODUCAO' ? 1 : 2);

/** Answers the text as the tax authority takes it, which is the one to store and send. */
export function validarJustificativa(bruta: string | null | undefined): Justificativa {
  // Cut right after a blank, the text would end in one, which the layout refuses.
  const texto = textoFiscal(bruta ?? '', TAMANHO_MAXIMO_JUSTIFICATIVA).trimEnd();
  const faltam = TAMANHO_MINIMO_JUSTIFICATIVA - texto.length;
  if (faltam <= 0) return { ok: true, texto };
  return {
    ok: false,
    erro: `A justificativa precisa de pelo menos ${TAMANHO_MINIMO_JUSTIFICATIVA} caracteres. Faltam ${faltam}.`,
  };
}

function justificar(bruta: string): string {
  const justificativa = validarJustificativa(bruta);
  if (!justificativa.ok) throw new Error(justificativa.erro);
  return justificativa.texto;
}

export function montarCancelamento(dados: DadosCancelamento): {
  xmlInfEvento: string;
  identificador: string;
} {
  const chave = apenasDigitos(dados.chaveAcesso);
  const { codigoUf } = decomporChave(chave);
  const justificativa = justificar(dados.justificativa);
  const sequencia = dados.sequencia ?? 1;
  const identificador = `ID${EVENTO_CANCELAMENTO}${chave}${String(sequencia).padStart(2, '0')}`;
  const detalhe =
    tag('descEvento', 'Cancelamento') +
    tag('nProt', apenasDigitos(dados.protocolo)) +
    tag('xJust', justificativa);
  const conteudo =
    tag('cOrgao', codigoUf) +
    tag('tpAmb', codigoAmbiente(dados.ambiente)) +
    tag('CNPJ', apenasDigitos(dados.cnpjEmitente)) +
    tag('chNFe', chave) +
    tag('dhEvento', dataHoraFiscal(dados.ocorridoEm, dados.minutosDeFuso)) +
    tag('tpEvento', EVENTO_CANCELAMENTO) +
    tag('nSeqEvento', sequencia) +
    tag('verEvento', VERSAO_EVENTO) +
    `<detEvento versao="${VERSAO_EVENTO}">${detalhe}</detEvento>`;
  return { xmlInfEvento: `<infEvento Id="${identificador}">${conteudo}</infEvento>`, identificador };
}

export function montarEventoCompleto(xmlInfEvento: string, assinatura: string): string {
  return `<evento xmlns="${NS_NFE}" versao="${VERSAO_EVENTO}">${xmlInfEvento}${assinatura}</evento>`;
}

/** Asks to void numbers that were never used. */
export function montarInutilizacao(dados: DadosInutilizacao): { xmlInfInut: string; identificador: string } {
  const { numeroInicial, numeroFinal, codigoUf, modelo, serie } = dados;
  if (numeroFinal < numeroInicial) {
    throw new Error('O número final da faixa não pode ser menor que o inicial.');
  }
  const justificativa = justificar(dados.justificativa);
  const zeros = (valor: number, largura: number) => String(valor).padStart(largura, '0');
  const ano = zeros(dados.ano % 100, 2);
  const cnpj = apenasDigitos(dados.cnpjEmitente);
  const identificador = [
    `ID${zeros(codigoUf, 2)}${ano}${cnpj}${zeros(modelo, 2)}${zeros(serie, 3)}`,
    zeros(numeroInicial, 9),
    zeros(numeroFinal, 9),
  ].join('');
  const conteudo =
    tag('tpAmb', codigoAmbiente(dados.ambiente)) +
    tag('xServ', 'INUTILIZAR') +
    tag('cUF', codigoUf) +
    tag('ano', ano) +
    tag('CNPJ', cnpj) +
    tag('mod', modelo) +
    tag('serie', serie) +
    tag('nNFIni', numeroInicial) +
    tag('nNFFin', numeroFinal) +
    tag('xJust', justificativa);
  return { xmlInfInut: `<infInut Id="${identificador}">${conteudo}</infInut>`, identificador };
}

export function montarInutilizacaoCompleta(xmlInfInut: string, assinatura: string): string {
  return `<inutNFe xmlns="${NS_NFE}" versao="${VERSAO_INUTILIZACAO}">${xmlInfInut}${assinatura}</inutNFe>`;
}

/** Asked before the tax authority is, so that a late cancellation is refused at once, with its reason. */
export function conferirPrazoCancelamento({
  autorizadaEm,
  prazoEmMinutos,
  agora = new Date(),
}: {
  autorizadaEm: Date;
  prazoEmMinutos: number;
  agora?: Date;
}): PrazoCancelamento {
  const decorridos = (agora.getTime() - autorizadaEm.getTime()) / 60_000;
  const minutosRestantes = Math.floor(prazoEmMinutos - decorridos);
  if (minutosRestantes > 0) return { dentroDoPrazo: true, minutosRestantes, motivo: null };
  return {
    dentroDoPrazo: false,
    minutosRestantes: 0,
    motivo: `O prazo de ${prazoEmMinutos} minutos para cancelar esta nota já passou. O acerto precisa ser feito com o contador.`,
  };
}
