/*
 * Lists the scenes that show the shared interface pieces by themselves, without a running sale.
 * Pecas lays out fields, buttons, banners, labels and table rows on one page, while the other
 * scenes each open one overlay. The scenes carry no script or steps: the picture page calls
 * elemento and draws the result inside the program context. All data is fixed text, so nothing
 * here depends on the back end.
 */
import {
  Botao,
  BotaoDePerigo,
  Campo,
  Dado,
  Etiqueta,
  Faixa,
  Icone,
  Overlay,
  OverlayConfirmacao,
  OverlayValor,
  Tecla,
} from '../kit';
import type { Cena } from './cena';

/**
 * Stands in for the required callbacks: confirming or closing an overlay in a picture calls this
 * and changes nothing.
 */
const nada = () => {};
/**
 * Grid style shared by the rows of pieces. Aligning to the start keeps each piece at its own
 * height instead of stretching it to the tallest neighbour, so differences between variants stay
 * visible. The bottom margin also applies where one grid sits inside another.
 */
const coluna = (colunas: string, gap = 24) => ({
  display: 'grid',
  gridTemplateColumns: colunas,
  gap,
  alignItems: 'start',
  marginBottom: 32,
});

/**
 * Shows the variants side by side. The first grid has five columns for its five cells, so one more
 * field would wrap to a new row. Only the paid value asks for autoFocus; a second field doing so
 * would compete for the focus. The last table row is written out by hand because it needs an icon,
 * an empty cell and its own classes, which Linha cannot give; it keeps the same five cells so the
 * columns line up.
 */
function Pecas() {
  return (
    <div style={{ height: '100%', overflow: 'auto', padding: 32, background: 'var(--papel)' }}>
      <div style={coluna('repeat(5, 1fr)')}>
        <Campo rotulo="Quantidade" valor="" placeholder="1" />
        <Campo rotulo="Usuário do fiscal" valor="Marcos Vieira" />
        <Campo rotulo="Só leitura" valor="2 - Joana Ribeiro" readOnly />
        <Campo rotulo="Valor pago" valor="100,00" direita autoFocus substituir />
        <Dado rotulo="Forma">Dinheiro</Dado>
      </div>
      <div style={{ display: 'flex', gap: 32, marginBottom: 32, alignItems: 'center' }}>
        <Botao tipo="primario" tecla="F8">
          Confirmar
        </Botao>
        <Botao tecla="F9">Cancelar</Botao>
        <BotaoDePerigo>Cancelar cupom</BotaoDePerigo>
        <Botao disabled>Validando...</Botao>
        <Botao>
          <Tecla>F10</Tecla> Pedir ao fiscal
        </Botao>
        <Tecla>F7</Tecla>
        <Tecla>PgDn</Tecla>
      </div>
      <div style={coluna('1fr 1fr', 32)}>
        <div style={{ display: 'grid', gap: 10 }}>
          <Faixa tom="erro">
            <strong className="marcador">Erro</strong> Falta receber R$ 87,43. Complete as formas de
            pagamento.
          </Faixa>
          <Faixa tom="alerta">
            <strong className="marcador">Atenção</strong> NFC-e rejeitada. Ctrl+N abre as notas.
          </Faixa>
          <Faixa tom="sucesso">
            <strong className="marcador">Pronto</strong> Liberado pelo fiscal no caixa.
          </Faixa>
          <Faixa tom="informacao">
            <strong className="marcador">Informação</strong> Pedido ao fiscal cancelado. A venda segue sem a
            liberação.
          </Faixa>
          <Faixa>Confira o valor de cada forma de pagamento.</Faixa>
        </div>
        <div style={coluna('1fr 1fr', 10)}>
          <Etiqueta
            tom="alerta"
            icone="relogio"
            titulo="Aguardando fiscal (42s)"
            detalhe="desconto acima do teto"
          />
          <Etiqueta tom="sucesso" icone="sucesso" titulo="Liberado por Marcos" detalhe="cancelar item" />
          <Etiqueta tom="erro" icone="erro" titulo="Negado: sem justificativa" detalhe="abrir a gaveta" />
          <Etiqueta
            tom="neutro"
            icone="informacao"
            titulo="Sem resposta. Peça de novo ou use o PIN"
            detalhe="peso digitado na mão"
          />
        </div>
      </div>
      <table className="tabela">
        <tbody>
          <Linha n="002" nome="Feijão Carioca Pacote 1kg" q="2" u="R$ 8,90" t="R$ 17,80" />
          <Linha classe="ultima" n="009" nome="Leite Integral Caixa 1L" q="6" u="R$ 5,59" t="R$ 33,54" />
          <Linha
            classe="escolhida"
            n="005"
            nome="Óleo de Soja Garrafa 900ml"
            q="2"
            u="R$ 7,49"
            t="R$ 14,98"
          />
          <Linha classe="marcada" n="1/2" nome="Cartão crédito (VISA · NSU 004518)" q="" u="" t="50,00" />
          <tr className="sem-estoque">
            <td className="quieto">232</td>
            <td className="destaque">Leite em Pó Desnatado Lata 300g</td>
            <td className="direita negativo">
              <Icone nome="alerta" tamanho={20} />0
            </td>
            <td />
            <td className="direita">R$ 19,90</td>
          </tr>
        </tbody>
      </table>
    </div>
  );
}

