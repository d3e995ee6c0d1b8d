/*
 * Compares a cash movement recorded together with its queue event against plain inserts of the
 * same kind of rows. Both sides run one transaction per round on the same database, so the
 * difference is the work of the queue service and of making ids, dates and statements ready.
 */
import { emTransacao, preparar } from '../../main/dados/conexao';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { agoraIso, uuidV7 } from '../../main/util/identificadores';
import { cronometrar, type Medida } from '../medir-linha';

const FATOS = 500;

const GRAVAR_MOVIMENTO = `INSERT INTO movimento_caixa (id, sessao_id, tipo, direcao, valor_centavos, operador_id, criado_em)
  VALUES (?, 's0', 'SANGRIA', 'SAIDA', 10000, 'operador-2', ?)`;

/** One fact with its event for the back office, beside one transaction that only writes the same rows. */
const medir: Medida = ({ banco }) => {
  const fila = new ServicoFilaEnvio(banco, 'org-demo-mercado', 'dispositivo-desenvolvimento');
  // The movement and its event share one transaction: either both are stored or neither is.
  const registrarFato = () =>
    emTransacao(banco, () => {
      const id = uuidV7();
      const criadoEm = agoraIso();
      preparar(banco, GRAVAR_MOVIMENTO).run(id, criadoEm);
      fila.enfileirar('MOVIMENTO_CAIXA', {
        id,
        sessaoId: 's0',
        tipo: 'SANGRIA',
        valorCentavos: 10_000,
        criadoEm,
      });
    });

  // Prepared once and outside the clock, so that the reference pays for the writes alone.
  const movimento = banco.prepare(GRAVAR_MOVIMENTO);
  const evento = banco.prepare(
    `INSERT INTO fila_envio (id_evento, dispositivo_id, organizacao_id, sequencia_local, tipo, payload, criado_em)
     VALUES (?, 'referencia', 'org-demo-mercado', ?, 'MOVIMENTO_CAIXA', ?, ?)`,
  );
  const contar = banco.prepare(`UPDATE contador_local SET valor = valor + 1 WHERE chave = 'sequencia_envio'`);
  const quando = agoraIso();
  // A ready text, so that the reference writes a payload without building one.
  const payload = 'x'.repeat(150);
  const gravarLinhas = (vez: number) =>
    emTransacao(banco, () => {
      // Round 7 ends in 000000000007: a different id for each round, at almost no cost.
      const id = `01930000-0000-7000-9000-${String(vez).padStart(12, '0')}`;
      movimento.run(id, quando);
      contar.run();
      evento.run(id, vez, payload, quando);
    });

  const tempos: number[] = [];
  const referencia: number[] = [];
  // In turns, so that a busy moment of the disk weighs on both alike.
  for (let vez = 0; vez < FATOS; vez++) {
    // A list of one value makes cronometrar time a single call, which lets the two sides
    // alternate.
    tempos.push(...cronometrar([vez], registrarFato));
    referencia.push(...cronometrar([vez], gravarLinhas));
  }
  return [
    {
      nome: 'fato com seu evento de envio',
      tempos,
      referencia: { nome: 'gravar as mesmas linhas', tempos: referencia },
      limite: { vezes: 2 },
    },
  ];
};
export default medir;
