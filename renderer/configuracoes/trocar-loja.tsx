/*
 * Moves this computer to another store with a supervisor, a password, a back office address and a
 * pairing code, sent together to trocarDeLoja. When dados brings impediments the panel only lists
 * them, with neither fields nor confirm button. Otherwise the button and Enter in the code field,
 * the last one, both lead to troca.confirmar. The password and the busy flags belong to useTroca;
 * the other values live in this component.
 */
import { useEffect, useState } from 'react';
import { Botao, Campo, Faixa } from '../kit';
import { usePrograma } from '../programa/programa';
import { MolduraDaTroca, type PropsPainelDeTroca, useTroca } from './painel-de-troca';

export function PainelTrocarLoja({ dados, onVoltar, onFechar }: PropsPainelDeTroca) {
  const { pdv } = usePrograma();
  const [fiscal, setFiscal] = useState('');
  // Filled with the suggested address once identidade.estado answers. If that call fails the field
  // stays as it is and no message appears; the address can still be typed, and unlike the other
  // fields this one isn't marked as required.
  const [urlRetaguarda, setUrlRetaguarda] = useState('');
  const [codigo, setCodigo] = useState('');
  const troca = useTroca(senha => pdv.conexao.trocarDeLoja({ fiscal, senha, urlRetaguarda, codigo }));
  // One impediment is enough. The form is left out rather than disabled, so Enter can't confirm
  // either. The texts serve as list keys below and must differ from each other. A missing
  // supervisor (temFiscal false) is milder: it adds a warning but leaves the form and the button
  // in place.
  const impedida = dados.impedimentos.length > 0;

  // The update is given as a function so that it sees the field as it is when the answer arrives.
  // A value captured when the effect ran would still be empty, and the suggestion would replace an
  // address typed during the wait.
  useEffect(() => {
    // What was typed meanwhile stays.
    pdv.identidade.estado().then(
      ({ urlRetaguardaSugerida }) => setUrlRetaguarda(digitada => digitada || urlRetaguardaSugerida),
      () => {},
    );
  }, [pdv]);

  return (
    <MolduraDaTroca
      titulo="Trocar de loja"
      troca={troca}
      onVoltar={onVoltar}
      onFechar={onFechar}
      principal={
        !impedida && (
          <Botao tipo="primario" largo disabled={troca.trocando} onClick={troca.confirmar}>
            {troca.trocando ? 'Trocando...' : 'Trocar de loja'}
          </Botao>
        )
      }
    >
      <p>
        Hoje: <strong>{dados.empresa || dados.loja || 'empresa não identificada'}</strong> ({dados.terminal}).
      </p>
      {impedida ? (
        <Faixa tom="alerta">
          <strong className="marcador">Não dá para trocar agora</strong>
          <ul className="conexao-impedimentos">
            {dados.impedimentos.map(impedimento => (
              <li key={impedimento}>{impedimento}</li>
            ))}
          </ul>
        </Faixa>
      ) : (
        <>
          <Faixa tom="informacao">
            Trocar apaga deste computador os produtos, clientes, operadores e dados fiscais da empresa atual e
            baixa os da nova. As vendas antigas, que já foram enviadas, continuam guardadas. O programa fecha
            e abre de novo.
          </Faixa>
          {!dados.temFiscal && (
            <Faixa tom="alerta">
              Nenhum fiscal com senha foi baixado neste computador. Sincronize (Ctrl+F9) antes de trocar.
            </Faixa>
          )}
          <fieldset ref={troca.campos} className="conexao-campos" disabled={troca.parada} data-sem-codigo>
            <Campo
              rotulo="Fiscal ou administrador"
              medida="denso"
              placeholder="e-mail, código ou nome"
              required
              autoFocus
              valor={fiscal}
              aoMudar={setFiscal}
            />
            <Campo
              rotulo="Senha dele"
              medida="denso"
              type="password"
              required
              valor={troca.senha}
              aoMudar={troca.setSenha}
            />
            <Campo
              rotulo="Endereço da retaguarda"
              medida="denso"
              className="inteiro"
              valor={urlRetaguarda}
              aoMudar={setUrlRetaguarda}
            />
            <Campo
              rotulo="Código de pareamento da outra loja"
              medida="denso"
              className="conexao-codigo"
              placeholder="ABC-123"
              required
              valor={codigo}
              aoMudar={texto => setCodigo(texto.toUpperCase())}
              aoEnter={troca.confirmar}
            />
            <p className="ajuda">
              Gerado na retaguarda da outra empresa, em Caixas. O código vale por poucos minutos e só funciona
              uma vez.
            </p>
          </fieldset>
        </>
      )}
    </MolduraDaTroca>
  );
}
