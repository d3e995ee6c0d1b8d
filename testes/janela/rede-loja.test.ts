/*
 * Drives the login screen by keyboard to turn a register into a counter, then starts the program
 * again on the same folder to see that the choice was stored. A wrong PIN comes first and must
 * leave the role as it was. Programs still open stand in a shared list, which the clean-up after
 * the test empties.
 */
import { afterEach, expect, test } from 'vitest';
import { lerConfigDav } from '../../main/servicos/documentos/config-dav';
import { lerConfigRede } from '../../main/servicos/loja-rede';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

const abertos: ProgramaAberto[] = [];
afterEach(async () => {
  for (const programa of abertos.splice(0)) await programa.fechar();
});

test('changes the role of a register at its login, by keyboard and with a PIN, and keeps it', async () => {
  const programa = await abrirPrograma();
  abertos.push(programa);
  const { apertar, digitar, ver } = await criarTeclado(programa);
  const { banco } = programa.ctx;
  const escrever = (texto: string) => programa.pagina.keyboard.type(texto);
  await ver('Entrar');
  await apertar('F8');
  await ver('Este computador é');

  await apertar('ArrowDown', 'Tab');
  await escrever('CAIXA-1');
  await apertar('Tab');
  await escrever('k7m2qx');
  await apertar('Tab');
  await escrever('30');
  await programa.pagina.focus('.acoes > .primario');
  await apertar('Enter', 'Enter');
  await ver('Quem está mudando a rede?');
  await digitar('1');
  await digitar('1111');
  await ver('Operador ou senha inválidos');
  expect(lerConfigRede(banco).modo).toBe('CAIXA');
  await digitar('1');
  await digitar('7351');
  await ver('Configuração gravada.');

  await programa.fechar({ guardarPasta: true });
  // Already closed by hand, so it leaves the list; otherwise afterEach would close it a second
  // time.
  abertos.pop();
  const outra = await abrirPrograma({ pasta: programa.pasta });
  abertos.push(outra);
  // Typed as CAIXA-1 and k7m2qx, the settings come back as a full address in lower case and a key
  // in capitals.
  expect(lerConfigRede(outra.ctx.banco)).toMatchObject({
    modo: 'BALCAO',
    enderecoServidor: 'http://caixa-1:7410',
    chaveServidor: 'K7M2QX',
  });
  expect(lerConfigDav(outra.ctx.banco).validadeDias).toBe(30);
});
