import { ALIQUOTA_INTERNA_UF, FCP_UF_DESTINO } from './aliquotas-uf';
import { arredondar, dinheiro, interna, percentual } from './arredondar';
import type { ContextoFiscal, DifalCalculado } from './calculo-fiscal';

interface DadosDifal {
  interestadual: boolean;
  semIcms: boolean;
  baseCheia: number;
  valorIpi: number;
  aliquotaInterestadual: number;
}

const NAO_CONTRIBUINTE = 9;

function vendaComDifal(contexto: ContextoFiscal, interestadual: boolean): boolean {
  return (
    interestadual &&
    contexto.direcao === 'SAIDA' &&
    contexto.consumidorFinal &&
    contexto.indicadorIeDestinatario === NAO_CONTRIBUINTE
  );
}

/** The destination state's share of the ICMS (Constitutional Amendment 87/2015). */
export function calcularDifal(contexto: ContextoFiscal, dados: DadosDifal): DifalCalculado | null {
  if (!vendaComDifal(contexto, dados.interestadual)) return null;
  if (contexto.regimeEmpresa === 'SIMPLES' || dados.semIcms) return null;
  const uf = contexto.ufDestino!.toUpperCase();
  const aliquotaInterna = contexto.aliquotaInternaDestino ?? ALIQUOTA_INTERNA_UF[uf];
  if (aliquotaInterna === undefined) return null;
  const aliquotaFcp = contexto.aliquotaFcpDestino ?? FCP_UF_DESTINO[uf] ?? 0;
  const base = interna(dados.baseCheia + dados.valorIpi);
  const diferenca = Math.max(0, aliquotaInterna - dados.aliquotaInterestadual);
  return {
    baseUfDestino: arredondar(base),
    baseFcpUfDestino: aliquotaFcp > 0 ? arredondar(base) : 0,
    aliquotaFcpUfDestino: aliquotaFcp,
    aliquotaInternaUfDestino: aliquotaInterna,
    aliquotaInterestadual: dados.aliquotaInterestadual,
    percentualPartilha: 100,
    valorFcpUfDestino: arredondar(percentual(base, aliquotaFcp)),
    valorIcmsUfDestino: arredondar(percentual(base, diferenca)),
    valorIcmsUfRemetente: 0,
  };
}

export function memoriaDoDifal(
  contexto: ContextoFiscal,
  interestadual: boolean,
  difal: DifalCalculado | null,
): string[] {
  if (!difal) {
    return contexto.regimeEmpresa === 'SIMPLES' && vendaComDifal(contexto, interestadual)
      ? [
          'Sem DIFAL: a cobrança do Simples Nacional está suspensa pelo STF ' +
            '(ADI 5464, cláusula nona do Convênio ICMS 93/2015).',
        ]
      : [];
  }
  const aliquotas =
    `(${difal.aliquotaInternaUfDestino}% interna de ${contexto.ufDestino!.toUpperCase()} - ` +
    `${difal.aliquotaInterestadual}% interestadual)`;
  const memoria = [
    `DIFAL (EC 87/2015): base ${dinheiro(difal.baseUfDestino)} x ${aliquotas} = ` +
      `${dinheiro(difal.valorIcmsUfDestino)}, 100% para o destino`,
  ];
  if (difal.valorFcpUfDestino > 0) {
    memoria.push(
      `FCP da UF de destino ${difal.aliquotaFcpUfDestino}% sobre ${dinheiro(difal.baseFcpUfDestino)} = ` +
        dinheiro(difal.valorFcpUfDestino),
    );
  }
  return memoria;
}
