/*
 * Drives the HTTP provider against a test authority and checks both ends: what the client returns,
 * and what the authority has stored in `autoridade` and noted in `chamadas`. Each test gets a
 * fresh authority and client, with the authority's clock held at `AGORA`. Notes and cancellations
 * are signed with material opened once from the shared certificates. Some tests set `roteiro` to
 * make single requests fail, so the order of the calls in them matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarCancelamento, montarEventoCompleto } from '../../compartilhado/fiscal/eventos';
import {
  abrirMaterial,
  assinarElemento,
  type MaterialAssinatura,
} from '../../main/servicos/fiscal/certificado/assinatura';
import type { ProvedorSefazHttp } from '../../main/servicos/fiscal/sefaz';
import { errosNoEsquema } from '../fiscal/esquema';
import { assinarNota } from '../fiscal/nota-assinada';
import { notaDeTeste } from '../fiscal/notas';
import { iniciarSefaz, type SefazDeTeste } from '.';
import { criarCertificados } from './certificados';

const certificados = criarCertificados();
const material: MaterialAssinatura = abrirMaterial(certificados.pfx, certificados.senha);
/**
 * In the zone -03:00 this is 14:32:10, the time expected in `autorizadoEm` below.
 */
const AGORA = new Date('2026-08-06T17:32:10Z');

let sefaz: SefazDeTeste;
let cliente: ProvedorSefazHttp;

beforeEach(async () => {
  // A new authority starts without notes or counted queries, so the tests may all use number 1.
  sefaz = await iniciarSefaz({ certificados, relogio: () => AGORA });
  cliente = sefaz.novoProvedor();
});
afterEach(() => sefaz.fechar());

/**
 * `mudancas` is spread last and can replace the number or the time. By default a note is issued at
 * the very time of the authority's clock, so it is not refused for its date.
 */
const nota = (numero: number, mudancas = {}) =>
  assinarNota(notaDeTeste({ ambiente: 'HOMOLOGACAO', numero, emitidaEm: AGORA, ...mudancas }), material);

/**
 * Signs the inner element first and then builds the whole event around that same text and its
 * signature. Changing `xmlInfEvento` between the two steps would break the signature.
 */
function cancelar(chaveAcesso: string, protocolo: string) {
  const { xmlInfEvento, identificador } = montarCancelamento({
    chaveAcesso,
    protocolo,
    cnpjEmitente: '98765432000100',
    ambiente: 'HOMOLOGACAO',
    justificativa: 'Cliente desistiu da compra',
    ocorridoEm: AGORA,
  });
  const { assinatura } = assinarElemento(xmlInfEvento, identificador, material);
  return cliente.enviarEvento(montarEventoCompleto(xmlInfEvento, assinatura), '7');
}

test('authorises, finds and cancels a note, in messages that the official schemas accept', async () => {
  const { chaveAcesso, xml } = nota(1);
  expect(await cliente.consultarStatus()).toMatchObject({ codigo: 107, emOperacao: true });
  expect(await cliente.consultarProtocolo(chaveAcesso)).toMatchObject({ codigo: 217, protocolo: null });

  // The protocol is not known beforehand, so the expected value is read from the authority's own
  // record.
  const autorizada = await cliente.transmitir(xml, '1');
  const registro = sefaz.autoridade.notas.get(chaveAcesso)!;
  expect(autorizada).toMatchObject({
    codigo: 100,
    chaveAcesso,
    protocolo: registro.protocolo,
    autorizadoEm: '2026-08-06T14:32:10-03:00',
    xmlProtocolo: expect.stringMatching(/^<protNFe versao="4.00">.*<\/protNFe>$/),
  });
  // Sending the same note again gives 204 without a protocol; whoever lost the first answer has to
  // ask for it with `consultarProtocolo`.
  expect(await cliente.transmitir(xml, '1')).toMatchObject({ codigo: 204, protocolo: null });

  // The order counts: the first cancellation is registered with 135, and the second finds it there
  // and gets 573.
  expect(await cancelar(chaveAcesso, registro.protocolo)).toMatchObject({ codigo: 135 });
  expect(await cancelar(chaveAcesso, registro.protocolo)).toMatchObject({ codigo: 573 });
  // The pattern allows no `cStat` before the one that says 101, so it pins the outer code of the
  // answer. The client is still expected to report 100, the code of the authorisation.
  expect(await cliente.consultarProtocolo(chaveAcesso)).toMatchObject({
    codigo: 100,
    protocolo: registro.protocolo,
    xmlBruto: expect.stringMatching(/^(?:(?!cStat).)*<cStat>101</),
  });

  // Each key is the name of an operation as noted in `chamadas`; each pair holds the schema of the
  // request, then that of the answer.
  const esquemas = {
    statusServico: ['consStatServ_v4.00.xsd', 'retConsStatServ_v4.00.xsd'],
    consultaProtocolo: ['consSitNFe_v4.00.xsd', 'retConsSitNFe_v4.00.xsd'],
    autorizacao: ['enviNFe_v4.00.xsd', 'retEnviNFe_v4.00.xsd'],
    recepcaoEvento: ['envEventoCancNFe_v1.00.xsd', 'retEnvEventoCancNFe_v1.00.xsd'],
  };
  for (const [operacao, [pedido, resposta]] of Object.entries(esquemas)) {
    // Takes the refused calls as well: for `autorizacao` both the 100 and the 204 are checked, for
    // `recepcaoEvento` the 135 and the 573.
    const chamadas = sefaz.chamadas.filter(chamada => chamada.operacao === operacao);
    expect(
      errosNoEsquema(
        chamadas.map(({ mensagem }) => mensagem),
        pedido,
      ),
    ).toBe('');
    expect(
      errosNoEsquema(
        chamadas.map(({ resposta }) => resposta!),
        resposta,
      ),
    ).toBe('');
  }
  // The first call is the `consultarStatus` at the top of this test; a request put before it would
  // change the expected `soapaction`.
  expect(sefaz.chamadas[0]!.cabecalhos).toMatchObject({
    'content-type': 'application/soap+xml; charset=utf-8',
    soapaction: 'http://www.portalfiscal.inf.br/nfe/wsdl/NFeStatusServico4',
    connection: 'close',
  });
});

