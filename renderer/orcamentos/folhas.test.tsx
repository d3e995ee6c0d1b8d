// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { Cliente, DadosNfeReferenciada } from '../../compartilhado/api';
import { clicar, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPrograma } from '../aplicacao/criar-programa';
import { OverlayAtual } from '../aplicacao/mostrar-overlay';
import { comOrcamentos, detalheDe, ITENS_DO_ORCAMENTO, ORCAMENTOS } from '../apoio/orcamentos';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import type { OverlayAberto } from '../programa/overlays';
import { ContextoPrograma } from '../programa/programa';
import { lerZoom } from './zoom-folha';

// The zoom is stored there and would otherwise carry over into the next test.
afterEach(() => localStorage.clear());

/**
 * Shows one overlay over a fake API, whose answers can be replaced through `roteiro`. It gives
 * back the program, to read its state, and `feitas`, to read the calls made.
 */
async function abrir(overlay: OverlayAberto, roteiro: Roteiro = {}) {
  const falso = criarPdvFalso({ ...comOrcamentos(ORCAMENTOS, roteiro.balcao), ...roteiro });
  const programa = criarPrograma(falso.pdv);
  programa.abrirOverlay(overlay);
  // The async act waits for the promises that the first draw starts, so a test begins with their
  // answers already shown.
  await act(
    async () =>
      void render(
        <ContextoPrograma value={programa}>
          <OverlayAtual />
        </ContextoPrograma>,
      ),
  );
  // Drops the name from the recorded calls and leaves one list of arguments for each.
  const feitas = (nome: string) =>
    falso.chamadas.filter(([chamada]) => chamada === nome).map(([, ...argumentos]) => argumentos);
  return { programa, feitas };
}

// 1.37 goes down to a whole tenth and 0.2 up to the smallest zoom; a text that is no number, a
// zero and nothing stored all fall back to 1.
test.each([
  ['1.37', 1.3],
  ['0.2', 0.6],
  ['abc', 1],
  ['0', 1],
  [null, 1],
])('a zoom stored as %j opens the sheet at %d', (guardado, zoom) => {
  expect(lerZoom(guardado)).toBe(zoom);
});

test('the sheet adds up what was taken off, and keeps its zoom', async () => {
  // The item's total of 10000 plus its discount of 500 makes the sum of 105,00. From 10000 to 9800
  // there are 2,00 more taken off the total.
  const orcamento = detalheDe(ORCAMENTOS[0]!, {
    itens: [{ ...ITENS_DO_ORCAMENTO[0]!, descontoCentavos: 500, totalCentavos: 10_000 }],
    totalItensCentavos: 10_000,
    totalCentavos: 9_800,
  });
  await abrir({ tipo: 'orcamento-a4', orcamento });
  expect(document.querySelector('.folha > footer dl')?.textContent).toBe(
    'Soma dos itensR$ 105,00Desconto nos itens- R$ 5,00Desconto no total- R$ 2,00TOTALR$ 98,00',
  );
  // Steps of a tenth lead from 1 to 0.7; the fourth press reaches 0.6, where the button has to
  // stop.
  for (let i = 0; i < 3; i++) await tecla('-', { ctrlKey: true });
  expect(localStorage.getItem('pdv.orcamento-a4.zoom')).toBe('0.7');
  await tecla('-', { ctrlKey: true });
  expect(screen.getByRole('button', { name: 'Diminuir o zoom' })).toHaveProperty('disabled', true);
});

/**
 * No customer, but a document on the coupon: that document is what the search starts with.
 */
const CUPOM: DadosNfeReferenciada = {
  orcamentoId: 'orcamento-1284',
  orcamentoNumero: 1284,
  chave: '35260399999999000191650010000045181407182638',
  nfceNumero: 4518,
  nfceSerie: 1,
  autorizadaEm: null,
  cliente: null,
  cpfNaNota: '111.444.777-35',
  itens: ITENS_DO_ORCAMENTO,
  totalCentavos: 237_153,
};

/**
 * Holds just the fields these tests need, hence the cast.
 */
const cliente = (id: string, cpfCnpj: string | null) => ({ id, nome: `Cliente ${id}`, cpfCnpj }) as Cliente;

