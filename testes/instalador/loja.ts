import { symlinkSync } from 'node:fs';
import { connect } from 'node:net';
import path from 'node:path';
import type { Banco } from '../../main/dados/conexao';
import { gravarConfiguracao } from '../../main/hardware/configuracao';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../../main/servicos/identidade/identidade';
import { PortaSerialDeTeste } from '../apoio/porta-serial';
import { BalancaDeTeste } from '../balanca/balanca-de-teste';
import { ImpressoraDeTeste } from '../impressora/impressora-de-teste';
import { iniciarRetaguarda } from '../retaguarda';

/** What a register under wine works with: a back office, and a scale and a printer on serial ports. */
export async function abrirLoja(pastaDoWine: string) {
  const balanca = await BalancaDeTeste.noCabo();
  const impressora = await ImpressoraDeTeste.ligar();
  const cabo = await PortaSerialDeTeste.ligar();
  const papel = connect(impressora.porta, '127.0.0.1').on('data', bytes => cabo.enviar(bytes));
  cabo.aoReceber = bytes => papel.write(bytes);
  const { caminho } = balanca.endereco as { caminho: string };
  symlinkSync(caminho, path.join(pastaDoWine, 'dosdevices/com8'));
  symlinkSync(cabo.caminho, path.join(pastaDoWine, 'dosdevices/com9'));

  const retaguarda = await iniciarRetaguarda();
  return {
    impressora,
    ligarCaixa(banco: Banco) {
      gravarIdentidade(banco, {
        ...identidadeDeDesenvolvimento(),
        origem: 'PAREAMENTO',
        organizacaoId: 'org-1',
        terminalId: 'terminal-1',
        token: retaguarda.token,
        urlRetaguarda: retaguarda.url,
      });
      const na = (porta: string) => ({ serial: { porta } });
      gravarConfiguracao(banco, 'balanca-checkout', 'BALANCA', 'SERIAL', na('COM8'), true);
      gravarConfiguracao(banco, 'impressora-termica', 'IMPRESSORA_TERMICA', 'SERIAL', na('COM9'), true);
    },
    async fechar() {
      for (const aparelho of [balanca, cabo, impressora]) await aparelho.desligar();
      await retaguarda.fechar();
    },
  };
}
