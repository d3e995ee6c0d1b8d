/*
 * Answers the screen's questions about this terminal from the shared context: its identity,
 * version, database and any interrupted sale. It also rewrites the demonstration catalogue, which
 * only a terminal of development origin may do.
 */
import type { Contexto } from '../contexto';
import { lerLojaDoDav } from '../servicos/documentos/loja-impressa';
import type { Tratadores } from './contrato';
import { protegido } from './protegido';

export function tratadoresDoApp(ctx: Contexto): Tratadores<'app'> {
  return {
    info: () => {
      const identidade = ctx.identidade.atual();
      // For the heading, a store name of nothing but blanks counts as missing: the name from
      // lerLojaDoDav comes next, and null if that is blank too.
      return {
        versao: ctx.versao,
        terminalId: identidade.terminalId,
        terminalNome: identidade.nomeTerminal,
        numeroCaixa: identidade.numeroCaixa,
        serieNfce: identidade.serieNfce,
        organizacaoId: identidade.organizacaoId,
        nomeOrganizacao: identidade.nomeOrganizacao,
        nomeLoja: identidade.nomeLoja,
        nomeLojaCabecalho: identidade.nomeLoja?.trim() || lerLojaDoDav(ctx.banco)?.nome.trim() || null,
        origemIdentidade: identidade.origem,
        bancoCaminho: ctx.bancoCaminho,
        temCatalogoLocal: ctx.temCatalogoLocal(),
        vendaInterrompida: ctx.lerVendaInterrompida(),
      };
    },
    confirmarVendaInterrompida: () => ctx.esquecerVendaInterrompida(),
    recarregarSeed: () =>
      protegido(() => {
        // Rewriting the catalogue of a paired store would wipe its real products.
        if (ctx.identidade.atual().origem !== 'DESENVOLVIMENTO') {
          throw new Error('O catálogo de demonstração só pode ser gravado num terminal de demonstração.');
        }
        return { produtos: ctx.recarregarSeed() };
      }),
  };
}
