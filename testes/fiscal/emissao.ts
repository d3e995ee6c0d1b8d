/*
 * Joins a selling terminal to the real fiscal service, with a tax authority in memory as its
 * provider. The sale, the repository, the service and the authority share one clock, which moves
 * on only by real time and `avancar`. Package, credentials and number range are stored before the
 * service is built, and `vender` then takes a sale from entry to note.
 */
import { RepositorioFiscal, ServicoFiscal } from '../../main/servicos/fiscal';
import type { AmbienteFiscal } from '../../main/servicos/fiscal/pacote';
import type { OpcoesFiscais } from '../../main/servicos/fiscal/servico';
import { montarTerminal } from '../apoio/venda';
import { AutoridadeDeTeste } from '../sefaz/autoridade';
import { arquivoA1, emitirCertificado } from '../sefaz/certificados';
import { pacoteDeTeste, snapshotDeTeste } from './loja';

const SENHA = 'senha-do-a1';
/**
 * Made at the first use and kept for the module, so later terminals do not generate it again.
 */
let pfx: Buffer | undefined;

const certificado = () => {
  const titular = emitirCertificado({ nome: 'MERCADO MODELO:98765432000198' });
  return arquivoA1(titular, [titular], SENHA);
};

/** A terminal that sells and issues against an authority in memory; `relogio.avancar` moves both on. */
export function montarEmissao(
  opcoes: OpcoesFiscais & { ambiente?: AmbienteFiscal; sefazAdiantadaMs?: number } = {},
) {
  let adiantado = 0;
  const agora = () => new Date(Date.now() + adiantado);
  // The authority's clock may run ahead of the terminal's by a fixed gap, and `avancar` moves
  // both.
  const sefaz = new AutoridadeDeTeste(() => new Date(agora().getTime() + (opcoes.sefazAdiantadaMs ?? 0)));
  const papeis: { documento: string; texto: string }[] = [];
  const impressao = {
    guardar: (documento: string, texto: string) => void papeis.push({ documento, texto }),
    imprimir: async (_: string, texto: string) => texto,
  };
  // The terminal needs an emitter, and the fiscal service needs the terminal's database. The
  // emitter's closures break the circle: they look up `fiscal` at each call, and so also reach the
  // service that `religar` puts in its place.
  let fiscal: ServicoFiscal | undefined;
  const t = montarTerminal({
    impressao,
    agora,
    emissorFiscal: {
      registrarNaFila: dados => fiscal!.registrarNaFila(dados),
      emitir: dados => fiscal!.emitir(dados),
    },
  });
  t.forma('Dinheiro', 'DINHEIRO');
  t.produto(1, 1000, { fiscal_snapshot_json: snapshotDeTeste() });

  const repositorio = new RepositorioFiscal(t.banco, t.caminho, 'dispositivo', agora);
  const pacote = pacoteDeTeste({ ambiente: opcoes.ambiente ?? 'PRODUCAO' });
  repositorio.gravarPacote(pacote);
  pfx ??= certificado();
  repositorio.gravarCredenciais({
    ambiente: pacote.ambiente,
    pfxBase64: pfx.toString('base64'),
    senha: SENHA,
    idCsc: '1',
    tokenCsc: 'CSC-DE-TESTE',
    validoAte: '2049-01-01',
  });
  // The range belongs to the package's own environment, so both follow `opcoes.ambiente`.
  repositorio.gravarFaixa({ ambiente: pacote.ambiente, serie: 1, numeroInicial: 1, numeroFinal: 1000 });

  const identidade = { terminalId: 'terminal', token: () => 'token', urlRetaguarda: () => '' };
  // `opcoes` comes last and may replace the provider, the rhythm or the clock.
  const ligar = () =>
    new ServicoFiscal(t.banco, repositorio, impressao, identidade, {
      provedor: sefaz,
      ritmoAutomatico: false,
      agora,
      ...opcoes,
    });
  fiscal = ligar();
  const notas = fiscal.repositorioDeNotas();

  return {
    ...t,
    sefaz,
    repositorio,
    papeis,
    notas,
    // A getter, because a plain property would still hold the old service after `religar`.
    get fiscal() {
      return fiscal!;
    },
    /** As after a power cut: nothing of the old service is left but the database. */
    religar: () => {
      fiscal!.encerrar();
      fiscal = ligar();
    },
    avancar: (ms: number) => {
      adiantado += ms;
    },
    /** Paid in cash; answers what the sale told the operator, and the note. */
    async vender(entrada = '1') {
      t.venda.lancarEntrada(entrada);
      t.venda.adicionarPagamento({
        finalizadoraId: 'Dinheiro',
        valorCentavos: t.venda.estado().restanteCentavos,
      });
      // The payment above covers exactly what is due, so there is no change. A refusal throws, and
      // a sale without a note answers an empty `notaId`.
      const resposta = await t.venda.finalizar();
      if (!resposta.ok) throw new Error(resposta.erro);
      const { vendaId } = resposta.dados;
      return { ...resposta.dados, notaId: notas.porVenda(vendaId)?.id ?? '' };
    },
    // Replaces the terminal's own `fechar`: the service must stop before its database closes.
    fechar: () => {
      fiscal!.encerrar();
      t.fechar();
    },
  };
}

export type EmissaoDeTeste = ReturnType<typeof montarEmissao>;
