// A long sale would travel whole at every scan. The page says which list of items it last received, and gets
// those that it already holds as their places in that list.

import type { EstadoVenda, ItemVenda } from '../../compartilhado/api';

export interface ListaEnviada {
  numero: number;
  /** Where the list belongs in the answer. */
  caminho: string[];
  itens: (number | ItemVenda)[];
}

type Objeto = Record<string, unknown>;

const CAMINHOS = [[], ['dados'], ['dados', 'estado']];

function estadoEm(resposta: unknown, caminho: string[]): EstadoVenda | null {
  const achado = caminho.reduce((dentro, nome) => (dentro as Objeto | null | undefined)?.[nome], resposta);
  const estado = Object(achado) as Partial<EstadoVenda>;
  return Array.isArray(estado.itens) && 'ultimoItemId' in estado ? (estado as EstadoVenda) : null;
}

function semItens(resposta: unknown, [nome, ...resto]: string[]): Objeto {
  const objeto = resposta as Objeto;
  return nome ? { ...objeto, [nome]: semItens(objeto[nome], resto) } : { ...objeto, itens: [] };
}

export class ItensConhecidos {
  private numero = 0;
  private lugares = new Map<string, number>();

  /** `conhecida` is the last list that the page had when it asked; any other than the last one sent is no help. */
  resumir(dados: unknown, conhecida: unknown): { dados: unknown; lista?: ListaEnviada } {
    const caminho = CAMINHOS.find(possivel => estadoEm(dados, possivel));
    const estado = caminho && estadoEm(dados, caminho);
    if (!estado) return { dados };
    const antes = conhecida === this.numero ? this.lugares : null;
    const textos = estado.itens.map(item => JSON.stringify(item));
    this.lugares = new Map(textos.map((texto, lugar) => [texto, lugar]));
    this.numero++;
    const itens = estado.itens.map((item, i) => antes?.get(textos[i]!) ?? item);
    return { dados: semItens(dados, caminho), lista: { numero: this.numero, caminho, itens } };
  }
}
