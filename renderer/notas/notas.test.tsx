// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { describe, expect, test } from 'vitest';
import type { EstadoFiscal, NotaUi, SugestaoLiberacao } from '../../compartilhado/api';
import { abrirPagina, clicar, tecla } from '../../testes/apoio/pagina-aberta';
import { comNotas, NOTAS, notaFiscal } from '../apoio/notas';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import { type FiltrosDeNotas, filtrarNotas, SEM_FILTRO } from './filtro';
import { rotuloClienteNfceTela, statusNaSefaz, ultimaVerificacao, validacaoNaSefaz } from './textos';

/** What the page says over the open panel. */
const aviso = () => document.querySelector('.moldura-aviso')?.textContent;

/**
 * Mounts the page on a fake PDV and opens the notes with Ctrl+N. The handlers in `fiscal` override
 * those that comNotas builds from `notas`, and a `fiscal` inside `outros` would be replaced whole.
 * The returned function gives the argument lists of the calls made to a method, as in
 * feitas('fiscal.cancelar').
 */
async function abrir(notas: NotaUi[] = NOTAS, fiscal: Roteiro['fiscal'] = {}, outros: Roteiro = {}) {
  const falso = criarPdvFalso({ ...outros, fiscal: { ...comNotas(notas), ...fiscal } });
  const { feitas } = await abrirPagina(falso);
  await tecla('n', { ctrlKey: true });
  return feitas;
}

describe('filters', () => {
  // The notes differ where the filters look: b has no number, no emission time and tpEmis 9, while
  // the CPF is stored bare in a and punctuated in c.
  const notas = [
    notaFiscal({ id: 'a', numero: 987, clienteNome: 'Ana Souza', cpfCnpj: '31840295607' }),
    notaFiscal({ id: 'b', numero: null, tpEmis: 9, status: 'EM_FILA', emitidaEm: '' }),
    notaFiscal({ id: 'c', numero: 1200, cpfCnpj: '529.982.247-25', emitidaEm: '2026-12-24T00:00:00' }),
  ];
  // Ids are expected in list order. '318.402' finds the bare CPF of a and '52998' the punctuated
  // one of c, so punctuation counts on neither side. '00' keeps a and c but drops b, which has no
  // number to match.
  test.each<[Partial<FiltrosDeNotas>, string]>([
    [{}, 'abc'],
    [{ numero: '987' }, 'a'],
    [{ numero: ' 000000987 ' }, 'a'],
    [{ numero: '00' }, 'ac'],
    [{ cliente: 'ANA' }, 'a'],
    [{ cliente: '318.402' }, 'a'],
    [{ cliente: '52998' }, 'c'],
    [{ situacao: 'EM_FILA' }, 'b'],
    [{ tipo: 'OFFLINE' }, 'b'],
    [{ tipo: 'SEM' }, 'ac'],
    // The whole local day, and what has no time of emission.
    [{ de: '2026-12-23', ate: '2026-12-23' }, 'ab'],
    [{ de: '2026-12-24' }, 'bc'],
  ])('shows with %j the notes %s', (filtro, ids) => {
    expect(
      filtrarNotas(notas, { ...SEM_FILTRO, ...filtro })
        .map(({ id }) => id)
        .join(''),
    ).toBe(ids);
  });
});

// Code 386 is in the catalogue of rejections, so its meaning comes first and the official wording
// moves to `oficial`. Code 9999 isn't, so the official wording becomes the text and no advice is
// given.
test.each<[Partial<NotaUi>, status: string, validacao: object]>([
  [
    { status: 'REJEITADA', codigoRejeicao: 386, motivoRejeicao: 'CFOP não permitido [nItem: 3]' },
    'Rejeitada (Código 386)',
    {
      tom: 'erro',
      texto: 'A categoria fiscal de um produto está com CFOP e CSOSN que não combinam.',
      oQueFazer: 'Chame o fiscal de caixa. A categoria fiscal precisa ser revista com o contador.',
      oficial: 'Rejeição 386: CFOP não permitido [nItem: 3]',
    },
  ],
  [
    { status: 'REJEITADA', codigoRejeicao: 9999, motivoRejeicao: 'Regra nova' },
    'Rejeitada (Código 9999)',
    { tom: 'erro', texto: 'Rejeição 9999: Regra nova' },
  ],
  [
    { status: 'CONTINGENCIA_PENDENTE', horasEmContingencia: 21.5 },
    'Pendente de transmissão (Contingência Off-line)',
    {
      tom: 'alerta',
      texto: 'Aguardando transmissão para a SEFAZ. Emitida há 21.5h (prazo legal de 24h).',
    },
  ],
  [
    { status: 'AUTORIZADA', protocolo: '135' },
    'Autorizada pela SEFAZ (Protocolo 135)',
    { tom: 'sucesso', texto: 'NFC-e autorizada com protocolo 135.' },
  ],
])('explains the note %j', (parte, status, validacao) => {
  expect(statusNaSefaz(notaFiscal(parte))).toBe(status);
  expect(validacaoNaSefaz(notaFiscal(parte))).toEqual(validacao);
});

