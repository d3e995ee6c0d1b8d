/** All that an exit ends, in this order: what wakes by itself first, then the devices, the database last. */
const ORDEM = {
  atualizacao: 'a atualização',
  relogioOrcamentos: 'o ciclo da loja',
  aquecimento: 'o preparo da impressão',
  identidade: 'a conferência da identidade',
  servidorLoja: 'o servidor da loja',
  // Before the print queue, which takes its documents.
  fiscal: 'a emissão de notas',
  impressao: 'a fila de impressão',
  comandosAgente: 'o canal de comandos',
  catalogoBalcao: 'o catálogo do balcão',
  // Must not wait for their reservations to run out.
  edicao: 'a venda em andamento',
  numeroDav: 'o número do orçamento',
  sync: 'a sincronização',
  dispositivos: 'os dispositivos',
  sessao: 'a sessão do operador',
  backup: 'a cópia de segurança',
  listas: 'a leitura dos orçamentos',
  banco: 'o banco de dados',
};

export type NomeDaParada = keyof typeof ORDEM;

const TODAS = Object.keys(ORDEM) as NomeDaParada[];

/** Whoever starts something that outlives its call hands over what ends it. */
export class Paradas {
  private readonly porNome = new Map<NomeDaParada, () => unknown>();

  definir(nome: NomeDaParada, parar: () => unknown): void {
    this.porNome.set(nome, parar);
  }

  /** One after the other, each once. One that fails must not keep the others from running. */
  async parar(nomes: readonly NomeDaParada[] = TODAS): Promise<void> {
    for (const nome of TODAS.filter(nome => nomes.includes(nome))) {
      const parar = this.porNome.get(nome);
      this.porNome.delete(nome);
      try {
        await parar?.();
      } catch (erro) {
        console.error(`Ao encerrar, falhou ${ORDEM[nome]}:`, erro);
      }
    }
  }
}
