const PROIBIDOS = /[\\/:*?"<>|\p{Cc}]/u;
/** Windows opens these as devices in any folder, whatever follows the first dot. */
const DISPOSITIVO = /^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[\d¹²³])\s*(\.|$)/i;

/** A name from outside that can only be a file of the folder it is put into, on every system. */
export function nomeDeArquivoSimples(nome: string): boolean {
  return nome !== '' && !PROIBIDOS.test(nome) && !DISPOSITIVO.test(nome) && !/[. ]$/.test(nome);
}
