import desenhos from './icones.json';

export type NomeIcone = keyof typeof desenhos;

/** Always beside a word; the word is what assistive technology reads. */
export function Icone({ nome, tamanho = 24 }: { nome: NomeIcone; tamanho?: number }) {
  return (
    <svg
      className="icone"
      width={tamanho}
      height={tamanho}
      viewBox="0 0 24 24"
      aria-hidden="true"
      // The outlines are a file of this folder.
      dangerouslySetInnerHTML={{ __html: desenhos[nome] }}
    />
  );
}
