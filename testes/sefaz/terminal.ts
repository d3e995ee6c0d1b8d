/*
 * Prepares a demonstration register to issue notes against the test authority, and reads back the
 * notes it had accepted. `prepararTerminal` writes the fiscal package, credentials, number range,
 * addresses and product data into the register's database. `esquecerPacote` removes the package
 * alone, and `notasAceitas` turns stored notes into the records the authority works with.
 */
import { type Banco, emTransacao } from '../../main/dados/conexao';
import { PRODUTOS } from '../../main/dados/seed-linhas';
import { RepositorioFiscal } from '../../main/servicos/fiscal';
import { RepositorioNotas } from '../../main/servicos/fiscal/repositorio-notas';
import { gravarSefazDeTeste } from '../../main/servicos/fiscal/sefaz';
import { garantirIdentidade } from '../../main/servicos/identidade/identidade';
import { PACOTE_DE_TESTE, pacoteDeTeste, snapshotDeTeste } from '../fiscal/loja';
import type { SefazDeTeste } from '.';
import type { NotaNaSefaz } from './autoridade';

/**
 * The last number of the range given to the register, which starts at 1.
 */
const NUMEROS = 1_000_000;

/** The certificates of the stand-in have to be this store's. */
export const CNPJ_DA_LOJA = PACOTE_DE_TESTE.emitente.cnpj;

/** Gives a demo terminal what it would download from a back office, and the way to the stand-in. */
export function prepararTerminal(
  banco: Banco,
  { enderecos, certificados }: Pick<SefazDeTeste, 'enderecos' | 'certificados'>,
  agora = new Date(),
): void {
  const identidade = garantirIdentidade(banco, true)!;
  // Checked before the first write of fiscal data, so the register of a store keeps its own
  // package and credentials.
  if (identidade.origem !== 'DESENVOLVIMENTO')
    throw new Error('Este caixa pertence a uma loja: a SEFAZ de teste só serve ao de demonstração.');
  // The repository gets the same fixed time that goes into the package as `horaDoServidor`.
  const repositorio = new RepositorioFiscal(banco, banco.name, identidade.dispositivoId, () => agora);
  const ambiente = 'HOMOLOGACAO';
  const serie = identidade.serieNfce;
  // One transaction for everything: if a step throws, the register is not left with a package but
  // no credentials or numbers.
  emTransacao(banco, () => {
    repositorio.gravarPacote(pacoteDeTeste({ ambiente, serie, horaDoServidor: agora.toISOString() }));
    repositorio.gravarCredenciais({
      ambiente,
      pfxBase64: certificados.pfx.toString('base64'),
      senha: certificados.senha,
      idCsc: '1',
      tokenCsc: 'CSC-DE-TESTE',
      validoAte: '2049-01-01',
    });
    repositorio.gravarFaixa({ ambiente, serie, numeroInicial: 1, numeroFinal: NUMEROS });
    gravarSefazDeTeste(banco, { enderecos, raiz: certificados.raiz });
    const gravarRegra = banco.prepare('UPDATE produto SET fiscal_snapshot_json = ? WHERE codigo = ?');
    // Relies on product codes running from 1 in the order of `PRODUTOS`: index 0 updates code 1,
    // index 1 updates code 2. A product without a barcode gets a null `gtin`.
    for (const [indice, { codigosBarras }] of PRODUTOS.entries())
      gravarRegra.run(
        snapshotDeTeste(
          {},
          {
            gtin: codigosBarras?.[0] ?? null,
            ibpt: { nacionalFederal: 13.45, importadosFederal: 15.45, estadual: 18, municipal: 0 },
          },
        ),
        indice + 1,
      );
  });
}

/** The numbers stay: those already used are not given out again. */
export function esquecerPacote(banco: Banco): void {
  banco.prepare('DELETE FROM pacote_fiscal').run();
}

/** What an earlier run of the stand-in authorised. */
export function notasAceitas(banco: Banco): NotaNaSefaz[] {
  const notas = new RepositorioNotas(banco);
  // The limit of 10,000 applies before the filter by environment, so notes of other environments
  // count towards it. Each remaining note is read again by its id to obtain the signed XML and the
  // protocol. The non-null marks rely on authorised and cancelled notes having these fields.
  return notas
    .listar({ status: ['AUTORIZADA', 'CANCELADA'], limite: 10_000 })
    .filter(({ ambiente }) => ambiente === 'HOMOLOGACAO')
    .map(({ id }) => notas.porId(id)!)
    .map(nota => ({
      chaveAcesso: nota.chaveAcesso!,
      serie: nota.serie!,
      numero: nota.numero!,
      protocolo: nota.protocolo!,
      autorizadoEm: nota.dhAutorizacao!,
      xml: nota.xmlAssinado!,
      cancelamento:
        nota.status === 'CANCELADA'
          ? { evento: '', protocolo: nota.protocolo!, registradoEm: nota.atualizadaEm }
          : null,
    }));
}
