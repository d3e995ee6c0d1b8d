import { ALTURA_BARRA_JANELA } from '../compartilhado/cores-tema';
import { criarPlataforma } from './plataforma';
import { lerAmbiente } from './processo/ambiente';
import { criarProcesso } from './processo/estado';
import { iniciar } from './processo/partida';
import { fecharPrograma } from './processo/saida';

const ambiente = lerAmbiente();
const plataforma = criarPlataforma({ pasta: ambiente.pastaDeDados, alturaDaBarra: ALTURA_BARRA_JANELA });
const processo = criarProcesso(ambiente, plataforma);
for (const sinal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(sinal, () => void fecharPrograma(processo));
// A failure that nobody waited for, as of a device or a timer, must not take the sale on the screen with it.
for (const falha of ['uncaughtException', 'unhandledRejection'])
  process.on(falha, erro => console.error('Falha inesperada; o programa segue:', erro));
// Whoever read these lines may have gone, as a closed terminal has: saying so there would fail again, without end.
for (const saida of [process.stdout, process.stderr]) saida.on('error', () => {});
void iniciar(processo);
