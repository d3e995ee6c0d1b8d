import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CadernetaCliente, Finalizadora, TituloCaderneta } from '../../compartilhado/api';
import { formatarReais, lerValorEmCentavos, paraCampoDecimal } from '../../compartilhado/dinheiro';
import {
  Acoes,
  Botao,
  Campo,
  Faixa,
  FaixaDeErro,
  Overlay,
  Selecao,
  semDobrada,
  TECLA_DOBRADA_MS,
} from '../kit';
import { pareceCodigo } from '../programa/codigo-lido';
import { mesmaTela } from '../programa/mesma-tela';
import { type Resultado, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { ehPixDinamico } from './formas';
import './receber-crediario.css';

interface PropsReceberCrediario {
  clienteId: string;
  clienteNome: string;
  finalizadoras: Finalizadora[];
  sessaoCaixaId: string | null;
  onRecebido: (texto: string) => void;
  onFechar: () => void;
}

const comEncargos = (titulos: TituloCaderneta[]) =>
  titulos.reduce((soma, { saldoCentavos, encargosCentavos }) => soma + saldoCentavos + encargosCentavos, 0);

export function ReceberCrediario(props: PropsReceberCrediario) {
  const { clienteId, sessaoCaixaId } = props;
  const p = usePrograma();
  const { pdv } = p;
  const umaPorVez = useUmaPorVez();
  // A PIX that the bank charges would count as received without any charge.
  const formas = props.finalizadoras.filter(forma => forma.tipo !== 'PRAZO' && !ehPixDinamico(forma));
  const [caderneta, setCaderneta] = useState<CadernetaCliente | null>(null);
  const [carregando, setCarregando] = useState(true);
  const [erro, setErro] = useState<string | null>(null);
  const [escolhidos, setEscolhidos] = useState<string[]>([]);
  const [valor, setValor] = useState('');
  const [formaId, setFormaId] = useState(
    () => (formas.find(({ tipo }) => tipo === 'DINHEIRO') ?? formas[0])?.id ?? '',
  );
  const [gravando, setGravando] = useState(false);
  /** It may have been settled: only the same receipt can be sent again. */
  const [semResposta, setSemResposta] = useState(false);
  // Whatever is tried again, the back office settles it once; another amount is another receipt.
  const chaveIdempotencia = useRef<string | null>(null);
  /** Until then an Enter was for the wait: it would receive a debt that nobody has read yet. */
  const lidaEm = useRef(0);
  /** Somebody has typed or chosen since, or ahead. */
  const mudou = useRef(false);
  const outro =
    <T,>(mudar: (valor: T) => void) =>
    (valor: T) => {
      chaveIdempotencia.current = null;
      mudou.current = true;
      mudar(valor);
    };
  const mudarValor = (texto: string) => {
    outro(setValor)(texto);
    // A scanned code goes through the field, and leaves it as it was.
    if (pareceCodigo(valor) && texto === valorDaDivida) mudou.current = false;
  };

  // In the same redraw: the amount may be typed already.
  useLayoutEffect(() => {
    let aberto = true;
    const pedidaEm = Date.now();
    const consultar = async () => {
      const resposta = await pdv.crediario
        .consultar(clienteId)
        .catch(falha => ({ erro: textoDaFalha(falha) }));
      if (!aberto) return;
      const agora = Date.now();
      if (agora - pedidaEm > TECLA_DOBRADA_MS) lidaEm.current = agora + TECLA_DOBRADA_MS;
      // The next key finds the field.
      flushSync(() => {
        setCarregando(false);
        if ('erro' in resposta) return setErro(resposta.erro);
        setCaderneta(resposta);
        setEscolhidos(resposta.titulos.map(({ id }) => id));
        setValor(paraCampoDecimal(comEncargos(resposta.titulos)));
      });
    };
    void comTeclasParaDepois(p, consultar, {
      eraParaEla: mesmaTela(p),
      escolher: semDobrada(['Enter']),
      aoDesistir: () => false,
    });
    return () => {
      aberto = false;
    };
  }, [clienteId, p, pdv]);

  const valorDaDivida = caderneta && paraCampoDecimal(comEncargos(caderneta.titulos));
  const recusar = (texto: string) => {
    setErro(texto);
    return texto;
  };
  const receber = () => umaPorVez(registrar);
  const registrar = async (): Resultado => {
    if (!caderneta) return null;
    const valorCentavos = lerValorEmCentavos(valor) ?? 0;
    if (valorCentavos <= 0) return recusar('Informe quanto o cliente está pagando.');
    if (escolhidos.length === 0) return recusar('Escolha ao menos um título.');
    if (!formaId) return recusar('Escolha a forma de pagamento.');
    setGravando(true);
    setErro(null);
    chaveIdempotencia.current ??= crypto.randomUUID();
    const resposta = await pdv.crediario
      .receber({
        clienteId: caderneta.clienteId,
        tituloIds: escolhidos,
        valorRecebidoCentavos: valorCentavos,
        descontoCentavos: 0,
        pagamentos: [{ finalizadoraId: formaId, valorCentavos }],
        sessaoCaixaId,
        clienteNome: caderneta.nome,
        chaveIdempotencia: chaveIdempotencia.current,
      })
      .catch(falha => ({ ok: false, erro: textoDaFalha(falha) }) as const);
    setGravando(false);
    if (!resposta.ok) {
      setSemResposta('talvezFeito' in resposta);
      return recusar(resposta.erro || 'Não foi possível registrar.');
    }
    const { trocoCentavos, aviso } = resposta;
    const textos = [`Recebido ${formatarReais(valorCentavos)} de ${caderneta.nome}.`];
    if (trocoCentavos > 0) textos.push(`Troco ${formatarReais(trocoCentavos)}.`);
    if (aviso) textos.push(`ATENÇÃO: ${aviso}`);
    props.onRecebido(textos.join(' '));
    props.onFechar();
    return null;
  };
  // The answer must find somebody: closed meanwhile, the same money could be taken twice.
  const fechar = () => {
    if (!gravando) props.onFechar();
  };

  const travado = gravando || semResposta;

  return (
    <Overlay titulo={`Receber de ${props.clienteNome}`} largura={720} aoFechar={fechar}>
      {carregando && <p className="crediario-carregando">Consultando a caderneta...</p>}
      <FaixaDeErro>{erro}</FaixaDeErro>
      {caderneta && (
        <>
          <p className="crediario-deve">
            Deve hoje: <strong>{formatarReais(caderneta.saldoDevedorCentavos)}</strong>
          </p>
          {caderneta.titulos.length === 0 ? (
            <Faixa>Este cliente não tem nada em aberto.</Faixa>
          ) : (
            <Titulos
              titulos={caderneta.titulos}
              escolhidos={escolhidos}
              travados={travado}
              onMudar={outro(setEscolhidos)}
            />
          )}
          <div className="crediario-campos">
            <Campo
              id="valor-crediario"
              rotulo="Valor recebido (R$)"
              medida="grande"
              direita
              inputMode="decimal"
              autoFocus
              valor={valor}
              readOnly={travado}
              aoMudar={mudarValor}
              aoEnter={() => (mudou.current || Date.now() >= lidaEm.current) && receber()}
              substituir
            />
            <Selecao
              id="forma-crediario"
              rotulo="Forma de pagamento"
              medida="grande"
              valor={formaId}
              opcoes={formas.map(({ id, nome }) => ({ valor: id, texto: nome }))}
              disabled={travado}
              aoMudar={outro(setFormaId)}
            />
          </div>
          <Resumo titulos={caderneta.titulos} escolhidos={escolhidos} valor={valor} />
        </>
      )}
      <Acoes>
        {caderneta && (
          <Botao
            largo
            tipo="primario"
            tecla={gravando ? undefined : 'Enter'}
            disabled={gravando}
            onClick={receber}
          >
            {gravando ? 'Gravando...' : semResposta ? 'Perguntar de novo' : 'Receber'}
          </Botao>
        )}
        <Botao tecla="Esc" disabled={gravando} onClick={fechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

interface PropsTitulos {
  titulos: TituloCaderneta[];
  escolhidos: string[];
  travados: boolean;
  onMudar: (escolhidos: string[]) => void;
}

function Titulos({ titulos, escolhidos, travados, onMudar }: PropsTitulos) {
  const alternar = (id: string) =>
    !travados &&
    onMudar(escolhidos.includes(id) ? escolhidos.filter(outro => outro !== id) : [...escolhidos, id]);
  return (
    <div className="crediario-titulos">
      <table className="tabela">
        <thead>
          <tr>
            <th aria-label="Escolhido" />
            <th>Título</th>
            <th>Vencimento</th>
            <th className="direita">Saldo</th>
            <th className="direita">Juros</th>
          </tr>
        </thead>
        <tbody>
          {titulos.map(titulo => (
            <tr key={titulo.id} onClick={() => alternar(titulo.id)}>
              <td className="marcar">
                <input
                  type="checkbox"
                  aria-label={`Título ${titulo.numero}`}
                  checked={escolhidos.includes(titulo.id)}
                  disabled={travados}
                  onClick={evento => evento.stopPropagation()}
                  onChange={() => alternar(titulo.id)}
                />
              </td>
              <td>
                {titulo.numero}
                {titulo.descricao && <small className="abaixo">{titulo.descricao}</small>}
              </td>
              <td>
                {titulo.vencimento}
                {titulo.diasAtraso > 0 && <strong> ({titulo.diasAtraso}d)</strong>}
              </td>
              <td className="direita forte">{formatarReais(titulo.saldoCentavos)}</td>
              <td className="direita">
                {titulo.encargosCentavos === 0 ? '-' : formatarReais(titulo.encargosCentavos)}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function Resumo({
  titulos,
  escolhidos,
  valor,
}: Pick<PropsTitulos, 'titulos' | 'escolhidos'> & { valor: string }) {
  const total = comEncargos(titulos.filter(({ id }) => escolhidos.includes(id)));
  const falta = total - (lerValorEmCentavos(valor) ?? 0);
  return (
    <div>
      <p className="crediario-resumo">
        {`Escolhido: ${formatarReais(total)}${falta > 0 ? ` · Fica devendo: ${formatarReais(falta)}` : ''}`}
      </p>
      <p className="crediario-dica">
        Pode receber valor quebrado: o que faltar continua na caderneta, dos títulos mais antigos para os mais
        novos.
      </p>
    </div>
  );
}
