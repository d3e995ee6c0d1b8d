/*
 * Reads the active payment forms, as a list in their set order or one by id, and turns database
 * rows into the API shape. Both queries share one mapper, which makes booleans of the 0/1 columns
 * and builds the PIX data separately.
 */
import type { Finalizadora } from '../../../compartilhado/api';
import { type Banco, preparar } from '../conexao';

/**
 * The fields bear the column names because the queries use SELECT *; a renamed column would reach
 * the mapper as undefined without a compile error.
 */
interface LinhaFinalizadora {
  id: string;
  nome: string;
  tipo: string;
  tecla_atalho: string | null;
  permite_troco: number;
  exige_cliente: number;
  ordem: number;
  exige_nsu: number;
  exige_autorizacao: number;
  maximo_parcelas: number | null;
  prazo_dias: number | null;
  parcelas: number | null;
  intervalo_dias: number | null;
  abre_gaveta: number;
  pix_dinamico: number;
  pix_chave: string | null;
  pix_tipo_chave: string | null;
  pix_recebedor: string | null;
  pix_cidade: string | null;
}

export function listarFinalizadoras(banco: Banco): Finalizadora[] {
  return preparar<LinhaFinalizadora>(banco, 'SELECT * FROM finalizadora WHERE ativa = 1 ORDER BY ordem')
    .all()
    .map(montarFinalizadora);
}

/**
 * An inactive form gives null just like an unknown id, so callers cannot tell the two apart.
 */
export function finalizadoraPorId(banco: Banco, id: string): Finalizadora | null {
  const linha = preparar<LinhaFinalizadora>(
    banco,
    'SELECT * FROM finalizadora WHERE id = ? AND ativa = 1',
  ).get(id);
  return linha ? montarFinalizadora(linha) : null;
}

function montarFinalizadora(linha: LinhaFinalizadora): Finalizadora {
  return {
    id: linha.id,
    nome: linha.nome,
    tipo: linha.tipo,
    teclaAtalho: linha.tecla_atalho,
    permiteTroco: linha.permite_troco === 1,
    exigeCliente: linha.exige_cliente === 1,
    ordem: linha.ordem,
    exigeNsu: linha.exige_nsu === 1,
    exigeAutorizacao: linha.exige_autorizacao === 1,
    maximoParcelas: linha.maximo_parcelas,
    prazoDias: linha.prazo_dias,
    parcelas: linha.parcelas,
    intervaloDias: linha.intervalo_dias,
    abreGaveta: linha.abre_gaveta === 1,
    pixDinamico: linha.pix_dinamico === 1,
    pix: montarPix(linha),
  };
}

function montarPix(linha: LinhaFinalizadora): Finalizadora['pix'] {
  const { pix_chave: chave, pix_tipo_chave: tipoChave, pix_recebedor: recebedor, pix_cidade: cidade } = linha;
  // All or nothing: null and empty text both count as absent, so a key without a city gives null,
  // not a partial object.
  return chave && tipoChave && recebedor && cidade ? { chave, tipoChave, recebedor, cidade } : null;
}
