import { AUTORIZADORES, type Autorizador, OPERACOES_SEFAZ, UFS, type Uf } from './autorizadores-nfce';

export type OperacaoSefaz = (typeof OPERACOES_SEFAZ)[number];

export interface EnderecosNfce extends Record<OperacaoSefaz, string> {
  /** Base of the QR code's content. */
  consultaQr: string;
  /** Where the consumer types the key. Swapped with the other one, no note can be consulted. */
  urlChave: string;
}

export interface WebservicesDaUf {
  /** Who processes the state's notes: its own authority, or the one that most states share. */
  autorizador: string;
  homologacao: EnderecosNfce;
  producao: EnderecosNfce;
}

function enderecos(uf: Uf, ambiente: 'producao' | 'homologacao'): EnderecosNfce {
  const { [ambiente]: servidor, caminho, servicos, ...resto }: Autorizador = AUTORIZADORES[uf.autorizador];
  const doAmbiente = ([producao, homologacao = producao]: Uf['urlChave']) =>
    ambiente === 'producao' ? producao : homologacao;
  return {
    ...(Object.fromEntries(
      OPERACOES_SEFAZ.map((operacao, i) => [
        operacao,
        `https://${servidor}${caminho}${servicos[i]}${resto.final ?? ''}`,
      ]),
    ) as Record<OperacaoSefaz, string>),
    consultaQr: doAmbiente(uf.consultaQr),
    urlChave: doAmbiente(uf.urlChave),
  };
}

export const WEBSERVICES_NFCE: Readonly<Record<string, WebservicesDaUf>> = Object.fromEntries(
  Object.entries(UFS).map(([sigla, uf]) => [
    sigla,
    {
      autorizador: uf.autorizador,
      homologacao: enderecos(uf, 'homologacao'),
      producao: enderecos(uf, 'producao'),
    },
  ]),
);

export const UFS_COM_NFCE: readonly string[] = Object.keys(WEBSERVICES_NFCE);

export function enderecosDaUf(uf: string, ambiente: string): EnderecosNfce {
  const sigla = uf.toUpperCase();
  if (!Object.hasOwn(WEBSERVICES_NFCE, sigla)) throw new Error(`UF sem NFC-e configurada: ${uf}`);
  return WEBSERVICES_NFCE[sigla]![ambiente === 'PRODUCAO' ? 'producao' : 'homologacao'];
}
