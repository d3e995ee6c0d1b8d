import type { PontesIdentidade } from '../ipc';
import { estadoSemIdentidade } from '../servicos/identidade/servico-identidade';
import type { Processo } from './estado';

/** What the window may ask for with or without a context: pairing, the counter's link, the store connection. */
export function criarPontesIdentidade(processo: Processo): Partial<PontesIdentidade> {
  const { edicao, versao } = processo.ambiente;
  return {
    estado() {
      if (processo.ctx) return processo.ctx.identidade.estado();
      const estado = estadoSemIdentidade(versao, processo.ultimoRetornoPareamento);
      return edicao === 'BALCAO' ? { ...estado, fase: 'LIGAR_BALCAO' } : estado;
    },
  };
}
