import { useEffect, useState } from 'react';

const hora = () => new Date().toLocaleTimeString('pt-BR');

/** Ticks by itself, so that a second redraws nothing else. */
export function Relogio({ className }: { className?: string }) {
  const [texto, setTexto] = useState(hora);
  useEffect(() => {
    const relogio = setInterval(() => setTexto(hora()), 1000);
    return () => clearInterval(relogio);
  }, []);
  return <time className={className}>{texto}</time>;
}