test('the NF-e goes to a customer with a document, and a refusal leaves it open for another try', async () => {
  // One answer is taken per call: first the refusal, then the success.
  const respostas = [
    { ok: false, erro: 'SEFAZ sem resposta.' } as const,
    { ok: true, dados: { mensagem: 'Emitida.' } } as const,
  ];
  const { programa, feitas } = await abrir(
    { tipo: 'nfe-referenciada', dados: CUPOM },
    {
      balcao: { emitirNfeReferenciada: async () => respostas.shift()! },
      catalogo: { buscarClientes: async () => [cliente('a', null), cliente('b', '111.444.777-35')] },
    },
  );
  expect(document.activeElement).toHaveProperty('value', '111.444.777-35');
  // Enter takes the first customer found, the one without a document, and issuing is blocked.
  await tecla('Enter');
  expect(screen.getByRole('alert').textContent).toContain('O cliente Cliente a está sem CPF ou CNPJ.');
  expect(screen.getByRole('button', { name: 'Emitir NF-e' })).toHaveProperty('disabled', true);
  await clicar('Trocar cliente');
  // Moves on to the second customer, whose document allows the NF-e.
  await tecla('ArrowDown');
  await tecla('Enter');
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Emitir NF-e' }));
  await clicar('Emitir NF-e');
  expect(screen.getByRole('alert').textContent).toBe('SEFAZ sem resposta.');
  await clicar('Emitir NF-e');
  // The same pair twice shows that the refusal kept the chosen customer.
  expect(feitas('balcao.emitirNfeReferenciada')).toEqual([
    ['orcamento-1284', 'b'],
    ['orcamento-1284', 'b'],
  ]);
  // Success closes the overlay and leaves its message as a notice.
  expect(programa.ler()).toMatchObject({
    overlayAberto: null,
    aviso: { texto: 'Emitida.', tipo: 'sucesso' },
  });
});

test('an Enter pressed twice chooses the customer, and issues no NF-e yet', async () => {
  const { feitas } = await abrir(
    { tipo: 'nfe-referenciada', dados: CUPOM },
    { catalogo: { buscarClientes: async () => [cliente('b', '111.444.777-35')] } },
  );
  // It has been open for a while.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1000 });
  await tecla('Enter');
  const emitir = screen.getByRole('button', { name: 'Emitir NF-e' });
  expect(document.activeElement).toBe(emitir);
  // fireEvent gives false when the key's default was prevented, so the click follows only if a
  // browser would have made it. The second Enter has to be swallowed for no call to appear.
  await act(async () => void (fireEvent.keyDown(emitir, { key: 'Enter' }) && emitir.click()));
  expect(feitas('balcao.emitirNfeReferenciada')).toEqual([]);
});

test('a delivery changed without its address keeps the address', async () => {
  const orcamento = ORCAMENTOS[3]!;
  // The address is put on the quote only; the dialog has no field for it.
  const entrega = { ...orcamento.entrega, endereco: 'Rua das Acácias, 40' };
  const { programa, feitas } = await abrir(
    { tipo: 'entrega-orcamento', orcamento: { ...orcamento, entrega } },
    {
      balcao: {
        entregadores: async () => [],
        // Answers with the quote already marked as delivered, as a back end that accepted the
        // change.
        entrega: async () => ({
          ok: true,
          dados: { ...orcamento, entrega: { ...entrega, situacao: 'ENTREGUE' } },
        }),
      },
    },
  );
  fireEvent.change(screen.getByLabelText('Situação da entrega'), { target: { value: 'ENTREGUE' } });
  await clicar(/^Confirmar/);
  // Only the situation was edited: deliverer and note come back as they were, and the address is
  // sent along although the dialog never handled it.
  expect(feitas('balcao.entrega')).toEqual([
    [
      'orcamento-1284',
      {
        situacao: 'ENTREGUE',
        entregador: 'Wilson Barreto',
        observacao: 'Falar com Nivaldo',
        endereco: 'Rua das Acácias, 40',
      },
    ],
  ]);
  expect(programa.ler().aviso?.texto).toBe('Entrega do orçamento 1284: Entregue.');
});
