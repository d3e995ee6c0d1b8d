/*
 * Gives the page its access to printer, scale and cash drawer through the device registry. Work on
 * a device runs inside protegido, so a thrown error arrives as a refusal with its message.
 * Settings are stored in the database first and then applied by reopening the devices. Opening the
 * drawer has a check of its own: the operator's permission or a supervisor's release.
 */
import type { OrigemIdentidade, Recusa } from '../../compartilhado/api';
import type { Banco } from '../dados/conexao';
import { gravarConfiguracao, lerConfiguracao, listarPortasSeriais } from '../hardware/configuracao';
import { ID_BALANCA, ID_IMPRESSORA } from '../hardware/dispositivos';
import type { RegistroDispositivos } from '../hardware/registro';
import type { ServicoImpressao } from '../servicos/documentos/impressao';
import type { ServicoLiberacao } from '../servicos/liberacao';
import type { ServicoSessao } from '../servicos/operadores/sessao';
import type { Tratadores } from './contrato';
import { protegido } from './protegido';

export interface ContextoDoHardware {
  banco: Banco;
  dispositivos: RegistroDispositivos;
  impressao: Pick<ServicoImpressao, 'reimprimirUltimo'>;
  sessao: Pick<ServicoSessao, 'atual'>;
  liberacao: Pick<ServicoLiberacao, 'usarAprovacao'>;
  /**
   * Asked at each weighing, so the origin may change while the program runs.
   */
  identidade: { atual(): { origem: OrigemIdentidade } };
}

export function tratadoresDoHardware(ctx: ContextoDoHardware): Tratadores<'hardware'> {
  const { banco, dispositivos } = ctx;
  return {
    dispositivos: () => dispositivos.statusParaTela(),
    lerPesoBalanca: () =>
      protegido(async () => {
        // The simulated one invents its weights.
        if (!dispositivos.balancaEhReal() && ctx.identidade.atual().origem !== 'DESENVOLVIMENTO') {
          throw new Error('Este caixa está sem balança. Cadastre-a nas configurações (Ctrl+H).');
        }
        // Only the weight, in thousandths, and whether it was steady go to the page.
        const { pesoMilesimos, estavel } = await dispositivos.balanca.executar({ tipo: 'ler_peso' });
        return { pesoMilesimos, estavel };
      }),
    reimprimirUltimo: () =>
      protegido(async () => {
        const impressao = await ctx.impressao.reimprimirUltimo();
        // Null means that there was nothing to print again, which the page should see as a refusal
        // and not as a success.
        if (impressao === null) throw new Error('Nenhum documento para reimprimir');
        return { impressao };
      }),
    configuracao: () => ({
      impressora: lerConfiguracao(banco, ID_IMPRESSORA),
      balanca: lerConfiguracao(banco, ID_BALANCA),
      impressoraReal: dispositivos.impressoraEhReal(),
      balancaReal: dispositivos.balancaEhReal(),
    }),
    portasSeriais: () => listarPortasSeriais(),
    salvarConfiguracao: (_, dispositivo, conexao, configuracao, ativo) =>
      protegido(async () => {
        // Any name other than 'balanca' selects the printer. Id and type are chosen together so
        // that they can't disagree.
        const [id, tipo] =
          dispositivo === 'balanca'
            ? ([ID_BALANCA, 'BALANCA'] as const)
            : ([ID_IMPRESSORA, 'IMPRESSORA_TERMICA'] as const);
        gravarConfiguracao(banco, id, tipo, conexao, configuracao ?? {}, Boolean(ativo));
        // Has to follow the saving, since the devices are set up again from what is stored.
        await dispositivos.reconfigurar();
        return { mensagem: 'Configuração salva e dispositivo reaberto.' };
      }),
    testarImpressora: () => protegido(async () => ({ mensagem: await dispositivos.imprimirTeste() })),
    abrirGaveta: (_, motivoPedido, liberacaoId) => {
      const motivo = String(motivoPedido ?? 'manual');
      const operador = ctx.sessao.atual()?.operador;
      // With the permission no release is looked up. Without an operator the release decides
      // alone, and the opening is then recorded with a null operator.
      if (!operador?.podeAbrirGaveta && !ctx.liberacao.usarAprovacao('ABRIR_GAVETA', null, liberacaoId)) {
        return gavetaSemLiberacao(motivo);
      }
      return protegido(async () => ({
        mensagem: await dispositivos.abrirGaveta(motivo, operador?.id ?? null),
      }));
    },
  };
}

/** Opening the drawer by hand exposes money without a sale behind it. */
function gavetaSemLiberacao(motivo: string): Recusa {
  // The action and the null target repeat what abrirGaveta passes to usarAprovacao, so a release
  // granted from this answer fits when the call is repeated. The reason goes along for the
  // supervisor to see.
  return {
    ok: false,
    erro: 'Abrir a gaveta precisa da liberação do fiscal.',
    liberacao: {
      acao: 'ABRIR_GAVETA',
      titulo: 'Abertura de gaveta',
      alvoItemId: null,
      clienteId: null,
      valorCentavos: 0,
      contexto: { motivo },
    },
  };
}
