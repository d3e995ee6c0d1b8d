// How a document leaves: on the printer that the store chose for it, or on the register's own thermal one.

import type { TesteDeImpressao } from '../../../compartilhado/api';
import {
  type DestinoImpressao,
  type DocumentoImpressao,
  decidirSaida,
  type FormatoImpressao,
  rotuloDoDocumento,
} from '../../../compartilhado/impressao-documentos';
import type { Banco } from '../../dados/conexao';
import { acharFormulario } from '../../hardware/formularios';
import { criarCronometro } from '../../util/cronometro';
import { lerDestino } from './destinos-impressao';
import { type FilaImpressaoSegundoPlano, motivoDoErro } from './fila-segundo-plano';
import { htmlDeTexto } from './pagina/pagina-texto';
import { type PapelImpressao, papelDoDav } from './papel';

export interface OpcoesImpressaoWindows {
  impressora: string;
  papel: PapelImpressao;
  /** Names the document in the log. */
  rotulo?: string;
}

/** How documents leave for the system's printers. Start-up gives it to the services that print. */
export interface ImpressaoWindows {
  /** Fails with the printer's reason. */
  imprimirDocumento(html: string, opcoes: OpcoesImpressaoWindows): Promise<void>;
  enfileirarImpressao: FilaImpressaoSegundoPlano['enfileirar'];
  /** Shows a notice in the window; never fails. */
  avisarImpressao(texto: string): void;
}

/** Without the queue, whoever prints waits for the printer; without a way to print, nothing goes there. */
export interface PortasDeImpressao extends Pick<ImpressaoWindows, 'avisarImpressao'> {
  imprimirDocumento: ImpressaoWindows['imprimirDocumento'] | null;
  enfileirarImpressao?: ImpressaoWindows['enfileirarImpressao'];
}

export interface DocumentoParaImprimir {
  documento: DocumentoImpressao;
  /** Names it in the log. */
  rotulo: string;
  pagina(formato: FormatoImpressao): string;
  termica(): unknown;
  /** What the operator reads when the chosen printer fails. */
  aviso(motivo: string, impressora: string): string;
  /** After that it comes out on the thermal printer, unless somebody is asked to print it again. */
  termicaSeFalhar: boolean;
}

export function vaiParaTermica(
  banco: Banco,
  documento: DocumentoImpressao,
  portas: PortasDeImpressao | null,
): boolean {
  return !portas?.imprimirDocumento || decidirSaida(lerDestino(banco, documento)).via !== 'WINDOWS';
}

/** A document is never lost for want of a printer: what can't go where the store said comes out here. */
export async function imprimirNoDestino(
  banco: Banco,
  portas: PortasDeImpressao | null,
  { documento, rotulo, pagina, termica, aviso, termicaSeFalhar }: DocumentoParaImprimir,
): Promise<void> {
  const saida = decidirSaida(lerDestino(banco, documento));
  if (saida.via === 'SEM_IMPRESSORA') portas?.avisarImpressao(saida.aviso);
  if (saida.via !== 'WINDOWS' || !portas?.imprimirDocumento) {
    await termica();
    return;
  }
  const { avisarImpressao, enfileirarImpressao, imprimirDocumento } = portas;
  const { impressora, formato } = saida;
  const opcoes = { impressora, papel: papelDoDav(formato), rotulo };
  const aoFalhar = (motivo: string) => {
    avisarImpressao(aviso(motivo, impressora));
    return termicaSeFalhar ? termica() : undefined;
  };
  if (enfileirarImpressao) {
    const { marcar } = criarCronometro(rotulo);
    const html = pagina(formato);
    marcar('HTML montado');
    enfileirarImpressao(() => imprimirDocumento(html, opcoes), aoFalhar, rotulo);
    marcar('enfileirado');
    return;
  }
  try {
    await imprimirDocumento(pagina(formato), opcoes);
  } catch (erro) {
    await aoFalhar(motivoDoErro(erro));
  }
}

export interface TextoPorDestino {
  documento: DocumentoImpressao;
  titulo: string;
  /** Laid out for the thermal printer. */
  texto: string;
  termica(titulo: string, texto: string): Promise<unknown>;
  /** Without it everything goes to the thermal printer. */
  windows: ImpressaoWindows | null;
}

export function imprimirTextoPorDestino(
  banco: Banco,
  { documento, titulo, texto, termica, windows }: TextoPorDestino,
): Promise<void> {
  const rotulo = rotuloDoDocumento(documento).toLowerCase();
  return imprimirNoDestino(banco, windows, {
    documento,
    rotulo: titulo,
    pagina: formato => htmlDeTexto(titulo, texto, formato),
    termica: () => termica(titulo, texto),
    aviso: (motivo, impressora) =>
      `Não foi possível imprimir ${rotulo} em ${impressora}: ${motivo}. Saiu na térmica.`,
    termicaSeFalhar: true,
  });
}

export function textoDeTeste(documento: DocumentoImpressao, saida: string, agora = new Date()): string {
  const regua = '-'.repeat(48);
  return [
    'TESTE DE IMPRESSAO',
    regua,
    `Documento: ${rotuloDoDocumento(documento)}`,
    `Saida: ${saida}`,
    `Data: ${agora.toLocaleString('pt-BR')}`,
    regua,
    'Se voce esta lendo isto, a impressora esta certa.',
    'Acentuacao: ação, coração, órgão, ônibus, à vista.',
  ].join('\n');
}

/** Prints on the destination being edited, saved or not. */
export async function testarDestino(
  destino: DestinoImpressao,
  termica: TextoPorDestino['termica'],
  windows: ImpressaoWindows | null,
  formularioDe: typeof acharFormulario = acharFormulario,
): Promise<TesteDeImpressao> {
  const { documento } = destino;
  const saida = decidirSaida(destino);
  const titulo = 'Teste de impressão';
  if (saida.via !== 'WINDOWS') {
    await termica(titulo, textoDeTeste(documento, 'térmica do caixa'));
    return { mensagem: 'Teste enviado para a térmica do caixa.' };
  }
  if (!windows) throw new Error('Impressão pelo Windows indisponível neste computador');
  const { impressora, formato } = saida;
  const papel = papelDoDav(formato);
  const texto = textoDeTeste(documento, `${impressora} (${formato})`);
  await windows.imprimirDocumento(htmlDeTexto(titulo, texto, formato), { impressora, papel, rotulo: titulo });
  const mensagem = `Teste enviado para ${impressora}.`;
  // A thermal printer gets its own language, which knows no forms.
  if (papel === 'A4' || formato === 'TERMICA_WINDOWS') return { mensagem };
  if ((await formularioDe(impressora, papel)) !== 'FALTA') return { mensagem };
  const centimetros = (micrometros: number) => (micrometros / 10_000).toLocaleString('pt-BR');
  const medida = `${centimetros(papel.larguraMicrometros)} x ${centimetros(papel.alturaMicrometros)} cm`;
  return {
    mensagem: `${mensagem} Falta no Windows o formulário de ${medida}: crie em Propriedades do servidor de impressão.`,
    alerta: true,
  };
}
