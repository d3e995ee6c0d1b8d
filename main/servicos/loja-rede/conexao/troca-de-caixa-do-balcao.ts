/*
 * Moves a counter to another store server. What can be refused from the input and from local state
 * is refused first, then the supervisor's password is checked, and only then does `ligar` get to
 * work. Refusals come back as values with `ok: false`, so the stored link stays untouched up to
 * that last call.
 */
import type { Resposta } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import { lerLigacaoBalcao } from '../balcao/identidade';
import { type LigacaoFeita, ligarBalcao } from '../balcao/ligacao';
import { normalizarEndereco } from '../configuracao';

export interface GanchosDaTrocaDeCaixa {
  davEmAndamento(): boolean;
  conferirFiscal(fiscal: string, senha: string): Resposta<unknown>;
  /** Comes before the first write of the new link. */
  aoGravar?: () => Promise<void>;
}

/** Points a counter to another store server. Until all of it worked, the counter stays where it is. */
export async function trocarCaixaDoBalcao(
  banco: Banco,
  entrada: { endereco: string; chave: string; fiscal: string; senha: string },
  ganchos: GanchosDaTrocaDeCaixa,
  ligar = ligarBalcao,
): Promise<Resposta<LigacaoFeita>> {
  const recusar = (erro: string) => ({ ok: false, erro }) as const;
  const endereco = normalizarEndereco(entrada.endereco);
  // Same form as generated keys: " a1b2c3 " becomes "A1B2C3", so the comparison below isn't misled
  // by case or blanks.
  const chave = entrada.chave.trim().toUpperCase();
  if (!endereco) return recusar('Escolha o caixa do balcão da lista ou informe o nome do computador.');
  if (!chave) return recusar('Informe a chave da loja do caixa do balcão escolhido (F8 dele).');
  if (!entrada.fiscal.trim() || !entrada.senha) {
    return recusar('Informe o fiscal ou administrador e a senha dele para trocar de caixa do balcão.');
  }
  if (ganchos.davEmAndamento()) {
    return recusar('Grave ou cancele o DAV aberto antes de trocar de caixa do balcão.');
  }
  const atual = lerLigacaoBalcao(banco);
  if (normalizarEndereco(atual.endereco) === endereco && atual.chave === chave) {
    return recusar('Este balcão já está ligado a esse caixa do balcão.');
  }
  const conferido = ganchos.conferirFiscal(entrada.fiscal, entrada.senha);
  if (!conferido.ok) return conferido;
  // The counter keeps its present name under the new server.
  return ligar(banco, { endereco, chave, nome: atual.nome }, ganchos.aoGravar);
}
