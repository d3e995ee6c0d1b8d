/** The store as the header of every printed document names it; a text is empty when unknown. */
export interface DadosDaLoja {
  nome: string;
  cnpj: string;
  inscricaoEstadual: string;
  endereco: string;
  telefone: string;
}
