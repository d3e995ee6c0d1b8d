import type { Cena } from '../apoio/cena';
import { BarraJanela } from './barra-janela';

const BASE = {
  versao: '1.4.0',
  balcao: false,
  caixaBalcao: false,
  nomeLoja: null,
  identificacaoNaFaixa: false,
  conexaoCaixaBalcao: null,
  numeroCaixa: 1,
  caixaAbertoEm: '2026-03-02T08:05:00',
  operador: 'Joana Ribeiro',
  onSair: () => {},
};

export const cenas: Cena[] = [
  {
    nome: 'barra',
    elemento: () => (
      <div>
        <BarraJanela {...BASE} />
        <BarraJanela {...BASE} operador="Maria Aparecida dos Santos Albuquerque" />
        <BarraJanela {...BASE} balcao conexaoCaixaBalcao={{ conectado: false, titulo: 'Sem conexão' }} />
        <BarraJanela {...BASE} caixaBalcao nomeLoja="Mercado Bom Preço do Jardim Paulista" />
        <BarraJanela {...BASE} caixaBalcao nomeLoja="Mercado Bom Preço" identificacaoNaFaixa />
      </div>
    ),
  },
];
