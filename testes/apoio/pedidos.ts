import { gravarConfiguracao } from '../../main/dados/configuracao';
import { ClienteLoja } from '../../main/servicos/loja-rede';
import { type DependenciasPedidos, ServicoPedidos } from '../../main/servicos/pedidos';
import { CHAVE_DA_LOJA, type ServidorDaLoja } from '../servidor-loja';
import { acessoDoTeste } from './retaguarda';
import { montarTerminal, type OutrosVizinhos } from './venda';

const LIMITE_MS = 60_000;

export type PedidosDeTeste = ReturnType<typeof montarPedidos>;

/** A terminal that sells and sets sales aside. Its clock is what `irPara` says; it begins at noon of 2 March 2026. */
export function montarPedidos(outros: Partial<DependenciasPedidos> & OutrosVizinhos = {}) {
  let agora = new Date('2026-03-02T12:00:00.000Z');
  const relogio = { agora: () => agora };
  const terminal = montarTerminal({ ...relogio, ...outros });
  const { banco, venda, sessao, fila } = terminal;
  const dependencias = {
    banco,
    venda,
    sessao,
    fila,
    terminalId: 'terminal',
    terminalNome: 'Caixa 1',
    retaguarda: acessoDoTeste(banco),
    impressao: { guardar: () => {} },
    // The computer may be busy: its real limit is no matter of these tests.
    loja: new ClienteLoja(banco, 'organizacao', LIMITE_MS),
    ...relogio,
    ...outros,
  };
  const pedidos = new ServicoPedidos(dependencias);
  return {
    ...terminal,
    pedidos,
    /** The orders as the program finds them when it starts again. */
    reabrir: () => new ServicoPedidos(dependencias),
    irPara(instante: string): void {
      agora = new Date(instante);
    },
    /** Makes this terminal a counter, or a register that takes the counters' quotes. */
    apontarPara(servidor: ServidorDaLoja, modo: 'CAIXA' | 'BALCAO' = 'CAIXA'): void {
      gravarConfiguracao(banco, 'modoTerminal', modo);
      gravarConfiguracao(banco, 'lojaEnderecoServidor', servidor.url);
      gravarConfiguracao(banco, 'lojaChaveServidor', CHAVE_DA_LOJA);
    },
    linha: (id: string) =>
      banco.prepare('SELECT * FROM pedido_salvo WHERE id = ?').get(id) as Record<string, unknown>,
    eventos: (tipo: string) => fila.proximoLote().filter(evento => evento.tipo === tipo),
  };
}
