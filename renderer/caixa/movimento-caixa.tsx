/*
 * Registers a withdrawal from the drawer or a supply into it, and reprints the receipts of earlier
 * movements. The type decides which reasons and accounts useCadastros supplies, and a withdrawal
 * whose reason is MOTIVO_VALE also needs an employee. The button, Enter in the amount and F5 all
 * lead through confirmar to registrar, which checks the fields in order, waits for the account and
 * then calls onConfirmar. Refusals come back as text and are shown through recusar, which also
 * returns the focus to the field concerned. The employee search opens over the overlay and shares
 * its key handler.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Cliente, LancamentoCaixa, TipoMovimentoManual } from '../../compartilhado/api';
import { lerValorEmCentavos } from '../../compartilhado/dinheiro';
import { MOTIVO_VALE } from '../../compartilhado/movimento-caixa';
import {
  Acoes,
  Botao,
  Campo,
  type EscolhaDeTeclas,
  Faixa,
  FaixaDeErro,
  Marcar,
  type OuvinteDeTeclas,
  Overlay,
  Selecao,
  semDobrada,
  useTeclas,
} from '../kit';
import { type Resultado, usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { AbasDoMovimento } from './abas-do-movimento';
import { Ajuda, EscolhaCadastrada } from './escolha-cadastrada';
import { PesquisaFuncionario } from './pesquisa-funcionario';
import { irAoProximoCampo } from './proximo-campo';
import { nomeDoFuncionario } from './textos';
import { useCadastros } from './use-cadastros';
import { ValoresEmCaixa } from './valores-em-caixa';
import './movimento-caixa.css';

interface PropsOverlayMovimentoCaixa {
  /**
   * Only the starting type; afterwards the choice on screen rules.
   */
  tipo: TipoMovimentoManual;
  saldoDinheiroCentavos: number;
  /**
   * Resolves to the refusal text, or to null when the movement was registered.
   */
  onConfirmar: (
    tipo: TipoMovimentoManual,
    valorCentavos: number,
    motivo: string,
    observacao: string,
    imprimir: boolean,
    funcionarioId: string | null,
    contaDestino: string | null,
  ) => Resultado;
  onFechar: () => void;
}

/**
 * The choice hands its value back as plain text that is cast to TipoMovimentoManual, so these
 * values must be members of that type.
 */
const TIPOS = [
  { valor: 'SANGRIA', texto: 'Retirada de valores' },
  { valor: 'SUPRIMENTO', texto: 'Suprimento (entrada de valores)' },
];