test('falls back on the times and names that a note has', () => {
  // No attempt was made for this note, so its last check shows '-', while the default note has a
  // time to show.
  const nota = notaFiscal({ clienteNome: 'Ana', cpfCnpj: '318.402.956-07', tentativas: 0 });
  expect(rotuloClienteNfceTela(nota)).toBe('Ana (318.402.956-07)');
  expect(rotuloClienteNfceTela(notaFiscal())).toBe('Consumidor Não Identificado');
  expect([ultimaVerificacao(nota), ultimaVerificacao(notaFiscal())]).toEqual(['-', '14:31:14']);
  expect(ultimaVerificacao(nota, '2026-12-23T15:00:00')).toBe('15:00:00');
});

describe('transmission', () => {
  test('sends the ticked notes one after the other, and tells how many were authorised', async () => {
    let emAndamento = 0;
    const feitas = await abrir(NOTAS, {
      reenviar: async id => {
        // A second call that began before the first had ended would find 1 here instead of 0. The
        // await below leaves room for such an overlap to show.
        expect(emAndamento++).toBe(0);
        await Promise.resolve();
        emAndamento--;
        return id === 'nota-1'
          ? { ok: true, dados: { status: 'AUTORIZADA', mensagem: '' } }
          : { ok: false, erro: 'Sem credenciais.' };
      },
    });
    await tecla(' ');
    await tecla('ArrowDown');
    await tecla(' ');
    await clicar('Transmitir Selecionadas');
    await clicar('Confirmar transmissão (2)');
    expect(feitas('fiscal.reenviar')).toEqual([['nota-1'], ['nota-2']]);
    expect(aviso()).toBe('Pronto 2 nota(s) selecionada(s) processada(s), 1 autorizada(s).');
    expect(screen.queryAllByRole('checkbox', { checked: true })).toEqual([]);
  });

  test('takes the chosen note when none is ticked, and shows why nothing was authorised', async () => {
    let erro = 'Sem credenciais.';
    await abrir(NOTAS, { reenviar: async () => ({ ok: false, erro }) });
    await clicar('Transmitir Selecionadas');
    await clicar('Confirmar transmissão (1)');
    // For a single note the refusal is the whole message, as an error. For two notes it follows
    // the counts, as mere information.
    expect(aviso()).toBe('Erro Sem credenciais.');
    erro = 'Espere o histórico.';
    await tecla(' ');
    await tecla('ArrowDown');
    await tecla(' ');
    await clicar('Transmitir Selecionadas');
    await clicar('Confirmar transmissão (2)');
    expect(aviso()).toBe(
      'Informação 2 nota(s) selecionada(s) processada(s), 0 autorizada(s). Espere o histórico.',
    );
    // The marks are gone and these steps end on a note that can't be sent again, so no candidate
    // is left. A step past the last row moves nothing.
    for (let i = 0; i < 4; i++) await tecla('ArrowDown');
    expect(screen.getByRole('button', { name: 'Transmitir Selecionadas' })).toHaveProperty('disabled', true);
  });

  test('counts all waiting notes for "Transmitir Todas", whatever the filter shows', async () => {
    await abrir(NOTAS, {
      transmitirPendentes: async () => ({ ok: true, dados: { processadas: 0, resolvidas: 0 } }),
    });
    // The filter narrows the list, yet the confirmation counts 4, since it goes by the notes read
    // and not by those shown.
    fireEvent.change(screen.getByLabelText('Número da NFC-e'), { target: { value: '4870' } });
    await clicar('Transmitir Todas');
    await clicar('Confirmar transmissão (4)');
    expect(aviso()).toBe('Pronto Nenhuma nota pendente para transmitir.');
  });
});

