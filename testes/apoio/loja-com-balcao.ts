/*
 * Opens two whole programs in this process, each with its own data folder, and points the counter
 * at the register over loopback. The register is set up first, because the counter needs its port
 * and its key.
 */
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { gravarConfigRede, lerConfigRede } from '../../main/servicos/loja-rede';
import { abrirPrograma, type ProgramaAberto } from './programa';

async function portaLivre(): Promise<number> {
  // Port 0 lets the system choose. The port is given back before it is returned, since the
  // register has to listen on it.
  const servidor = createServer();
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto));
  const { port } = servidor.address() as AddressInfo;
  await new Promise(fechado => servidor.close(fechado));
  return port;
}

/** A register that serves the store, and a counter with its window. */
export async function abrirLoja(): Promise<{ caixa: ProgramaAberto; balcao: ProgramaAberto }> {
  const porta = await portaLivre();
  const caixa = await abrirPrograma();
  const balcao = await abrirPrograma();
  const { banco } = caixa.ctx;
  gravarConfiguracao(banco, 'lojaPorta', String(porta));
  gravarConfigRede(banco, { modo: 'CAIXA', servidorAtivo: true, enderecoServidor: '', chaveServidor: '' });
  caixa.ctx.servidorLoja.aplicar();
  gravarConfigRede(balcao.ctx.banco, {
    modo: 'BALCAO',
    servidorAtivo: false,
    enderecoServidor: `127.0.0.1:${porta}`,
    chaveServidor: lerConfigRede(banco).chave,
  });
  // The window was open before the mode was written, so its page has to start again.
  await balcao.pagina.reload();
  return { caixa, balcao };
}
