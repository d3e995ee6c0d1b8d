/*
 * Lays out the whole sale screen from what the parent passes in and keeps no state of its own.
 * Notices about the cash register come on top, the entry and the last product at the side, the
 * items with their totals in the middle and the ruler of shortcuts below. Every key, click or
 * choice goes back through a callback, and the screen changes when new props arrive.
 */
import type {
  EstadoAtualizacao,
  EstadoVenda,
  PedidoListado,
  StatusSincronizacao,
} from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { Aviso, type AvisoNaTela, Botao, classes, Faixa, Icone } from '../kit';
import { FaixaAtualizacao } from '../sistema/faixa-atualizacao';
import { BotaoSincronizar } from './botao-sincronizar';
import { CamposDaEntrada } from './campos-da-entrada';
import { ClienteECpf } from './cliente-e-cpf';
import { DavsEsperando } from './davs-esperando';
import { ListaDeItens } from './lista-de-itens';
import { ReguaDaVenda } from './regua';
import { TotaisDaVenda } from './totais';
import { UltimoProduto } from './ultimo-produto';
import { VendaVazia } from './venda-vazia';
import './tela-venda.css';

/**
 * The parent owns all of this, including the texts being typed: a field keeps its new text only if
 * the parent passes it back.
 */
interface PropsTelaVenda {
  estado: EstadoVenda;
  entrada: string;
  onEntrada: (texto: string, incompleto?: boolean) => void;
  onConfirmarEntrada: () => void;
  quantidade: string;
  onQuantidade: (texto: string) => void;
  /** An overlay is open: the focus stays there. */
  entradaBloqueada: boolean;
  /**
   * Apart from ultimoItemId in the sale, which marks the last product and not the one selected in
   * the list.
   */
  itemSelecionadoId: string | null;
  onSelecionarItem: (itemId: string) => void;
  onSincronizar: () => void;
  onAcao: (acao: AcaoAtalho) => void;
  /**
   * Shown only while the sale has no items; the list of items takes their place.
   */
  davs: PedidoListado[];
  onPuxarDav: (pedidoId: string) => void;
  fotoUltimoItem: string | null;
  /**
   * While there is a notice it takes the place of the customer and the CPF, which return with
   * null.
   */
  aviso: AvisoNaTela | null;
  /**
   * Null leaves out the warning about the clock; the button to synchronize is drawn all the same.
   */
  sync: StatusSincronizacao | null;
  atualizacao: EstadoAtualizacao | null;
  /** Only on the store's counter cash register. */
  onVoltarOrcamentos?: () => void;
}

/** The place of notices keeps its size: longer texts get smaller letters. */
function medidaDoAviso({ texto }: AvisoNaTela): string | null {
  // Up to 36 characters keep the normal size. From 37 to 80 they get one class, and from 81 on
  // both, so the styles of the second add to those of the first.
  if (texto.length <= 36) return null;
  return texto.length <= 80 ? 'longo' : 'longo muito-longo';
}

/**
 * The middle shows one of three things, tested in this order: the items, the orders that wait, or
 * the invitation to scan. The order's notice tests for null and not for a falsy number. When no
 * item has the id in ultimoItemId, the last product gets undefined and draws its empty state.
 */
export function TelaVenda(props: PropsTelaVenda) {
  const { estado, aviso, sync, onVoltarOrcamentos } = props;
  return (
    <div className="venda ampliada">
      <div>
        {onVoltarOrcamentos && (
          <Faixa estado>
            <span className="venda-estado">
              CAIXA DO BALCÃO
              <small>Terminada a venda, a tela volta sozinha para os orçamentos da loja.</small>
              <Botao baixo semFoco onClick={onVoltarOrcamentos}>
                Esc | Voltar aos orçamentos
              </Botao>
            </span>
          </Faixa>
        )}
        {estado.origemPedidoNumero !== null && (
          <Faixa estado tom="alerta">
            Pedido {estado.origemPedidoNumero} recuperado
          </Faixa>
        )}
        {sync?.avisoRelogio && (
          <Faixa estado tom="alerta" role="status">
            Relógio deste computador fora de hora
            <small className="venda-relogio">{sync.avisoRelogio}</small>
          </Faixa>
        )}
        <FaixaAtualizacao estado={props.atualizacao} />
      </div>
      <div className="venda-corpo">
        <aside className="venda-lado">
          <header>
            <Icone nome="loja" tamanho={20} /> <strong>PDV</strong> Ponto de Venda
          </header>
          <UltimoProduto
            item={estado.itens.find(item => item.id === estado.ultimoItemId)}
            foto={props.fotoUltimoItem}
          />
          <CamposDaEntrada
            entrada={props.entrada}
            onEntrada={props.onEntrada}
            onConfirmarEntrada={props.onConfirmarEntrada}
            quantidade={props.quantidade}
            onQuantidade={props.onQuantidade}
            bloqueada={props.entradaBloqueada}
          >
            <BotaoSincronizar sync={sync} onClick={props.onSincronizar} />
          </CamposDaEntrada>
          <div className="venda-avisos">
            {aviso ? (
              <Aviso aviso={aviso} className={classes('venda-aviso', medidaDoAviso(aviso))} />
            ) : (
              <ClienteECpf estado={estado} />
            )}
          </div>
        </aside>
        <section className="venda-itens">
          {estado.itens.length > 0 ? (
            <ListaDeItens
              itens={estado.itens}
              ultimoItemId={estado.ultimoItemId}
              itemSelecionadoId={props.itemSelecionadoId}
              onSelecionarItem={props.onSelecionarItem}
            />
          ) : props.davs.length > 0 ? (
            <DavsEsperando davs={props.davs} onPuxar={props.onPuxarDav} />
          ) : (
            <VendaVazia />
          )}
          <TotaisDaVenda estado={estado} />
        </section>
      </div>
      <ReguaDaVenda temItens={estado.itens.length > 0} onAcao={props.onAcao} />
    </div>
  );
}
