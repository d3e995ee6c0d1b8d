/*
 * Narrows the list of notes by period, status, contingency, number and customer, and supplies the
 * options of the matching selects. An unset filter lets everything through, and a note must pass
 * all the others. The search texts are trimmed, and the customer's also lowercased, once before
 * the loop, and the helpers rely on that.
 */
import type { NotaUi, StatusNfce } from '../../compartilhado/api';
import { formatarNumeroNfce, STATUS_REENVIAR_NFCE } from '../../compartilhado/fiscal/apresentacao';
import { ehOffline, ROTULO_STATUS_NFCE_TELA } from './textos';

export interface FiltrosDeNotas {
  /** yyyy-mm-dd, or empty. */
  de: string;
  ate: string;
  situacao: 'TODAS' | StatusNfce;
  /**
   * OFFLINE and SEM are opposites: each note falls in exactly one of them, according to ehOffline.
   */
  tipo: 'TODAS' | 'OFFLINE' | 'SEM';
  numero: string;
  cliente: string;
}

export const SEM_FILTRO: FiltrosDeNotas = {
  de: '',
  ate: '',
  situacao: 'TODAS',
  tipo: 'TODAS',
  numero: '',
  cliente: '',
};

/**
 * The order here is the order of the options on screen, after "Todas".
 */
const SITUACOES: readonly StatusNfce[] = [
  'CONTINGENCIA_PENDENTE',
  'AUTORIZADA',
  'ENVIADA_SEM_RESPOSTA',
  'EM_FILA',
  'REJEITADA',
  'CANCELADA',
  'DENEGADA',
];
export const OPCOES_SITUACAO = [
  { valor: 'TODAS', texto: 'Todas' },
  ...SITUACOES.map(valor => ({ valor, texto: ROTULO_STATUS_NFCE_TELA[valor] })),
];
export const OPCOES_TIPO = [
  { valor: 'TODAS', texto: 'Todas' },
  { valor: 'OFFLINE', texto: 'Off-line' },
  { valor: 'SEM', texto: 'Sem contingência' },
];

export const podeReenviarNfce = ({ status }: NotaUi): boolean => STATUS_REENVIAR_NFCE.includes(status);

const digitos = (texto: string) => texto.replace(/\D/g, '');

function temNumero({ numero }: NotaUi, procurado: string): boolean {
  if (numero === null) return false;
  // Leading zeros are dropped, so "000123" finds 123 and also 4123. A search of zeros only keeps
  // them, since an empty text would be contained in every number.
  const semZeros = procurado.replace(/^0+/, '') || procurado;
  return String(numero).includes(semZeros) || formatarNumeroNfce(numero).includes(procurado);
}

function ehDoCliente({ clienteNome, cpfCnpj }: NotaUi, procurado: string): boolean {
  const documento = cpfCnpj ?? '';
  // Lets a document be found with or without punctuation. A name such as "ana" has no digits, and
  // the empty result must be skipped or it would match every note.
  const numeros = digitos(procurado);
  return (
    (clienteNome ?? '').toLowerCase().includes(procurado) ||
    documento.toLowerCase().includes(procurado) ||
    (numeros !== '' && digitos(documento).includes(numeros))
  );
}

/** Whole local days. */
function ehDoPeriodo({ emitidaEm }: NotaUi, de: string, ate: string): boolean {
  const instante = Date.parse(emitidaEm);
  // A note whose date can't be read stays in the list whatever the period.
  if (Number.isNaN(instante)) return true;
  // A date with a time but no offset is read as local time, so the day starts at local midnight.
  if (de && instante < Date.parse(`${de}T00:00:00`)) return false;
  // The end day counts up to its last millisecond: the same date in both fields covers that whole
  // day.
  return !ate || instante <= Date.parse(`${ate}T23:59:59.999`);
}

export function filtrarNotas(notas: NotaUi[], filtros: FiltrosDeNotas): NotaUi[] {
  const { de, ate, situacao, tipo } = filtros;
  const numero = filtros.numero.trim();
  const cliente = filtros.cliente.trim().toLowerCase();
  // Keeps the order and the same note objects, which matters to the list, as it finds the chosen
  // note by identity.
  return notas.filter(
    nota =>
      (situacao === 'TODAS' || nota.status === situacao) &&
      (tipo === 'TODAS' || ehOffline(nota) === (tipo === 'OFFLINE')) &&
      (numero === '' || temNumero(nota, numero)) &&
      (cliente === '' || ehDoCliente(nota, cliente)) &&
      ehDoPeriodo(nota, de, ate),
  );
}
