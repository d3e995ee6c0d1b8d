/*
 * Builds the update service out of the program's metadata, the environment of this run and the
 * open context. The part that installs is handed the platform's own installer call, and the
 * service learns through callbacks whether the register is busy.
 */
import path from 'node:path';
import type { Contexto } from '../contexto';
import { homologacaoDoPrograma, metadadosDoPrograma } from '../edicao';
import { ServicoAtualizacao } from '../servicos/manutencao/atualizacao';
import { Atualizador } from '../servicos/manutencao/atualizacao/atualizador';
import { texto } from '../util/leitura';
import type { Processo } from './estado';
import { ganchosDaAtualizacao } from './saida';

export function criarAtualizacao(processo: Processo, { banco, venda, caixa }: Contexto): ServicoAtualizacao {
  const { ambiente, plataforma } = processo;
  const { versao: versaoInstalada, edicao, empacotado, pastaDeDados } = ambiente;
  const manifesto = metadadosDoPrograma();
  const atualizador = new Atualizador({
    programa: texto(manifesto.instalador),
    versaoInstalada,
    chavePublica: texto(manifesto.chaveAtualizacao),
    pasta: path.join(pastaDeDados, 'atualizacao'),
    executar: plataforma.sistema.instalar,
  });
  // Run from the source tree, the service gets null in place of the updater, since there is no
  // installed copy to replace.
  return new ServicoAtualizacao({
    banco,
    versaoInstalada,
    instalacao: {
      edicao,
      homologacao: homologacaoDoPrograma(),
      feedPadrao: texto(manifesto.feedPadrao),
      feedAtualizacao: texto(manifesto.feedAtualizacao),
    },
    atualizador: empacotado ? atualizador : null,
    // A function, not a value: sale and cash session change after start-up, so both are read at
    // each call.
    estadoDoCaixa: () => ({
      vendaEmAndamento: venda.estado().itens.length > 0,
      caixaAberto: caixa.sessaoAberta() !== null,
    }),
    ganchos: ganchosDaAtualizacao(processo),
  });
}
