/*
 * Describes the settings and the credentials for issuing notes, as they arrive and as the rest of
 * the code uses them. `RepositorioFiscal` keeps the settings as one JSON text and the credentials
 * enciphered.
 */
import type {
  AmbienteFiscal,
  EmitenteNfce,
  ResponsavelTecnicoNfce,
} from '../../../compartilhado/fiscal/documento-nfce';
import type { SnapshotFiscal } from '../../../compartilhado/fiscal/regra-fiscal';

export type { AmbienteFiscal };

/** What the back office tells this terminal about issuing notes; stored whole, as it came. */
export interface PacoteFiscal {
  ambiente: AmbienteFiscal;
  serie: number;
  emitente: EmitenteNfce;
  certificado?: { bloqueiaEmissao?: boolean; diasParaVencer?: number };
  configuracao: {
    testeHomologacaoOk: boolean;
    larguraBobinaMm: number;
    mensagemRodape: string;
    prazoCancelamentoMin: number;
  };
  enderecos: { consultaQr: string; urlChave: string };
  /**
   * These ranges name no environment: they are stored under the `ambiente` of the package they
   * came in.
   */
  faixasInutilizadas: { serie: number; numeroInicial: number; numeroFinal: number }[];
  /**
   * Compared with the local clock at the download, it gives the drift.
   */
  horaDoServidor: string;
  snapshotPesavelPadrao?: SnapshotFiscal | null;
  responsavelTecnico: ResponsavelTecnicoNfce;
}

export interface CredenciaisRecebidas {
  ambiente: AmbienteFiscal;
  /** The PKCS#12 file of the A1 certificate. */
  pfxBase64: string;
  senha: string;
  idCsc: string;
  tokenCsc: string;
  validoAte: string;
}

/**
 * The certificate is held as bytes here, since it is decoded from base64 before it is enciphered.
 */
export interface CredenciaisFiscais extends Omit<CredenciaisRecebidas, 'pfxBase64'> {
  pfx: Buffer;
}
