import type { Finalizadora } from '../../compartilhado/api';
import { ATALHOS, ATALHOS_PLANEJADOS, type Atalho, type ContextoAtalho } from '../../compartilhado/atalhos';
import { Acoes, Botao, classes, Faixa, Overlay, Tecla } from '../kit';
import './paineis.css';

const TITULO_CONTEXTO: Record<ContextoAtalho, string> = {
  geral: 'Geral',
  venda: 'Venda',
  balcao: 'Balcão (DAV)',
  orcamentos: 'Orçamentos da loja (caixa do balcão)',
  'caixa-balcao': 'Venda no caixa do balcão',
  caixa: 'Caixa',
};

const NOME_TECLA: Record<string, string> = {
  Escape: 'Esc',
  ArrowUp: 'Seta para cima',
  ArrowDown: 'Seta para baixo',
};

type Linha = [tecla: string, descricao: string];
const linhaDe = ({ tecla, descricao }: Atalho): Linha => [tecla, descricao];

interface PropsMapaAtalhos {
  finalizadoras: Finalizadora[];
  /** The counter shows its own map alone. */
  somente?: { titulo: string; atalhos: Atalho[] };
  onFechar: () => void;
}

export function MapaAtalhos({ finalizadoras, somente, onFechar }: PropsMapaAtalhos) {
  const contextos = [...new Set(ATALHOS.map(({ contexto }) => contexto))];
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
      <div className={classes('painel-atalhos', somente && 'uma-coluna')}>
        {somente ? (
          <Grupo
            titulo={somente.titulo}
            linhas={somente.atalhos.map(({ tecla, descricao }) => [NOME_TECLA[tecla] ?? tecla, descricao])}
          />
        ) : (
          <>
            {contextos.map(contexto => (
              <Grupo
                key={contexto}
                titulo={TITULO_CONTEXTO[contexto]}
                linhas={ATALHOS.filter(atalho => atalho.contexto === contexto).map(linhaDe)}
              />
            ))}
            <Grupo
              titulo="Finalização (do cadastro)"
              linhas={[
                ...finalizadoras.map(({ teclaAtalho, nome }): Linha => [teclaAtalho || '-', nome]),
                ['Enter', 'Concluir a venda quando o restante for zero'],
                ['Delete', 'Remover o último pagamento lançado'],
              ]}
            />
            <Grupo titulo="Previsto para as próximas etapas" linhas={ATALHOS_PLANEJADOS.map(linhaDe)} />
          </>
        )}
      </div>
      <Acoes>
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

function Grupo({ titulo, linhas }: { titulo: string; linhas: Linha[] }) {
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
