import './tokens.css';
import './pecas.css';

export * from './botao';
export * from './campo';
export * from './campo-data';
export * from './dinheiro';
export * from './faixa';
export * from './foco';
export * from './icone';
export * from './overlay';
export * from './rolagem';
export * from './selecao';
export * from './selo';
export * from './teclas';
export {
  type EscolhaDeTeclas,
  ehEscNovo,
  escrever,
  guardarClique,
  segurarTeclas,
  semDobrada,
  TECLA_DOBRADA_MS,
} from './teclas-adiantadas';
