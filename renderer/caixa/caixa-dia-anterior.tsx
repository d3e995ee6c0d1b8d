import type { AvisoDiaAnterior } from '../aplicacao/overlays';

interface PropsOverlayCaixaDiaAnterior {
  aviso: AvisoDiaAnterior;
  onFecharCaixa: () => void;
  onDepois: () => void;
}

export function OverlayCaixaDiaAnterior(_props: PropsOverlayCaixaDiaAnterior) {
  return null;
}
