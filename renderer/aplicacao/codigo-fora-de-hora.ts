import { useRef } from 'react';
import { numeroDoCodigoDoPedido } from '../../compartilhado/pedido-codigo';
import { useTeclas } from '../kit';
import { MENOR_CODIGO_DE_BARRAS, useCodigoLido } from '../venda/codigo-lido';
import { type EstadoDaTela, listaOrcamentosVisivel, modoBalcao, telaAtual } from './estado';
import { type Programa, usePrograma } from './programa';

/** Panels that hold nothing typed: the next product puts them away. */
const SO_DE_LEITURA = ['ajuda', 'sync', 'pedidos'];

/** Searches and documents are scanned into their fields; amounts, passwords and buttons get no codes. */
const recebeCodigo = (alvo: EventTarget | null) =>
  alvo instanceof Element &&
  alvo.matches('input:not([inputmode="decimal"], [type="password"]), textarea') &&
  !alvo.closest('[data-sem-codigo]');

/** The list brings the order of a scanned receipt by itself. */
function ehDaLista({ overlayAberto }: EstadoDaTela, codigo: string): boolean {
  if (overlayAberto?.tipo !== 'pedidos') return false;
  const numero = numeroDoCodigoDoPedido(codigo);
  return overlayAberto.lista.some(pedido => pedido.numero === numero);
}

function receber(p: Programa, codigo: string): void {
  const estado = p.ler();
  const { overlayAberto, bloqueadoPorInatividade } = estado;
  if (telaAtual(estado) !== 'venda' || bloqueadoPorInatividade || listaOrcamentosVisivel(estado)) {
    p.avisarNaTela(`O código ${codigo} não entrou na venda. Volte a ela e passe de novo.`, 'alerta');
    return;
  }
  if (overlayAberto && SO_DE_LEITURA.includes(overlayAberto.tipo)) p.fecharOverlay();
  else if (overlayAberto)
    p.avisarNaTela(`Código ${codigo} lido. Ele entra na venda quando esta janela fechar.`);
  // On the counter each code stops at the quantity first, so it can't enter by itself.
  if (modoBalcao(estado)) p.mudarEntrada(codigo);
  else p.executar(() => p.confirmarEntrada(codigo));
}

/**
 * A cashier scans on while a panel is open. The Enter at the end of the code must neither press the button
 * nor confirm the amount that has the focus: the field gets back what it held, and the product waits.
 */
export function CodigoForaDeHora(): null {
  const p = usePrograma();
  const codigoLido = useCodigoLido();
  const antes = useRef({ foco: null as EventTarget | null, valor: '' });
  useTeclas(
    evento => {
      const { key, target } = evento;
      const codigo = codigoLido(evento);
      if (codigo === '') {
        antes.current = { foco: target, valor: target instanceof HTMLInputElement ? target.value : '' };
      }
      if (key !== 'Enter' || codigo.length < MENOR_CODIGO_DE_BARRAS || !p.ler().sessaoDoOperador)
        return false;
      if (recebeCodigo(target) || ehDaLista(p.ler(), codigo)) return false;
      const { foco, valor } = antes.current;
      if (target instanceof HTMLInputElement) escrever(target, foco === target ? valor : '');
      if (foco !== target && foco instanceof HTMLElement) foco.focus();
      receber(p, codigo);
      return true;
    },
    true,
    true,
  );
  return null;
}

/** As if typed, so that whoever holds the field's text hears of it. */
function escrever(campo: HTMLInputElement, texto: string): void {
  campo.setRangeText(texto, 0, campo.value.length, 'end');
  campo.dispatchEvent(new Event('input', { bubbles: true }));
  campo.select();
}
