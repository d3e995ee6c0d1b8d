import { useEffect, useRef, useState } from 'react';
import type { TipoMovimentoManual } from '../../compartilhado/api';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';

interface Lista {
  itens: string[];
  escolhido: string;
}

const VAZIA: Lista = { itens: [], escolhido: '' };

const comEscolhido = (itens: string[], preferido: string): Lista => ({
  itens,
  escolhido: itens.includes(preferido) ? preferido : (itens[0] ?? ''),
});

/** The registered reasons and accounts that a movement chooses from. */
export function useCadastros(tipo: TipoMovimentoManual, falhou: (falha: unknown) => void) {
  const p = usePrograma();
  const { caixa } = p.pdv;
  const [motivos, setMotivos] = useState(VAZIA);
  /** Null until the treasury has answered, or kept silent for as long as it may. */
  const [contas, setContas] = useState<Lista | null>(null);
  const [daTesouraria, setDaTesouraria] = useState(false);
  const tipoAtual = useRef(tipo);
  const lendoContas = useRef(Promise.resolve(VAZIA));

  useEffect(() => {
    lendoContas.current = caixa
      .contasDestino()
      .then(lidas => {
        setDaTesouraria(lidas.daTesouraria);
        return comEscolhido(lidas.contas, '');
      })
      .catch(falha => {
        falhou(falha);
        return VAZIA;
      });
    void lendoContas.current.then(setContas);
  }, []);

  useEffect(() => {
    tipoAtual.current = tipo;
    const ler = () =>
      caixa.motivosMovimento(tipo).then(itens => {
        if (tipoAtual.current === tipo) setMotivos(({ escolhido }) => comEscolhido(itens, escolhido));
      }, falhou);
    // Without a reason the amount typed by heart would be refused.
    void comTeclasParaDepois(p, ler, { aoDesistir: () => false });
  }, [tipo]);

  return {
    motivos,
    contas,
    daTesouraria,
    escolherMotivo: (escolhido: string) => setMotivos({ ...motivos, escolhido }),
    escolherConta: (escolhido: string) => contas && setContas({ ...contas, escolhido }),
    /** Waits for the accounts when the movement is confirmed before they are there. */
    contaEscolhida: async () => (contas ?? (await lendoContas.current)).escolhido,
    gravarMotivos: (itens: string[], preferido: string) =>
      caixa.definirMotivosMovimento(tipo, itens).then(gravados => {
        if (tipoAtual.current === tipo) setMotivos(comEscolhido(gravados, preferido));
      }, falhou),
    gravarContas: (itens: string[], preferida: string) =>
      caixa
        .definirContasDestino(itens)
        .then(gravadas => setContas(comEscolhido(gravadas, preferida)), falhou),
  };
}
