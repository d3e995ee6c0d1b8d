export {
  apenasDigitos,
  cnpjValido,
  cpfValido,
  documentoFormatado as formatarDocumento,
  documentoValido,
} from '../../compartilhado/fiscal/documento';
