import { sign } from 'node:crypto';
import { abrirMaterial } from '../../main/servicos/fiscal/certificado/assinatura';
import { assinarNota } from '../../testes/fiscal/nota-assinada';
import { itemDeTeste, notaDeTeste } from '../../testes/fiscal/notas';
import { arquivoA1, emitirCertificado } from '../../testes/sefaz/certificados';
import { cronometrar, type Medida } from '../medir-linha';

/** What the customer waits for before the tax authority is even asked. */
const medir: Medida = () => {
  const loja = emitirCertificado({ nome: 'LOJA DE TESTE:98765432000100' });
  const material = abrirMaterial(arquivoA1(loja, [loja], 'senha'), 'senha');
  const itens = Array.from({ length: 30 }, (_, i) => itemDeTeste({ numero: i + 1 }));
  const notas = Array.from({ length: 300 }, (_, i) => notaDeTeste({ numero: i + 1 }, itens));
  return [
    {
      nome: 'nota: XML e assinatura de uma venda de 30 itens',
      tempos: cronometrar(notas, nota => assinarNota(nota, material)),
      referencia: {
        nome: 'só a conta da assinatura',
        tempos: cronometrar(notas, () => sign('RSA-SHA1', Buffer.alloc(20), material.chavePrivada)),
      },
      limite: { ms: 10 },
    },
  ];
};
export default medir;
