import { useRef, useState } from 'react';
import type { Resposta } from '../../compartilhado/api';
import { Faixa } from '../kit';
import { textoDaFalha } from '../programa/tentar';

export interface RespostaDaAcao {
  ok: boolean;
  texto: string;
  /** Done, but the operator has to see to something. */
  alerta?: boolean;
}

export const comMensagem = (resposta: Resposta<{ mensagem: string; alerta?: boolean }>): RespostaDaAcao =>
  resposta.ok
    ? { ok: true, texto: resposta.dados.mensagem, alerta: resposta.dados.alerta }
    : { ok: false, texto: resposta.erro };

/** One action of a panel at a time: a second press before its answer does nothing. */
export function useAcao<Nome extends string>() {
  const [emCurso, setEmCurso] = useState<Nome | null>(null);
  const [resposta, setResposta] = useState<RespostaDaAcao | null>(null);
  const ocupada = useRef(false);
  return {
    emCurso,
    resposta,
    responder: setResposta,
    /** An action without an answer of its own leaves the line empty. */
    async fazer(nome: Nome, acao: () => Promise<RespostaDaAcao | null>): Promise<void> {
      if (ocupada.current) return;
      ocupada.current = true;
      setEmCurso(nome);
      setResposta(null);
      try {
        setResposta(await acao());
      } catch (erro) {
        setResposta({ ok: false, texto: textoDaFalha(erro) });
      }
      ocupada.current = false;
      setEmCurso(null);
    },
  };
}

/** Stands in the title line of its panel, so that nothing below moves. */
export function RespostaNoTitulo({ resposta }: { resposta: RespostaDaAcao | null }) {
  const tom = resposta?.alerta ? 'alerta' : resposta?.ok ? 'sucesso' : 'erro';
  return (
    <div className="config-resposta" role="status" aria-live="polite">
      {resposta && <Faixa tom={tom}>{resposta.texto}</Faixa>}
    </div>
  );
}
