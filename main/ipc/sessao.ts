import type { ServicoSessao } from '../servicos/operadores/sessao';
import { esperarComTeto } from '../util/tempo-limite';
import type { Tratadores } from './contrato';
import { comoTexto } from './identidade';

const ESPERA_PELO_CATALOGO_MS = 3000;

export interface ContextoDaSessao {
  sessao: ServicoSessao;
  /** Only on a counter, whose operators come from the store server. */
  catalogoBalcao: { sincronizar(): Promise<unknown> } | null;
  pedidos: { descartarEdicao(): Promise<unknown> };
}

export function tratadoresDaSessao(ctx: ContextoDaSessao): Tratadores<'sessao'> {
  const { sessao } = ctx;
  return {
    login: async (_, codigoOperador, pin) => {
      if (ctx.catalogoBalcao) {
        // Who was registered this morning can log in at once; without the server, the last load decides.
        await esperarComTeto(ctx.catalogoBalcao.sincronizar(), ESPERA_PELO_CATALOGO_MS);
      }
      return sessao.entrar(codigoOperador, pin);
    },
    atual: () => sessao.atual(),
    encerrar: async () => {
      await ctx.pedidos.descartarEdicao();
      sessao.encerrar();
      return { ok: true, dados: null };
    },
    // The clock of the hold is not the page's to set.
    conferirPin: (_, pin) => sessao.conferirPinDoOperador(comoTexto(pin)),
    inatividade: () => sessao.inatividade(),
    registrarInatividade: (_, { ultimoUso, bloqueada }) =>
      sessao.registrarInatividade({ ultimoUso: Number(ultimoUso), bloqueada: bloqueada === true }),
  };
}
