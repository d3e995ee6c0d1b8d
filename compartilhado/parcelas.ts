import { formatarReais } from './dinheiro';
import { calcularParcelasPrazoFixo, diaLocal, INTERVALO_PADRAO_DIAS, type Parcela } from './prazo-fixo';

const DIA_MS = 86_400_000;

export interface EntradaPrevisaoParcelas {
  totalCentavos: number;
  parcelas: number;
  primeiroVencimento?: Date | null;
  primeiroVencimentoDias?: number | null;
  intervaloDias?: number | null;
  /** Set for fixed-term forms, whose remainder goes on the last instalment. */
  sobraNaUltima: boolean;
}

/**
 * The instalments shown before the operator confirms. Store credit and cards follow the ledger of
 * the back office, which puts the remainder on the FIRST instalment; with another rule the screen
 * would promise one amount and the ledger charge another.
 */
export function preverParcelas(entrada: EntradaPrevisaoParcelas, agora: Date = new Date()): Parcela<Date>[] {
  const { totalCentavos, primeiroVencimento } = entrada;
  const primeiroEmDias = entrada.primeiroVencimentoDias ?? INTERVALO_PADRAO_DIAS;

  if (entrada.sobraNaUltima) {
    return calcularParcelasPrazoFixo({
      totalCentavos,
      dataVenda: diaLocal(agora),
      prazoDias: primeiroEmDias,
      parcelas: entrada.parcelas,
      intervaloDias: entrada.intervaloDias,
      primeiroVencimento: primeiroVencimento && diaLocal(primeiroVencimento),
    }).map(parcela => ({ ...parcela, vencimento: new Date(`${parcela.vencimento}T12:00:00`) }));
  }

  const quantas = Math.max(1, Math.trunc(entrada.parcelas) || 1);
  const intervalo = (entrada.intervaloDias ?? INTERVALO_PADRAO_DIAS) * DIA_MS;
  const primeiro = primeiroVencimento?.getTime() ?? agora.getTime() + primeiroEmDias * DIA_MS;
  const base = Math.floor(totalCentavos / quantas);
  return Array.from({ length: quantas }, (_, i) => ({
    numero: i + 1,
    vencimento: new Date(primeiro + i * intervalo),
    centavos: i === 0 ? totalCentavos - base * (quantas - 1) : base,
  }));
}

interface FormaNomeada {
  nome: string;
  parcelas?: number | null;
}

/** "Crediário 5x"; a combined form lists its lines with their amounts. */
export function nomeDaFormaComParcelas(
  forma: FormaNomeada & { pagamentos?: (FormaNomeada & { valorCentavos: number })[] | null },
): string {
  if (forma.pagamentos && forma.pagamentos.length > 1) {
    return forma.pagamentos
      .map(linha => `${nomeComParcelas(linha)}: ${formatarReais(linha.valorCentavos)}`)
      .join(', ');
  }
  return nomeComParcelas(forma);
}

function nomeComParcelas({ nome, parcelas }: FormaNomeada): string {
  return parcelas && parcelas > 1 ? `${nome} ${parcelas}x` : nome;
}
