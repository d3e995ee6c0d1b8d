/*
 * Draws two settings that are stored as soon as they are ticked: the blind cash closing and the
 * test update channel. Each reads its current value on mount and shares `useInterruptor`, which
 * moves the tick first and corrects it when the answer comes. Failures to store go to `responder`,
 * so the message appears wherever the parent shows it.
 */
import { useEffect, useState } from 'react';
import type { EstadoAtualizacao } from '../../compartilhado/api';
import { Marcar } from '../kit';
import { usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import type { RespostaDaAcao } from './resposta';

type Responder = (resposta: RespostaDaAcao) => void;

/** A tick that counts at once; the answer says what is in force. */
function useInterruptor(inicial: boolean, responder: Responder) {
  // `inicial` shows until the stored value comes in through `setLigado`.
  const [ligado, setLigado] = useState(inicial);
  const mudar = (valor: boolean, gravar: (valor: boolean) => Promise<boolean>) => {
    setLigado(valor);
    // The promise gives the value in force, which may not be the one asked for: ask for true,
    // receive false, and the tick goes off again. A rejection puts back the opposite of `valor`,
    // the state before the click.
    gravar(valor).then(setLigado, erro => {
      setLigado(!valor);
      responder({ ok: false, texto: textoDaFalha(erro) });
    });
  };
  return { ligado, setLigado, mudar };
}

export function FechamentoDeCaixa({ responder }: { responder: Responder }) {
  const { pdv } = usePrograma();
  const { ligado, setLigado, mudar } = useInterruptor(true, responder);
  // `void` makes the effect return undefined, since React would take a returned promise for a
  // cleanup function. A failed reading is silent and leaves the tick as it was, here on.
  useEffect(() => void pdv.caixa.fechamentoAsCegas().then(setLigado, () => {}), [pdv, setLigado]);
  return (
    <section>
      <h3>Fechamento de caixa</h3>
      <Marcar marcado={ligado} aoMudar={valor => mudar(valor, pdv.caixa.definirFechamentoAsCegas)}>
        Fechamento às cegas
      </Marcar>
      <p className="ajuda">
        {ligado
          ? 'Ligado: o operador digita o que contou sem ver o total do sistema, e só depois vê a diferença.'
          : 'Desligado: Fechar caixa já fecha com os valores que o sistema tem em cada forma de pagamento, sem tela de contagem, e imprime o fechamento com esses valores.'}
      </p>
    </section>
  );
}

/**
 * Either sign is enough: a feed whose text contains "-teste/" counts even when `canal` says
 * something else.
 */
const recebeTestes = ({ canal, feed }: EstadoAtualizacao) => canal === 'teste' || feed.includes('-teste/');

export function Atualizacoes({ responder }: { responder: Responder }) {
  const { pdv } = usePrograma();
  const { ligado, setLigado, mudar } = useInterruptor(false, responder);
  const [versao, setVersao] = useState('');
  useEffect(
    () =>
      void pdv.atualizacao.estado().then(
        estado => {
          setLigado(recebeTestes(estado));
          setVersao(estado.versaoInstalada);
        },
        () => {},
      ),
    [pdv, setLigado],
  );
  // Answers with the channel reported after the change, not with `valor`, so the tick shows what
  // was really set.
  const gravar = async (valor: boolean) => (await pdv.atualizacao.definirCanalTeste(valor)).canal === 'teste';
  return (
    <section>
      <h3>Atualizações</h3>
      <Marcar marcado={ligado} aoMudar={valor => mudar(valor, gravar)}>
        Receber atualizações de teste
      </Marcar>
      <p className="ajuda">
        {ligado
          ? 'Ligado: este computador recebe a versão nova antes dos clientes, para testar.'
          : 'Desligado: este computador recebe só as versões já liberadas para os clientes.'}{' '}
        Versão instalada: {versao}.
      </p>
    </section>
  );
}
