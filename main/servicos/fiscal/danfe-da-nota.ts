// The note's own print: once, with the state that makes it due, in one transaction.

import type { TipoEventoNfce } from '../../../compartilhado/api';
import { emTransacao } from '../../dados/conexao';
import type { Passe } from './construcao';
import { montarDanfe } from './danfe/danfe';
import { montarDanfeHistorico } from './danfe/danfe-historico';
import { montarDocumentoDaVendaLocal } from './documento/venda-local';
import type { NucleoFiscal } from './nucleo';
import type { PacoteFiscal } from './pacote';
import type { EventoDaNota, MudancaDaNota, NotaNfce } from './repositorio-notas';

/** Where the access key holds its eight-digit random code. */
const CODIGO_NUMERICO_NA_CHAVE = [35, 43] as const;

export const nomeDoDanfe = ({ numero }: NotaNfce) => `DANFE NFC-e ${numero ?? ''}`;

export const colunasDoDanfe = (pacote: PacoteFiscal | null): 32 | 48 =>
  pacote && pacote.configuracao.larguraBobinaMm <= 58 ? 32 : 48;

export const codigoNumericoDaChave = (chave: string) => Number(chave.slice(...CODIGO_NUMERICO_NA_CHAVE));

/** Null for a note that was never built. */
export function montarDanfeDaNota(
  { banco }: NucleoFiscal,
  pacote: PacoteFiscal,
  nota: NotaNfce,
  aviso?: string,
): string | null {
  const { chaveAcesso, serie, numero, tpEmis, xmlAssinado } = nota;
  if (!chaveAcesso || serie === null || numero === null || tpEmis === null || !xmlAssinado) return null;
  // The terminal may have gone over from testing to real notes since, and the store to another tax regime.
  const codigoRegime = Number(/<CRT>(\d)/.exec(xmlAssinado)?.[1] ?? pacote.emitente.codigoRegime);
  const pacoteDaNota = {
    ...pacote,
    ambiente: nota.ambiente,
    emitente: { ...pacote.emitente, codigoRegime },
  };
  const documento = montarDocumentoDaVendaLocal(banco, nota.vendaId, pacoteDaNota, {
    serie,
    numero,
    tipoEmissao: tpEmis === 9 ? 9 : 1,
    emitidaEm: nota.dhEmissao ? new Date(nota.dhEmissao) : undefined,
    entrouEmContingenciaEm: nota.dhContingencia ? new Date(nota.dhContingencia) : null,
    justificativaContingencia: nota.justContingencia,
    codigoNumerico: codigoNumericoDaChave(chaveAcesso),
    cpfCnpjConsumidor: nota.cpfCnpjConsumidor,
  });
  return montarDanfe({
    documento,
    chaveAcesso,
    qrCode: qrCodeDoXml(xmlAssinado),
    urlChave: pacote.enderecos.urlChave,
    protocolo: nota.protocolo,
    autorizadoEm: nota.dhAutorizacao,
    contingencia: tpEmis === 9 && nota.status !== 'AUTORIZADA' && nota.status !== 'CANCELADA',
    larguraColunas: colunasDoDanfe(pacote),
    aviso,
    mensagemRodape: pacote.configuracao.mensagemRodape,
  });
}

/** The one that SEFAZ knows, whatever CSC the terminal holds by now. */
function qrCodeDoXml(xml: string): string {
  const texto = /<qrCode>(?:<!\[CDATA\[)?([^<\]]*)/.exec(xml)?.[1] ?? '';
  return texto.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&');
}

/**
 * Stores the note's new state with its event and, if it has none yet, its DANFE. One that can't be made never
 * undoes the state: a reprint brings it.
 */
export function gravarComDanfe(
  nucleo: NucleoFiscal,
  { pacote }: Passe,
  nota: NotaNfce,
  mudanca: MudancaDaNota,
  { tipo, ...evento }: EventoDaNota & { tipo: TipoEventoNfce },
): void {
  const danfe = nota.danfeImpressoEm
    ? null
    : tentarMontar(() => montarDanfeDaNota(nucleo, pacote, { ...nota, ...mudanca }));
  emTransacao(nucleo.banco, () => {
    nucleo.notas.atualizar(nota.id, {
      ...mudanca,
      ...(danfe !== null && { danfeImpressoEm: nucleo.agora().toISOString() }),
    });
    nucleo.notas.registrarEvento(nota.id, tipo, evento);
    if (danfe !== null) nucleo.impressao.guardar(nomeDoDanfe({ ...nota, ...mudanca }), danfe);
  });
}

function tentarMontar(montar: () => string | null): string | null {
  try {
    return montar();
  } catch (erro) {
    console.error('O DANFE não pôde ser montado; a reimpressão o traz:', erro);
    return null;
  }
}

/** A copy that a person asked for: counted, and told apart by its notice. */
export function reimprimir(nucleo: NucleoFiscal, notaId: string, operadorId: string | null): string | null {
  const { repositorio, notas, impressao, banco } = nucleo;
  const nota = notas.porId(notaId);
  if (!nota) return null;
  const pacote = repositorio.pacote();
  let texto: string | null = null;
  if (notas.restaurada(notaId)) texto = montarDanfeHistorico(nota, colunasDoDanfe(pacote));
  else if (pacote && repositorio.credenciais())
    texto = montarDanfeDaNota(nucleo, pacote, nota, 'REIMPRESSAO');
  if (texto === null) return null;
  const impresso = texto;
  emTransacao(banco, () => {
    impressao.guardar(`${nomeDoDanfe(nota)} (reimpressão)`, impresso);
    notas.atualizar(notaId, { qtdReimpressoes: nota.qtdReimpressoes + 1 });
    notas.registrarEvento(notaId, 'REIMPRESSAO', { operadorId });
  });
  return texto;
}
