export interface FilaImpressaoSegundoPlano {
  /** Answers at once; `aoFalhar` gets the reason in words. */
  enfileirar(tarefa: () => Promise<unknown>, aoFalhar: (motivo: string) => unknown, rotulo?: string): void;
  /** Settles when nothing is left, what comes in meanwhile included. Never fails. */
  aguardarVazia(): Promise<void>;
}

/**
 * Documents for the system's printers, one at a time behind whoever asked: a network printer takes seconds to
 * accept one. They live in memory alone, so a failure has to reach somebody.
 */
export function criarFilaDeImpressao({
  registrar = (_linha: string): void => {},
  agora = Date.now,
} = {}): FilaImpressaoSegundoPlano {
  let ultima: Promise<void> = Promise.resolve();
  return {
    enfileirar(tarefa, aoFalhar, rotulo = 'documento') {
      const entrou = agora();
      ultima = ultima.then(async () => {
        const comecou = agora();
        try {
          await tarefa();
          registrar(
            `[impressao] fila: ${rotulo} saiu (esperou ${comecou - entrou} ms, imprimiu em ${agora() - comecou} ms)`,
          );
        } catch (erro) {
          const motivo = motivoDoErro(erro);
          registrar(`[impressao] fila: ${rotulo} falhou apos ${agora() - comecou} ms: ${motivo}`);
          try {
            await aoFalhar(motivo);
          } catch (falha) {
            registrar(`[impressao] fila: o aviso de ${rotulo} falhou: ${motivoDoErro(falha)}`);
          }
        }
      });
    },
    async aguardarVazia() {
      let vista: Promise<void>;
      do {
        vista = ultima;
        await vista;
      } while (vista !== ultima);
    },
  };
}

/** A reason to stand inside a sentence. */
export function motivoDoErro(erro: unknown, padrao = 'a impressora recusou'): string {
  const texto = erro instanceof Error ? erro.message : erro;
  return (typeof texto === 'string' && texto.trim().replace(/\.$/, '')) || padrao;
}
