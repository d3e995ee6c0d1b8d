/*
 * Dialog that links a registered customer to the sale, unlinks one, or takes a document just for
 * the note. The search field drives one consulta, which either searches by the term or, after
 * Enter on an empty field, pages through all customers. Keys also pass through a scan detector: a
 * scanned code links the customer it belongs to, or goes on to the program as a product. The
 * dialog does not change the sale itself; choices leave through onVincular and onDefinirCpf.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { Cliente } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { apenasDigitos, documentoValido } from '../../compartilhado/fiscal/documento';
import { Campo, classes, escrever, FaixaDeErro, Icone, manterFoco, Overlay } from '../kit';
import { MENOR_CODIGO_DE_BARRAS, useCodigoLido } from '../programa/codigo-lido';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { useConsulta } from './consulta';
import { BarraDePaginas, usePaginas } from './paginas';
import './consulta.css';

/** A whole CPF or CNPJ, right or wrong: the note's own check tells. */
const ehDocumento = (termo: string) =>
  /^[\d./-]+$/.test(termo) && [11, 14].includes(apenasDigitos(termo).length);

/**
 * A null clienteVinculadoId means that nobody is linked. Null is also how the callbacks undo:
 * onVincular(null) unlinks, and onDefinirCpf(null) is sent when the document field is blank.
 */
interface PropsOverlayClienteDaVenda {
  porCima?: boolean;
  clienteVinculadoId: string | null;
  enterVazioDesvincula: boolean;
  onFechar: () => void;
  onVincular: (clienteId: string | null) => void;
  onDefinirCpf: (documento: string | null) => void;
}

export function OverlayClienteDaVenda(props: PropsOverlayClienteDaVenda) {
  const { clienteVinculadoId, enterVazioDesvincula, onVincular, onDefinirCpf } = props;
  const p = usePrograma();
  const { catalogo } = p.pdv;
  const [termo, setTermo] = useState('');
  const [documento, setDocumento] = useState('');
  const [listaCompleta, setListaCompleta] = useState(false);
  const paginas = usePaginas();
  const campoTermo = useRef<HTMLInputElement>(null);
  // Both must hold for a blank Enter to unlink. With nobody linked it opens the full list, even
  // when enterVazioDesvincula is set.
  const enterTira = enterVazioDesvincula && clienteVinculadoId !== null;

  // The key names the question being asked. Its first word keeps the modes apart: typing "1 20"
  // gives "busca 1 20", never the "lista 1 20" of a page.
  const consulta = useConsulta<Cliente>({
    chave: listaCompleta ? `lista ${paginas.pagina} ${paginas.porPagina}` : `busca ${termo}`,
    pausaMs: 0,
    async buscar() {
      if (listaCompleta) {
        const { clientes, total } = await catalogo.listarClientes(paginas.pagina, paginas.porPagina);
        return { linhas: clientes, total };
      }
      // The search is not paged, so its total is just the rows that came.
      const linhas = await catalogo.buscarClientes(termo);
      return { linhas, total: linhas.length };
    },
  });

  // Also of a registered customer, who may want nothing but the number on the note.
  const soNaNota = ehDocumento(termo.trim());

  // With the full list open the term is blank, yet Enter must pick the highlighted row, so
  // listaCompleta is tested before the blank cases. The choice may bring no customer, and then
  // nothing is linked.
  const enter = () => {
    if (termo.trim() !== '' || listaCompleta) {
      void consulta.escolher(cliente => cliente && onVincular(cliente.id));
    } else if (enterTira) {
      onVincular(null);
    } else {
      paginas.irPara(1);
      setListaCompleta(true);
    }
  };
  /** A customer's card, or a product that the cashier scans on with. */
  const receberLido = async (codigo: string) => {
    // The scanner types into this field, so its code is taken out of the term: "ana7891000100100"
    // goes back to "ana". This comes before the lookup, so the field does not wait for the answer.
    setTermo(termo.replace(codigo, ''));
    // The search takes part of a document for the whole: a short barcode is in somebody's.
    const cliente = (await catalogo.buscarClientes(codigo)).find(
      achado => String(achado.codigo) === codigo || apenasDigitos(achado.cpfCnpj ?? '') === codigo,
    );
    // Only an exact customer code or document counts as a card. Everything else is handed on as a
    // product.
    if (cliente) onVincular(cliente.id);
    else p.receberCodigoLido(codigo);
  };
  const codigoLido = useCodigoLido();
  const tecla = (evento: KeyboardEvent) => {
    const { key, repeat } = evento;
    // Called for every key, before the branches, so that the detector sees the whole run of keys
    // and not just the Enter that ends it.
    const codigo = codigoLido(evento);
    if (key === 'Enter') {
      // A code that is too short, or a valid CPF or CNPJ, is treated as typed text: the return
      // skips preventDefault and Enter goes its ordinary way.
      if (codigo.length < MENOR_CODIGO_DE_BARRAS || documentoValido(codigo)) return;
      void p.executar(() => comTeclasParaDepois(p, () => receberLido(codigo)));
    } else if (key === 'ArrowDown') consulta.destacar(consulta.destaque + 1);
    else if (key === 'ArrowUp') consulta.destacar(consulta.destaque - 1);
    else if (key === 'PageDown' && listaCompleta) paginas.virar(1, consulta.total);
    else if (key === 'PageUp' && listaCompleta) paginas.virar(-1, consulta.total);
    else if (key !== 'Delete') return;
    else if (!repeat) onVincular(null);
    // Reached only by keys handled here; others returned above and still edit the text. Delete
    // therefore never erases a character in this field, and holding it down unlinks once, because
    // repeats end here without a call.
    evento.preventDefault();
  };

  return (
    <Overlay
      titulo="Cliente da venda"
      aoFechar={props.onFechar}
      classeFundo={props.porCima ? 'por-cima' : undefined}
      className="consulta"
    >
      <Campo
        ref={campoTermo}
        className="consulta-termo"
        rotulo="Nome, documento ou código"
        autoFocus
        valor={termo}
        aoMudar={texto => {
          // Any typing leaves the full list for the search, and the page goes back to 1 so that
          // the next listing does not open in the middle.
          setTermo(texto);
          setListaCompleta(false);
          paginas.irPara(1);
        }}
        aoEnter={enter}
        onKeyDown={tecla}
      />
      {consulta.linhas.length > 0 ? (
        <ListaDeClientes
          clientes={consulta.linhas}
          destaque={consulta.destaque}
          resposta={consulta.de}
          onVincular={onVincular}
        />
      ) : (
        <p className="consulta-vazia">
          {!consulta.emDia ? (
            <span className="consulta-procurando">Procurando...</span>
          ) : listaCompleta ? (
            'Nenhum cliente cadastrado.'
          ) : enterTira ? (
            'Enter em branco tira o cliente do orçamento. Digite para buscar outro.'
          ) : (
            <>
              {termo.trim().length > 1 && (
                <strong>
                  Nenhum cliente para "{termo}".{soNaNota && ' Tab: CPF só na nota.'}
                </strong>
              )}
              Digite ao menos 2 caracteres para buscar, ou dê Enter para listar todos.
            </>
          )}
        </p>
      )}
      {listaCompleta && (
        <BarraDePaginas
          paginas={paginas}
          total={consulta.total}
          nome="clientes"
          aoMudarTamanho={() => campoTermo.current?.focus()}
        />
      )}
      <footer className="consulta-pe">
        <Campo
          className="consulta-documento"
          rotulo="CPF ou CNPJ na nota (sem cadastro)"
          medida="denso"
          data-sem-codigo={documentoValido(documento) ? undefined : true}
          valor={documento}
          aoMudar={setDocumento}
          onFocus={({ target }) => {
            // Copies the document from the search field only when that is a whole one and nothing
            // is here yet, so coming back to the field does not overwrite what was typed.
            if (!soNaNota || documento !== '') return;
            escrever(target, termo.trim());
            // Once it is there: whoever types it again replaces it.
            target.select();
          }}
          aoEnter={() => onDefinirCpf(documento.trim() === '' ? null : documento)}
        />
        <div className="consulta-ajuda">
          {clienteVinculadoId && (
            <strong>
              <Icone nome="certo" tamanho={20} />
              Cliente vinculado nesta venda
            </strong>
          )}
          <span>
            {enterVazioDesvincula
              ? 'Enter em branco tira o cliente. Enter com nome vincula. Del desvincula. Esc fecha.'
              : 'Enter vincula, Del desvincula, Esc fecha.'}
          </span>
        </div>
      </footer>
      <FaixaDeErro>{consulta.erro}</FaixaDeErro>
    </Overlay>
  );
}