/**
 * Prints ready-made text and calculates nothing, so amounts must already agree: 2 at R$ 8,90 is
 * given as R$ 17,80. n is a string because it also carries values such as 1/2, and a payment row
 * leaves q and u empty. Without classe the row gets no class attribute.
 */
function Linha(p: { classe?: string; n: string; nome: string; q: string; u: string; t: string }) {
  return (
    <tr className={p.classe}>
      <td className="quieto">{p.n}</td>
      <td className="destaque">{p.nome}</td>
      <td className="direita destaque">{p.q}</td>
      <td className="direita quieto">{p.u}</td>
      <td className="direita forte">{p.t}</td>
    </tr>
  );
}

/**
 * Each nome is the key the picture page searches by, across the scenes of all folders, so a new
 * one must not repeat an existing name.
 */
export const cenas: Cena[] = [
  { nome: 'kit', elemento: () => <Pecas /> },
  {
    nome: 'kit-valor',
    elemento: () => (
      <OverlayValor
        titulo="Quantidade: Leite Integral Caixa 1L"
        rotulo="Quantidade em UN"
        valorInicial="6"
        dica="Pesáveis aceitam 3 casas decimais."
        onConfirmar={nada}
        onFechar={nada}
      />
    ),
  },
  {
    nome: 'kit-confirmacao',
    elemento: () => (
      <OverlayConfirmacao
        titulo="Cancelar o orçamento 1042"
        mensagem="O orçamento 1042 (R$ 187,43) será cancelado e o caixa não poderá mais cobrá-lo. Confirma?"
        rotuloConfirmar="Sim, cancelar o orçamento"
        onConfirmar={nada}
        onFechar={nada}
      />
    ),
  },
  {
    nome: 'kit-painel',
    // Sixty labels, Linha 0 to Linha 59, are joined into one text and repeated 12 times, giving
    // 720 labels. This fills the panel with one long wrapping block, which shows how the heading
    // and the actions hold up beside tall content.
    elemento: () => (
      <Overlay titulo="Painel alto" subtitulo="Com lista longa" complemento="R$ 12,00" aoFechar={nada}>
        <div>
          {Array.from({ length: 60 }, (_, i) => `Linha ${i}`)
            .join(' / ')
            .repeat(12)}
        </div>
        <div className="acoes">
          <Botao tipo="primario">Confirmar</Botao>
        </div>
      </Overlay>
    ),
  },
];
