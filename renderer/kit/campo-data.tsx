import { type ComponentProps, useState } from 'react';
import { Campo } from './campo';

const paraTela = (iso: string) => iso.split('-').reverse().join('/');

/** "17122026" is 17/12/2026 while it is typed. */
const comBarras = (texto: string) =>
  texto
    .replace(/\D/g, '')
    .slice(0, 8)
    .replace(/^(\d\d)(\d)/, '$1/$2')
    .replace(/^(\d\d\/\d\d)(\d)/, '$1/$2');

function lerData(texto: string): string | null {
  const [dia, mes, ano] = texto.split('/').map(Number) as [number, number, number];
  if (texto.length !== 10) return null;
  const data = new Date(ano, mes - 1, dia);
  return data.getDate() === dia && data.getMonth() === mes - 1 ? texto.split('/').reverse().join('-') : null;
}

interface PropsCampoData extends Omit<ComponentProps<typeof Campo>, 'valor' | 'aoMudar'> {
  /** yyyy-mm-dd, as given and as answered. */
  valor: string;
  aoMudar: (dia: string) => void;
  /** An emptied field is answered too, as "". */
  opcional?: boolean;
}

/**
 * A day typed as it is read here. The browser's own date field follows the browser's language, which on a
 * computer without its language pack puts the month first.
 */
export function CampoData({ valor, aoMudar, opcional, ...resto }: PropsCampoData) {
  const [texto, setTexto] = useState(paraTela(valor));
  /** A day that doesn't exist gives way to the one that counts. */
  const mostrarValor = () => setTexto(paraTela(valor));
  return (
    <Campo
      inputMode="numeric"
      placeholder="dd/mm/aaaa"
      substituir
      {...resto}
      valor={texto}
      aoMudar={digitado => {
        // A digit after a whole date begins the next one.
        const outra = texto.length === 10 && digitado.startsWith(texto) && comBarras(digitado.slice(10));
        const novo = outra || comBarras(digitado);
        setTexto(novo);
        const dia = lerData(novo);
        if (dia ? dia !== valor : opcional && novo === '') aoMudar(dia ?? '');
      }}
      onKeyDown={({ key }) => key === 'Enter' && mostrarValor()}
      onBlur={mostrarValor}
    />
  );
}
