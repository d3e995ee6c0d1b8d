/*
 * Drives a register's window by keyboard through a change of company, with a test back end at the
 * other end. The form is sent three times: with a wrong password, with a code that the back end
 * doesn't know, and with a good one. After the last, the stored identity names the other
 * organization and the program ends, asking to be opened again. The program closes before the back
 * end it talks to.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lerIdentidade } from '../../main/servicos/identidade/identidade';
import { gerarHashPin } from '../../main/util/senha';
import { cadastrarFiscal } from '../apoio/liberacao';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';
import { iniciarRetaguarda, type Retaguarda } from '../retaguarda';
import { CODIGO_DA_OUTRA_EMPRESA } from '../retaguarda/terminais';

let programa: ProgramaAberto;
let retaguarda: Retaguarda;
afterEach(async () => {
  await programa.fechar();
  await retaguarda.fechar();
});

test('moves a register to another store at its login, after a wrong password and a refused code', async () => {
  retaguarda = await iniciarRetaguarda();
  programa = await abrirPrograma();
  const { ctx, pagina, processo } = programa;
  // Mocked so that the real reopening does not run inside the test, and so that the last line can
  // count the calls.
  const reabrir = vi.spyOn(processo.plataforma, 'reabrir').mockReturnValue();
  cadastrarFiscal(ctx, { nome: 'Marcos Vieira', pin_hash: gerarHashPin('9517') });
  const { apertar, digitar, ver, irAte } = await criarTeclado(programa);
  const preencher = async (texto: string) => {
    await pagina.keyboard.type(texto);
    await apertar('Tab');
  };
  await ver('Entrar');
  await apertar('Ctrl+h');
  await ver('Configurações deste caixa');
  await irAte('Conexão com a loja');
  await apertar('Enter');
  await ver('Este programa vende para uma empresa só');
  await apertar('Enter');
  await ver('Trocar apaga deste computador');
  for (const texto of ['Marcos Vieira', '1111', retaguarda.url]) await preencher(texto);
  await digitar('nada-0000');
  await ver('Fiscal ou senha não confere.');

  // The password is asked again, the rest stays.
  await preencher('9517');
  await apertar('Tab', 'Enter');
  await ver('Código de pareamento não encontrado');
  await preencher('9517');
  await apertar('Tab');
  // Typed in lower case, and it must still match the code that the back end holds.
  await pagina.keyboard.type(CODIGO_DA_OUTRA_EMPRESA.toLowerCase());
  await apertar('Enter', 'Enter');
  await ver('Reabrindo...');
  expect(lerIdentidade(ctx.banco)).toMatchObject({ organizacaoId: 'org-2' });
  expect(await programa.fim).toBe(0);
  expect(reabrir).toHaveBeenCalledOnce();
});
