/*
 * Holds the tax classifications that an item may carry for IBS and CBS and answers which of them a
 * document model accepts. Three builders fill the table, one per CST, so that the reduction, flags
 * and CST of a row cannot disagree. The table is indexed by class code when the module loads; a
 * lookup goes through that index and then checks CST and model. Validation is a lookup that found
 * something, and listing filters the same rows by the same model rule.
 */
import { MODELO_NFCE, MODELO_NFE } from './chave-acesso';

/** A row of the classification table that the tax authority publishes. */
export interface ClassificacaoIbsCbs {
  cst: string;
  /**
   * Unique in the table and the key of its index. In the rows below, the first three digits repeat
   * the CST.
   */
  cClassTrib: string;
  descricao: string;
  /** Percentages taken off the rates. */
  pRedIBS: number;
  pRedCBS: number;
  nfe: boolean;
  nfce: boolean;
  /** The item's group states the reduction. */
  exigeGRed: boolean;
  /** The item's group states values, and the item counts in the totals. */
  geraGIbsCbs: boolean;
}

/**
 * Names the last argument of the builders, where a bare false would say nothing. Left out, that
 * argument is true and the row serves both models.
 */
const SO_NFE = false;

/**
 * Nothing is taken off the rates, yet the item still states values and counts in the totals.
 */
function integral(cClassTrib: string, descricao: string): ClassificacaoIbsCbs {
  const semReducao = { pRedIBS: 0, pRedCBS: 0, exigeGRed: false, geraGIbsCbs: true };
  return { cst: '000', cClassTrib, descricao, nfe: true, nfce: true, ...semReducao };
}

/**
 * One percentage goes to both taxes, so a row with different cuts for IBS and CBS cannot be built
 * here. 200030 with 60 gets both reductions at 60 and a description that starts with "Alíquota
 * reduzida 60%". Even at 100 the item states its values, unlike a row of semIncidencia.
 */
function reduzida(cClassTrib: string, reducao: number, oQue: string, nfce = true): ClassificacaoIbsCbs {
  const descricao = `Alíquota reduzida ${reducao}% (${oQue})`;
  const comReducao = { pRedIBS: reducao, pRedCBS: reducao, exigeGRed: true, geraGIbsCbs: true };
  return { cst: '200', cClassTrib, descricao, nfe: true, nfce, ...comReducao };
}

/**
 * The reductions of 0 do not mean full rates here: geraGIbsCbs is false and the item states no
 * values, so that flag has to be read before the percentages.
 */
function semIncidencia(cClassTrib: string, descricao: string, nfce = true): ClassificacaoIbsCbs {
  const semValores = { pRedIBS: 0, pRedCBS: 0, exigeGRed: false, geraGIbsCbs: false };
  return { cst: '410', cClassTrib, descricao, nfe: true, nfce, ...semValores };
}

/**
 * listarClassificacoes keeps this order. A class code must not occur twice, since the index would
 * hold the later row while the list still showed both.
 */
