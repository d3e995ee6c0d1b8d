/*
 * Stops the assembly of a consumer note when a field that it needs is null or undefined. Each
 * requirement pairs a value with its Portuguese name, article included, so that the name fits
 * straight into the error message. An empty string passes, because only absence is tested.
 */
import type { DocumentoNfce, ItemNfce } from './documento-nfce';

type Exigencia = [valor: unknown, oQue: string];

function doItem({ numero, tributos, ...item }: ItemNfce): Exigencia[] {
  return [
    [item.codigo, `o código do item ${numero}`],
    [item.descricao, `a descrição do item ${numero}`],
    [item.ncm, `o NCM do item ${numero}`],
    [item.cfop, `o CFOP do item ${numero}`],
    [item.unidade, `a unidade do item ${numero}`],
    [tributos.cstPis, `o CST de PIS do item ${numero}`],
    [tributos.cstCofins, `o CST de COFINS do item ${numero}`],
  ];
}

/**
 * A sale without a consumer is allowed, so an empty string stands there and passes. A missing
 * technical contact is not: its fields come out undefined and the first of them is reported.
 */
function daNota(documento: DocumentoNfce): Exigencia[] {
  const { emitente, consumidor, responsavelTecnico: responsavel } = documento;
  return [
    [documento.versaoAplicativo, 'a versão do programa'],
    [emitente.razaoSocial, 'a razão social da loja'],
    [emitente.logradouro, 'o logradouro da loja'],
    [emitente.bairro, 'o bairro da loja'],
    [emitente.municipio, 'o município da loja'],
    [emitente.cep, 'o CEP da loja'],
    [emitente.inscricaoEstadual, 'a inscrição estadual da loja'],
    [consumidor ? consumidor.documento : '', 'o CPF ou CNPJ do consumidor'],
    ...documento.pagamentos.map(({ meio }): Exigencia => [meio, 'o meio de um pagamento']),
    [responsavel?.cnpj, 'o CNPJ do responsável técnico'],
    [responsavel?.contato, 'o contato do responsável técnico'],
    [responsavel?.email, 'o e-mail do responsável técnico'],
    [responsavel?.telefone, 'o telefone do responsável técnico'],
  ];
}

/** The record is made of what the back office sent: what is absent there is named here, not at the tax authority. */
export function exigirCampos(documento: DocumentoNfce): void {
  // Items come before the note's own data, and the search ends at the first gap, so one message
  // names one field.
  const faltante = [...documento.itens.flatMap(doItem), ...daNota(documento)].find(
    ([valor]) => valor == null,
  );
  if (faltante) {
    throw new Error(`A nota não pode ser montada sem ${faltante[1]}. Confira o cadastro na retaguarda.`);
  }
}
