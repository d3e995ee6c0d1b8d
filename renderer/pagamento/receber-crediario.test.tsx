// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import type {
  CadernetaCliente,
  RecebimentoCaderneta,
  ResultadoRecebimento,
  TituloCaderneta,
} from '../../compartilhado/api';
import { abrirPagina, clicar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPrograma } from '../aplicacao/criar-programa';
import { iniciarPrograma } from '../aplicacao/iniciar';
import { CLIENTE_NA_VENDA, FINALIZADORAS, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { criarPdvFalso } from '../apoio/pdv-falso';
import { ContextoPrograma } from '../programa/programa';
import { ReceberCrediario } from './receber-crediario';

afterEach(cleanup);

const titulo = (id: string, saldoCentavos: number, encargosCentavos: number): TituloCaderneta => ({
  id,
  numero: `Cupom ${id}`,
  descricao: '',
  vencimento: '11/02/2026',
  saldoCentavos,
  encargosCentavos,
  diasAtraso: 0,
});

const CADERNETA: CadernetaCliente = {
  clienteId: 'cliente-1',
  nome: 'Helena Prado',
  documento: null,
  saldoDevedorCentavos: 8000,
  titulos: [titulo('1', 5000, 200), titulo('2', 3000, 0)],
};

async function abrir(receber: () => Promise<ResultadoRecebimento>, consultar = async () => CADERNETA) {
  const { pdv, chamadas } = criarPdvFalso({ crediario: { consultar, receber } });
  const avisos: string[] = [];
  await act(async () => {
    render(
      <ContextoPrograma value={criarPrograma(pdv)}>
        <ReceberCrediario
          clienteId="cliente-1"
          clienteNome="Helena Prado"
          finalizadoras={FINALIZADORAS}
          sessaoCaixaId="caixa-1"
          onRecebido={texto => avisos.push(texto)}
          onFechar={() => avisos.push('fechou')}
        />
      </ContextoPrograma>,
    );
  });
  const enviados = () => chamadas.filter(([nome]) => nome === 'crediario.receber').map(([, e]) => e);
  return { avisos, enviados };
}

test('sends the same settlement again with the same key, and holds the screen until the answer', async () => {
  const respostas: ((resposta: ResultadoRecebimento) => void)[] = [];
  const { avisos, enviados } = await abrir(() => new Promise(r => respostas.push(r)));
  expect(document.activeElement).toHaveProperty('value', '82,00');
  await act(async () => void fireEvent.change(document.activeElement!, { target: { value: '60' } }));
  expect(screen.getByText('Escolhido: R$ 82,00 · Fica devendo: R$ 22,00')).toBeTruthy();

  await tecla('Enter');
  await tecla('Enter');
  await tecla('Escape');
  expect([avisos, enviados().length]).toEqual([[], 1]);
  await act(async () => respostas[0]!({ ok: false, erro: 'A retaguarda não respondeu.' }));
  expect(screen.getByText('A retaguarda não respondeu.')).toBeTruthy();

  await tecla('Enter');
  await act(async () => respostas[1]!({ ok: true, trocoCentavos: 500, aviso: 'Não entrou na gaveta.' }));
  const [primeiro, segundo] = enviados();
  expect(primeiro).toMatchObject({
    tituloIds: ['1', '2'],
    valorRecebidoCentavos: 6000,
    pagamentos: [{ finalizadoraId: 'dinheiro', valorCentavos: 6000 }],
    chaveIdempotencia: expect.stringMatching(/^[0-9a-f-]{36}$/),
  });
  expect(segundo).toEqual(primeiro);
  expect(avisos).toEqual([
    'Recebido R$ 60,00 de Helena Prado. Troco R$ 5,00. ATENÇÃO: Não entrou na gaveta.',
    'fechou',
  ]);
});

test('lets nothing be changed about a receipt that may have been settled', async () => {
  const respostas: ResultadoRecebimento[] = [
    { ok: false, erro: 'Não receba de novo.', talvezFeito: true },
    { ok: false, erro: 'Título já pago.' },
    { ok: true, trocoCentavos: 0 },
  ];
  const { enviados } = await abrir(async () => respostas.shift()!);
  const campos = () => [
    screen.getByLabelText<HTMLInputElement>('Valor recebido (R$)').readOnly,
    screen.getByLabelText<HTMLSelectElement>('Forma de pagamento').disabled,
    screen.getByLabelText<HTMLInputElement>('Título Cupom 1').disabled,
  ];
  await tecla('Enter');
  expect(campos()).toEqual([true, true, true]);
  fireEvent.click(screen.getByText('Cupom 1'));
  await tecla('Enter');
  // The office said no: what is paid now is another receipt.
  expect(campos()).toEqual([false, false, false]);
  await act(async () => void fireEvent.change(document.activeElement!, { target: { value: '60' } }));
  await tecla('Enter');
  const [primeiro, segundo, terceiro] = enviados();
  expect(segundo).toEqual(primeiro);
  expect(terceiro).toMatchObject({ valorRecebidoCentavos: 6000 });
  expect(terceiro).not.toMatchObject({
    chaveIdempotencia: (primeiro as RecebimentoCaderneta).chaveIdempotencia,
  });
});

test.each([
  ['takes the customer out of a sale without products', [], [[null]]],
  ['leaves the customer on a sale under way', ITENS_DA_VENDA, []],
])('%s once the debt is paid', async (_, itens, soltos) => {
  const { pdv, chamadas } = criarPdvFalso({
    venda: { estado: async () => vendaCom(itens, CLIENTE_NA_VENDA) },
    crediario: { consultar: async () => CADERNETA, receber: async () => ({ ok: true, trocoCentavos: 0 }) },
  });
  let encerrar = () => {};
  await act(async () => {
    encerrar = iniciarPrograma(pdv, document.body.appendChild(document.createElement('div')));
  });
  await act(async () => void fireEvent.keyDown(document.activeElement!, { key: 'r', ctrlKey: true }));
  await tecla('Enter');
  expect(chamadas.filter(([nome]) => nome === 'venda.vincularCliente').map(([, ...dados]) => dados)).toEqual(
    soltos,
  );
  act(() => encerrar());
});

test('receives nothing by an Enter that was pressed for the wait', async () => {
  pararRelogio();
  const demora = new Promise<CadernetaCliente>(pronta => setTimeout(pronta, 400, CADERNETA));
  const { enviados } = await abrir(
    async () => ({ ok: true, trocoCentavos: 0 }),
    () => demora,
  );
  await tecla('Enter');
  await passar(500);
  await tecla('Enter');
  expect([document.activeElement, enviados()]).toMatchObject([{ value: '82,00' }, []]);
  await passar(300);
  await tecla('Enter');
  expect(enviados()).toHaveLength(1);
});

test('sells no product by the amount typed for a debt that was left before it came', async () => {
  pararRelogio();
  const { feitas } = await abrirPagina(
    criarPdvFalso({
      venda: { estado: async () => vendaCom([], CLIENTE_NA_VENDA) },
      crediario: { consultar: () => new Promise(() => {}) },
    }),
  );
  await tecla('r', { ctrlKey: true });
  for (const key of ['3', '0', 'Enter']) await tecla(key);
  await clicar(/^Cancelar.*Esc/);
  await passar(1000);
  expect([screen.queryByRole('dialog'), feitas('venda.lancarEntrada')]).toEqual([null, []]);
  expect(screen.getByLabelText('Entrada de produto')).toHaveProperty('value', '');
});

test('settles nothing without a selected title', async () => {
  const { enviados } = await abrir(async () => ({ ok: true, trocoCentavos: 0 }));
  for (const caixa of screen.getAllByRole('checkbox')) fireEvent.click(caixa);
  await tecla('Enter');
  expect(screen.getByText('Escolha ao menos um título.')).toBeTruthy();
  expect(enviados()).toEqual([]);
});

test('stays open at an Enter before the caderneta arrives', async () => {
  await abrir(
    async () => ({ ok: true, trocoCentavos: 0 }),
    () => new Promise(() => {}),
  );
  const apertou = fireEvent.keyDown(document.activeElement!, { key: 'Enter' });
  expect([document.activeElement?.textContent, apertou]).toEqual(['Cancelar (Esc)', false]);
});
