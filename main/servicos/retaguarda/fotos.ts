import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { pedirRetaguarda } from '../ligacao-retaguarda/transporte';

const TAMANHO_MAXIMO_BYTES = 2 * 1024 * 1024;
/** A photo never holds the screen. */
const TEMPO_LIMITE_MS = 6000;

export interface DependenciasFotoProduto extends AcessoRetaguarda {
  banco: Banco;
}

interface Foto {
  mime_type: string;
  conteudo: Buffer;
}

/** Photos of products, each fetched when it is first asked for. Without one the screen shows an initial. */
export class ServicoFotoProduto {
  /** Not asked for again in this run: the sale must not wait for the same failure at every scan. */
  private readonly semSucesso = new Set<string>();

  constructor(private readonly deps: DependenciasFotoProduto) {}

  /** As a data URL. Never fails for want of a network or a photo. */
  async doProduto(produtoId: string): Promise<string | null> {
    const { banco } = this.deps;
    const sql = 'SELECT foto_chave FROM produto WHERE id = ?';
    const chave = preparar<{ foto_chave: string | null }>(banco, sql).get(produtoId)?.foto_chave;
    if (!chave) return null;
    const guardada = this.doCache(chave);
    if (guardada || this.semSucesso.has(chave)) return guardada;
    const baixada = await this.baixar(chave);
    if (!baixada) this.semSucesso.add(chave);
    return baixada;
  }

  esquecerFalhas(): void {
    this.semSucesso.clear();
  }

  private doCache(chave: string): string | null {
    const sql = 'SELECT mime_type, conteudo FROM foto_cache WHERE chave = ?';
    const foto = preparar<Foto>(this.deps.banco, sql).get(chave);
    return foto ? paraDataUrl(foto) : null;
  }

  private async baixar(chave: string): Promise<string | null> {
    const [urlBase, token] = [this.deps.urlRetaguarda(), this.deps.token()];
    if (!urlBase || !token) return null;
    try {
      const { ok, cabecalhos, bytes } = await pedirRetaguarda({
        urlBase,
        token,
        rota: `/api/pdv/produtos/foto/${encodeURIComponent(chave)}`,
        cabecalhos: { Accept: 'image/*' },
        tempoLimiteMs: TEMPO_LIMITE_MS,
        maiorRespostaBytes: TAMANHO_MAXIMO_BYTES,
      });
      const foto = { mime_type: cabecalhos.get('content-type') ?? 'image/jpeg', conteudo: bytes };
      if (!ok || bytes.length === 0 || !foto.mime_type.startsWith('image/')) return null;
      this.guardar(chave, foto);
      return paraDataUrl(foto);
    } catch {
      return null;
    }
  }

  private guardar(chave: string, { mime_type, conteudo }: Foto): void {
    preparar(
      this.deps.banco,
      `INSERT INTO foto_cache (chave, mime_type, conteudo, tamanho, baixada_em) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (chave) DO UPDATE SET mime_type = excluded.mime_type, conteudo = excluded.conteudo,
         tamanho = excluded.tamanho, baixada_em = excluded.baixada_em`,
    ).run(chave, mime_type, conteudo, conteudo.length, agoraIso());
  }
}

function paraDataUrl({ mime_type, conteudo }: Foto): string {
  return `data:${mime_type};base64,${conteudo.toString('base64')}`;
}
