/*
 * Shows the day's totals after a supervisor's user and password are accepted. The outer component
 * holds the totals and starts without them, so the entry form comes first; a successful query
 * stores the answer and the result screen takes the form's place. A refusal or a failed call keeps
 * the form open with a message and an empty password. There is no way back from the totals to the
 * form: closing the overlay ends both.
 */
import { useId, useRef, useState } from 'react';
import type { ApiPdv, FiscalLiberacao, TotaisDoDia } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { horaCurta } from '../../compartilhado/tempo';
import { Acoes, Botao, Campo, Faixa, FaixaDeErro, Icone, Overlay } from '../kit';
import { type Resultado as Consulta, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import { Blocos } from './blocos';
import './resumo-do-dia.css';

interface PropsOverlayResumoDoDia {
  fiscais: FiscalLiberacao[];
  /**
   * The answer type is read from the API, so a change in what resumoDoDia returns is checked here
   * too.
   */
  onConsultar: (fiscal: string, senha: string) => ReturnType<ApiPdv['caixa']['resumoDoDia']>;
  onFechar: () => void;
}

/**
 * The name of the supervisor comes with the totals in the answer and not from the typed field,
 * which may hold a code.
 */
type Totais = TotaisDoDia & { fiscalNome: string };

/** The running totals show what a blind count hides: only a supervisor opens them. */
export function OverlayResumoDoDia({ fiscais, onConsultar, onFechar }: PropsOverlayResumoDoDia) {
  const [totais, setTotais] = useState<Totais | null>(null);
  // Switching to the result unmounts the form, and the typed password goes with its state.
  if (totais) return <Resultado totais={totais} onFechar={onFechar} />;
  return <Entrada fiscais={fiscais} onConsultar={onConsultar} aoAbrir={setTotais} onFechar={onFechar} />;
}

function Entrada(props: PropsOverlayResumoDoDia & { aoAbrir: (totais: Totais) => void }) {
  const { fiscais, onConsultar, onFechar, aoAbrir } = props;
  const p = usePrograma();
  // With a single supervisor the name is already filled in. With none or several the field starts
  // empty and the names are offered as suggestions.
  const [usuario, setUsuario] = useState(fiscais.length === 1 ? fiscais[0]!.nome : '');
  const [senha, setSenha] = useState('');
  const [erro, setErro] = useState<string | null>(null);
  const [consultando, setConsultando] = useState(false);
  const campoSenha = useRef<HTMLInputElement>(null);
  // Ties the field to its datalist with an id that does not clash with others on the page.
  const sugestoes = useId();

  const confirmar = () => {
    // Enter in the password field calls this directly, so the disabled button alone would not stop
    // a second query.
    if (consultando) return;
    // A user made only of spaces counts as empty. Nothing is sent until both fields are filled.
    if (usuario.trim() === '' || senha === '') return setErro('Digite o usuário e a senha do fiscal.');
    void comTeclasParaDepois(p, consultar);
  };
  const consultar = async (): Consulta => {
    setConsultando(true);
    // A rejected call is turned into the same shape as a refused one, so both go through the steps
    // below. The const assertion keeps ok as the literal false, which lets the check on ok tell
    // the two shapes apart.
    const resposta = await onConsultar(usuario.trim(), senha).catch(
      falha => ({ ok: false, erro: textoDaFalha(falha) }) as const,
    );
    if (resposta.ok) {
      // The waiting flag stays on after success. The form is about to be replaced, and until then
      // a further Enter is ignored.
      aoAbrir(resposta.dados);
      return null;
    }
    setConsultando(false);
    // Only the password is cleared. The user stays and the focus returns to the password, so
    // another try needs just that field.
    setSenha('');
    setErro(resposta.erro);
    campoSenha.current?.focus();
    return resposta.erro;
  };

  // Enter in the user field moves on to the password, and only there does it confirm. The password
  // field keeps digits alone and at most six of them: pasting "12a3-4567" leaves 123456.
  return (
    <Overlay titulo="Resumo do dia" largura={860} inteiro className="resumo-dia" aoFechar={onFechar}>
      <section className="resumo-dia-marca">
        <p>
          <Icone nome="carrinho" /> <strong>PDV TRELVO</strong>
        </p>
        <h3>Resumo do dia</h3>
        <p>O resumo mostra os totais por forma de pagamento. Por isso abre com a senha do fiscal.</p>
      </section>
      <section className="resumo-dia-campos">
        <Campo
          rotulo="Usuário do fiscal (nome ou código)"
          data-sem-codigo
          medida="grande"
          list={sugestoes}
          substituir
          valor={usuario}
          aoMudar={setUsuario}
          aoEnter={() => campoSenha.current?.focus()}
        />
        <datalist id={sugestoes}>
          {fiscais.map(({ id, nome }) => (
            <option key={id} value={nome} />
          ))}
        </datalist>
        <Campo
          ref={campoSenha}
          rotulo="Senha do fiscal"
          medida="grande"
          type="password"
          inputMode="numeric"
          valor={senha}
          aoMudar={texto => setSenha(texto.replace(/\D/g, '').slice(0, 6))}
          aoEnter={confirmar}
        />
        <div className="resumo-dia-fim">
          <FaixaDeErro>{erro}</FaixaDeErro>
          <div>
            <Botao
              tipo="primario"
              largo
              disabled={consultando}
              tecla={consultando ? undefined : 'Enter'}
              onClick={confirmar}
            >
              {consultando ? 'Conferindo...' : 'Ok'}
            </Botao>
            <Botao tecla="Esc" onClick={onFechar}>
              Sair
            </Botao>
          </div>
        </div>
      </section>
    </Overlay>
  );
}

/**
 * Works only from the totals it receives and makes no further query, so the figures are those of
 * the moment of the consultation.
 */
function Resultado({ totais, onFechar }: { totais: Totais; onFechar: () => void }) {
  // The rows below use the name as their key, so each name should appear once in this list.
  const { porFinalizadora } = totais;
  // The cash in the drawer is a figure of its own in the answer. It is not derived from the four
  // blocks, which carry neither the opening amount nor the split by payment form.
  return (
    <Overlay titulo="Resumo do dia" largura={720} className="resumo-dia-totais" aoFechar={onFechar}>
      <Faixa>
        Caixa aberto às {horaCurta(totais.abertoEm)}, com {formatarReais(totais.valorAberturaCentavos)} de
        abertura. Consultado por {totais.fiscalNome}.
      </Faixa>
      <Blocos
        blocos={[
          {
            rotulo: 'Vendas',
            centavos: totais.totalVendasCentavos,
            detalhe: `${totais.quantidadeVendas} venda(s)`,
          },
          {
            rotulo: 'Canceladas',
            centavos: totais.totalCanceladasCentavos,
            detalhe: `${totais.quantidadeCanceladas} venda(s)`,
          },
          {
            rotulo: 'Sangrias',
            centavos: totais.totalSangriasCentavos,
            detalhe: `${totais.quantidadeSangrias} retirada(s)`,
          },
          {
            rotulo: 'Suprimentos',
            centavos: totais.totalSuprimentosCentavos,
            detalhe: `${totais.quantidadeSuprimentos} entrada(s)`,
          },
        ]}
      />
      <table className="tabela resumo-dia-formas">
        <thead>
          <tr>
            <th>Forma de pagamento</th>
            <th className="direita">Total</th>
          </tr>
        </thead>
        <tbody>
          {porFinalizadora.map(({ nome, totalCentavos }) => (
            <tr key={nome}>
              <td>{nome}</td>
              <td className="direita forte">{formatarReais(totalCentavos)}</td>
            </tr>
          ))}
          {porFinalizadora.length === 0 && (
            <tr>
              <td colSpan={2} className="quieto">
                Nenhum recebimento neste caixa ainda.
              </td>
            </tr>
          )}
        </tbody>
      </table>
      <Acoes>
        <Faixa className="resumo-dia-agora">
          Dinheiro na gaveta agora: <strong>{formatarReais(totais.dinheiroEmCaixaCentavos)}</strong>
        </Faixa>
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
