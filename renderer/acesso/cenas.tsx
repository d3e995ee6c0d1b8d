import type { Cena } from '../apoio/cena';

export const cenas: Cena[] = [
  { nome: 'login', roteiro: { sessao: { atual: async () => null } }, passos: [{ digitar: '2' }] },
];
