/*
 * Shows the state of the database backup, makes a copy on request and opens its folder. A reading
 * on mount, one every INTERVALO_MS and the answer to a manual copy all feed the same `estado`. A
 * failed call is kept apart in `erro`, which is shown ahead of an error reported inside `estado`.
 */
import { useEffect, useState } from 'react';
import type { EstadoBackup } from '../../compartilhado/api';
import { Botao } from '../kit';
import { usePrograma } from '../programa/programa';

const INTERVALO_MS = 5000;

export function PainelBackup() {
  const { pdv } = usePrograma();
  const [estado, setEstado] = useState<EstadoBackup | null>(null);
  const [copiando, setCopiando] = useState(false);
  const [erro, setErro] = useState<string | null>(null);

  useEffect(() => {
    // Clearing the interval stops new readings but not one under way; this flag drops its late
    // answer.
    let mostrado = true;
    const ler = () =>
      pdv.backup.estado().then(
        lido => mostrado && setEstado(lido),
        () => mostrado && setErro('Não foi possível consultar o backup.'),
      );
    void ler();
    const relogio = setInterval(ler, INTERVALO_MS);
    return () => {
      mostrado = false;
      clearInterval(relogio);
    };
  }, [pdv]);

  const copiar = async () => {
    setCopiando(true);
    setErro(null);
    // Both outcomes are handled inside `then`, so the line below runs after a failure too and
    // frees the button.
    await pdv.backup.fazerAgora().then(setEstado, () => setErro('Não foi possível fazer o backup.'));
    setCopiando(false);
  };
  const abrirPasta = async () => {
    setErro(null);
    // A rejected call becomes null, so the next test covers it together with an answer that is not
    // ok.
    const resposta = await pdv.backup.abrirPasta().catch(() => null);
    if (!resposta?.ok) setErro(resposta?.erro ?? 'Não foi possível abrir a pasta de backups.');
  };

  // The state also reports a copy that this button did not start, and that one blocks it as well.
  const emAndamento = copiando || estado?.emAndamento === true;
  const falha = erro ?? estado?.erro;
  return (
    <section className="config-grupo">
      <h3>Backup do banco</h3>
      {estado?.ultimaCopiaEm ? (
        <p>
          Última cópia: <strong>{new Date(estado.ultimaCopiaEm).toLocaleString('pt-BR')}</strong>
        </p>
      ) : (
        <p>Nenhuma cópia registrada</p>
      )}
      <p>
        Pasta: <span className="config-pasta">{estado?.pasta ?? 'Carregando...'}</span>
      </p>
      {falha && (
        <p className="config-falha" role="alert">
          {falha}
        </p>
      )}
      <div className="config-botoes">
        <Botao baixo disabled={!estado || emAndamento} onClick={copiar}>
          {emAndamento ? 'Fazendo backup...' : 'Fazer backup agora'}
        </Botao>
        <Botao baixo disabled={!estado} onClick={abrirPasta}>
          Abrir pasta
        </Botao>
      </div>
    </section>
  );
}
