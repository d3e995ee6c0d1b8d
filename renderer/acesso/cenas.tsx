import type { Cena } from '../apoio/cena';
import type { Roteiro } from '../apoio/pdv-falso';

const NINGUEM: Roteiro = { sessao: { atual: async () => null } };

export const cenas: Cena[] = [
  { nome: 'login', roteiro: NINGUEM, passos: [{ digitar: '2' }] },
  {
    nome: 'login-recusado',
    roteiro: {
      sessao: { ...NINGUEM.sessao, login: async () => ({ ok: false, erro: 'Código ou PIN incorreto.' }) },
    },
    passos: [{ digitar: '2' }, 'Enter', { digitar: '1234' }, 'Enter'],
  },
];
