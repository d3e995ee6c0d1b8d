/*
 * Holds the state of the notes screen and carries out its actions. Each read replaces the whole
 * list; filtering, the chosen note and the candidates for sending are derived from it on render.
 * Transmissions and cancellations go through one gate that lets a single one run, and they read
 * the list again once notes may have changed. A dialog is opened by a "pedir" action, and its
 * confirmation starts the work.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { EventoNota, NotaUi, SugestaoLiberacao } from '../../compartilhado/api';
import type { TipoAviso } from '../kit';
import type { Repetir } from '../programa/estado';
import { usePrograma } from '../programa/programa';
import { filtrarNotas, podeReenviarNfce, SEM_FILTRO } from './filtro';

export interface DetalheDaNota {
  nota: NotaUi;
  eventos: EventoNota[];
}

/** Each takes the place of the monitor while it is open. */
export type DialogoDasNotas =
  | { tipo: 'detalhe'; detalhe: DetalheDaNota }
  | { tipo: 'cancelar'; nota: NotaUi }
  | { tipo: 'transmitir'; quais: 'TODAS' | 'SELECIONADAS'; ids: string[]; quantas: number };

export interface PropsNotas {
  aoAvisar: (texto: string, tipo?: TipoAviso) => void;
  aoPedirLiberacao: (sugestao: SugestaoLiberacao, repetir: Repetir) => void;
}

const semRepetir = (marcadas: ReadonlySet<string>, ids: string[], marcar: boolean) => {
  // A new set is made, since React would skip the redraw if it got the same one back.
  const novas = new Set(marcadas);
  for (const id of ids) {
    if (marcar) novas.add(id);
    else novas.delete(id);
  }
  return novas;
};

