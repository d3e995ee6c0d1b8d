/*
 * Shows the keyboard map, either the till's full one or a single list for the counter. Shortcuts
 * are first turned into groups of key and description pairs; the till's groups are then shared
 * between two columns, and GrupoDeTeclas draws each group. The till's map also adds the payment
 * methods, whose keys come from their registration instead of the shortcut table.
 */
import type { Finalizadora } from '../../compartilhado/api';
import { ATALHOS, ATALHOS_PLANEJADOS, type Atalho, type ContextoAtalho } from '../../compartilhado/atalhos';
import { Acoes, Botao, Faixa, Overlay, Tecla } from '../kit';
import './paineis.css';

/**
 * The Record type makes a new context fail to compile until it has a title here.
 */
const TITULO_CONTEXTO: Record<ContextoAtalho, string> = {
  geral: 'Geral',
  venda: 'Venda',
  balcao: 'Balcão (DAV)',
  orcamentos: 'Orçamentos da loja (caixa do balcão)',
  'caixa-balcao': 'Venda no caixa do balcão',
  caixa: 'Caixa',
};

/**
 * Read by linhaDoBalcao alone; the till's map prints the key as the table has it.
 */
const NOME_TECLA: Record<string, string> = {
  Escape: 'Esc',
  ArrowUp: 'Seta para cima',
  ArrowDown: 'Seta para baixo',
};

type Linha = [tecla: string, descricao: string];
interface Grupo {
  titulo: string;
  linhas: Linha[];
}

const linhaDe = ({ tecla, descricao }: Atalho): Linha => [tecla, descricao];

function gruposDoCaixa(finalizadoras: Finalizadora[]): Grupo[] {
  // A Set keeps the order of first appearance, so the groups follow the order of the table.
  const contextos = [...new Set(ATALHOS.map(({ contexto }) => contexto))];
  return [
    ...contextos.map(contexto => ({
      titulo: TITULO_CONTEXTO[contexto],
      linhas: ATALHOS.filter(atalho => atalho.contexto === contexto).map(linhaDe),
    })),
    {
      titulo: 'Finalização (do cadastro)',
      linhas: [
        ...finalizadoras.map(({ teclaAtalho, nome }): Linha => [teclaAtalho || '-', nome]),
        ['Enter', 'Concluir a venda quando o restante for zero'],
        ['Delete', 'Remover o último pagamento lançado'],
      ],
    },
    { titulo: 'Previsto para as próximas etapas', linhas: ATALHOS_PLANEJADOS.map(linhaDe) },
  ];
}

/** Two columns side by side, filled so that the first groups are seen without scrolling. */
function emColunas(grupos: Grupo[]): Grupo[][] {
  const colunas: Grupo[][] = [[], []];
  // Each group costs its lines plus 2, so many short groups weigh more than one long group with
  // the same lines.
  const altura = (coluna: Grupo[]) => coluna.reduce((soma, { linhas }) => soma + linhas.length + 2, 0);
  for (const grupo of grupos) {
    // Both names point at the arrays inside colunas, so pushing to them fills the result. The cast
    // tells the compiler that two exist.
    const [esquerda, direita] = colunas as [Grupo[], Grupo[]];
    // The shorter column takes the next group and a tie goes left. Groups of 10, 4, 3 and 5 lines
    // weigh 12, 6, 5 and 7: the first goes left, the other three right, since 6 and then 11 are
    // still below 12.
    (altura(esquerda) <= altura(direita) ? esquerda : direita).push(grupo);
  }
  return colunas;
}

interface PropsMapaAtalhos {
  finalizadoras: Finalizadora[];
  /** The counter shows its own map alone. */
  somente?: { titulo: string; atalhos: Atalho[] };
  onFechar: () => void;
}

export function MapaAtalhos({ finalizadoras, somente, onFechar }: PropsMapaAtalhos) {
  const colunas = somente
    ? [[{ titulo: somente.titulo, linhas: somente.atalhos.map(linhaDoBalcao) }]]
    : emColunas(gruposDoCaixa(finalizadoras));
  return (
    <Overlay
      titulo={somente ? 'Atalhos do balcão' : 'Mapa de atalhos'}
      aoFechar={onFechar}
      largura={somente ? 640 : 980}
    >
      {!somente && (
        <Faixa>
          Esta tela é gerada da MESMA tabela que o gerenciador de teclado usa. Se uma tecla mudar no código,
          muda aqui automaticamente.
        </Faixa>
      )}
      <div className="painel-atalhos">
        {colunas.map((grupos, i) => (
          <div key={i}>
            {grupos.map(grupo => (
              <GrupoDeTeclas key={grupo.titulo} {...grupo} />
            ))}
          </div>
        ))}
      </div>
      <Acoes>
        <Botao tecla="Esc" largo onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

/**
 * Defined below the component that uses it, which works because it is read at render time, after
 * the module has loaded.
 */
const linhaDoBalcao = ({ tecla, descricao }: Atalho): Linha => [NOME_TECLA[tecla] ?? tecla, descricao];

function GrupoDeTeclas({ titulo, linhas }: Grupo) {
  return (
    <section>
      <h3>{titulo}</h3>
      <dl>
        {linhas.map(([tecla, descricao], i) => (
          <div key={i}>
            <dt>
              <Tecla>{tecla}</Tecla>
            </dt>
            <dd>{descricao}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