export const CLASSIFICACOES_IBS_CBS: readonly ClassificacaoIbsCbs[] = [
  integral('000001', 'Tributação integral (padrão)'),

  reduzida('200002', 100, 'fornecimento ou importação para produtor rural não contribuinte ou TAC'),
  reduzida('200003', 100, 'produtos destinados à alimentação humana, Anexo I'),
  reduzida('200004', 100, 'dispositivos médicos, Anexo XII'),
  reduzida('200005', 100, 'dispositivos médicos para órgãos públicos e entidades imunes, Anexo IV', SO_NFE),
  reduzida('200006', 100, 'emergência de saúde pública reconhecida pelo poder público'),
  reduzida('200007', 100, 'dispositivos de acessibilidade para pessoas com deficiência, Anexo XIII'),
  reduzida('200008', 100, 'dispositivos de acessibilidade adquiridos por órgãos públicos, Anexo V', SO_NFE),
  reduzida('200009', 100, 'medicamentos registrados na Anvisa'),
  reduzida('200010', 100, 'medicamentos registrados na Anvisa adquiridos por órgãos públicos'),
  reduzida('200011', 100, 'nutrição enteral e parenteral adquirida por órgãos públicos, Anexo VI', SO_NFE),
  reduzida('200012', 100, 'emergência de saúde pública reconhecida pelo poder público'),
  reduzida('200013', 100, 'tampões e absorventes higiênicos'),
  reduzida('200014', 100, 'produtos hortícolas, frutas e ovos, Anexo XV'),
  reduzida('200015', 100, 'automóveis nacionais para motoristas profissionais ou pessoas com deficiência'),
  reduzida('200020', 100, 'cooperativas optantes pelo regime específico do IBS e da CBS'),
  reduzida('200023', 100, 'bens intermediários entre indústrias incentivadas da ZFM', SO_NFE),
  reduzida('200030', 60, 'dispositivos médicos, Anexo IV'),
  reduzida('200031', 60, 'dispositivos de acessibilidade para pessoas com deficiência, Anexo V'),
  reduzida('200032', 60, 'medicamentos registrados na Anvisa ou manipulados, exceto os de alíquota zero'),
  reduzida('200033', 60, 'nutrição enteral e parenteral, Anexo VI'),
  reduzida('200034', 60, 'alimentos destinados ao consumo humano, Anexo VII'),
  reduzida('200035', 60, 'produtos de higiene pessoal e limpeza, Anexo VIII'),
  reduzida(
    '200036',
    60,
    'produtos agropecuários, aquícolas, pesqueiros, florestais e extrativistas in natura',
  ),
  reduzida('200038', 60, 'rações, sementes, defensivos e outros insumos, Anexo IX'),
  reduzida('200039', 60, 'produções nacionais artísticas, culturais e audiovisuais, Anexo X', SO_NFE),
  reduzida('200043', 60, 'bens e serviços de soberania para a administração pública, Anexo XI', SO_NFE),
  reduzida('200047', 40, 'bares e Restaurantes'),
  reduzida('200053', 100, 'medicamentos registrados na Anvisa classificados como soros ou vacinas'),
  reduzida(
    '200054',
    100,
    'bens da cooperativa de produção agropecuária para associado fora do regime regular',
  ),

  semIncidencia('410001', 'Bonificações que constem no documento e não dependam de evento posterior'),
  semIncidencia('410002', 'Transferências entre estabelecimentos do mesmo contribuinte', SO_NFE),
  semIncidencia('410003', 'Doações e amostras grátis sem contraprestação em benefício do doador'),
  semIncidencia('410004', 'Exportações de bens e serviços', SO_NFE),
  semIncidencia('410005', 'Fornecimentos da União, dos Estados, do Distrito Federal e dos Municípios'),
  semIncidencia('410006', 'Fornecimentos de entidades religiosas e templos de qualquer culto'),
  semIncidencia(
    '410007',
    'Fornecimentos de partidos, sindicatos e instituições de educação e assistência social',
  ),
  semIncidencia('410008', 'Livros, jornais, periódicos e o papel destinado à sua impressão'),
  semIncidencia('410009', 'Fonogramas e videofonogramas musicais produzidos no Brasil'),
  semIncidencia('410012', 'Fornecimento de condomínio edilício não optante pelo regime regular'),
  semIncidencia('410013', 'Exportações de combustíveis', SO_NFE),
  semIncidencia('410014', 'Fornecimento de produtor rural não contribuinte'),
  semIncidencia('410017', 'Aquisição de bem móvel com crédito presumido na revenda realizada', SO_NFE),
  semIncidencia('410019', 'Gorjeta excluída da base no fornecimento de alimentação'),
  semIncidencia('410020', 'Valor de intermediação excluído da base no fornecimento de alimentação'),
  semIncidencia('410022', 'Consolidação da propriedade do bem pelo credor', SO_NFE),
  semIncidencia('410023', 'Alienação de bem móvel ou imóvel em garantia de não contribuinte', SO_NFE),
  semIncidencia('410024', 'Consolidação da propriedade do bem pelo grupo de consórcio', SO_NFE),
  semIncidencia('410025', 'Alienação de bem em garantia cujo prestador não seja contribuinte', SO_NFE),
  semIncidencia('410026', 'Doações e amostras grátis com anulação de crédito'),
  semIncidencia('410027', 'Exportação de serviço ou de bem imaterial', SO_NFE),
  semIncidencia('410029', 'Operações acobertadas somente pelo ICMS'),
  semIncidencia(
    '410030',
    'Estorno de crédito por perecimento, deterioração, roubo, furto ou extravio',
    SO_NFE,
  ),
  semIncidencia('410031', 'Fornecimento anterior ao início da incidência da CBS e do IBS', SO_NFE),
  semIncidencia('410035', 'Fornecimento realizado por nanoempreendedor'),
  semIncidencia(
    '410999',
    'Operações não onerosas sem previsão de tributação, não especificadas anteriormente',
  ),
];

/**
 * Has to agree with CLASSE_PADRAO: a lookup without codes uses the two together and finds nothing
 * unless one row holds both.
 */
export const CST_PADRAO = '000';
export const CLASSE_PADRAO = '000001';

const POR_CLASSE = new Map(CLASSIFICACOES_IBS_CBS.map(linha => [linha.cClassTrib, linha]));

/**
 * Any model other than 55 is judged by the nfce flag, not just 65.
 */
const aceita = (linha: ClassificacaoIbsCbs, modelo: number) =>
  modelo === MODELO_NFE ? linha.nfe : linha.nfce;

/** Absent codes mean full taxation, as before the classification existed. */
export function buscarClassificacao(
  cst?: string | null,
  cClassTrib?: string | null,
  modelo: number = MODELO_NFCE,
): ClassificacaoIbsCbs | undefined {
  // An absent class code becomes 000001 whatever the CST. CST 410 alone therefore reaches the
  // full-taxation row, fails the comparison below and gives undefined.
  const linha = POR_CLASSE.get(cClassTrib ?? CLASSE_PADRAO);
  // 200 with 200005 gives the row for model 55 but undefined for 65, as that row is closed to
  // nfce.
  return linha && linha.cst === (cst ?? CST_PADRAO) && aceita(linha, modelo) ? linha : undefined;
}

export function classificacaoValida(
  cst?: string | null,
  cClassTrib?: string | null,
  modelo?: number,
): boolean {
  // An absent modelo takes the default of 65 in the lookup; it does not mean either model.
  return buscarClassificacao(cst, cClassTrib, modelo) !== undefined;
}

export function listarClassificacoes(modelo?: number): readonly ClassificacaoIbsCbs[] {
  // Here an absent model means the whole table, not 65. That answer is the shared array itself,
  // while a given model yields a new array of the same row objects.
  return modelo === undefined
    ? CLASSIFICACOES_IBS_CBS
    : CLASSIFICACOES_IBS_CBS.filter(linha => aceita(linha, modelo));
}
