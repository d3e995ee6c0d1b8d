import type { EntradaPrecadastro, Resposta, SessaoOperador } from '../../../compartilhado/api';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';

/**
 * Registers a weighed product on the spot when a scale label carries a code that the catalogue doesn't know
 * yet, so that the queue needn't wait. The back office reviews it afterwards.
 */
export class ServicoPrecadastro {
  constructor(
    private readonly banco: Banco,
    private readonly sessao: { atual(): SessaoOperador | null },
    private readonly fila: Pick<ServicoFilaEnvio, 'enfileirar'>,
    /** The tax rule of the company's default category for weighed products. */
    private readonly repositorioFiscal: { snapshotPesavelPadrao(): object | null },
  ) {}

  disponivel(): { pode: boolean; motivo: string | null } {
    if (!this.sessao.atual()?.operador.podePrecadastrarPesavel) {
      return { pode: false, motivo: 'Você não tem permissão para cadastrar produto no caixa.' };
    }
    if (!this.repositorioFiscal.snapshotPesavelPadrao()) {
      return {
        pode: false,
        motivo:
          'A empresa ainda não escolheu a categoria fiscal padrão dos pesáveis. Configure em Configurações > Balanças.',
      };
    }
    return { pode: true, motivo: null };
  }

  criar(entrada: EntradaPrecadastro): Resposta<{ produtoId: string; descricao: string }> {
    const { pode, motivo } = this.disponivel();
    if (!pode) return { ok: false, erro: motivo ?? 'Pré-cadastro indisponível.' };
    const { codigoBalanca, precoVendaCentavos } = entrada;
    const descricao = entrada.descricao.trim();
    const erro = this.erroDaEntrada(codigoBalanca, descricao, precoVendaCentavos);
    if (erro) return { ok: false, erro };

    const produtoId = uuidV7();
    const criadoEm = agoraIso();
    emTransacao(this.banco, () => {
      // The negative code collides with no real one, and shows where the product came from.
      preparar(
        this.banco,
        `insert into produto (id, codigo, descricao, descricao_reduzida, unidade_sigla, permite_fracao,
           preco_venda_centavos, pesavel, codigo_balanca, fiscal_snapshot_json, precadastrado, atualizado_em)
         values (?, ?, ?, ?, 'KG', 1, ?, 1, ?, ?, 1, ?)`,
      ).run(
        produtoId,
        -codigoBalanca,
        descricao,
        descricao.slice(0, 40),
        precoVendaCentavos,
        codigoBalanca,
        JSON.stringify(this.repositorioFiscal.snapshotPesavelPadrao()),
        criadoEm,
      );
      this.fila.enfileirar('PRODUTO_PRECADASTRADO', {
        id: produtoId,
        codigoBalanca,
        descricao,
        precoVendaCentavos,
        operadorId: this.sessao.atual()?.operador.id ?? null,
        criadoEm,
      });
    });
    return { ok: true, dados: { produtoId, descricao } };
  }

  private erroDaEntrada(codigoBalanca: number, descricao: string, preco: number): string | null {
    if (descricao.length < 3) return 'Descreva o produto com pelo menos 3 letras';
    if (!(Number.isSafeInteger(preco) && preco > 0)) return 'Informe o preço por quilo';
    if (!(Number.isSafeInteger(codigoBalanca) && codigoBalanca > 0)) return 'Código de balança inválido';
    // A product made here earlier may have got another scale code since, and still hold this negative code.
    const dono = preparar<{ descricao: string }>(
      this.banco,
      'select descricao from produto where codigo_balanca = ? or codigo = ? limit 1',
    ).get(codigoBalanca, -codigoBalanca);
    return dono ? `O código ${codigoBalanca} já é de ${dono.descricao}.` : null;
  }
}
