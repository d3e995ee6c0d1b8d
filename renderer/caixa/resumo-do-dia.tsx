import type { ApiPdv, FiscalLiberacao } from '../../compartilhado/api';

interface PropsOverlayResumoDoDia {
  fiscais: FiscalLiberacao[];
  onConsultar: (fiscal: string, senha: string) => ReturnType<ApiPdv['caixa']['resumoDoDia']>;
  onFechar: () => void;
}

export function OverlayResumoDoDia(_props: PropsOverlayResumoDoDia) {
  return null;
}
