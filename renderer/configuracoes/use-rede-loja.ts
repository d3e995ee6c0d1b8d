/*
 * Edits the network role and the paper settings in one form and stores them along one of two
 * paths, chosen by config.balcaoFixo. A refusal may ask for an operator: pedeOperador then turns
 * true, and the caller repeats gravar with one. Parts stored through redeLoja and dav are also put
 * into the program's state, so that other screens see them.
 */
import { useEffect, useState } from 'react';
import type {
  ConfigRede,
  ConfiguracaoDav,
  EntradaConfiguracaoDav,
  OperadorQueConfirma,
  Resposta,
} from '../../compartilhado/api';
import { usePrograma } from '../programa/programa';
import {
  entradaDaRede,
  entradaDoDav,
  entradaDoDavNoBalcao,
  type FormularioRede,
  lerFormulario,
  mudouLigacao,
} from './formulario-rede';
import { comMensagem, useAcao } from './resposta';
import { semSair } from './sem-sair';

const GRAVADA = { ok: true, dados: { mensagem: 'Configuração gravada.' } } as const;

/** The role in the store's network and the paper of quotes and sales, as typed, and how they are stored. */
export function useRedeLoja(config: ConfigRede, dav: ConfiguracaoDav) {
  const p = usePrograma();
  const { pdv } = p;
  const { emCurso, resposta, fazer } = useAcao<'gravar' | 'testar'>();
  const [formulario, setFormulario] = useState(() => lerFormulario(config, dav));
  const [impressoras, setImpressoras] = useState<string[]>([]);
  const [pedeOperador, setPedeOperador] = useState(false);
  // Set after a successful link and not set back here: parado stays true while the program is
  // about to start afresh.
  const [reabrindo, setReabrindo] = useState(false);

  useEffect(() => void pdv.dav.impressoras().then(setImpressoras, () => {}), [pdv]);

  const gravarDav = async (entrada: EntradaConfiguracaoDav): Promise<Resposta<{ mensagem: string }>> => {
    const gravado = await pdv.dav.gravar(entrada);
    if (!gravado.ok) return gravado;
    p.mudar({ configDav: gravado.dados });
    return GRAVADA;
  };
  // The network goes first because it is the step that may need the operator: if it is refused,
  // the paper settings aren't touched. If only the paper is refused, the network stays stored.
  const gravarNoCaixa = async (operador?: OperadorQueConfirma) => {
    const gravada = await pdv.redeLoja.gravar(entradaDaRede(formulario), operador);
    if (!gravada.ok) return gravada;
    p.mudar({ configRede: gravada.dados });
    return gravarDav(entradaDoDav(formulario));
  };
  // The opposite order: a successful link ends in a fresh start, so the paper has to be stored
  // before it. With an unchanged link the save ends there, and no operator is needed.
  const gravarNoBalcao = async (operador?: OperadorQueConfirma) => {
    const gravado = await gravarDav(entradaDoDavNoBalcao(formulario, dav));
    if (!gravado.ok || !mudouLigacao(formulario, config)) return gravado;
    const { endereco, chave, nome } = formulario;
    const ligado = await semSair(p, () => pdv.identidade.ligarBalcao(endereco, chave, nome, operador));
    if (ligado.ok) setReabrindo(true);
    return ligado;
  };

  return {
    formulario,
    impressoras,
    resposta,
    pedeOperador,
    gravando: emCurso === 'gravar',
    parado: emCurso !== null || reabrindo,
    mudar: (parte: Partial<FormularioRede>) => setFormulario(antes => ({ ...antes, ...parte })),
    gravar: (operador?: OperadorQueConfirma) =>
      fazer('gravar', async () => {
        const gravada = await (config.balcaoFixo ? gravarNoBalcao : gravarNoCaixa)(operador);
        // A refusal that asks for an operator opens the question on the first try, when none was
        // given. If the operator given is refused in the same way, the question stays open only if
        // it still was. Success, or a refusal for another reason, closes it.
        const falta = !gravada.ok && gravada.pedeOperador === true;
        // Whoever left the question while the PIN was being checked isn't asked again.
        setPedeOperador(perguntado => falta && (perguntado || !operador));
        return comMensagem(gravada);
      }),
    desistir: () => setPedeOperador(false),
    /** A register tests what is stored; a linked counter what is typed. */
    testar: () =>
      fazer('testar', async () =>
        comMensagem(
          await (config.balcaoFixo
            ? pdv.identidade.testarBalcao(formulario.endereco, formulario.chave)
            : pdv.redeLoja.testar()),
        ),
      ),
  };
}

export type RedeLoja = ReturnType<typeof useRedeLoja>;
