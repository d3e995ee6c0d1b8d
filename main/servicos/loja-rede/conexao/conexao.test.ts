/*
 * Checks how a terminal is moved to another company, how a counter is pointed to another store
 * server, how such servers are found on the network, and what the connection screen is told. The
 * switches run on a test database with hooks that record the steps taken and can refuse one of
 * them by name. Discovery mostly works on made-up network cards and a made-up probe, and only the
 * probe itself talks to a running test server.
 */
import type { NetworkInterfaceInfo } from 'node:os';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { iniciarServidorDaLoja } from '../../../../testes/servidor-loja';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../identidade/identidade';
import { descobrirCaixasDoBalcao, enderecosParaVarrer, sondarServidorDaLoja } from './descoberta';
import { lerConexaoLoja } from './leitura';
import { trocarCaixaDoBalcao } from './troca-de-caixa-do-balcao';
import { trocarDeLoja } from './troca-de-loja';

let teste: BancoDeTeste;
beforeEach(() => {
  teste = abrirBancoDeTeste();
});
afterEach(() => teste.fechar());

/** Runs the steps of a switch in order, and notes which of them were asked. */
function ganchos(recusa: string | null = null) {
  const feitos: string[] = [];
  // The name is noted before the answer is chosen, so a step that refuses is listed too. The cast
  // to never lets the refusal stand in for any step's answer type.
  const passo = <T>(nome: string, resposta: T) => {
    feitos.push(nome);
    return recusa === nome ? ({ ok: false, erro: nome } as never) : resposta;
  };
  // The identity that pairing hands back belongs to another company than the development one, so
  // both names can be told apart in the result.
  const identidade = { ...identidadeDeDesenvolvimento(), organizacaoId: 'b', nomeOrganizacao: 'Mercado B' };
  return {
    feitos,
    // Nothing live stands in the way by default, so what blocks a switch must come from the input,
    // a refusing step or the database.
    vendaEmAndamento: () => false,
    davEmAndamento: () => false,
    conferirFiscal: () => passo('fiscal', { ok: true, dados: null } as const),
    parear: async () => passo('parear', { ok: true, dados: identidade } as const),
    pararServicos: async () => void feitos.push('parar'),
    varrerOrcamentos: () => 0,
  };
}

describe('store switch', () => {
  const entrada = { codigo: 'K1', fiscal: 'Marta', senha: '1', urlRetaguarda: 'b' };

  // Columns: input, refusing step, steps expected, error. A blank code or password stops before
  // any step, and a refused supervisor stops before parear, which is what would use up the code.
  test.each([
    [{ ...entrada, codigo: ' ' }, null, [], /^Informe o código/],
    [{ ...entrada, senha: '' }, null, [], /^Informe o fiscal/],
    [entrada, 'fiscal', ['fiscal'], /^fiscal$/],
    [entrada, 'parear', ['fiscal', 'parear'], /^parear$/],
  ])('uses the pairing code up only when nothing else is in the way', async (dados, recusa, feitos, erro) => {
    const hooks = ganchos(recusa);
    expect(await trocarDeLoja(teste.banco, dados, hooks)).toMatchObject({
      erro: expect.stringMatching(erro),
    });
    expect(hooks.feitos).toEqual(feitos);
  });

  test('names both companies, and counts quotes that had not even reached the outbox', async () => {
    gravarIdentidade(teste.banco, identidadeDeDesenvolvimento());
    const hooks = ganchos();
    // The sweep below puts one event into the outbox per call and counts down from 2. The message
    // can only speak of 2 records if the switch keeps sweeping until it gets 0.
    let porVarrer = 2;
    // Random id and sequence keep the two inserted rows from clashing.
    const evento = `INSERT INTO fila_envio (id_evento, dispositivo_id, organizacao_id, sequencia_local, tipo, payload,
      criado_em) VALUES (hex(randomblob(8)), 'd', 'o', abs(random()), 'ORCAMENTO_BALCAO', '{}', '')`;
    const varrerOrcamentos = () => (porVarrer > 0 ? teste.banco.exec(evento) && porVarrer-- : 0);
    expect(await trocarDeLoja(teste.banco, entrada, { ...hooks, varrerOrcamentos })).toMatchObject({
      erro: expect.stringMatching(/^Não dá para trocar de loja agora. Há 2 registro/),
    });
    // With everything marked as sent, nothing is left to hold the second attempt back.
    teste.banco.exec(`UPDATE fila_envio SET status = 'ENVIADO'`);
    expect(await trocarDeLoja(teste.banco, entrada, hooks)).toMatchObject({
      dados: {
        mensagem: expect.stringMatching(/^Ligado a Mercado B como CAIXA 99/),
        empresaAnterior: 'Mercado de demonstração',
        empresaNova: 'Mercado B',
      },
    });
    // Both attempts write to the same list, because spreading the hooks copies the reference. One
    // single run of steps therefore shows that the blocked attempt took none. It also fixes the
    // order: services stop only after pairing has succeeded.
    expect(hooks.feitos).toEqual(['fiscal', 'parear', 'parar']);
  });
});

