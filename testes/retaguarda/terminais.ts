import { randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import { type Familia, type Pedido, Recusa, type TerminalPareado } from './servidor';

/** Each serves one pairing. The command `codigo` makes more of them. */
export const CODIGO_DE_PAREAMENTO = 'LOJA-1234';
export const CODIGO_DA_OUTRA_EMPRESA = 'OUTRA-5678';

const EMPRESAS = {
  'org-1': {
    nomeLoja: 'Mercado de teste',
    nomeOrganizacao: 'Mercado de teste Ltda.',
    cnpj: '11.222.333/0001-81',
  },
  'org-2': { nomeLoja: 'Outro mercado', nomeOrganizacao: 'Outro mercado Ltda.', cnpj: '11.444.777/0001-61' },
} as const;
type Empresa = keyof typeof EMPRESAS;

/** The registers that this back office knows, by their device token. */
export class Terminais implements Familia {
  /** One register is paired from the start, so that a test need not pair. */
  readonly token = 'token-do-caixa-1';
  revogado = false;
  /** Laid over what the identity check answers. */
  cadastroExtra: Record<string, unknown> = {};
  /** Of a company's register, among those that it sent up. */
  maioresNumeros: (organizacaoId: string) => object = () => ({});
  private readonly codigos = new Map<string, Empresa>([
    [CODIGO_DE_PAREAMENTO, 'org-1'],
    [CODIGO_DA_OUTRA_EMPRESA, 'org-2'],
  ]);

  readonly abertas = ['POST /api/pdv/parear'];

  readonly rotas = {
    'POST /api/pdv/parear': ({ corpo }: Pedido) => {
      const codigo = String(corpo.codigo);
      const organizacaoId = this.codigos.get(codigo);
      if (!organizacaoId) throw new Recusa(404, 'Código de pareamento não encontrado ou já usado.');
      this.codigos.delete(codigo);
      const dispositivoId = randomUUID();
      // Tells whose it is, so that a terminal stays paired when this back office starts again.
      const token = `${organizacaoId}/${dispositivoId}`;
      const terminalId = terminalDe(organizacaoId);
      const numeros = this.maioresNumeros(organizacaoId);
      return { ...cadastro(organizacaoId), ...numeros, terminalId, dispositivoId, token };
    },
    'GET /api/pdv/terminal': ({ terminal }: Pedido) => ({
      ...cadastro(terminal!.organizacaoId as Empresa),
      ...this.cadastroExtra,
    }),
  };

  readonly comandos = {
    revogar: () => {
      this.revogado = !this.revogado;
      return this.revogado ? 'Caixa revogado.' : 'Caixa liberado de novo.';
    },
    codigo: (empresa: string) => `Código de pareamento: ${this.novoCodigo(empresa ? 'org-2' : 'org-1')}`,
  };

  novoCodigo(organizacaoId: Empresa = 'org-1'): string {
    const codigo = `LOJA-${randomUUID().slice(0, 6).toUpperCase()}`;
    this.codigos.set(codigo, organizacaoId);
    return codigo;
  }

  conferir(token: string, cabecalhos: IncomingHttpHeaders = {}): TerminalPareado {
    const [organizacaoId = '', dispositivoId = ''] =
      token === this.token ? ['org-1', 'dispositivo-1'] : token.split('/');
    if (!(organizacaoId in EMPRESAS)) throw new Recusa(401, 'Terminal não reconhecido.');
    if (this.revogado) throw new Recusa(403, 'Este caixa foi revogado na retaguarda.', { revogado: true });
    const declarada = cabecalhos['x-organizacao-id'];
    if (declarada && declarada !== organizacaoId) throw new Recusa(403, 'Este caixa é de outra empresa.');
    return { organizacaoId, terminalId: terminalDe(organizacaoId as Empresa), dispositivoId };
  }
}

const terminalDe = (organizacaoId: Empresa) => (organizacaoId === 'org-1' ? 'terminal-1' : 'terminal-2');

function cadastro(organizacaoId: Empresa) {
  const { cnpj, ...nomes } = EMPRESAS[organizacaoId];
  return {
    ...nomes,
    numeroCaixa: 1,
    nomeTerminal: 'CAIXA 01',
    serieNfce: 1,
    lojaId: organizacaoId === 'org-1' ? 'loja-1' : 'loja-2',
    organizacaoId,
    cnpjOrganizacao: cnpj,
    tetoSangriaCentavos: 50_000,
  };
}
