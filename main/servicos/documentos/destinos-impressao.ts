import {
  type DestinoImpressao,
  DOCUMENTOS_IMPRESSAO,
  type DocumentoImpressao,
  decidirSaida,
  formatoValido,
  rotuloDoDocumento,
  validarDestino,
} from '../../../compartilhado/impressao-documentos';
import { type Banco, emTransacao } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { type PapelImpressao, papelDoDav } from './config-dav';
import type { FilaImpressaoSegundoPlano } from './fila-segundo-plano';
import { htmlDeTexto } from './pagina/pagina-texto';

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

function chavesDe(documento: DocumentoImpressao) {
  const chaves = DOCUMENTOS_IMPRESSAO.find(linha => linha.documento === documento);
  if (!chaves) throw new Error(`Documento de impressao desconhecido: ${documento}`);
  return chaves;
}

export function lerDestino(banco: Banco, documento: DocumentoImpressao): DestinoImpressao {
  const { chaveFormato, chaveImpressora } = chavesDe(documento);
  const gravado = lerConfiguracao(banco, chaveFormato, '');
  // A register may have no other printer than the quotes' one: a voucher sent elsewhere would never come out.
  if (documento === 'COMPROVANTE_CAIXA' && !gravado) return { ...lerDestino(banco, 'DAV'), documento };
  const formato = formatoValido(gravado);
  const impressora = formato === 'TERMICA' ? '' : lerConfiguracao(banco, chaveImpressora, '').trim();
  return { documento, formato, impressora };
}

export function lerDestinos(banco: Banco): DestinoImpressao[] {
  return DOCUMENTOS_IMPRESSAO.map(({ documento }) => lerDestino(banco, documento));
}

/** A destination as the window sends it. */
export function normalizarDestino(destino: DestinoImpressao): DestinoImpressao {
  return {
    documento: destino.documento,
    formato: formatoValido(destino.formato),
    impressora: String(destino.impressora ?? '').trim(),
  };
}

/** Null when stored; else the first refusal, with nothing written. */
export function gravarDestinos(banco: Banco, destinos: readonly DestinoImpressao[]): string | null {
  const linhas = destinos.map(destino => ({
    ...normalizarDestino(destino),
    ...chavesDe(destino.documento),
  }));
  const recusa = linhas.map(validarDestino).find(Boolean);
  if (recusa) return recusa;
  emTransacao(banco, () => {
    for (const { formato, impressora, chaveFormato, chaveImpressora } of linhas) {
      gravarConfiguracao(banco, chaveFormato, formato);
      gravarConfiguracao(banco, chaveImpressora, formato === 'TERMICA' ? '' : impressora);
    }
  });
  return null;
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

/** A document is never lost for want of a printer: what can't go where the store said comes out here. */
export async function imprimirTextoPorDestino(
  banco: Banco,
  { documento, titulo, texto, termica, windows }: TextoPorDestino,
): Promise<void> {
  const saida = decidirSaida(lerDestino(banco, documento));
  if (saida.via === 'WINDOWS' && windows) {
    const { impressora, formato } = saida;
    const html = htmlDeTexto(titulo, texto, formato);
    const opcoes = { impressora, papel: papelDoDav(formato), rotulo: titulo };
    const rotulo = rotuloDoDocumento(documento).toLowerCase();
    windows.enfileirarImpressao(
      () => windows.imprimirDocumento(html, opcoes),
      motivo => {
        windows.avisarImpressao(
          `Não foi possível imprimir ${rotulo} em ${impressora}: ${motivo}. Saiu na térmica.`,
        );
        return termica(titulo, texto);
      },
      titulo,
    );
    return;
  }
  if (saida.via === 'SEM_IMPRESSORA') windows?.avisarImpressao(saida.aviso);
  await termica(titulo, texto);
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

/** Prints on the destination being edited, saved or not. Answers what the operator should read. */
export async function testarDestino(
  destino: DestinoImpressao,
  termica: TextoPorDestino['termica'],
  windows: ImpressaoWindows | null,
): Promise<string> {
  const { documento } = destino;
  const saida = decidirSaida(destino);
  const titulo = 'Teste de impressão';
  if (saida.via !== 'WINDOWS') {
    await termica(titulo, textoDeTeste(documento, 'térmica do caixa'));
    return 'Teste enviado para a térmica do caixa.';
  }
  if (!windows) throw new Error('Impressão pelo Windows indisponível neste computador');
  const { impressora, formato } = saida;
  const texto = textoDeTeste(documento, `${impressora} (${formato})`);
  await windows.imprimirDocumento(htmlDeTexto(titulo, texto, formato), {
    impressora,
    papel: papelDoDav(formato),
    rotulo: titulo,
  });
  return `Teste enviado para ${impressora}.`;
}
