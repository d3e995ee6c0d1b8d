/*
 * Links a counter computer to the till that takes its payments, by address, shop key and a name
 * for the counter. On mounting, the saved link fills the fields. Testing and saving both go
 * through `perguntar`, which shows the answer, moves the focus and tells whether it went well. A
 * successful save sets `ligado`, which locks the fields and buttons; a successful test leaves them
 * open for saving.
 */
import { useEffect, useRef, useState } from 'react';
import type { ApiPdv, EstadoIdentidade, Recusa } from '../../compartilhado/api';
import { Botao, Campo, Faixa, type NomeIcone, type Tom } from '../kit';
import { textoDaFalha } from '../programa/tentar';
import { CartaoLargo, Passos } from './cartao-largo';

/**
 * The calls take their types from the API itself, so a change of its parameters or answers shows
 * up here when compiling.
 */
interface PropsTelaLigarBalcao {
  estado: EstadoIdentidade;
  onLer: ApiPdv['identidade']['ligacaoBalcao'];
  onTestar: ApiPdv['identidade']['testarBalcao'];
  onLigar: ApiPdv['identidade']['ligarBalcao'];
}

interface Mensagem {
  tom: Tom;
  texto: string;
  icone?: NomeIcone;
}

/**
 * Gives a call that threw the same shape as one that was refused, so `perguntar` needs a single
 * path for both.
 */
const recusaDaFalha = (falha: unknown): Recusa => ({ ok: false, erro: textoDaFalha(falha) });

export function TelaLigarBalcao({ estado, onLer, onTestar, onLigar }: PropsTelaLigarBalcao) {
  const [endereco, setEndereco] = useState('');
  const [chave, setChave] = useState('');
  const [nome, setNome] = useState('');
  // Kept apart from `nome`: it shows as the placeholder and is sent if the name is left empty,
  // without becoming text that must be deleted first.
  const [nomeSugerido, setNomeSugerido] = useState('');
  const [mensagem, setMensagem] = useState<Mensagem | null>(null);
  const [falando, setFalando] = useState(false);
  const [ligado, setLigado] = useState(false);
  const campoEndereco = useRef<HTMLInputElement>(null);
  const campoChave = useRef<HTMLInputElement>(null);
  const campoNome = useRef<HTMLInputElement>(null);
  // The buttons stop during a conversation and after the link. The fields are disabled by `ligado`
  // alone, so they can still be edited while an answer is awaited.
  const parado = falando || ligado;

  // Once: what is typed afterwards stays.
  useEffect(() => {
    // If the saved link can't be read, the fields stay as they are and the link can still be typed
    // in by hand.
    onLer().then(
      lida => {
        setEndereco(lida.endereco);
        setChave(lida.chave);
        setNome(lida.nome);
        setNomeSugerido(lida.nomeSugerido);
      },
      falha => setMensagem({ tom: 'erro', texto: textoDaFalha(falha) }),
    );
  }, []);

  // Takes a call that has already been started, not a function. Since a rejection is turned into a
  // refusal before the next line, `falando` is cleared in both cases.
  const perguntar = async (pergunta: ReturnType<typeof onTestar>): Promise<boolean> => {
    setFalando(true);
    const resposta = await pergunta.catch(recusaDaFalha);
    setFalando(false);
    setMensagem(
      resposta.ok
        ? { tom: 'sucesso', texto: resposta.dados.mensagem }
        : { tom: 'erro', texto: resposta.erro },
    );
    // After a good answer the name is what may still need typing; after a refusal the address is
    // the first thing to check.
    (resposta.ok ? campoNome : campoEndereco).current?.focus();
    return resposta.ok;
  };

  // The old answer is cleared first, so it can't be taken for the result of the new test.
  const testar = () => {
    setMensagem(null);
    return perguntar(onTestar(endereco, chave));
  };

  // Enter in the name field gets here without passing the disabled button, hence the test of
  // `parado`.
  const gravar = async () => {
    if (parado) return;
    // Progress, not a result: it stands while the data is fetched, and `perguntar` replaces it
    // with the answer.
    setMensagem({
      tom: 'sucesso',
      icone: 'sincronizar',
      texto: 'Buscando produtos, clientes e operadores no caixa do balcão...',
    });
    // With the suggestion BALCAO-02, an empty name sends BALCAO-02 and a typed FUNDOS sends
    // FUNDOS. A refusal leaves `ligado` false, so the fields can be corrected and saved again.
    setLigado(await perguntar(onLigar(endereco, chave, nome || nomeSugerido)));
  };

  return (
    <CartaoLargo
      titulo="Balcão da loja"
      rodape={[`Computador: ${estado.apelidoDispositivo} (${estado.sistema})`, `versão ${estado.versao}`]}
      orientacao={
        <>
          <p>
            Este computador é um <strong>balcão</strong>: ele só monta e imprime os orçamentos (DAV) e manda
            para o <strong>caixa do balcão</strong>, que recebe o pagamento e emite a nota. Não precisa de
            código de pareamento nem de número de caixa: é só apontar para o caixa do balcão.
          </p>
          <Passos>
            <li>
              No caixa do balcão, aperte <strong>F8</strong> na tela de entrada: aparecem o endereço e a chave
              da loja.
            </li>
            <li>
              Digite os dois aqui, dê um nome a este balcão e clique em <strong>Gravar</strong>.
            </li>
          </Passos>
        </>
      }
    >
      <Campo
        ref={campoEndereco}
        rotulo="Nome do computador ou IP do caixa do balcão"
        placeholder="CAIXA-BALCAO ou 192.168.0.10"
        title="Nome do computador do caixa do balcão (CAIXA-BALCAO) ou o IP dele (192.168.0.10). A porta 7410 entra sozinha."
        autoFocus
        disabled={ligado}
        valor={endereco}
        aoMudar={setEndereco}
        aoEnter={() => campoChave.current?.focus()}
      />
      <Campo
        ref={campoChave}
        rotulo="Chave da loja"
        className="cartao-largo-codigo"
        placeholder="6 letras e números"
        disabled={ligado}
        valor={chave}
        aoMudar={texto => setChave(texto.toUpperCase())}
        aoEnter={() => campoNome.current?.focus()}
      />
      <Campo
        ref={campoNome}
        className="inteiro"
        rotulo="Nome deste balcão (aparece na lista de orçamentos do caixa)"
        placeholder={nomeSugerido}
        disabled={ligado}
        valor={nome}
        aoMudar={texto => setNome(texto.toUpperCase())}
        aoEnter={gravar}
      />
      {mensagem && (
        <Faixa tom={mensagem.tom} icone={mensagem.icone} role="status">
          {mensagem.texto}
        </Faixa>
      )}
      <div className="cartao-largo-botoes">
        <Botao tipo="primario" largo disabled={parado} tecla={falando ? undefined : 'Enter'} onClick={gravar}>
          {falando ? 'Falando com o caixa do balcão...' : 'Gravar'}
        </Botao>
        <Botao disabled={parado} onClick={testar}>
          Testar conexão
        </Botao>
      </div>
    </CartaoLargo>
  );
}