/** The notes as last read, what of them is shown and chosen, and what can be done with them. */
export function useNotas({ aoAvisar, aoPedirLiberacao }: PropsNotas) {
  const { pdv, executar, imprimirUmaVez } = usePrograma();
  const [notas, setNotas] = useState<NotaUi[]>([]);
  const [filtros, setFiltros] = useState(SEM_FILTRO);
  const [escolhidaId, setEscolhidaId] = useState<string | null>(null);
  const [marcadas, setMarcadas] = useState<ReadonlySet<string>>(new Set());
  const [detalhe, setDetalhe] = useState<DetalheDaNota | null>(null);
  const [dialogo, setDialogo] = useState<DialogoDasNotas | null>(null);
  const [ocupado, setOcupado] = useState(false);
  /** Two presses may come before the screen shows that it is busy. */
  const trabalhando = useRef(false);

  const filtradas = useMemo(() => filtrarNotas(notas, filtros), [notas, filtros]);
  // Falls back on the first note shown, so something is chosen whenever the list isn't empty.
  const escolhida = filtradas.find(({ id }) => id === escolhidaId) ?? filtradas[0] ?? null;
  const id = escolhida?.id ?? null;
  // A note that was filtered out doesn't come back as the chosen one.
  useEffect(() => setEscolhidaId(id), [id]);

  useEffect(() => {
    // The old detail goes first, or its last event would be shown as that of the new note until
    // the answer comes.
    setDetalhe(null);
    if (id === null) return;
    // Cleared on cleanup, so a slow answer for an earlier note can't overwrite the detail of the
    // present one.
    let atual = true;
    pdv.fiscal.detalhe(id).then(
      resposta => atual && resposta.ok && setDetalhe(resposta.dados),
      () => {},
    );
    return () => {
      atual = false;
    };
  }, [pdv, id, notas]);

  const ler = useCallback(
    (largarMarcas = false) =>
      executar(async () => {
        const lidas = await pdv.fiscal.notas('TODAS');
        const ids = new Set(lidas.map(nota => nota.id));
        setNotas(lidas);
        // Marks of notes that are no longer in the list are dropped: with a and b marked and only
        // b read, b stays. After a transmission all of them go.
        setMarcadas(antes => new Set(largarMarcas ? [] : [...antes].filter(marcada => ids.has(marcada))));
      }),
    [pdv, executar],
  );
  useEffect(() => void ler(), [ler]);

  /** One transmission or cancellation at a time. */
  const trabalhar = async (trabalho: () => Promise<void>) => {
    // The ref changes at once, while `ocupado` changes only with the next render; a second press
    // in between ends here.
    if (trabalhando.current) return;
    trabalhando.current = true;
    setOcupado(true);
    await executar(trabalho);
    trabalhando.current = false;
    setOcupado(false);
  };

  const marcar = useCallback(
    (ids: string[], sim: boolean) => setMarcadas(antes => semRepetir(antes, ids, sim)),
    [],
  );
  // A mark hidden by the filter stays but isn't sent. The chosen note steps in only when no marked
  // one can be sent.
  const candidatas = filtradas.filter(nota => marcadas.has(nota.id) && podeReenviarNfce(nota));
  if (candidatas.length === 0 && escolhida && podeReenviarNfce(escolhida)) candidatas.push(escolhida);

  const transmitirSelecionadas = async (ids: string[]) => {
    let autorizadas = 0;
    let recusa: string | null = null;
    for (const notaId of ids) {
      // Awaited inside the loop, so notes go out singly and in list order. A refusal doesn't stop
      // the rest, and only the last one is kept.
      const resposta = await pdv.fiscal.reenviar(notaId);
      if (!resposta.ok) recusa = resposta.erro;
      else if (resposta.dados.status === 'AUTORIZADA') autorizadas++;
    }
    await ler(true);
    if (recusa !== null && ids.length === 1) return aoAvisar(recusa, 'erro');
    // The reason is added only when nothing was authorised: two refusals give "0 autorizada(s)."
    // followed by the last refusal.
    const motivo = recusa !== null && autorizadas === 0 ? ` ${recusa}` : '';
    aoAvisar(
      `${ids.length} nota(s) selecionada(s) processada(s), ${autorizadas} autorizada(s).${motivo}`,
      autorizadas > 0 ? 'sucesso' : 'informacao',
    );
  };
  const transmitirTodas = async () => {
    const resposta = await pdv.fiscal.transmitirPendentes();
    await ler(true);
    if (!resposta.ok) return aoAvisar(resposta.erro, 'erro');
    const { processadas, resolvidas } = resposta.dados;
    aoAvisar(
      processadas === 0
        ? 'Nenhuma nota pendente para transmitir.'
        : `${processadas} nota(s) processada(s), ${resolvidas} autorizada(s).`,
      'sucesso',
    );
  };

  const cancelar = async (nota: NotaUi, justificativa: string, liberacaoId?: string): Promise<void> => {
    const resposta = await pdv.fiscal.cancelar(nota.id, justificativa, liberacaoId);
    if (resposta.ok) {
      aoAvisar(resposta.dados.mensagem, 'sucesso');
      setDialogo(null);
      return ler();
    }
    // A refusal without a suggestion leaves the dialog open, so the typed reason isn't lost.
    if (!resposta.liberacao) return aoAvisar(resposta.erro, 'erro');
    setDialogo(null);
    // The repeat keeps note and reason from this call and adds only the release id, so the user
    // needn't type again.
    aoPedirLiberacao(resposta.liberacao, novaLiberacao => cancelar(nota, justificativa, novaLiberacao));
  };

  return {
    notas,
    filtros,
    filtradas,
    escolhida,
    marcadas,
    ultimoEventoEm: detalhe?.eventos.at(-1)?.criadoEm,
    dialogo,
    ocupado,
    podeTransmitir: candidatas.length > 0,
    filtrar: (parte: Partial<typeof filtros>) => setFiltros(antes => ({ ...antes, ...parte })),
    escolher: setEscolhidaId,
    /** Past the ends nothing moves. */
    andar(passo: number) {
      const atual = filtradas.findIndex(nota => nota.id === id);
      // With 3 notes and the last chosen, a step of 1 gives 3, held at 2. An empty list gives -1,
      // which finds no note.
      const destino = filtradas[Math.min(Math.max(atual + passo, 0), filtradas.length - 1)];
      if (destino) setEscolhidaId(destino.id);
    },
    marcar,
    atualizar: () => void ler(),
    fecharDialogo: () => setDialogo(null),

    pedirSelecionadas() {
      if (candidatas.length === 0) {
        return aoAvisar('Selecione ao menos uma nota pendente ou rejeitada para transmitir.');
      }
      const ids = candidatas.map(nota => nota.id);
      // The ids are fixed when the dialog opens, so what is confirmed is what gets sent.
      setDialogo({ tipo: 'transmitir', quais: 'SELECIONADAS', ids, quantas: ids.length });
    },
    // No ids are passed, because transmitirPendentes takes none; the count is only for the
    // confirmation and covers notes that the filter hides.
    pedirTodas: () =>
      setDialogo({
        tipo: 'transmitir',
        quais: 'TODAS',
        ids: [],
        quantas: notas.filter(podeReenviarNfce).length,
      }),
    pedirCancelamento: (nota: NotaUi) => setDialogo({ tipo: 'cancelar', nota }),

    transmitir({ quais, ids }: Extract<DialogoDasNotas, { tipo: 'transmitir' }>) {
      // The dialog closes before the work starts, so the monitor is back while the notes are sent.
      setDialogo(null);
      void trabalhar(() => (quais === 'TODAS' ? transmitirTodas() : transmitirSelecionadas(ids)));
    },
    cancelar: (nota: NotaUi, justificativa: string) => void trabalhar(() => cancelar(nota, justificativa)),
    abrirDetalhe: (nota: NotaUi) =>
      void executar(async () => {
        const resposta = await pdv.fiscal.detalhe(nota.id);
        if (resposta.ok) setDialogo({ tipo: 'detalhe', detalhe: resposta.dados });
        else aoAvisar(resposta.erro, 'erro');
      }),
    reimprimir: (nota: NotaUi) =>
      void executar(async () => {
        // The key names the note, so repeated presses for one note are told apart from a print of
        // another.
        const resposta = await imprimirUmaVez(`nota ${nota.id}`, () => pdv.fiscal.reimprimir(nota.id));
        if (resposta.ok) aoAvisar('Cupom reimpresso.', 'sucesso');
        else aoAvisar(resposta.erro, 'erro');
      }),
  };
}

export type Notas = ReturnType<typeof useNotas>;
