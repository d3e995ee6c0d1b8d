/*
 * Runs two fiscal services against a real HTTP back office. `novo` starts from an empty database
 * and must fetch its configuration, credentials and numbers; `fiscal` works on the database of
 * `emissao` and sends its notes up. The steps share the back office's state and its planned
 * failures, so their order matters.
 */
import { expect, test } from 'vitest';
import { RepositorioFiscal, ServicoFiscal } from '../../main/servicos/fiscal';
import { abrirBancoDeTeste } from '../apoio/banco';
import { montarEmissao } from '../fiscal/emissao';
import { iniciarRetaguarda } from '.';

test('gives a new terminal what it needs to issue notes, and takes the notes', async () => {
  const retaguarda = await iniciarRetaguarda();
  const identidade = {
    terminalId: 'terminal-1',
    token: () => retaguarda.token,
    urlRetaguarda: () => retaguarda.url,
  };
  const emissao = montarEmissao();
  const { ambiente, serie } = emissao.repositorio.pacote()!;
  const opcoes = { provedor: emissao.sefaz, ritmoAutomatico: false };
  const impressao = { guardar: () => {} };

  const { banco, caminho, fechar } = abrirBancoDeTeste();
  const repositorio = new RepositorioFiscal(banco, caminho, 'dispositivo-1');
  const novo = new ServicoFiscal(banco, repositorio, impressao, identidade, opcoes);
  // The back office still has an empty package and empty credentials, so nothing usable comes
  // down.
  expect(await novo.baixarConfiguracao()).toBe(false);
  retaguarda.fiscal.pacote = emissao.repositorio.pacote()!;
  // The certificate is binary and the answer travels as JSON, so it goes as base64 under another
  // name.
  const { pfx, ...credenciais } = emissao.repositorio.credenciais()!;
  retaguarda.fiscal.credenciais = { ...credenciais, pfxBase64: pfx.toString('base64') };
  expect([await novo.baixarConfiguracao(), await novo.garantirNumeracao()]).toEqual([true, true]);
  // The back office hands out ranges of 100 numbers, whatever number they start at.
  expect(repositorio.numerosDisponiveis(ambiente, serie)).toBe(100);
  expect(novo.motivoIndisponivel()).toBeNull();
  // All that it has is recent, and enough.
  retaguarda.chamadas.length = 0;
  expect([await novo.baixarConfiguracao(), await novo.garantirNumeracao()]).toEqual([true, true]);
  // Both calls answered true without a single request.
  expect(retaguarda.chamadas).toEqual([]);

  // Going over to the other environment, it issues nothing with the codes of the one that it leaves.
  retaguarda.fiscal.pacote = { ...emissao.repositorio.pacote()!, ambiente: 'HOMOLOGACAO' };
  // The package gets through and only the credentials are refused, so the terminal knows the new
  // environment but has no certificate for it.
  retaguarda.falhar({ rota: 'GET /api/pdv/fiscal/credenciais', recusar: { status: 503 }, vezes: 1 });
  expect(await novo.baixarConfiguracao(true)).toBe(false);
  expect(novo.motivoIndisponivel()).toContain('sem o certificado digital');
  retaguarda.fiscal.credenciais = { ...retaguarda.fiscal.credenciais, ambiente: 'HOMOLOGACAO' };
  // The planned refusal was good for one call, so this time the credentials arrive.
  expect([await novo.baixarConfiguracao(), novo.estado().configurado]).toEqual([true, true]);

  const { vendaId } = await emissao.vender();
  const fiscal = new ServicoFiscal(emissao.banco, emissao.repositorio, impressao, identidade, opcoes);
  // Failures match by the beginning of the route, so a request for numbers would use this one up
  // too.
  retaguarda.falhar({ rota: 'POST /api/pdv/fiscal', recusar: { status: 409 }, vezes: 1 });
  await fiscal.processarFila();
  // A refused call never reaches its route, so nothing was stored.
  expect(retaguarda.fiscal.notas).toEqual([]);
  await fiscal.processarFila();
  await fiscal.processarFila();
  // An array must match in length as well: the note that was refused once arrives later, and
  // arrives once.
  expect(retaguarda.fiscal.notas).toMatchObject([
    {
      vendaId,
      status: 'AUTORIZADA',
      numero: 1,
      valorTotal: 10,
      xmlAssinado: expect.stringContaining('<NFe'),
    },
  ]);

  // More notes that it refuses than go up at a time must not hold back the others.
  for (let venda = 0; venda < 100; venda++) {
    const dados = { vendaId: `recusada-${venda}`, terminalId: '', operadorId: null, cpfCnpjConsumidor: null };
    const id = emissao.notas.criarEmFila({ ...dados, ambiente, valorTotalCentavos: 1 });
    emissao.notas.atualizar(id, { status: 'REJEITADA' });
  }
  // `vezes` counts calls: one refusal for each of the hundred notes, and a call beyond them is
  // answered normally.
  retaguarda.falhar({ rota: 'POST /api/pdv/fiscal', recusar: { status: 409 }, vezes: 100 });
  await fiscal.processarFila();
  const { vendaId: depois } = await emissao.vender();
  await fiscal.processarFila();
  // Looks only for the new sale, because refused notes may have gone up beside it.
  expect(retaguarda.fiscal.notas.map(nota => nota.vendaId)).toContain(depois);

  // The services work on the two databases, so they stop before these close.
  for (const servico of [novo, fiscal]) servico.encerrar();
  emissao.fechar();
  fechar();
  await retaguarda.fechar();
});
