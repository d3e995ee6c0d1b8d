import type { ApiPdv, EstadoIdentidade } from '../../compartilhado/api';

interface PropsTelaLigarBalcao {
  estado: EstadoIdentidade;
  onLer: ApiPdv['identidade']['ligacaoBalcao'];
  onTestar: ApiPdv['identidade']['testarBalcao'];
  onLigar: ApiPdv['identidade']['ligarBalcao'];
}

export function TelaLigarBalcao(_props: PropsTelaLigarBalcao) {
  return null;
}
