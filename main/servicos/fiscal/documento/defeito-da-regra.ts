/*
 * Looks for the first reason why a fiscal snapshot can't become a note, and words it for the
 * operator. Required fields come first, then a recursive comparison of types with a model, and
 * last the IBS/CBS classification, so that the later checks meet values of the right type.
 */
import { informaIbsCbs, recusaDaClassificacao } from '../../../../compartilhado/fiscal/ibs-cbs';
import type { RegraFiscal, SnapshotFiscal } from '../../../../compartilhado/fiscal/regra-fiscal';

/** Only the types count: a number where the note has text would stop it with an error that helps nobody. */
const MODELO: Required<Omit<SnapshotFiscal, 'regra' | 'erro'>> & { regra: Required<RegraFiscal> } = {
  regra: {
    origemMercadoria: 0,
    cstIcms: '',
    csosn: '',
    aliquotaIcms: 0,
    aliquotaIcmsInterestadual: 0,
    reducaoBaseIcms: 0,
    aliquotaFcp: 0,
    temSt: false,
    mvaOriginal: 0,
    mvaPorUf: {},
    aliquotaSt: 0,
    reducaoBaseSt: 0,
    aliquotaFcpSt: 0,
    pautaFiscal: 0,
    cstPis: '',
    aliquotaPis: 0,
    cstCofins: '',
    aliquotaCofins: 0,
    monofasico: false,
    temIpi: false,
    cstIpiSaida: '',
    cstIpiEntrada: '',
    aliquotaIpi: 0,
    enquadramentoIpi: '',
    cstIbsCbs: '',
    cClassTrib: '',
  },
  cfop: '',
  ncm: '',
  cest: '',
  gtin: '',
  ibpt: { nacionalFederal: 0, importadosFederal: 0, estadual: 0, municipal: 0 },
  camposExtras: [{ slug: '', rotulo: '', valor: '', calculo: '' }],
  stRetido: { base: 0, valor: 0, substituto: 0, aliquota: 0 },
};

/** Why no note can be made of this rule; null when one can. */
export function defeitoDaRegra(snapshot: SnapshotFiscal, codigoRegime: number): string | null {
  const { cfop, regra } = snapshot;
  const { cstPis, cstCofins, cstIbsCbs, cClassTrib } = regra;
  // The comparison of types lets null pass, so these three need a test of their own. An empty
  // string isn't caught here; the first missing field is the one named.
  const vazio = Object.entries({ cfop, cstPis, cstCofins }).find(([, valor]) => valor == null)?.[0];
  const campo = vazio ?? campoDeOutroTipo(snapshot, MODELO, 'regra');
  if (campo)
    return `O campo ${campo} do cadastro fiscal está vazio ou inválido. Peça a correção na retaguarda, sincronize o catálogo (Ctrl+F9) e tente de novo.`;
  // Under a regime that doesn't report IBS/CBS, even an unsupported class is no defect.
  return informaIbsCbs(codigoRegime) ? recusaDaClassificacao({ cstIbsCbs, cClassTrib }) : null;
}

/** Fields that the model doesn't know are nobody's business here. */
function campoDeOutroTipo(valor: unknown, modelo: unknown, campo: string): string | null {
  // Null counts as not filled in, at any depth.
  if (valor == null || modelo === undefined) return null;
  // An array and a plain object are both "object" to typeof, hence the second test.
  if (typeof valor !== typeof modelo || Array.isArray(valor) !== Array.isArray(modelo)) return campo;
  if (typeof valor !== 'object') return null;
  // Walks the fields of the value, not of the model, so absent ones pass.
  for (const [nome, parte] of Object.entries(valor)) {
    // Elements are all held against the model's first one and keep the list's name; a field inside
    // an element is reported by its own, such as valor.
    const errado = Array.isArray(modelo)
      ? campoDeOutroTipo(parte, modelo[0], campo)
      : campoDeOutroTipo(parte, (modelo as Record<string, unknown>)[nome], nome);
    if (errado) return errado;
  }
  return null;
}
