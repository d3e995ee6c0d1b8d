/*
 * Lets somebody choose the role of this computer and shows what that role needs. A server displays
 * the address and key to be used elsewhere; other roles get fields for the address and key of
 * their server. `config` says which roles are possible and what is stored, while `rede.formulario`
 * holds the choice being edited, so picking a role swaps the lower half before anything is saved.
 */
import type { ConfigRedeComPendencias } from '../../compartilhado/api';
import { Campo, Faixa } from '../kit';
import { papeisPossiveis } from './formulario-rede';
import type { RedeLoja } from './use-rede-loja';

interface PropsPapelNaRede {
  rede: RedeLoja;
  config: ConfigRedeComPendencias;
}

/** What this computer is in the store, and whom it speaks to. */
export function PapelNaRede({ rede, config }: PropsPapelNaRede) {
  const { formulario, mudar } = rede;
  // A fixed counter gets a notice in place of the radio buttons, since its role is not chosen
  // here. For the others the choices come from `papeisPossiveis(config)`, which may leave just
  // one.
  return (
    <>
      {config.balcaoFixo ? (
        <Faixa>
          Este computador é um <strong>balcão da loja</strong>: monta os orçamentos e manda para o caixa do
          balcão, de onde também vêm os produtos, os clientes e os operadores.
        </Faixa>
      ) : (
        <fieldset className="rede-papeis">
          <legend>Este computador é</legend>
          {papeisPossiveis(config).map(({ valor, titulo, texto }) => (
            <label key={valor} className="rede-papel">
              <input
                type="radio"
                name="papel-na-rede"
                checked={formulario.papel === valor}
                onChange={() => mudar({ papel: valor })}
              />
              <span>
                <strong>{titulo}</strong>
                <small>{texto}</small>
              </span>
            </label>
          ))}
        </fieldset>
      )}
      {formulario.papel === 'SERVIDOR' ? (
        <ComoChegarAqui config={config} />
      ) : (
        <CaixaServidor rede={rede} config={config} />
      )}
    </>
  );
}

/**
 * The key comes from `config` and not from the form, so before there is one the panel asks for a
 * save instead. Local addresses are joined for reading: two entries A and B give "A ou B", and an
 * empty list gives "", which falls back to "deste computador".
 */
function ComoChegarAqui({ config: { chave, enderecosLocais } }: Pick<PropsPapelNaRede, 'config'>) {
  return (
    <Faixa className="rede-endereco">
      {chave ? (
        <>
          Nos balcões e nos outros caixas, informe o nome do computador ou o endereço{' '}
          <strong>{enderecosLocais.join(' ou ') || 'deste computador'}</strong> e a chave{' '}
          <strong>{chave}</strong>.
        </>
      ) : (
        'Grave para gerar a chave da loja. Depois ela aparece aqui, com o endereço deste computador.'
      )}
      <small>
        Na primeira vez o Windows pode perguntar se libera o PDV na rede: responda que sim, na rede privada.
      </small>
    </Faixa>
  );
}

/**
 * The key and the counter name are turned to capitals as they are typed, so "abc1" enters the form
 * as "ABC1"; the address goes in unchanged. Only a fixed counter has a name to fill in.
 */
function CaixaServidor({ rede: { formulario, mudar }, config }: PropsPapelNaRede) {
  // The pending count belongs to the `config` passed in, so the warning changes only when a new
  // one arrives, not as each DAV is delivered.
  const { balcaoFixo, davsPendentes } = config;
  return (
    <>
      <Campo
        rotulo={`Nome do computador ou IP do caixa ${balcaoFixo ? 'do balcão' : 'servidor'}`}
        medida="denso"
        placeholder="CAIXA-LOJA ou 192.168.0.10"
        valor={formulario.endereco}
        aoMudar={endereco => mudar({ endereco })}
      />
      <p className="ajuda">
        Pode ser o nome do computador (ex.: CAIXA-LOJA ou CAIXA-LOJA:7410) ou o IP. Pelo nome, a ligação
        continua valendo quando o roteador troca o IP. Sem a porta, vale a 7410.
      </p>
      <Campo
        rotulo="Chave da loja"
        medida="denso"
        className="rede-chave"
        placeholder="aparece no caixa servidor"
        valor={formulario.chave}
        aoMudar={chave => mudar({ chave: chave.toUpperCase() })}
      />
      {balcaoFixo && (
        <Campo
          rotulo="Nome deste balcão"
          medida="denso"
          valor={formulario.nome}
          aoMudar={nome => mudar({ nome: nome.toUpperCase() })}
        />
      )}
      {davsPendentes > 0 && (
        <Faixa tom="alerta">
          {davsPendentes} DAV(s) gravados aqui ainda não chegaram ao caixa. Eles seguem sozinhos quando a rede
          voltar.
        </Faixa>
      )}
    </>
  );
}
