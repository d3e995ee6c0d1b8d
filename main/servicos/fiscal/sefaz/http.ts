/*
 * Turns each request to the tax authority into a SOAP call and its answer into a typed result. The
 * public methods build the service's message body, and all of them end in `chamar`, which picks
 * the address, wraps the body, sends it with the store's certificate and hands the answer to the
 * reader passed in. The instance keeps no state between calls, so none depends on an earlier one.
 * Signed XML comes in ready made: nothing is signed here.
 */
import { apenasDigitos } from '../../../../compartilhado/fiscal/documento';
import { codigoIbgeDaUf } from '../../../../compartilhado/fiscal/ufs';
import { enderecosDaUf, type OperacaoSefaz } from '../../../../compartilhado/fiscal/webservices-nfce';
import { NS_NFE, tag } from '../../../../compartilhado/fiscal/xml';
import { credenciaisTls } from '../certificado/tls';
import { lerAutorizacao, lerConsulta, lerEvento, lerStatus } from './leitura';
import type { AmbienteFiscal, FalhaSefaz, ProvedorSefaz } from './provedor';
import { enviar } from './requisicao';

export interface CredenciaisSefaz {
  uf: string;
  ambiente: AmbienteFiscal;
  /** The store's A1 certificate file. */
  pfx: Uint8Array;
  senhaPfx: string;
  /** In place of the state's own. */
  enderecos?: Partial<Record<OperacaoSefaz, string>>;
}

export const TIMEOUT_PADRAO_MS = 6000;

const NS_SOAP = 'http://www.w3.org/2003/05/soap-envelope';
/**
 * Used twice per request, in the SOAPAction header and as the namespace of `nfeDadosMsg`, so that
 * both name the same service.
 */
export const NAMESPACE_DO_SERVICO: Readonly<Record<OperacaoSefaz, string>> = {
  autorizacao: `${NS_NFE}/wsdl/NFeAutorizacao4`,
  retAutorizacao: `${NS_NFE}/wsdl/NFeRetAutorizacao4`,
  inutilizacao: `${NS_NFE}/wsdl/NFeInutilizacao4`,
  consultaProtocolo: `${NS_NFE}/wsdl/NFeConsultaProtocolo4`,
  statusServico: `${NS_NFE}/wsdl/NFeStatusServico4`,
  recepcaoEvento: `${NS_NFE}/wsdl/NFeRecepcaoEvento4`,
};

/** Talks to the state's tax authority: SOAP 1.2, the store's certificate on both sides of the connection. */
export class ProvedorSefazHttp implements ProvedorSefaz {
  readonly nome = 'SEFAZ';

  constructor(
    private readonly credenciais: CredenciaisSefaz,
    private readonly timeoutMs = TIMEOUT_PADRAO_MS,
    private readonly raizesExtras: readonly string[] = [],
  ) {}

  transmitir(xmlNfeAssinada: string, idLote: string) {
    // Synchronous: the answer carries the note's own result, and there is no receipt to ask about.
    const lote = tag('idLote', idLote) + tag('indSinc', 1) + semDeclaracao(xmlNfeAssinada);
    return this.chamar('autorizacao', mensagem('enviNFe', '4.00', lote), lerAutorizacao);
  }

  /**
   * Being async, it turns anything thrown while the message is built into a rejected promise.
   */
  async consultarStatus() {
    const { uf } = this.credenciais;
    // The schema fixes the order of these elements.
    const consulta = this.tpAmb() + tag('cUF', codigoIbgeDaUf(uf)) + tag('xServ', 'STATUS');
    return this.chamar('statusServico', mensagem('consStatServ', '4.00', consulta), lerStatus);
  }

  consultarProtocolo(chaveAcesso: string) {
    // A key written in spaced groups still goes out as bare digits.
    const consulta = this.tpAmb() + tag('xServ', 'CONSULTAR') + tag('chNFe', apenasDigitos(chaveAcesso));
    return this.chamar('consultaProtocolo', mensagem('consSitNFe', '4.00', consulta), lerConsulta);
  }

  enviarEvento(xmlEventoAssinado: string, idLote: string) {
    const lote = tag('idLote', idLote) + semDeclaracao(xmlEventoAssinado);
    return this.chamar('recepcaoEvento', mensagem('envEvento', '1.00', lote), lerEvento);
  }

  /**
   * Unlike the others it skips `mensagem`, so the XML given must already have its own root
   * element, namespace and version.
   */
  inutilizar(xmlInutilizacaoAssinada: string) {
    return this.chamar('inutilizacao', semDeclaracao(xmlInutilizacaoAssinada), lerEvento);
  }

  endereco(servico: OperacaoSefaz): string {
    const { uf, ambiente, enderecos } = this.credenciais;
    // A table in the credentials replaces the state's whole table: a service left out of it throws
    // below, with no fallback to the state's address.
    const endereco = (enderecos ?? enderecosDaUf(uf, ambiente))[servico];
    if (!endereco) throw new Error(`Falta o endereço da SEFAZ para ${servico}.`);
    return endereco;
  }

  private tpAmb(): string {
    // Only PRODUCAO gives 1; any other value gives 2, the test environment.
    return tag('tpAmb', this.credenciais.ambiente === 'PRODUCAO' ? 1 : 2);
  }

  private async chamar<T>(
    servico: OperacaoSefaz,
    conteudo: string,
    ler: (xml: string) => T | FalhaSefaz,
  ): Promise<T | FalhaSefaz> {
    const resposta = await enviar({
      endereco: this.endereco(servico),
      corpo: envelopar(servico, conteudo),
      cabecalhos: {
        'Content-Type': 'application/soap+xml; charset=utf-8',
        SOAPAction: NAMESPACE_DO_SERVICO[servico],
      },
      credenciais: credenciaisTls(this.credenciais.pfx, this.credenciais.senhaPfx),
      raizesExtras: this.raizesExtras,
      timeoutMs: this.timeoutMs,
    });
    // A string is the answer's body and goes to the reader, which may still report a failure;
    // anything else is already a failure and passes through unchanged.
    return typeof resposta === 'string' ? ler(resposta) : resposta;
  }
}

const mensagem = (nome: string, versao: string, conteudo: string) =>
  `<${nome} xmlns="${NS_NFE}" versao="${versao}">${conteudo}</${nome}>`;

/**
 * An XML declaration is only allowed at the very start of a document, and here the text ends up
 * inside the envelope. The rest stays untouched, since changing signed content would break its
 * signature.
 */
const semDeclaracao = (xml: string) => xml.replace(/^<\?xml[^>]*\?>/, '');

/** No blank anywhere: some authorities refuse an envelope that was made pretty. */
function envelopar(servico: OperacaoSefaz, conteudo: string): string {
  return (
    `<?xml version="1.0" encoding="utf-8"?><soap12:Envelope xmlns:soap12="${NS_SOAP}"><soap12:Body>` +
    `<nfeDadosMsg xmlns="${NAMESPACE_DO_SERVICO[servico]}">${conteudo}</nfeDadosMsg></soap12:Body></soap12:Envelope>`
  );
}
