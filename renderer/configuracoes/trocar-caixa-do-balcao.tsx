/*
 * Links this counter to another register: it searches the network, lists what answered, and also
 * takes a typed computer name or IP. Both ways end in one address, which goes to
 * trocarCaixaDoBalcao with the store key, the supervisor and the password. The password, the busy
 * flags and the answer line come from useTroca, and a failed search reports through that same
 * line.
 */
import { useCallback, useEffect, useState } from 'react';
import type { CaixaAchado } from '../../compartilhado/api';
import { Botao, Campo } from '../kit';
import { usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import { CaixasDoBalcao } from './caixas-do-balcao';
import { MolduraDaTroca, type PropsPainelDeTroca, useTroca } from './painel-de-troca';

export function PainelTrocarCaixaDoBalcao({ onVoltar, onFechar }: PropsPainelDeTroca) {
  const { pdv } = usePrograma();
  // Null while a search runs, which also disables the button for a new one. An empty list means
  // that the search ended with nothing or failed.
  const [caixas, setCaixas] = useState<CaixaAchado[] | null>(null);
  const [escolhido, setEscolhido] = useState('');
  const [computador, setComputador] = useState('');
  const [chave, setChave] = useState('');
  const [fiscal, setFiscal] = useState('');
  // Only what can be seen as chosen: a new search may not find it again.
  const daLista = caixas?.find(({ endereco, ligado }) => endereco === escolhido && !ligado)?.endereco ?? '';
  const endereco = computador.trim() || daLista;
  const troca = useTroca(senha => pdv.conexao.trocarCaixaDoBalcao({ fiscal, senha, endereco, chave }));
  const { responder } = troca;

  // A failure sets an empty list, not null, or the panel would stay in its searching state with
  // the button to try again disabled. The function has to keep its identity between renders: the
  // effect below depends on it, and a new one each time would start another search after every
  // render.
  const procurar = useCallback(() => {
    setCaixas(null);
    pdv.conexao.procurarCaixasDoBalcao().then(setCaixas, erro => {
      setCaixas([]);
      responder({ ok: false, texto: textoDaFalha(erro) });
    });
  }, [pdv, responder]);
  useEffect(() => {
    procurar();
    // What was typed meanwhile stays.
    pdv.identidade.ligacaoBalcao().then(
      atual => setChave(digitada => digitada || atual.chave),
      () => {},
    );
  }, [procurar, pdv]);

  return (
    <MolduraDaTroca
      titulo="Trocar de caixa do balcão"
      troca={troca}
      onVoltar={onVoltar}
      onFechar={onFechar}
      principal={
        <Botao tipo="primario" largo disabled={troca.trocando || !endereco} onClick={troca.confirmar}>
          {troca.trocando ? 'Ligando...' : 'Ligar a este caixa do balcão'}
        </Botao>
      }
    >
      <p>
        Caixas da loja que responderam na rede. O que está marcado como <strong>Ligado</strong> é o que este
        balcão usa agora.
      </p>
      <div className="conexao-busca">
        <CaixasDoBalcao
          caixas={caixas}
          escolhido={computador === '' ? daLista : ''}
          parada={troca.parada}
          aoEscolher={caixa => {
            // The typed name has to go, or it would still win over the register just chosen.
            setEscolhido(caixa);
            setComputador('');
          }}
        />
        <Botao baixo disabled={!caixas || troca.parada} onClick={procurar}>
          Procurar de novo
        </Botao>
      </div>
      <fieldset ref={troca.campos} className="conexao-campos" disabled={troca.parada} data-sem-codigo>
        <Campo
          rotulo="Ou o nome do computador / IP do caixa do balcão"
          medida="denso"
          placeholder="CAIXA-LOJA2 ou 192.168.0.22"
          required={!daLista}
          valor={computador}
          aoMudar={setComputador}
        />
        <Campo
          rotulo="Chave da loja desse caixa"
          medida="denso"
          className="conexao-codigo"
          placeholder="F8 no caixa do balcão"
          required
          valor={chave}
          aoMudar={texto => setChave(texto.toUpperCase())}
        />
        <Campo
          rotulo="Fiscal ou administrador"
          medida="denso"
          placeholder="e-mail, código ou nome"
          required
          valor={fiscal}
          aoMudar={setFiscal}
        />
        <Campo
          rotulo="Senha do fiscal"
          medida="denso"
          type="password"
          required
          valor={troca.senha}
          aoMudar={troca.setSenha}
          aoEnter={troca.confirmar}
        />
      </fieldset>
    </MolduraDaTroca>
  );
}