test('holds a number to its first key, and refuses a note of another time', async () => {
  await cliente.transmitir(nota(1).xml, '1');
  // The first note has number 1 again but another emission type, hence another key: 539. Against
  // the clock at 17:32:10, 17:20:00 is 12 min 10 s behind and gives 704, and 17:45:00 is 12 min 50
  // s ahead and gives 703.
  const respostas = [
    await cliente.transmitir(nota(1, { tipoEmissao: 9 }).xml, '1'),
    await cliente.transmitir(nota(2, { emitidaEm: new Date('2026-08-06T17:20:00Z') }).xml, '2'),
    await cliente.transmitir(nota(3, { emitidaEm: new Date('2026-08-06T17:45:00Z') }).xml, '3'),
  ];
  expect(respostas).toMatchObject([{ codigo: 539 }, { codigo: 704 }, { codigo: 703 }]);
  expect(sefaz.autoridade.notas.size).toBe(1);
});

test('loses, refuses and cuts off as the script says, one connection at a time', async () => {
  const roteiro = [
    { tipo: 'SEM_CONEXAO' },
    { tipo: 'PERDE_PEDIDO' },
    { tipo: 'REJEITA', codigo: 610 },
    { tipo: 'PARALISADO' },
    { tipo: 'ENVIA_E_SOME' },
  ] as const;
  let vez = 0;
  // Each request takes the next step of the script; after the fifth, null lets the authority
  // behave normally. A further request in between would shift all later steps.
  sefaz.roteiro = () => roteiro[vez++] ?? null;
  const { chaveAcesso, xml } = nota(1);
  const respostas = [];
  // Five scripted sends and a normal sixth, one after the other and with the same XML.
  for (const _ of [...roteiro, 'normal']) respostas.push(await cliente.transmitir(xml, '1'));
  // `PERDE_PEDIDO` and `ENVIA_E_SOME` look alike to the client, both failing in phase `RESPOSTA`.
  // The closing 204 shows that the note had been recorded although its answer was lost.
  expect(respostas).toMatchObject([
    { fase: 'CONEXAO' },
    { fase: 'RESPOSTA' },
    { codigo: 610, mensagem: expect.stringContaining('Rejeição') },
    { codigo: 108 },
    { fase: 'RESPOSTA' },
    { codigo: 204 },
  ]);
  expect([...sefaz.autoridade.notas.keys()]).toEqual([chaveAcesso]);
});

test('cancels a note whose cancellation gets no answer', async () => {
  const { chaveAcesso, xml } = nota(1);
  await cliente.transmitir(xml, '1');
  const { protocolo } = sefaz.autoridade.notas.get(chaveAcesso)!;
  sefaz.roteiro = () => ({ tipo: 'ENVIA_E_SOME' });
  expect(await cancelar(chaveAcesso, protocolo)).toMatchObject({ ok: false, fase: 'RESPOSTA' });
  // The script has to be lifted first, or the answer to the consultation would be lost too.
  sefaz.roteiro = null;
  expect(await cliente.consultarProtocolo(chaveAcesso)).toMatchObject({
    xmlBruto: expect.stringContaining('<cStat>101</cStat>'),
  });
  // A cancelled note sent again is told apart from a merely duplicated one: 218, not 204.
  expect(await cliente.transmitir(xml, '1')).toMatchObject({ codigo: 218 });
});

test('has enough of a store that asks about a key for the tenth time', async () => {
  const { chaveAcesso, xml } = nota(1);
  // Asks nine times, for `vez` from 1 to 9, and gets 217 each time; the call after the loop is the
  // tenth.
  for (let vez = 1; vez < 10; vez++)
    expect(await cliente.consultarProtocolo(chaveAcesso)).toMatchObject({ codigo: 217 });
  expect(await cliente.consultarProtocolo(chaveAcesso)).toMatchObject({ codigo: 656 });
  expect(await cliente.transmitir(xml, '1')).toMatchObject({ codigo: 656 });
  // Two calls were answered with 656 but one block is counted, and the refused transmission left
  // no note behind.
  expect([sefaz.autoridade.consumo.bloqueios, sefaz.autoridade.notas.size]).toEqual([1, 0]);
});

test('lets nobody in without a certificate of its root', async () => {
  const estranho = criarCertificados();
  sefaz.certificados.pfx = estranho.pfx;
  // The provider is created after the exchange of the certificate; `cliente` was already made with
  // the right one.
  const resposta = await sefaz.novoProvedor().consultarStatus();
  sefaz.certificados.pfx = certificados.pfx;
  // The empty list shows that the connection failed before the authority noted a request.
  expect([resposta.ok, sefaz.chamadas]).toEqual([false, []]);
});