test('points a counter elsewhere only with a supervisor, and not to where it is', async () => {
  gravarConfiguracao(teste.banco, 'lojaEnderecoServidor', 'http://caixa-loja:7410');
  gravarConfiguracao(teste.banco, 'lojaChaveServidor', 'A1');
  gravarConfiguracao(teste.banco, 'balcaoNome', 'BALCÃO 2');
  // Differs from the stored link only in letter case and in the missing scheme and port, so it
  // must count as the same server.
  const entrada = { endereco: 'CAIXA-LOJA', chave: 'a1', fiscal: 'Marta', senha: '1' };
  const ligados: unknown[] = [];
  // The last argument stands in for the actual linking: it records what it was given and reports
  // success.
  const trocar = (mudanca: Partial<typeof entrada>, recusa: string | null = null) =>
    trocarCaixaDoBalcao(teste.banco, { ...entrada, ...mudanca }, ganchos(recusa), async (_, nova) => {
      ligados.push(nova);
      return { ok: true, dados: { servidor: '', produtos: 0, operadores: 0 } };
    });
  expect(await trocar({})).toMatchObject({ erro: 'Este balcão já está ligado a esse caixa do balcão.' });
  expect(await trocar({ endereco: ' ' })).toMatchObject({ erro: expect.stringContaining('Escolha o caixa') });
  // The new key makes it a different link, so the supervisor is asked, and his refusal ends the
  // attempt.
  expect(await trocar({ chave: 'b2' }, 'fiscal')).toMatchObject({ erro: 'fiscal' });
  expect(await trocar({ chave: 'b2' })).toMatchObject({ ok: true });
  // One entry for four attempts: the three refused ones never got as far as linking. The key
  // arrives in capitals, and the name comes from the settings.
  expect(ligados).toEqual([{ endereco: 'http://caixa-loja:7410', chave: 'B2', nome: 'BALCÃO 2' }]);
});

describe('discovery', () => {
  test.each([
    ['192.168.7.9', '255.255.255.0', 254, '192.168.7.1:7410'],
    ['10.1.2.3', '255.255.0.0', 254, '10.1.2.1:7410'],
    ['192.168.7.9', '255.255.255.252', 2, '192.168.7.9:7410'],
    ['192.168.7.9', '255.255.255.255', 0, undefined],
  ])('asks %s/%s about %i addresses', (address, netmask, quantos, primeiro) => {
    const placa = { family: 'IPv4', internal: false, address, netmask } as NetworkInterfaceInfo;
    // The same card under two names must not double the list, and the internal one adds nothing.
    const enderecos = enderecosParaVarrer({ a: [placa], b: [placa, { ...placa, internal: true }] });
    expect([enderecos.length, enderecos[0]]).toEqual([quantos, primeiro]);
  });

  test('lists each server once, the linked one first', async () => {
    const loja = await iniciarServidorDaLoja();
    const achado = await sondarServidorDaLoja(loja.url);
    expect(achado).toEqual({
      endereco: loja.url.replace('http://', ''),
      servidor: 'Caixa do balcão',
      terminalId: 'caixa-do-balcao',
      caixaDoBalcao: false,
    });
    // An answer with ok but no server name is taken for another program.
    loja.falhar({ recusar: { status: 200, corpo: { ok: true } } });
    expect(await sondarServidorDaLoja(loja.url)).toBeNull();
    await loja.fechar();
    expect(await sondarServidorDaLoja(loja.url)).toBeNull();

    // The names double as terminal ids, so c and d are one server reached at two addresses and
    // appear once. The address mudo has no entry and stays silent.
    const nomes: Record<string, string> = { a: 'Zeta', b: 'Alfa', c: 'Meio', d: 'Meio' };
    const achados = await descobrirCaixasDoBalcao({
      candidatos: ['a', 'b', 'mudo', 'c', 'd'],
      ligadoTerminalId: 'Meio',
      sondar: async endereco =>
        nomes[endereco]
          ? { endereco, servidor: nomes[endereco], terminalId: nomes[endereco], caixaDoBalcao: true }
          : null,
    });
    // The linked server leads although it sorts between the others by name, and the rest follow
    // alphabetically.
    expect(achados.map(({ servidor, ligado }) => [servidor, ligado])).toEqual([
      ['Meio', true],
      ['Alfa', false],
      ['Zeta', false],
    ]);
  });
});

test('tells whose terminal this is, and since when nobody answered', () => {
  // No contact and no times at all, so the last sync has to come from the identity's last check.
  const sync = {
    online: false,
    ultimoErro: null,
    ultimoSucessoEm: null,
    ultimaDescidaEm: null,
    ultimaSubidaEm: null,
  };
  // A sale is in progress for both editions, yet only CAIXA reports it as an obstacle.
  const ler = (edicao: 'CAIXA' | 'BALCAO') =>
    lerConexaoLoja(teste.banco, { edicao, vendaEmAndamento: true, sync, balcao: null });
  gravarIdentidade(teste.banco, {
    ...identidadeDeDesenvolvimento(),
    urlRetaguarda: 'https://loja.example',
    ultimaConferenciaEm: '2026-03-01',
  });
  expect(ler('CAIXA')).toMatchObject({
    empresa: 'Mercado de demonstração',
    status: 'OFFLINE',
    detalheStatus: 'Ainda sem contato com a retaguarda desde que o programa abriu.',
    ultimaSincronizacaoEm: '2026-03-01',
    endereco: 'loja.example',
    impedimentos: [expect.stringContaining('venda em andamento')],
    temFiscal: false,
  });
  // With balcao null, the store name falls back to the stored identity.
  expect(ler('BALCAO')).toMatchObject({ empresa: null, loja: 'Loja de desenvolvimento', impedimentos: [] });
});
