/*
 * Takes one test database through the sources of the printed store from weakest to strongest:
 * nothing at all, the bare identity, the stored 'lojaDoDav' and the fiscal package. Each write has
 * to override the one before it, so the steps depend on their order.
 */
import { expect, test } from 'vitest';
import { abrirBancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao } from '../../dados/configuracao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';
import { lerLojaDoDav } from './loja-impressa';

test('names the store by the best source that there is', () => {
  const { banco, fechar } = abrirBancoDeTeste();
  const soNome = { cnpj: '', inscricaoEstadual: '', endereco: '', telefone: '' };
  expect(lerLojaDoDav(banco)).toBeNull();
  gravarIdentidade(banco, { ...identidadeDeDesenvolvimento(), nomeLoja: null, nomeOrganizacao: 'Rede' });
  expect(lerLojaDoDav(banco)).toEqual({ nome: 'Rede', ...soNome });
  gravarConfiguracao(banco, 'lojaDoDav', '{"nome":"Do caixa","telefone":"123"}');
  expect(lerLojaDoDav(banco)).toEqual({ nome: 'Do caixa', ...soNome, telefone: '123' });

  // The blank nomeFantasia and the space after razaoSocial show that names are trimmed before the
  // fallback is chosen.
  const emitente = {
    nomeFantasia: ' ',
    razaoSocial: 'Mercado Ltda ',
    cnpj: '11222333000181',
    inscricaoEstadual: '123',
    logradouro: 'Rua A',
    numero: '10',
    bairro: 'Centro',
    municipio: 'Natal',
    uf: 'RN',
    cep: '59000-000',
    telefone: '84999998888',
  };
  // Replacing row 1 lets the second run overwrite the first.
  const gravarPacote = banco.prepare(
    `INSERT OR REPLACE INTO pacote_fiscal (id, ambiente, conteudo_json, baixado_em) VALUES (1, 'PRODUCAO', ?, '')`,
  );
  gravarPacote.run(JSON.stringify({ emitente }));
  expect(lerLojaDoDav(banco)).toEqual({
    nome: 'Mercado Ltda',
    cnpj: '11.222.333/0001-81',
    inscricaoEstadual: '123',
    endereco: 'Rua A, 10 - Centro - Natal/RN - CEP 59000-000',
    telefone: '(84) 99999-8888',
  });
  // Broken JSON counts as no package, so the stored value from before shows through again.
  gravarPacote.run('{estragado');
  expect(lerLojaDoDav(banco)).toMatchObject({ nome: 'Do caixa' });
  fechar();
});
