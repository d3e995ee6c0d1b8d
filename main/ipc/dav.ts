/*
 * Reads and stores the DAV settings and lists the printers.
 */
import type { Banco } from '../dados/conexao';
import { gravarConfigDav, lerConfigDav } from '../servicos/documentos/config-dav';
import type { Tratadores } from './contrato';

export function tratadoresDoDav(banco: Banco): Tratadores<'dav'> {
  return {
    ler: () => lerConfigDav(banco),
    gravar: (_, entrada) => {
      // A returned text means refusal; otherwise the stored settings are read back.
      const erro = gravarConfigDav(banco, entrada);
      return erro ? { ok: false, erro } : { ok: true, dados: lerConfigDav(banco) };
    },
    // A failed query yields an empty list.
    impressoras: janela => janela.impressoras().catch(() => []),
  };
}
