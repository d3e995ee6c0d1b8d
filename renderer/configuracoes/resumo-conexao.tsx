/*
 * Draws the connection data as a list of label and value pairs, with one set of labels for the
 * BALCAO edition and another for the rest. The component keeps no state: it shows what it is given
 * and puts a phrase in place of an empty text. A status other than CONECTADO is shown as offline.
 * Two pure functions turn the CNPJ and the time of the last sync into text.
 */
import type { ReactNode } from 'react';
import type { DadosConexaoLoja } from '../../compartilhado/api';
import { desdeQuando } from '../../compartilhado/tempo';
import { Selo } from '../kit';

/** To whom this program belongs, and whether they hear of each other. */
export function ResumoConexao({ dados }: { dados: DadosConexaoLoja }) {
  const balcao = dados.edicao === 'BALCAO';
  return (
    <dl className="conexao-resumo">
      {balcao ? (
        <ParRotuloValor rotulo="Caixa do balcão">{dados.loja || 'Não identificado'}</ParRotuloValor>
      ) : (
        <>
          <ParRotuloValor rotulo="Empresa">{dados.empresa || 'Não informada pela retaguarda'}</ParRotuloValor>
          <ParRotuloValor rotulo="CNPJ">{formatarCnpjConexao(dados.cnpj)}</ParRotuloValor>
          <ParRotuloValor rotulo="Loja">{dados.loja || 'Não informada'}</ParRotuloValor>
        </>
      )}
      <ParRotuloValor rotulo={balcao ? 'Este balcão' : 'Terminal'}>
        {dados.terminal || 'Sem nome'}
      </ParRotuloValor>
      <ParRotuloValor rotulo={balcao ? 'Endereço do caixa do balcão' : 'Retaguarda'}>
        {dados.endereco || 'Não informado'}
      </ParRotuloValor>
      <ParRotuloValor rotulo="Status">
        {dados.status === 'CONECTADO' ? (
          <Selo tom="sucesso" icone="sucesso">
            Conectado
          </Selo>
        ) : (
          <Selo tom="erro" icone="erro">
            Offline
          </Selo>
        )}
        {dados.detalheStatus && <small>{dados.detalheStatus}</small>}
      </ParRotuloValor>
      <ParRotuloValor rotulo={balcao ? 'Última carga do catálogo' : 'Última sincronização'}>
        {textoUltimaSincronizacao(dados.ultimaSincronizacaoEm)}
      </ParRotuloValor>
    </dl>
  );
}

function ParRotuloValor({ rotulo, children }: { rotulo: string; children: ReactNode }) {
  return (
    <div>
      <dt>{rotulo}</dt>
      <dd>{children}</dd>
    </div>
  );
}

/**
 * Punctuates exactly fourteen digits: 12345678000190 becomes 12.345.678/0001-90. Anything else,
 * such as a number already punctuated, doesn't match the pattern and comes back unchanged.
 */
export function formatarCnpjConexao(cnpj: string | null | undefined): string {
  if (!cnpj) return 'Não informado pela retaguarda';
  return cnpj.replace(/^(\d{2})(\d{3})(\d{3})(\d{4})(\d{2})$/, '$1.$2.$3/$4-$5');
}

/**
 * The null answer of desdeQuando decides that there was no sync yet; past that check iso is taken
 * to be present, hence the assertion. The date is written in the computer's own time zone.
 */
export function textoUltimaSincronizacao(iso: string | null | undefined): string {
  const ha = desdeQuando(iso);
  if (ha === null) return 'Ainda não sincronizou';
  const quando = new Date(iso!).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
  return `${quando} (${ha})`;
}
