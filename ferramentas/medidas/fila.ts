import { emTransacao, preparar } from '../../main/dados/conexao';
import { ServicoFilaEnvio } from '../../main/servicos/ligacao-retaguarda/fila-envio';
import { agoraIso, uuidV7 } from '../../main/util/identificadores';
import { cronometrar, type Medida } from '../medir-linha';

const FATOS = 500;

/** One fact with its event for the back office, beside the least that a durable transaction can write. */
const medir: Medida = ({ banco }) => {
  const fila = new ServicoFilaEnvio(banco, 'org-demo-mercado', 'dispositivo-desenvolvimento');
  const registrarFato = () =>
    emTransacao(banco, () => {
      const id = uuidV7();
      const criadoEm = agoraIso();
      preparar(
        banco,
        `INSERT INTO movimento_caixa (id, sessao_id, tipo, direcao, valor_centavos, operador_id, criado_em)
         VALUES (?, 's0', 'SANGRIA', 'SAIDA', 10000, 'operador-2', ?)`,
      ).run(id, criadoEm);
      fila.enfileirar('MOVIMENTO_CAIXA', {
        id,
        sessaoId: 's0',
        tipo: 'SANGRIA',
        valorCentavos: 10_000,
        criadoEm,
      });
    });
  // A transaction without any write never reaches the disk, so this one writes a single number.
  let versao = 0;
  const transacaoMinima = () => emTransacao(banco, () => banco.pragma(`user_version = ${++versao}`));

  const tempos: number[] = [];
  const referencia: number[] = [];
  // In turns, so that a busy moment of the disk weighs on both alike.
  for (let vez = 0; vez < FATOS; vez++) {
    tempos.push(...cronometrar([vez], registrarFato));
    referencia.push(...cronometrar([vez], transacaoMinima));
  }
  return [
    {
      nome: 'fato com seu evento de envio',
      tempos,
      referencia: { nome: 'transação vazia no mesmo disco', tempos: referencia },
      limite: { vezes: 1.5 },
    },
  ];
};
export default medir;
