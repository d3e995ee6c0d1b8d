// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { DestinoImpressao, Resposta, TesteDeImpressao } from '../../compartilhado/api';
import { DOCUMENTOS_IMPRESSAO } from '../../compartilhado/impressao-documentos';
import { abrirPagina, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

/**
 * The async `act` lets React settle the promises a click starts before the test goes on.
 */
const clicar = (elemento: HTMLElement) => act(async () => void fireEvent.click(elemento));
const escolher = (campo: Element, value: string) =>
  act(async () => void fireEvent.change(campo, { target: { value } }));
/**
 * Throws unless exactly one button matches, so the repeated "Imprimir teste" buttons are looked up
 * another way below.
 */
const botao = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
/**
 * The printer lists share one accessible name and are told apart by position: in these tests 0
 * belongs to the coupon, 1 to the DAV and 3 to the closing summary.
 */
const impressoraDe = (i: number) =>
  screen.getAllByRole<HTMLSelectElement>('combobox', { name: 'Impressora do Windows' })[i]!;
const textos = (campo: HTMLSelectElement) => [...campo.options].map(opcao => opcao.text);

/**
 * Gives one entry for each known document, in the order of DOCUMENTOS_IMPRESSAO: thermal and
 * without a printer unless `mudados` says otherwise. `comDestinos({})` is therefore the
 * all-thermal state.
 */
const comDestinos = (mudados: Partial<Record<string, Partial<DestinoImpressao>>>): DestinoImpressao[] =>
  DOCUMENTOS_IMPRESSAO.map(({ documento }) => ({
    documento,
    formato: 'TERMICA',
    impressora: '',
    ...mudados[documento],
  }));

/**
 * `documentos` is spread after the default `ler`, so a test can replace the reading as well as add
 * `gravar` or `testar`. What comes back is `feitas`, which gives the arguments of the calls made
 * under a name.
 */
async function abrir(destinos: DestinoImpressao[], documentos: Roteiro['impressaoDocumentos'] = {}) {
  const falso = criarPdvFalso({
    impressaoDocumentos: { ler: async () => destinos, ...documentos },
    dav: { impressoras: async () => ['HP', 'Epson'] },
    hardware: { dispositivos: async () => [] },
  });
  const { feitas } = await abrirPagina(falso);
  await tecla('i', { ctrlKey: true });
  return feitas;
}

test('sends a document back to the thermal printer without the name of its old one', async () => {
  const chamadas = await abrir(comDestinos({ DAV: { formato: 'A4', impressora: 'Laser antiga' } }), {
    gravar: async destinos => ({ ok: true, dados: destinos }),
  });
  expect(document.activeElement).toBe(screen.getByLabelText('Cupom da venda'));
  // The stored printer is not among the installed ones, yet it has to stay in the list, right
  // after the prompt, or the select could not show it.
  expect(textos(impressoraDe(1))).toEqual(['Escolha a impressora', 'Laser antiga', 'HP', 'Epson']);

  await escolher(screen.getByLabelText('DAV / orçamento'), 'TERMICA');
  expect(impressoraDe(1)).toMatchObject({ disabled: true, value: '' });
  expect(textos(impressoraDe(1))[0]).toBe('Térmica do caixa (configurar no Ctrl+H)');
  expect(screen.queryByLabelText(/^Nome ou caminho da impressora/)).toBeNull();

  await clicar(botao('Gravar'));
  expect(screen.getByRole('status').textContent).toBe('Impressoras gravadas.');
  // Only the DAV was touched, and its printer name went with the format: what is sent equals the
  // all-thermal list, with `impressora` empty.
  expect(chamadas('impressaoDocumentos.gravar')).toEqual([[comDestinos({})]]);
});

test('keeps what was typed after a refusal and leads to the field that is missing', async () => {
  const erro = 'Escolha a impressora do Windows onde resumo do fechamento vai sair.';
  await abrir(comDestinos({}), { gravar: async () => ({ ok: false, erro }) });
  await escolher(screen.getByLabelText('Resumo do fechamento'), 'A4');
  // `fireEvent.click` does not move the focus, so the button takes it first; the check below then
  // proves that the refusal moved it to the missing printer.
  botao('Gravar').focus();
  await clicar(botao('Gravar'));
  expect(screen.getByRole('status').textContent).toBe(erro);
  expect(document.activeElement).toBe(impressoraDe(3));
  await escolher(
    screen.getByLabelText('Nome ou caminho da impressora de Resumo do fechamento'),
    '\\\\PC2\\HP',
  );
  // A typed path shows up in the list too, and editing takes the old refusal off the screen.
  expect([impressoraDe(3).value, screen.getByRole('status').textContent]).toEqual(['\\\\PC2\\HP', '']);
});

test('tests a document as it stands on the screen, one at a time', async () => {
  // Holds the resolver of the pending test print, so the test decides when the answer arrives and
  // can look at the screen while it is still on its way.
  let responder = (_: Resposta<TesteDeImpressao>) => {};
  const chamadas = await abrir(comDestinos({}), {
    testar: () =>
      new Promise(resolver => {
        responder = resolver;
      }),
  });
  await escolher(screen.getByLabelText('Cupom da venda'), 'A4');
  await escolher(impressoraDe(0), 'Epson');
  // The arrows would turn back at a chosen one that moved to the top.
  expect(textos(impressoraDe(0))).toEqual(['Escolha a impressora', 'HP', 'Epson']);
  await clicar(screen.getAllByRole('button', { name: 'Imprimir teste' })[0]!);
  // Six buttons are blocked: the one now reading "Enviando...", "Gravar", and the four that still
  // say "Imprimir teste". Adding a document changes this count.
  const botoes = [botao('Enviando...'), botao('Gravar'), ...screen.getAllByText('Imprimir teste')];
  expect(botoes.map(cada => (cada as HTMLButtonElement).disabled)).toEqual(Array(6).fill(true));
  const dados = { mensagem: 'Teste enviado para Epson. Falta o formulário.', alerta: true };
  await act(async () => responder({ ok: true, dados }));
  expect(screen.getByRole('status').textContent).toBe(dados.mensagem);
  expect(screen.getByRole('status').querySelector('.alerta')).not.toBeNull();
  // Nothing was saved before this, so the format and printer sent come from the screen and not
  // from the thermal entry that was read.
  expect(chamadas('impressaoDocumentos.testar')).toEqual([
    [{ documento: 'CUPOM', formato: 'A4', impressora: 'Epson' }],
  ]);
});

// The rejecting `ler` replaces the default one, so the empty list passed first is not used. Saving
// has to stay blocked, since the panel does not know the stored choices it would overwrite.
test('stores nothing when the stored choices could not be read', async () => {
  await abrir([], { ler: () => Promise.reject(new Error('Banco ocupado.')) });
  expect(screen.getByRole('status').textContent).toContain('Banco ocupado.');
  expect(botao('Gravar').disabled).toBe(true);
});
