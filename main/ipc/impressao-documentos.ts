/*
 * Lets the page read, save and try out the destinations that documents print to. Saving answers
 * with the list read back from the database, while a trial works on the destination sent with the
 * request and saves nothing.
 */
import { validarDestino } from '../../compartilhado/impressao-documentos';
import type { Banco } from '../dados/conexao';
import { gravarDestinos, lerDestinos, normalizarDestino } from '../servicos/documentos/destinos-impressao';
import type { ServicoImpressao } from '../servicos/documentos/impressao';
import { type ImpressaoWindows, testarDestino } from '../servicos/documentos/saida';
import type { Tratadores } from './contrato';
import { protegido } from './protegido';

export interface ContextoDaImpressao {
  banco: Banco;
  impressao: Pick<ServicoImpressao, 'imprimir'>;
  impressaoWindows: ImpressaoWindows | null;
}

export function tratadoresDaImpressaoDeDocumentos({
  banco,
  impressao,
  impressaoWindows,
}: ContextoDaImpressao): Tratadores<'impressaoDocumentos'> {
  return {
    ler: () => lerDestinos(banco),
    gravar: (_, destinos) => {
      // Anything but an array is saved as an empty list; a truthy result is the refusal text.
      const erro = gravarDestinos(banco, Array.isArray(destinos) ? destinos : []);
      return erro ? { ok: false, erro } : { ok: true, dados: lerDestinos(banco) };
    },
    testar: (_, pedido) => {
      // Normalised before the check, so that the check and the trial see the same destination.
      const destino = normalizarDestino(pedido);
      const erro = validarDestino(destino);
      if (erro) return { ok: false, erro };
      return protegido(() =>
        testarDestino(destino, (titulo, texto) => impressao.imprimir(titulo, texto), impressaoWindows),
      );
    },
  };
}
