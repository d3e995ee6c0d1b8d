import { listarPortasSeriais } from '../../../hardware/configuracao';
import type { RegistroDispositivos } from '../../../hardware/registro';
import { comoRegistro, texto } from '../../../util/leitura';
import type { ServicoImpressao } from '../../documentos/impressao';

export interface Estacao {
  impressao: Pick<ServicoImpressao, 'imprimir'>;
  dispositivos: Pick<RegistroDispositivos, 'imprimirTeste' | 'impressoraEhReal'>;
}

/** One command, as the back office lists it. */
export interface ComandoAgente {
  id: string;
  tipo: string;
  carga?: unknown;
}

/** Answers what the back office learns of it. Whatever fails becomes the reason that it reads. */
export async function executarComando(
  { tipo, carga }: ComandoAgente,
  { impressao, dispositivos }: Estacao,
): Promise<Record<string, unknown>> {
  switch (tipo) {
    case 'IMPRIMIR_DOCUMENTO':
      return imprimirDocumento(comoRegistro(carga), impressao);
    case 'IMPRIMIR_TESTE':
      return { mensagem: await dispositivos.imprimirTeste() };
    case 'DETECTAR_IMPRESSORAS':
      return {
        portasSeriais: await listarPortasSeriais(),
        impressoraReal: dispositivos.impressoraEhReal(),
      };
    default:
      throw new Error(`Este caixa não sabe executar "${tipo}". Atualize o PDV.`);
  }
}

/** In the queue it is safe, whether or not the printer works at the moment. */
async function imprimirDocumento(
  { conteudo, documento, vias: pedidas }: Record<string, unknown>,
  impressao: Estacao['impressao'],
): Promise<Record<string, unknown>> {
  if (typeof conteudo !== 'string' || !conteudo.trim()) {
    throw new Error('Comando sem conteúdo para imprimir.');
  }
  const vias = Math.min(Math.max(Math.trunc(Number(pedidas)) || 1, 1), 3);
  for (let via = 0; via < vias; via++) {
    await impressao.imprimir(texto(documento) || 'Documento da retaguarda', conteudo);
  }
  return { enfileirado: true, vias };
}
