export type GrupoRejeicao =
  'COMUNICACAO' | 'DUPLICIDADE_RECUPERAVEL' | 'CORRIGIVEL_TERMINAL' | 'CORRIGIVEL_RETAGUARDA' | 'DENEGACAO';

export interface LinhaDicionario {
  grupo: GrupoRejeicao;
  mensagemOperador: string;
  acaoSugerida: string;
}

const CHAME_O_FISCAL = 'Chame o fiscal de caixa.';
const CHAME_O_ADMINISTRADOR = 'Avise o administrador do sistema.';

const doGrupo = (
  grupo: GrupoRejeicao,
  textos: Record<number, [mensagemOperador: string, acaoSugerida: string]>,
): Record<number, LinhaDicionario> =>
  Object.fromEntries(
    Object.entries(textos).map(([codigo, [mensagemOperador, acaoSugerida]]) => [
      codigo,
      { grupo, mensagemOperador, acaoSugerida },
    ]),
  );

/** What the operator reads for the refusals that are known to happen, by the tax authority's code. */
export const DICIONARIO: Readonly<Record<number, LinhaDicionario>> = {
  ...doGrupo('COMUNICACAO', {
    106: ['A SEFAZ não achou o envio desta nota.', 'O sistema reenvia sozinho. Nada a fazer no caixa.'],
    108: [
      'A SEFAZ está fora do ar por pouco tempo.',
      'Siga vendendo: as notas saem em contingência e são enviadas quando voltar.',
    ],
    109: [
      'A SEFAZ está fora do ar sem previsão de volta.',
      'Siga vendendo: as notas saem em contingência e são enviadas quando voltar.',
    ],
    656: [
      'A SEFAZ bloqueou o terminal por excesso de tentativas.',
      `${CHAME_O_ADMINISTRADOR} O envio volta sozinho em cerca de uma hora.`,
    ],
  }),
  ...doGrupo('DUPLICIDADE_RECUPERAVEL', {
    204: [
      'Esta nota já tinha sido enviada.',
      'O sistema está buscando a autorização que já existe. Aguarde.',
    ],
    217: ['A SEFAZ ainda não tem esta nota.', 'O sistema reenvia sozinho. Nada a fazer no caixa.'],
    539: ['Esta nota já foi enviada antes com dados diferentes.', `${CHAME_O_FISCAL} Código SEFAZ 539.`],
  }),
  ...doGrupo('CORRIGIVEL_TERMINAL', {
    228: [
      'A data desta nota está velha demais para a SEFAZ aceitar.',
      `${CHAME_O_FISCAL} A nota precisa ser tratada com o contador.`,
    ],
    237: [
      'O CPF informado na nota não é válido.',
      'Confira o CPF com o cliente, corrija e envie de novo com Enter.',
    ],
    490: [
      'O CPF informado na nota não é válido.',
      'Confira o CPF com o cliente, corrija e envie de novo com Enter.',
    ],
    703: [
      'O relógio deste caixa está adiantado.',
      `${CHAME_O_ADMINISTRADOR} O horário do computador precisa ser acertado.`,
    ],
    704: [
      'O relógio deste caixa está atrasado.',
      `${CHAME_O_ADMINISTRADOR} O horário do computador precisa ser acertado.`,
    ],
  }),
  ...doGrupo('CORRIGIVEL_RETAGUARDA', {
    213: [
      'O certificado digital é de outra empresa.',
      `${CHAME_O_ADMINISTRADOR} O certificado precisa ser trocado.`,
    ],
    215: [
      'A nota foi montada fora do formato que a SEFAZ aceita.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    225: [
      'O arquivo da nota saiu fora do formato que a SEFAZ aceita.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema montando o XML, não do preenchimento.`,
    ],
    226: [
      'O estado cadastrado na empresa não bate com o da SEFAZ que recebeu a nota.',
      `${CHAME_O_ADMINISTRADOR} O cadastro da empresa precisa ser conferido.`,
    ],
    229: [
      'A inscrição estadual da empresa não está preenchida.',
      `${CHAME_O_ADMINISTRADOR} O cadastro da empresa precisa ser completado.`,
    ],
    231: [
      'A inscrição estadual da empresa é inválida.',
      `${CHAME_O_ADMINISTRADOR} O cadastro da empresa precisa ser corrigido.`,
    ],
    233: [
      'A inscrição estadual do destinatário não está cadastrada na SEFAZ.',
      'Confira a inscrição estadual no cadastro do cliente. Cliente que não é contribuinte tem de ficar marcado como isento.',
    ],
    244: [
      'O certificado digital é de outra empresa.',
      `${CHAME_O_ADMINISTRADOR} O certificado precisa ser trocado.`,
    ],
    252: [
      'O sistema está configurado para um ambiente e enviando para outro.',
      `${CHAME_O_ADMINISTRADOR} O ambiente fiscal precisa ser conferido.`,
    ],
    266: [
      'A série deste caixa não é aceita pela SEFAZ.',
      `${CHAME_O_ADMINISTRADOR} A série do terminal precisa ser trocada.`,
    ],
    280: [
      'O certificado digital não foi aceito pela SEFAZ.',
      `${CHAME_O_ADMINISTRADOR} O certificado precisa ser conferido.`,
    ],
    281: [
      'O certificado digital está vencido.',
      `${CHAME_O_ADMINISTRADOR} Um certificado novo precisa ser enviado ao sistema.`,
    ],
    290: [
      'O certificado que assinou a nota não foi aceito.',
      `${CHAME_O_ADMINISTRADOR} O certificado precisa ser conferido.`,
    ],
    291: [
      'O certificado que assinou a nota está vencido.',
      `${CHAME_O_ADMINISTRADOR} Um certificado novo precisa ser enviado ao sistema.`,
    ],
    294: [
      'O certificado digital foi revogado.',
      `${CHAME_O_ADMINISTRADOR} Um certificado novo precisa ser enviado ao sistema.`,
    ],
    297: [
      'A assinatura digital da nota não confere.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    298: [
      'A assinatura digital da nota está fora do padrão.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    374: [
      'O CFOP de um produto não combina com a tributação dele.',
      `${CHAME_O_FISCAL} A categoria fiscal precisa ser revista com o contador.`,
    ],
    382: [
      'A categoria fiscal de um produto está com CFOP e CST que não combinam.',
      `${CHAME_O_FISCAL} A categoria fiscal precisa ser revista com o contador.`,
    ],
    383: [
      'A categoria fiscal de um produto está com CSOSN indevido.',
      `${CHAME_O_FISCAL} A categoria fiscal precisa ser revista com o contador.`,
    ],
    384: [
      'A categoria fiscal de um produto usa um CSOSN que este estado não aceita.',
      `${CHAME_O_FISCAL} A categoria fiscal precisa ser revista com o contador.`,
    ],
    386: [
      'A categoria fiscal de um produto está com CFOP e CSOSN que não combinam.',
      `${CHAME_O_FISCAL} A categoria fiscal precisa ser revista com o contador.`,
    ],
    394: ['A nota saiu sem QR Code.', `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`],
    397: [
      'O QR Code não bate com os dados da nota.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    462: [
      'O código do CSC cadastrado no sistema não existe na SEFAZ.',
      `${CHAME_O_ADMINISTRADOR} O CSC precisa ser reconferido nas configurações fiscais.`,
    ],
    463: [
      'O CSC cadastrado no sistema foi revogado.',
      `${CHAME_O_ADMINISTRADOR} Um CSC novo precisa ser gerado na SEFAZ.`,
    ],
    464: [
      'O código de segurança do QR Code não confere.',
      `${CHAME_O_ADMINISTRADOR} O token do CSC precisa ser reconferido, sem espaço sobrando.`,
    ],
    471: [
      'Um produto desta venda está com NCM genérico, que não vale para venda.',
      `${CHAME_O_FISCAL} O NCM do produto precisa ser corrigido no cadastro.`,
    ],
    587: [
      'O arquivo da nota veio com a identificação de leiaute errada.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema montando o XML, não do preenchimento.`,
    ],
    588: [
      'Algum campo da nota tem caractere que a SEFAZ não aceita.',
      'Confira acentos, quebras de linha e símbolos na descrição dos itens e nas observações da nota.',
    ],
    610: [
      'O total da nota não fechou com a soma dos itens.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    611: [
      'O código de barras de um produto desta venda é inválido.',
      `${CHAME_O_FISCAL} O código de barras precisa ser conferido no cadastro.`,
    ],
    613: [
      'A chave de acesso desta nota não bate com a que a SEFAZ já tem.',
      `${CHAME_O_ADMINISTRADOR} A nota precisa ser consultada pela chave antes de qualquer reenvio.`,
    ],
    629: [
      'O valor de um item não fechou com a quantidade vezes o preço.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    630: [
      'O valor de um item não fechou com a quantidade vezes o preço.',
      `${CHAME_O_ADMINISTRADOR} É falha do sistema, não do caixa.`,
    ],
    777: [
      'Um produto desta venda está sem o NCM completo.',
      `${CHAME_O_FISCAL} O NCM do produto precisa ser preenchido no cadastro.`,
    ],
    778: [
      'Um produto desta venda tem NCM que não existe na tabela oficial.',
      `${CHAME_O_FISCAL} O NCM do produto precisa ser corrigido no cadastro.`,
    ],
    785: [
      'A UF não permite cupom eletrônico com entrega em domicílio.',
      `${CHAME_O_FISCAL} Venda com entrega precisa sair como NF-e, e não como cupom.`,
    ],
  }),
  ...doGrupo('DENEGACAO', {
    110: ['A SEFAZ negou o uso desta nota.', `${CHAME_O_FISCAL} A nota não pode ser reenviada.`],
    205: ['Esta nota está denegada na SEFAZ.', `${CHAME_O_FISCAL} A nota não pode ser reenviada.`],
    301: [
      'A SEFAZ negou a nota por pendência fiscal da empresa.',
      `${CHAME_O_FISCAL} A situação precisa ser resolvida com o contador.`,
    ],
    302: [
      'A SEFAZ negou a nota por pendência fiscal do cliente informado.',
      'Refaça a venda sem informar o CPF do cliente.',
    ],
  }),
};