export function OverlayMovimentoCaixa(props: PropsOverlayMovimentoCaixa) {
  const { saldoDinheiroCentavos, onConfirmar, onFechar } = props;
  const { pdv, imprimirUmaVez } = usePrograma();
  const { caixa } = pdv;
  const umaPorVez = useUmaPorVez();
  const [tipo, setTipo] = useState(props.tipo);
  const [valor, setValor] = useState('');
  const [observacao, setObservacao] = useState('');
  const [imprimir, setImprimir] = useState(true);
  const [funcionario, setFuncionario] = useState<Cliente | null>(null);
  const [textoFuncionario, setTextoFuncionario] = useState('');
  const [pesquisando, setPesquisando] = useState(false);
  // Null until the list arrives. The tabs receive the null itself, while ValoresEmCaixa gets an
  // empty list in its place.
  const [movimentos, setMovimentos] = useState<LancamentoCaixa[] | null>(null);
  const [erro, setErro] = useState<string | null>(null);
  const [sucesso, setSucesso] = useState<string | null>(null);
  const [registrando, setRegistrando] = useState(false);
  const campoValor = useRef<HTMLInputElement>(null);
  const campoFuncionario = useRef<HTMLInputElement>(null);

  const falhou = (falha: unknown) => setErro(textoDaFalha(falha));
  // The hook reports its failures through falhou, so they appear in the same error strip as those
  // of this overlay.
  const { motivos, contas, daTesouraria, ...cadastros } = useCadastros(tipo, falhou);
  const retirada = tipo === 'SANGRIA';
  // Depends on both the type and the reason, so switching to a supply lifts the demand for an
  // employee at once.
  const vale = retirada && motivos.escolhido === MOTIVO_VALE;

  useEffect(() => {
    caixa.movimentos().then(setMovimentos, falhou);
  }, []);

  // Takes the success message away first, so that a refusal never stands beside it. The field may
  // be null when the problem isn't in an input, as with a missing reason. The text is returned so
  // that registrar can pass it on as its own result.
  const recusar = (texto: string, campo: HTMLInputElement | null) => {
    setSucesso(null);
    setErro(texto);
    campo?.focus();
    // The amount typed next replaces the refused one.
    campo?.select();
    return texto;
  };

  const confirmar = (escolher?: EscolhaDeTeclas) => umaPorVez(registrar, escolher);
  /** Pressed again, it would open the payment of the sale below. */
  const confirmarComF5 = () => confirmar(semDobrada(['F5']));
  // The checks run from the amount to the reason to the employee, and the first that fails ends
  // the attempt before anything is sent. The search is closed first, as it would cover the field
  // that gets the focus.
  const registrar = async (): Resultado => {
    setPesquisando(false);
    const centavos = lerValorEmCentavos(valor);
    // Null is text that can't be read as money. Zero and negative amounts are refused too, because
    // the direction comes from the type and not from the sign.
    if (centavos === null || centavos <= 0) return recusar('Informe um valor válido', campoValor.current);
    if (!motivos.escolhido) return recusar('Escolha o motivo ou cadastre um no +', null);
    if (vale && !funcionario) {
      return recusar('Pesquise e escolha o funcionário do vale', campoFuncionario.current);
    }
    // Set before the account is awaited, so that the buttons are already disabled during that wait
    // as well.
    setRegistrando(true);
    setErro(null);
    const conta = await cadastros.contaEscolhida();
    // A chosen employee's name goes in front of the note: "Funcionário: Ana. março", or just
    // "Funcionário: Ana" when the note is blank, since filter drops the empty part and its
    // separator. This happens for any reason, but the employee's id is sent only for a vale. An
    // empty account goes as null.
    const recusa = await onConfirmar(
      tipo,
      centavos,
      motivos.escolhido,
      funcionario
        ? [`Funcionário: ${funcionario.nome}`, observacao.trim()].filter(Boolean).join('. ')
        : observacao,
      imprimir,
      vale && funcionario ? funcionario.id : null,
      conta || null,
    );
    setRegistrando(false);
    // A null result passes straight through; a refusal is shown and puts the focus back on the
    // amount.
    return recusa && recusar(recusa, campoValor.current);
  };

  // Empties what was typed for one movement. The type, the reason, the account and the receipt
  // option stay, ready for a similar one.
  const limpar = () => {
    setPesquisando(false);
    setValor('');
    setObservacao('');
    setFuncionario(null);
    setTextoFuncionario('');
    setErro(null);
    setSucesso(null);
    campoValor.current?.focus();
  };

  // Returns true for the keys it claims, even when it does nothing with them, and false for the
  // rest. Combinations with Ctrl, Alt or Shift are left alone, so that Ctrl+F5, for instance,
  // isn't taken for F5. The employee search receives this same handler.
  const teclas: OuvinteDeTeclas = evento => {
    if (evento.ctrlKey || evento.altKey || evento.shiftKey) return false;
    // The money may be moving already: leaving now would hide how it ended.
    if (registrando && evento.key === 'Escape') return true;
    const acao = { F5: confirmarComF5, F6: limpar }[evento.key];
    if (!acao) return false;
    // A held key, or one pressed while a movement is being registered, is claimed but not acted
    // on.
    if (!evento.repeat && !registrando) void acao();
    return true;
  };
  useTeclas(teclas);

  // The name passed to imprimirUmaVez carries the id, as in "movimento 214", so each receipt is
  // told apart from the others. Setting both messages from one reply leaves only one of them on
  // screen. A rejected call is caught where the tabs call this.
  const reimprimir = async (id: string) => {
    const resposta = await imprimirUmaVez(`movimento ${id}`, () => caixa.reimprimirMovimento(id));
    setErro(resposta.ok ? null : resposta.erro);
    setSucesso(resposta.ok ? 'Comprovante reimpresso.' : null);
  };

  // Enter opens the search only while no employee is chosen. With one chosen the key is left
  // untouched, for the fieldset's own handler.
  const procurarComEnter = (evento: KeyboardEvent) => {
    if (evento.key !== 'Enter' || funcionario) return;
    evento.preventDefault();
    if (!evento.repeat) setPesquisando(true);
  };

  // Esc closes the overlay only when the search isn't open, otherwise one press could close both.
  // The reasons are keyed by type, so changing the type discards a half-typed new reason instead
  // of carrying it into the other list.
  return (
    <>
      <Overlay
        titulo="Movimento de caixa"
        largura={1180}
        inteiro
        className="movimento"
        escFecha={!pesquisando}
        aoFechar={onFechar}
      >
        <div className="movimento-topo">
          <fieldset className="movimento-campos" onKeyDown={irAoProximoCampo}>
            <Selecao
              rotulo="Tipo de movimento"
              medida="denso"
              valor={tipo}
              aoMudar={novo => setTipo(novo as TipoMovimentoManual)}
              opcoes={TIPOS}
            />
            <EscolhaCadastrada
              key={tipo}
              rotulo={retirada ? 'Motivo da retirada' : 'Origem'}
              lista={motivos.itens}
              escolhido={motivos.escolhido}
              aoEscolher={cadastros.escolherMotivo}
              aoGravar={cadastros.gravarMotivos}
              fixo={MOTIVO_VALE}
              textos={{
                vazia: 'Cadastre um motivo no +',
                cadastrar: 'Cadastrar motivo',
                excluir: 'Excluir o motivo escolhido',
                novo: 'Novo motivo',
              }}
            />
            <EscolhaCadastrada
              rotulo={retirada ? 'Conta destino' : 'Conta de origem'}
              lista={contas?.itens ?? null}
              escolhido={contas?.escolhido ?? ''}
              aoEscolher={cadastros.escolherConta}
              aoGravar={cadastros.gravarContas}
              ajuda={
                daTesouraria
                  ? 'As contas vêm da Tesouraria da retaguarda: a retirada entra na conta escolhida. Conta nova se cadastra lá.'
                  : undefined
              }
              textos={{
                vazia: contas ? 'Cadastre uma conta no +' : 'Consultando as contas...',
                cadastrar: 'Cadastrar conta',
                excluir: 'Excluir a conta escolhida',
                novo: 'Nova conta',
              }}
            />
            <Campo
              ref={campoValor}
              rotulo="Valor (R$)"
              medida="denso"
              className="movimento-valor"
              direita
              inputMode="decimal"
              placeholder="0,00"
              valor={valor}
              aoMudar={setValor}
              aoEnter={() => confirmar()}
            />
            <div className="movimento-linha inteiro">
              <Campo
                ref={campoFuncionario}
                rotulo={`Funcionário${vale ? ' (obrigatório no vale)' : ''}`}
                medida="denso"
                placeholder="Nome, código ou CPF e Enter"
                readOnly={funcionario !== null}
                valor={funcionario ? nomeDoFuncionario(funcionario) : textoFuncionario}
                aoMudar={setTextoFuncionario}
                onKeyDown={procurarComEnter}
              />
              <Ajuda texto="Pesquise pelo nome, código ou CPF e dê Enter. O vale vira um título a receber no nome do funcionário, que precisa estar no cadastro de clientes." />
              {funcionario ? (
                <Botao
                  onClick={() => {
                    // The field is read-only while an employee is set, so it has to be released
                    // before another name can be typed.
                    setFuncionario(null);
                    campoFuncionario.current?.focus();
                  }}
                >
                  Trocar
                </Botao>
              ) : (
                <Botao onClick={() => setPesquisando(true)}>Pesquisar</Botao>
              )}
            </div>
          </fieldset>
          <ValoresEmCaixa saldoCentavos={saldoDinheiroCentavos} movimentos={movimentos ?? []} />
        </div>
        <AbasDoMovimento
          movimentos={movimentos}
          observacao={observacao}
          aoMudarObservacao={setObservacao}
          aoReimprimir={id => reimprimir(id).catch(falhou)}
        />
        <Acoes>
          <FaixaDeErro>{erro}</FaixaDeErro>
          {sucesso && (
            <Faixa tom="sucesso" role="status">
              {sucesso}
            </Faixa>
          )}
          <Botao tecla="F6" disabled={registrando} onClick={limpar}>
            Limpar
          </Botao>
          <Botao tecla="Esc" disabled={registrando} onClick={onFechar}>
            Cancelar
          </Botao>
          <Marcar marcado={imprimir} aoMudar={setImprimir}>
            Imprimir comprovante
          </Marcar>
          <Botao
            tipo="primario"
            disabled={registrando}
            tecla={registrando ? undefined : 'F5'}
            onClick={() => confirmar()}
          >
            {registrando ? 'Registrando o movimento...' : 'Confirmar movimento'}
          </Botao>
        </Acoes>
      </Overlay>
      {pesquisando && (
        <PesquisaFuncionario
          textoInicial={textoFuncionario}
          teclasDoMovimento={teclas}
          aoEscolher={escolhido => {
            // Choosing drops the search text, which would otherwise return after Trocar, and
            // clears an earlier refusal such as the one for a missing employee. The focus then
            // moves to the amount.
            setFuncionario(escolhido);
            setTextoFuncionario('');
            setPesquisando(false);
            setErro(null);
            campoValor.current?.focus();
          }}
          aoFechar={() => setPesquisando(false)}
        />
      )}
    </>
  );
}
