/*
 * Holds the list of print destinations, one entry per document: read on opening, edited in memory
 * and stored as a whole. A test sends just the entry the caller passes and stores nothing itself.
 * Both go through one useAcao, named 'gravar' or after the document, so emCurso tells which entry
 * is being tested.
 */
import { useEffect, useState } from 'react';
import type { DestinoImpressao, DocumentoImpressao } from '../../compartilhado/api';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import { comMensagem, useAcao } from './resposta';

/** Where each document goes, as stored and as edited. */
export function useImpressoras() {
  const p = usePrograma();
  const { impressaoDocumentos, dav } = p.pdv;
  const { emCurso, resposta, responder, fazer } = useAcao<'gravar' | DocumentoImpressao>();
  const [destinos, setDestinos] = useState<DestinoImpressao[]>([]);
  /** Null until Windows has answered. */
  const [instaladas, setInstaladas] = useState<string[] | null>(null);

  useEffect(() => {
    // Keys typed ahead are meant for the first document, which isn't drawn yet.
    const ler = () =>
      impressaoDocumentos
        .ler()
        .then(setDestinos, erro => responder({ ok: false, texto: textoDaFalha(erro) }));
    void comTeclasParaDepois(p, ler, { aoDesistir: () => false });
    // A failure gives an empty list, so that null keeps its one meaning.
    dav.impressoras().then(setInstaladas, () => setInstaladas([]));
  }, [p, impressaoDocumentos, dav, responder]);

  return {
    destinos,
    instaladas,
    emCurso,
    resposta,
    // Clears the last answer first, since it spoke of the values before this change.
    mudar(documento: DocumentoImpressao, parte: Partial<DestinoImpressao>) {
      responder(null);
      setDestinos(antes =>
        antes.map(destino => {
          if (destino.documento !== documento) return destino;
          const novo = { ...destino, ...parte };
          // A TERMICA entry edited here ends without a printer name, whether the change was to the
          // format or to the printer.
          return novo.formato === 'TERMICA' ? { ...novo, impressora: '' } : novo;
        }),
      );
    },
    gravar: (aoRecusar: (erro: string) => void) =>
      fazer('gravar', async () => {
        // This list is compared by identity once the answer is there. Every call of mudar builds a
        // new array, so an edit made during the wait is enough to keep the answer from replacing
        // the list.
        const gravados = await impressaoDocumentos.gravar(destinos);
        if (!gravados.ok) {
          aoRecusar(gravados.erro);
          return { ok: false, texto: gravados.erro };
        }
        // What was changed while it was being stored stays as it is.
        setDestinos(atuais => (atuais === destinos ? gravados.dados : atuais));
        return { ok: true, texto: 'Impressoras gravadas.' };
      }),
    testar: (destino: DestinoImpressao, aoRecusar: (erro: string) => void) =>
      fazer(destino.documento, async () => {
        const teste = await impressaoDocumentos.testar(destino);
        if (!teste.ok) aoRecusar(teste.erro);
        return comMensagem(teste);
      }),
  };
}
