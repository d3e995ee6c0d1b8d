/*
 * Draws the head of the counter's quote and turns Enter in its fields into requests. The typed
 * number and seller code are local state, while the open quote, the focus and the busy flag come
 * from the parent. Enter on the number starts or recovers a quote, and Enter on the seller's code
 * confirms it; both go through esperar, which blocks a second request until the first ends. After
 * that the foco object decides where the keyboard goes.
 */
import { useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { EstadoVenda, SessaoOperador } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { Campo, classes, Tecla } from '../kit';
import { Apertavel } from './apertavel';
import type { useFocoDoBalcao } from './use-foco-balcao';

/**
 * Both the longest number that can be typed and the width an open number is padded to: 1287 shows
 * as 0000001287.
 */
const DIGITOS_DO_NUMERO = 10;
const DIGITOS_DO_VENDEDOR = 9;
/**
 * Drops whatever is not a digit, also from pasted text: "12.3a" becomes "123". The numeric
 * inputMode only suggests a keyboard and does not filter.
 */
const soDigitos = (texto: string) => texto.replace(/\D/g, '');

export type PassoDoDav = 'vendedor' | 'pesquisa' | null;

export interface PropsCabecalho {
  estado: EstadoVenda;
  operador: SessaoOperador;
  numeroDav: number | null;
  vendedorNome: string | null;
  onRecuperarNumero: (numero: number) => Promise<boolean>;
  onIniciarNumero: () => Promise<PassoDoDav>;
  /**
   * 'pesquisa' takes the keyboard out of the seller field, 'lista' empties the typed code, and
   * null leaves the code there to be corrected.
   */
  onConfirmarVendedor: (codigo: string) => Promise<'pesquisa' | 'lista' | null>;
  onAcao: (acao: AcaoAtalho) => void;
}

interface PropsDaTela extends PropsCabecalho {
  nova: boolean;
  davAberto: boolean;
  foco: ReturnType<typeof useFocoDoBalcao>;
  ocupado: boolean;
  aoOcupar: (ocupado: boolean) => void;
}

/** Whose quote it is: its number, who sells, who buys. */
export function Cabecalho(props: PropsDaTela) {
  const { estado, nova, davAberto, numeroDav, foco, ocupado, aoOcupar } = props;
  const [numero, setNumero] = useState('');
  const [vendedor, setVendedor] = useState('');
  // In the same redraw: the next digit may be there before it is seen.
  useLayoutEffect(() => setNumero(''), [nova]);
  useLayoutEffect(() => setVendedor(''), [foco.editandoVendedor]);

  // Lets one request run at a time: Enter during a wait is dropped, and the finally block frees
  // the fields also when trabalho fails.
  const esperar = async (trabalho: () => Promise<unknown>) => {
    if (ocupado) return;
    aoOcupar(true);
    try {
      await trabalho();
    } finally {
      // No field has the keyboard until it is drawn, and the next key may be there before.
      flushSync(() => aoOcupar(false));
    }
  };
  const confirmarNumero = () => {
    // With a quote open the field is read-only, so Enter just moves on to the search.
    if (!nova) return foco.irPara('busca');
    // What a number leads to shows in the quote itself, and the keyboard follows it.
    if (numero === '') return void esperar(props.onIniciarNumero);
    // Zeros alone, such as "000", give 0 and ask for nothing. Leading zeros do no harm: "0001287"
    // recovers 1287.
    if (Number(numero) > 0) void esperar(() => props.onRecuperarNumero(Number(numero)));
  };
  const confirmarVendedor = () => {
    // Outside editing the field only shows a name, so Enter must not send a code.
    if (!foco.editandoVendedor) return foco.irPara('busca');
    void esperar(async () => {
      const passo = await props.onConfirmarVendedor(vendedor);
      if (passo === 'pesquisa') foco.sairDoVendedor();
      else if (passo === 'lista') setVendedor('');
    });
  };

  // The number of a recovered quote comes before that of a new one. When both are null and the
  // quote is open, the field shows "Novo".
  const numeroAberto = estado.origemPedidoNumero ?? numeroDav;
  // Also decides which field is disabled during a wait: the seller's while it is being edited,
  // otherwise the number.
  const editando = foco.editandoVendedor;
  return (
    <div className="balcao-cabecalho">
      <Campo
        id="numero-balcao"
        data-sem-codigo
        className={classes('balcao-numero', !nova && 'aberto')}
        rotulo="Número"
        medida="denso"
        aria-label={
          nova
            ? 'Número do orçamento: Enter inicia; número digitado e Enter recupera'
            : 'Número do orçamento aberto: Enter vai para a pesquisa'
        }
        title={
          nova
            ? 'Enter inicia um orçamento; digite um número gravado para recuperar'
            : 'Orçamento aberto. Enter vai para a pesquisa de produtos'
        }
        inputMode="numeric"
        maxLength={DIGITOS_DO_NUMERO}
        placeholder="0000000000"
        readOnly={!nova}
        disabled={ocupado && !editando}
        valor={
          nova
            ? numero
            : numeroAberto === null
              ? 'Novo'
              : String(numeroAberto).padStart(DIGITOS_DO_NUMERO, '0')
        }
        aoMudar={texto => setNumero(soDigitos(texto))}
        aoEnter={confirmarNumero}
        substituir
        onBlur={foco.sairDoNumero}
        {...foco.campo('numero')}
      />
      <Campo
        id="vendedor-balcao"
        data-sem-codigo
        className="balcao-vendedor"
        rotulo="Vendedor"
        medida="denso"
        aria-label="Código do vendedor: Enter confirma; vazio ou código que não existe abre a lista"
        title={
          davAberto
            ? 'Código do vendedor e Enter; Enter vazio abre a lista (Ctrl+B troca)'
            : 'Tecle Enter no Número para abrir o orçamento'
        }
        inputMode="numeric"
        maxLength={DIGITOS_DO_VENDEDOR}
        readOnly={!editando}
        disabled={ocupado && editando}
        tabIndex={davAberto ? 0 : -1}
        valor={editando ? vendedor : davAberto ? (props.vendedorNome ?? props.operador.operador.nome) : ''}
        aoMudar={texto => setVendedor(soDigitos(texto))}
        aoEnter={confirmarVendedor}
        onMouseDown={evento => {
          // While a code is being typed the mouse works as usual, to place the cursor or select
          // text.
          if (editando) return;
          // Stops the press from giving the field focus by itself. Editing starts only through
          // foco, and only with a quote open; otherwise the click does nothing.
          evento.preventDefault();
          if (davAberto) foco.irPara('vendedor');
        }}
        fim={<Tecla>Ctrl+B</Tecla>}
        {...foco.campo('vendedor')}
      />
      <Apertavel
        className="denso balcao-cliente"
        rotulo="Cliente"
        tecla="F8"
        title={estado.clienteNome ?? undefined}
        onClick={() => props.onAcao('cliente')}
      >
        {estado.clienteNome ?? 'Consumidor'}
      </Apertavel>
    </div>
  );
}