/**
 * destaque is an index into clientes. resposta tells one answer from the next, even when the
 * highlight stays on the same row.
 */
interface PropsListaDeClientes {
  clientes: Cliente[];
  destaque: number;
  resposta: string | null;
  onVincular: (clienteId: string) => void;
}

function ListaDeClientes({ clientes, destaque, resposta, onVincular }: PropsListaDeClientes) {
  const corpo = useRef<HTMLTableSectionElement>(null);
  // A new answer starts at its first row.
  useLayoutEffect(() => {
    // With no such row the optional chaining does nothing. 'nearest' scrolls only when the row is
    // out of sight, so the list stays still while the highlight moves within view.
    corpo.current?.rows[destaque]?.scrollIntoView({ block: 'nearest' });
  }, [destaque, resposta]);
  // The negative tabIndex keeps the list out of the Tab order, so Tab from the search field does
  // not stop on it on the way to the document.
  return (
    <section className="consulta-lista" aria-label="Clientes" tabIndex={-1} onMouseDown={manterFoco}>
      <table className="tabela">
        <tbody ref={corpo}>
          {clientes.map((cliente, i) => (
            <tr
              key={cliente.id}
              className={classes(i === destaque && 'escolhida')}
              aria-selected={i === destaque}
              onClick={() => onVincular(cliente.id)}
            >
              <td className="destaque consulta-nome">
                {cliente.nome}
                {cliente.crediarioBloqueado && <b className="consulta-bloqueado"> (crediário bloqueado)</b>}
              </td>
              <td className="quieto direita">
                limite {formatarReais(cliente.limiteCreditoCentavos)} | disponível{' '}
                {formatarReais(cliente.limiteDisponivelCentavos)}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}
