/*
 * Changes the printer and the colour of a register by keyboard, closes the program and opens it
 * again on the same data folder. What the settings screen shows is read before and after by the
 * same function, and both readings must be equal.
 */
import { afterEach, expect, test } from 'vitest';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

async function entrar() {
  const teclado = await criarTeclado(programa);
  await teclado.ver('Entrar');
  await teclado.digitar('1');
  await teclado.digitar('7351');
  return teclado;
}

/**
 * Values of the form fields in page order, then the texts of the pressed buttons, then the theme's
 * CSS variable: that one proves the colour is applied and not merely marked.
 */
const emVigor = () =>
  programa.pagina.evaluate(`[
    ...[...document.querySelectorAll('[data-grupo] .controle')].map(campo => campo.value),
    ...[...document.querySelectorAll('[aria-pressed=true]')].map(cor => cor.textContent),
    document.documentElement.style.getPropertyValue('--pdv-tema-forte'),
  ]`);

test('keeps the settings made with the keyboard alone when the program opens again', async () => {
  programa = await abrirPrograma();
  const { pagina, pasta } = programa;
  const { apertar, digitar, ver, irAte } = await entrar();
  await ver('Abertura de caixa');
  await digitar('100');
  await ver('Venda vazia');

  await apertar('Ctrl+h');
  await ver('Configurações deste caixa');
  await pagina.keyboard.type('Rede');
  await apertar('Tab');
  await pagina.keyboard.type('127.0.0.1');
  await irAte('Salvar impressora');
  await apertar('Enter', 'Enter');
  await ver('Configuração salva e dispositivo reaberto.');
  await irAte('Azul');
  await apertar('Enter');
  const escolhido = await emVigor();
  expect(escolhido).toEqual([
    ...['REDE', '127.0.0.1', '9100', '48', '64', 'CP860', '6', 'SIMULADO'],
    ...['Azul', 'R$ 0,00Branca (padrão)', '#1554c0'],
  ]);
  await apertar('Escape');
  await ver('Venda vazia');

  await programa.fechar({ guardarPasta: true });
  // Assigned to the shared variable again, so that the closing after the test reaches this second
  // program.
  programa = await abrirPrograma({ pasta });
  const depois = await entrar();
  await depois.ver('Venda vazia');
  await depois.apertar('Ctrl+h');
  await depois.ver('Endereço IP');
  expect(await emVigor()).toEqual(escolhido);
});
