/*
 * Who processes each state's consumer notes and where, as the authorities publish it for layout 4.00.
 * A changed address is an edit here alone.
 */

export const OPERACOES_SEFAZ = [
  'autorizacao',
  'retAutorizacao',
  'inutilizacao',
  'consultaProtocolo',
  'statusServico',
  'recepcaoEvento',
] as const;

/**
 * The parts of a service address, kept apart so that several authorities can share one list of
 * services. Host, caminho, service and final are cut to join without separators: for SP,
 * statusServico is index 4 and gives /ws/NFeStatusServico4.asmx after the host.
 */
export interface Autorizador {
  /**
   * Bare production host, with no scheme in front and no slash at the end, because caminho brings
   * the slash.
   */
  producao: string;
  /**
   * Test host. Nothing else in an entry varies by environment, so an authority whose test path
   * differed from its production path could not be described without a new field.
   */
  homologacao: string;
  /**
   * Begins and ends with a slash, since the hosts end without one and the service names start
   * without one. An entry that drops either would run two parts together.
   */
  caminho: string;
  /** In the order of `OPERACOES_SEFAZ`. */
  servicos: readonly string[];
  /**
   * Suffix after the service name, given for SVRS, RS and SP; absence means no suffix. The literal
   * type of AUTORIZADORES lacks this property on entries that omit it, so code that reads it needs
   * the entry typed as Autorizador.
   */
  final?: string;
}

/**
 * Where a state's notes are processed is independent of where consumers look them up: moving a
 * state to another authority changes autorizador and leaves both pairs of pages alone.
 */
export interface Uf {
  /**
   * A key of the table below and not free text, so a misspelt or removed authority fails to
   * compile. The allowed names grow by themselves when an entry is added there.
   */
  autorizador: keyof typeof AUTORIZADORES;
  /** Production and test; one alone serves both. */
  consultaQr: readonly [string, string?];
  /**
   * Follows the pair rule of consultaQr but is filled independently of it: AC has two QR pages and
   * one key page, MG one QR page and two key pages. The fallback to the first element has to be
   * decided per pair, not once per state.
   */
  urlChave: readonly [string, string?];
}

/**
 * Used by SVRS and RS, where each service sits in a folder, hence the slash inside the entries.
 * Position is the link to the operation: index 3, consultaProtocolo, gives
 * NfeConsulta/NfeConsulta4. The type is a plain list of strings, so a missing or swapped entry
 * compiles and would pair an operation with another's service.
 */
const SERVICOS_SVRS = [
  'NfeAutorizacao/NFeAutorizacao4',
  'NfeRetAutorizacao/NFeRetAutorizacao4',
  'nfeinutilizacao/nfeinutilizacao4',
  'NfeConsulta/NfeConsulta4',
  'NfeStatusServico/NfeStatusServico4',
  'recepcaoevento/recepcaoevento4',
];
/**
 * Used by AM and MT. Against SERVICOS_NFE the prefix is cased differently and two names differ in
 * wording, NfeConsulta4 and RecepcaoEvento4, so neither list can be derived from the other.
 */
const SERVICOS_NFCE = [
  'NfeAutorizacao4',
  'NfeRetAutorizacao4',
  'NfeInutilizacao4',
  'NfeConsulta4',
  'NfeStatusServico4',
  'RecepcaoEvento4',
];
/**
 * Used by GO, MG, MS, PR and SP. They share this one array, so a change meant for one state
 * reaches all five; a state that departs from it needs a list of its own. The suffix of SP stays
 * in its entry and out of these names.
 */
const SERVICOS_NFE = [
  'NFeAutorizacao4',
  'NFeRetAutorizacao4',
  'NFeInutilizacao4',
  'NFeConsultaProtocolo4',
  'NFeStatusServico4',
  'NFeRecepcaoEvento4',
];

/**
 * satisfies checks each entry against Autorizador while as const keeps the literal types, which
 * lets Uf.autorizador accept just these names; annotating the constant as a Record of strings
 * would widen that to any string. SVRS serves the states without an entry here, such as BA. RS
 * shares path, services and suffix with SVRS but has its own hosts, so the two cannot be merged.
 */