test('prints a note once more when the button is pressed twice', async () => {
  // Each click is awaited, so the second comes after the first print was asked for. What holds it
  // back is the key given to imprimirUmaVez, which is the same both times.
  const feitas = await abrir(NOTAS, { reimprimir: async () => ({ ok: true, dados: null }) as never });
  await clicar('Reimprimir');
  await clicar('Reimprimir');
  expect(feitas('fiscal.reimprimir')).toHaveLength(1);
});

describe('cancellation', () => {
  const sugestao: SugestaoLiberacao = {
    acao: 'CANCELAR_NFCE_AUTORIZADA',
    titulo: 'Cancelar a NFC-e 4879',
    alvoItemId: 'nota-1',
    clienteId: null,
    valorCentavos: 6490,
    contexto: {},
  };

  test('asks for 15 letters, and cancels after the release with the monitor closed', async () => {
    // Shared by the handlers below: `pedir` adds the request, `porPin` replaces it with the
    // approved one, and `estado` shows the page whichever is current.
    const pedidos: { id: string; status: string }[] = [];
    const estado = async () => ({ pedidos, bloqueioPinAte: null, temFiscalComPin: true }) as never;
    const feitas = await abrir(
      [notaFiscal()],
      {
        // Refuses with a suggestion until a release id is given, which sends the page through the
        // release and back here.
        cancelar: async (_, __, liberacaoId) =>
          liberacaoId
            ? { ok: true, dados: { mensagem: 'NFC-e cancelada.', protocolo: '1' } }
            : { ok: false, erro: 'Precisa do fiscal', liberacao: sugestao },
      },
      {
        liberacao: {
          estado,
          pedir: async () => {
            pedidos.push({ id: 'pedido-1', status: 'PENDENTE' });
            return { ok: true, dados: pedidos[0] } as never;
          },
          porPin: async () => {
            pedidos[0] = { id: 'pedido-1', status: 'APROVADO' };
            return { ok: true, dados: pedidos[0] } as never;
          },
        },
      },
    );
    await clicar('Cancelar NFC-e');
    const motivo = document.activeElement!;
    const botao = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Cancelar a nota' });
    // Without the spaces around it this text has 14 characters, one too few. Both the button and
    // the counter go by the trimmed length.
    fireEvent.change(motivo, { target: { value: '  14 letras aqui  ' } });
    expect([botao().disabled, screen.getByText('14/255').tagName]).toEqual([true, 'SMALL']);
    fireEvent.change(motivo, { target: { value: ' Cliente desistiu ' } });
    await clicar('Cancelar a nota');
    expect(screen.getAllByRole('dialog').map(({ ariaLabel }) => ariaLabel)).toEqual([
      'Liberação do fiscal de caixa',
    ]);
    fireEvent.change(screen.getByLabelText('Senha do fiscal'), { target: { value: '4321' } });
    // The async act lets the approval and the repeated cancellation finish before the checks.
    await act(async () => void fireEvent.keyDown(screen.getByLabelText('Senha do fiscal'), { key: 'Enter' }));
    // Note and trimmed reason are the same both times; only the release id is new.
    expect(feitas('fiscal.cancelar')).toEqual([
      ['nota-1', 'Cliente desistiu', undefined],
      ['nota-1', 'Cliente desistiu', 'pedido-1'],
    ]);
    expect([screen.queryByRole('dialog'), screen.getByText(/NFC-e cancelada\./).tagName]).toEqual([
      null,
      'DIV',
    ]);
  });
});

test.each([
  [19.9, null],
  [21.5, 'A nota mais antiga tem 21.5h; restam 2.5h do prazo legal.'],
  [24.2, 'A nota mais antiga passou das 24 horas. Chame o responsável pela loja.'],
])('warns above the sale from 20 hours in contingency on: %d h', async (horas, prazo) => {
  // The start of contingency is set back from the present by the hours of the case, so 21.5 h
  // leaves 24 - 21.5 = 2.5 h.
  const estado = {
    configurado: true,
    emContingencia: true,
    pendentes: 3,
    rejeitadas: 0,
    numerosDisponiveis: 400,
    contingenciaMaisAntiga: new Date(Date.now() - horas * 3_600_000).toISOString(),
  } as EstadoFiscal;
  await abrir(NOTAS, { estado: async () => estado });
  // A null case checks only the badge, because the monitor shows its deadline line at 19.9 h as
  // well.
  if (prazo) expect(screen.getByText(prazo)).toBeTruthy();
  await tecla('Escape');
  expect(screen.queryAllByRole('button', { name: /3 pendente\(s\) - Ctrl\+N/ })).toHaveLength(prazo ? 1 : 0);
});
