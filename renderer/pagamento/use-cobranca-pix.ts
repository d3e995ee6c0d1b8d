import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CobrancaPix, EntradaCobrancaPix, Resposta } from '../../compartilhado/api';
import { usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';

const INTERVALO_CONSULTA_MS = 2000;

export interface PropsCobrancaPix extends EntradaCobrancaPix {
  /** Once per charge, even when the bank's answer comes after the panel has gone: the money is there. */
  aoPagar: (cobranca: CobrancaPix) => void;
  /** On a button of the panel the first digit of a scanned product would pick another form, and drop the charge. */
  voltarAoValor: () => void;
}

export interface CobrancaNaTela extends CobrancaPix {
  recebidaEm: number;
}

const responder = (chamada: Promise<Resposta<CobrancaPix>>): Promise<Resposta<CobrancaPix>> =>
  chamada.catch(erro => ({ ok: false, erro: textoDaFalha(erro) }));

/** The charge at the bank, from its code to the money. One that leaves the screen unpaid is given up. */
export function useCobrancaPix({ aoPagar, voltarAoValor, ...entrada }: PropsCobrancaPix) {
  const { pixDinamico } = usePrograma().pdv;
  const [cobranca, setCobranca] = useState<CobrancaNaTela | null>(null);
  const [criando, setCriando] = useState(true);
  const [verificando, setVerificando] = useState(false);
  const [erro, setErro] = useState<string | null>(null);
  const avisada = useRef<string | null>(null);
  const naTela = useRef(true);

  const receber = (resposta: Resposta<CobrancaPix>, nova = false) => {
    if (!resposta.ok) return setErro(resposta.erro);
    const { dados } = resposta;
    setErro(dados.erro);
    setCobranca(atual => {
      // An answer that was under way when the charge was decided, or replaced, is old.
      const velha = !nova && (atual?.id !== dados.id || atual.status !== 'PENDENTE');
      return velha ? atual : { ...dados, recebidaEm: Date.now() };
    });
    if (dados.status !== 'PAGA' || avisada.current === dados.id) return;
    avisada.current = dados.id;
    aoPagar(dados);
  };

  const consultar = async (id: string, forcar?: true) => {
    receber(await responder(pixDinamico.consultar(id, forcar)));
  };

  /** The customer may have paid just before: then the money goes into the sale after all. */
  const largar = async (id: string) => {
    await pixDinamico.cancelar(id).catch(() => {});
    const resposta = await responder(pixDinamico.consultar(id));
    receber(resposta, naTela.current);
    return resposta.ok ? resposta.dados.status : null;
  };

  const gerar = async () => {
    voltarAoValor();
    setErro(null);
    setCriando(true);
    // A code that ran out can still be paid: another one only once the bank has said that nobody did.
    const anterior = cobranca && (await largar(cobranca.id));
    if (cobranca && (anterior === null || anterior === 'PAGA' || anterior === 'PENDENTE')) {
      return setCriando(false);
    }
    if (!naTela.current) return;
    setCobranca(null);
    const resposta = await responder(pixDinamico.criar(entrada));
    if (resposta.ok && !naTela.current) return void largar(resposta.dados.id);
    setCriando(false);
    receber(resposta, true);
  };

  const ultima = useRef({ consultar, gerar, sair: () => {} });
  useLayoutEffect(() => {
    const aberta = !criando && (cobranca?.status === 'PENDENTE' || cobranca?.status === 'EXPIRADA');
    ultima.current = { consultar, gerar, sair: () => aberta && void largar(cobranca.id) };
  });
  useEffect(() => {
    void ultima.current.gerar();
    return () => {
      naTela.current = false;
      ultima.current.sair();
    };
  }, []);

  const pendente = cobranca?.status === 'PENDENTE' ? cobranca.id : null;
  useEffect(() => {
    if (!pendente) return;
    let esperando = false;
    const intervalo = setInterval(async () => {
      // Over a slow network the questions must not pile up.
      if (esperando) return;
      esperando = true;
      await ultima.current.consultar(pendente);
      esperando = false;
    }, INTERVALO_CONSULTA_MS);
    return () => clearInterval(intervalo);
  }, [pendente]);

  return {
    cobranca,
    criando,
    verificando,
    erro,
    gerar,
    async verificar(id: string) {
      voltarAoValor();
      setVerificando(true);
      await consultar(id, true);
      setVerificando(false);
    },
  };
}