export const AUTORIZADORES = {
  SVRS: {
    producao: 'nfce.svrs.rs.gov.br',
    homologacao: 'nfce-homologacao.svrs.rs.gov.br',
    caminho: '/ws/',
    servicos: SERVICOS_SVRS,
    final: '.asmx',
  },
  AM: {
    producao: 'nfce.sefaz.am.gov.br',
    homologacao: 'homnfce.sefaz.am.gov.br',
    caminho: '/nfce-services/services/',
    servicos: SERVICOS_NFCE,
  },
  GO: {
    producao: 'nfe.sefaz.go.gov.br',
    homologacao: 'homolog.sefaz.go.gov.br',
    caminho: '/nfe/services/',
    servicos: SERVICOS_NFE,
  },
  MG: {
    producao: 'nfce.fazenda.mg.gov.br',
    homologacao: 'hnfce.fazenda.mg.gov.br',
    caminho: '/nfce/services/',
    servicos: SERVICOS_NFE,
  },
  MS: {
    producao: 'nfce.sefaz.ms.gov.br',
    homologacao: 'hom.nfce.sefaz.ms.gov.br',
    caminho: '/ws/',
    servicos: SERVICOS_NFE,
  },
  MT: {
    producao: 'nfce.sefaz.mt.gov.br',
    homologacao: 'homologacao.sefaz.mt.gov.br',
    caminho: '/nfcews/services/',
    servicos: SERVICOS_NFCE,
  },
  PR: {
    producao: 'nfce.sefa.pr.gov.br',
    homologacao: 'homologacao.nfce.sefa.pr.gov.br',
    caminho: '/nfce/',
    servicos: SERVICOS_NFE,
  },
  RS: {
    producao: 'nfce.sefazrs.rs.gov.br',
    homologacao: 'nfce-homologacao.sefazrs.rs.gov.br',
    caminho: '/ws/',
    servicos: SERVICOS_SVRS,
    final: '.asmx',
  },
  SP: {
    producao: 'nfce.fazenda.sp.gov.br',
    homologacao: 'homologacao.nfce.fazenda.sp.gov.br',
    caminho: '/ws/',
    servicos: SERVICOS_NFE,
    final: '.asmx',
  },
} as const satisfies Record<string, Autorizador>;

