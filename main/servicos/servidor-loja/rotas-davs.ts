import { comoRegistro, texto } from '../../util/leitura';
import {
  espiarNumeroDav,
  liberarNumeroDav,
  renovarNumeroDav,
  reservarNumeroDav,
} from '../pedidos/numeros-dav';
import { aceitarDav } from './aceite';
import { type AcaoDoDav, agirNoDav } from './acoes';
import { davsDoNumero, listar, type RegistroDeDavs, situacoes } from './linhas';
import type { OrdensRecebidas } from './ordens';
import { type RespostaDaRede, recusar } from './resposta';

type Corpo = () => Promise<unknown>;

/** Null when no route takes it. The numbering comes before the quotes: "numeracao" is nobody's id. */
export async function atenderDavs(
  registro: RegistroDeDavs,
  ordens: OrdensRecebidas,
  rota: string,
  lerCorpo: Corpo,
): Promise<RespostaDaRede | null> {
  if (rota === 'POST /davs/numeros/reservar') {
    return recusar(410, 'Reserva em blocos desativada. Atualize o balcão.');
  }
  const [, numeracao] = /^POST \/davs\/numeracao\/(reservar|espiar|liberar|renovar)$/.exec(rota) ?? [];
  if (numeracao) return numerar(registro, numeracao, await lerCorpo());
  const [, numero] = /^GET \/davs\/numero\/(\d{1,10})$/.exec(rota) ?? [];
  if (numero) return [200, { davs: davsDoNumero(registro, Number(numero)) }];
  if (rota === 'GET /davs') return [200, { davs: listar(registro) }];
  if (rota === 'POST /davs') {
    const corpo = comoRegistro(await lerCorpo());
    const remetente = texto(corpo.editadoPorTerminalId) || texto(corpo.terminalOrigemId);
    return ordens.recusaDe(texto(corpo.id), remetente, corpo.ordem) ?? aceitarDav(registro, corpo);
  }
  if (rota === 'POST /davs/situacao') {
    return [200, { situacoes: situacoes(registro, comoRegistro(await lerCorpo()).ids) }];
  }
  const [, id, acao] = /^POST \/davs\/([^/]+)\/(reservar|finalizar|descartar|liberar)$/.exec(rota) ?? [];
  if (!id) return null;
  const corpo = comoRegistro(await lerCorpo());
  // A sale is never too late.
  const recusa = acao !== 'finalizar' && ordens.recusaDe(id, texto(corpo.terminalId), corpo.ordem);
  return recusa || agirNoDav(registro, id, acao as AcaoDoDav, corpo);
}

function numerar({ banco, agora }: RegistroDeDavs, acao: string, corpo: unknown): RespostaDaRede {
  const terminalId = texto(comoRegistro(corpo).terminalId).trim();
  if (!terminalId) return recusar(400, 'Terminal sem identificação.');
  try {
    if (acao === 'reservar') return [200, { numero: reservarNumeroDav(banco, terminalId, agora()) }];
    if (acao === 'espiar') return [200, { numero: espiarNumeroDav(banco, agora()) }];
    if (acao === 'liberar') liberarNumeroDav(banco, terminalId);
    else renovarNumeroDav(banco, terminalId, agora());
    return [200, { numero: null }];
  } catch (erro) {
    return recusar(422, (erro as Error).message || 'Não foi possível reservar o número.');
  }
}
