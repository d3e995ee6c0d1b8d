/*
 * Makes invented fiscal notes and a scripted fiscal service over them. notaFiscal gives one whole
 * authorized note, and NOTAS calls it 38 times to build a list that runs from newest to oldest,
 * with the notes that need attention at the top. comNotas turns such a list into the fiscal family
 * of a Roteiro, which a fake PDV can then answer with.
 */
import type { NotaUi, StatusNfce } from '../../compartilhado/api';
import type { Roteiro } from './pdv-falso';

/**
 * parte is spread last, so a field given there replaces the default, even when its value is null.
 */
export function notaFiscal(parte: Partial<NotaUi> = {}): NotaUi {
  return {
    id: 'nota-1',
    vendaId: 'venda-1',
    numeroVenda: 10493,
    serie: 1,
    numero: 4879,
    chaveAcesso: '35261212345678000195650010000048791483920715',
    status: 'AUTORIZADA',
    tpEmis: 1,
    valorCentavos: 6490,
    cpfCnpj: null,
    clienteNome: null,
    emitidaEm: '2026-12-23T14:31:12',
    autorizadaEm: null,
    atualizadaEm: '2026-12-23T14:31:14',
    protocolo: null,
    codigoRejeicao: null,
    motivoRejeicao: null,
    ultimoErro: null,
    tentativas: 1,
    horasEmContingencia: null,
    sincronizada: true,
    ...parte,
  };
}

const VALORES = [6490, 128_437, 1875, 31_208, 8743, 998, 23_100, 4575, 1999, 60_342];
/**
 * Taken by position: the first four notes get these, and from index 4 on the lookup gives
 * undefined and the fallback in NOTAS decides.
 */
const STATUS: StatusNfce[] = [
  'CONTINGENCIA_PENDENTE',
  'CONTINGENCIA_PENDENTE',
  'ENVIADA_SEM_RESPOSTA',
  'REJEITADA',
];

/** An afternoon with a note in each state that somebody must look at. */
export const NOTAS: NotaUi[] = Array.from({ length: 38 }, (_, i) => {
  const status = STATUS[i] ?? (i === 7 ? 'CANCELADA' : 'AUTORIZADA');
  // Eight notes to an hour, seven minutes apart, going back in time: i = 0 gives 14:58, i = 7
  // gives 14:09 and i = 8 gives 13:58.
  const minuto = `2026-12-23T${String(14 - Math.floor(i / 8)).padStart(2, '0')}:${String(58 - (i % 8) * 7).padStart(2, '0')}`;
  const pendente = status === 'CONTINGENCIA_PENDENTE';
  // Spreading false adds nothing, so only the rejected note gets a customer, a document and a
  // reason.
  return notaFiscal({
    id: `nota-${i + 1}`,
    numeroVenda: 10_493 - i,
    numero: 4879 - i,
    status,
    tpEmis: pendente ? 9 : 1,
    valorCentavos: VALORES[i % VALORES.length],
    emitidaEm: `${minuto}:36`,
    atualizadaEm: `${minuto}:42`,
    autorizadaEm: status === 'AUTORIZADA' ? `${minuto}:38` : null,
    protocolo: status === 'AUTORIZADA' ? `13526000${48_790_000 - i}` : null,
    tentativas: i === 0 ? 0 : 1,
    horasEmContingencia: pendente ? 0.1 : null,
    ...(status === 'REJEITADA' && {
      clienteNome: 'Maria Aparecida Nogueira',
      cpfCnpj: '318.402.956-07',
      codigoRejeicao: 386,
      motivoRejeicao: 'CFOP não permitido para o CSOSN informado [nItem: 3]',
    }),
  });
});

/** The fiscal service with these notes, each with a short history. */
export const comNotas = (notas: NotaUi[]) =>
  ({
    notas: async () => notas,
    detalhe: async id => {
      const nota = notas.find(candidata => candidata.id === id);
      if (!nota) return { ok: false, erro: 'Nota não encontrada neste terminal.' };
      // The first two events keep the emission time; the last one spreads this first and then puts
      // its own code and atualizadaEm over it.
      const evento = { codigoSefaz: null, protocolo: null, criadoEm: nota.emitidaEm };
      return {
        ok: true,
        dados: {
          nota,
          eventos: [
            { ...evento, tipo: 'EMISSAO', mensagem: 'Nota criada na fila de emissão.' },
            { ...evento, tipo: 'TENTATIVA_ENVIO', mensagem: `Envio normal, número ${nota.numero}.` },
            {
              ...evento,
              tipo: nota.codigoRejeicao ? 'REJEICAO' : 'AUTORIZACAO',
              codigoSefaz: nota.codigoRejeicao ?? 100,
              mensagem: nota.motivoRejeicao ?? 'Autorizado o uso da NF-e',
              criadoEm: nota.atualizadaEm,
            },
          ],
        },
      };
    },
  }) satisfies Roteiro['fiscal'];
