import { Fluxo } from './respostas';
import type { Familia, Pedido } from './servidor';

/** What the back office asks of a register's station, and the channel on which it announces that. */
export class Comandos implements Familia {
  /** In the order in which they run; each leaves once it was answered. */
  fila: Record<string, unknown>[] = [];
  resultados: Record<string, unknown>[] = [];
  /** The one opened last. */
  canal = new Fluxo();

  readonly rotas = {
    'GET /api/pdv/canal': () => {
      this.canal = new Fluxo();
      return this.canal;
    },
    'GET /api/pdv/comandos': () => ({ comandos: this.fila }),
    'POST /api/pdv/comandos/resultado': ({ corpo }: Pedido) => {
      this.resultados.push(corpo);
      this.fila = this.fila.filter(({ id }) => id !== corpo.comandoId);
      return { ok: true };
    },
  };

  readonly comandos = {
    imprimir: (conteudo: string) => {
      this.pedir('IMPRIMIR_DOCUMENTO', { conteudo, documento: 'Recado da retaguarda' });
      return 'O caixa imprime agora.';
    },
    teste: () => {
      this.pedir('IMPRIMIR_TESTE');
      return 'O caixa imprime a página de teste agora.';
    },
  };

  pedir(tipo: string, carga?: Record<string, unknown>): void {
    this.fila.push({ id: `comando-${this.fila.length + this.resultados.length + 1}`, tipo, carga });
    if (this.canal.aberto) this.canal.enviar('event: comando\ndata: {}\n\n');
  }
}