/** A state delegates to the shared authority or runs its own; its two pages are its own either way. */
export const UFS: Record<string, Uf> = {
  AC: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://www.sefaznet.ac.gov.br/nfce/qrcode',
      'http://www.hml.sefaznet.ac.gov.br/nfce/qrcode',
    ],
    urlChave: ['https://www.sefaznet.ac.gov.br/nfce/consulta'],
  },
  AL: {
    autorizador: 'SVRS',
    consultaQr: ['http://nfce.sefaz.al.gov.br/QRCode/consultarNFCe.jsp'],
    urlChave: ['https://www.sefaz.al.gov.br/nfce/consulta'],
  },
  AM: {
    autorizador: 'AM',
    consultaQr: [
      'https://sistemas.sefaz.am.gov.br/nfceweb/consultarNFCe.jsp',
      'https://sistemas.sefaz.am.gov.br/nfceweb-hom/consultarNFCe.jsp',
    ],
    urlChave: ['https://www.sefaz.am.gov.br/nfce/consulta'],
  },
  AP: {
    autorizador: 'SVRS',
    consultaQr: [
      'https://www.sefaz.ap.gov.br/nfce/nfcep.php',
      'https://www.sefaz.ap.gov.br/nfcehml/nfce.php',
    ],
    urlChave: ['https://www.sefaz.ap.gov.br/nfce/consulta'],
  },
  BA: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://nfe.sefaz.ba.gov.br/servicos/nfce/qrcode.aspx',
      'http://hnfe.sefaz.ba.gov.br/servicos/nfce/qrcode.aspx',
    ],
    urlChave: ['http://www.sefaz.ba.gov.br/nfce/consulta', 'http://hinternet.sefaz.ba.gov.br/nfce/consulta'],
  },
  CE: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://nfce.sefaz.ce.gov.br/pages/ShowNFCe.html',
      'http://nfceh.sefaz.ce.gov.br/pages/ShowNFCe.html',
    ],
    urlChave: ['https://www.sefaz.ce.gov.br/nfce/consulta'],
  },
  DF: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://www.fazenda.df.gov.br/nfce/qrcode',
      'http://dec.fazenda.df.gov.br/ConsultarNFCe.aspx',
    ],
    urlChave: ['https://www.fazenda.df.gov.br/nfce/consulta'],
  },
  ES: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://app.sefaz.es.gov.br/ConsultaNFCe/qrcode.aspx',
      'http://homologacao.sefaz.es.gov.br/ConsultaNFCe/qrcode.aspx',
    ],
    urlChave: ['https://www.sefaz.es.gov.br/nfce/consulta'],
  },
  GO: {
    autorizador: 'GO',
    consultaQr: [
      'https://nfeweb.sefaz.go.gov.br/nfeweb/sites/nfce/danfeNFCe',
      'https://nfewebhomolog.sefaz.go.gov.br/nfeweb/sites/nfce/danfeNFCe',
    ],
    urlChave: [
      'https://www.sefaz.go.gov.br/nfce/consulta',
      'https://www.nfce.go.gov.br/post/ver/214413/consulta-nfc-e-homologacao',
    ],
  },
  MA: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://www.nfce.sefaz.ma.gov.br/portal/consultarNFCe.jsp',
      'http://www.hom.nfce.sefaz.ma.gov.br/portal/consultarNFCe.jsp',
    ],
    urlChave: ['https://www.sefaz.ma.gov.br/nfce/consulta'],
  },
  MG: {
    autorizador: 'MG',
    consultaQr: ['https://portalsped.fazenda.mg.gov.br/portalnfce/sistema/qrcode.xhtml'],
    urlChave: [
      'https://portalsped.fazenda.mg.gov.br/portalnfce',
      'https://hportalsped.fazenda.mg.gov.br/portalnfce',
    ],
  },
  MS: {
    autorizador: 'MS',
    consultaQr: ['http://www.dfe.ms.gov.br/nfce/qrcode'],
    urlChave: ['http://www.dfe.ms.gov.br/nfce/consulta'],
  },
  MT: {
    autorizador: 'MT',
    consultaQr: [
      'http://www.sefaz.mt.gov.br/nfce/consultanfce',
      'http://homologacao.sefaz.mt.gov.br/nfce/consultanfce',
    ],
    urlChave: [
      'http://www.sefaz.mt.gov.br/nfce/consultanfce',
      'http://homologacao.sefaz.mt.gov.br/nfce/consultanfce',
    ],
  },
  PA: {
    autorizador: 'SVRS',
    consultaQr: [
      'https://appnfc.sefa.pa.gov.br/portal/view/consultas/nfce/nfceForm.seam',
      'https://appnfc.sefa.pa.gov.br/portal-homologacao/view/consultas/nfce/nfceForm.seam',
    ],
    urlChave: ['https://www.sefa.pa.gov.br/nfce/consulta'],
  },
  PB: {
    autorizador: 'SVRS',
    consultaQr: ['http://www.sefaz.pb.gov.br/nfce', 'http://www.sefaz.pb.gov.br/nfcehom'],
    urlChave: ['https://www.sefaz.pb.gov.br/nfce/consulta', 'https://www.sefaz.pb.gov.br/nfcehom'],
  },
  PE: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://nfce.sefaz.pe.gov.br/nfce/consulta',
      'http://nfcehomolog.sefaz.pe.gov.br/nfce/consulta',
    ],
    urlChave: ['https://nfce.sefaz.pe.gov.br/nfce/consulta'],
  },
  PI: {
    autorizador: 'SVRS',
    consultaQr: ['http://www.sefaz.pi.gov.br/nfce/qrcode'],
    urlChave: ['https://www.sefaz.pi.gov.br/nfce/consulta'],
  },
  PR: {
    autorizador: 'PR',
    consultaQr: ['http://www.fazenda.pr.gov.br/nfce/qrcode'],
    urlChave: ['http://www.fazenda.pr.gov.br/nfce/consulta'],
  },
  RJ: {
    autorizador: 'SVRS',
    consultaQr: [
      'https://consultadfe.fazenda.rj.gov.br/consultaNFCe/QRCode',
      'http://www4.fazenda.rj.gov.br/consultaNFCe/QRCode',
    ],
    urlChave: ['https://www.fazenda.rj.gov.br/nfce/consulta'],
  },
  RN: {
    autorizador: 'SVRS',
    consultaQr: [
      'http://nfce.set.rn.gov.br/consultarNFCe.aspx',
      'http://hom.nfce.set.rn.gov.br/consultarNFCe.aspx',
    ],
    urlChave: ['https://www.set.rn.gov.br/nfce/consulta'],
  },
  RO: {
    autorizador: 'SVRS',
    consultaQr: ['http://www.nfce.sefin.ro.gov.br/consultanfce/consulta.jsp'],
    urlChave: ['https://www.sefin.ro.gov.br/nfce/consulta'],
  },
  RR: {
    autorizador: 'SVRS',
    consultaQr: [
      'https://www.sefaz.rr.gov.br/nfce/servlet/qrcode',
      'http://200.174.88.103:8080/nfce/servlet/qrcode',
    ],
    urlChave: ['https://www.sefaz.rr.gov.br/nfce/consulta'],
  },
  RS: {
    autorizador: 'RS',
    consultaQr: ['https://www.sefaz.rs.gov.br/NFCE/NFCE-COM.aspx'],
    urlChave: ['https://www.sefaz.rs.gov.br/nfce/consulta'],
  },
  SC: {
    autorizador: 'SVRS',
    consultaQr: ['https://sat.sef.sc.gov.br/nfce/consulta', 'https://hom.sat.sef.sc.gov.br/nfce/consulta'],
    urlChave: ['https://sat.sef.sc.gov.br/nfce/consulta', 'https://hom.sat.sef.sc.gov.br/nfce/consulta'],
  },
  SE: {
    autorizador: 'SVRS',
    consultaQr: ['http://www.nfce.se.gov.br/nfce/qrcode', 'http://www.hom.nfe.se.gov.br/nfce/qrcode'],
    urlChave: ['http://www.nfce.se.gov.br/nfce/consulta', 'http://www.hom.nfe.se.gov.br/nfce/consulta'],
  },
  SP: {
    autorizador: 'SP',
    consultaQr: [
      'https://www.nfce.fazenda.sp.gov.br/qrcode',
      'https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode',
    ],
    urlChave: [
      'https://www.nfce.fazenda.sp.gov.br/consulta',
      'https://www.homologacao.nfce.fazenda.sp.gov.br/consulta',
    ],
  },
  TO: {
    autorizador: 'SVRS',
    consultaQr: ['http://www.sefaz.to.gov.br/nfce/qrcode', 'http://homologacao.sefaz.to.gov.br/nfce/qrcode'],
    urlChave: [
      'https://www.sefaz.to.gov.br/nfce/consulta',
      'http://homologacao.sefaz.to.gov.br/nfce/consulta.jsf',
    ],
  },
};
