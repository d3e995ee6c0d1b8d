/*
 * Checks the browser window that the program runs in: which keys, clicks, reloads, crashes and
 * closings get through, and that a sale outlives the page showing it. Each test puts its own
 * started program in `programa`, which the helpers read and afterEach closes, so a helper works
 * only after that assignment. Sales are set up directly through ctx, without the page; the tests
 * then reload the page or ask it through its pdv bridge to see whether both sides agree.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterEach, expect, test, vi } from 'vitest';
import type { ApiPdv } from '../../compartilhado/api';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import { abrirJanelaDoNavegador } from '../../main/plataforma/janela';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

/** A question over the page holds the focus, outside the page's own body. */
const aPergunta = () =>
  programa.pagina.waitForFunction(() => document.activeElement?.parentElement === document.documentElement);

/** The close button stands at the end of the title bar. */
async function apertarFechar(): Promise<void> {
  // Counted from the right edge, so the click follows the width of the page: at 1100 pixels it
  // lands at x = 1077, y = 22.
  const largura = await programa.pagina.evaluate(() => innerWidth);
  await programa.pagina.mouse.click(largura - 23, 22);
}

/**
 * Asks for the items through the page's bridge and not through ctx, so a right answer also proves
 * that the page is alive and can reach the program. janela.pagina is read at every call because a
 * browser crash puts another page there.
 */
const itensNaPagina = () =>
  programa.janela.pagina!.evaluate(async () => {
    const { pdv } = window as unknown as { pdv: ApiPdv };
    return (await pdv.venda.estado()).itens;
  });

/**
 * Goes past the page, which learns of the login, the open cash and the item when it is reloaded.
 * The check on the entry stops a test here if the item is refused, instead of letting it fail
 * later on an empty sale.
 */
async function comItemNaVenda(): Promise<void> {
  const { sessao, caixa, venda } = programa.ctx;
  sessao.entrar(1, '7351');
  await caixa.abrir(0);
  expect(await venda.lancarEntrada('1')).toMatchObject({ ok: true });
}

test('keeps the page in its place, opens no other windows, and lets only the page reach the program', async () => {
  programa = await abrirPrograma();
  const { pagina, processo } = programa;
  // The spy still calls through, so the page works as usual while every request is recorded. It
  // has to be in place before the frame sends its own.
  const atender = vi.spyOn(processo.ponte, 'atender');
  await pagina.waitForSelector('input');
  const endereco = pagina.url();
  const titulo = await pagina.title();
  // All the attempts run in one turn of the page, and the navigation comes last because it could
  // take the page away from the others.
  await pagina.evaluate(() => {
    const quadro = document.createElement('iframe');
    document.body.append(quadro);
    // A frame without an address has its window as soon as it is appended. If that window lacked
    // the function, the call would throw and evaluate would reject, so the test needs the frame to
    // have it and the program to ignore what it sends.
    const dentro = quadro.contentWindow as unknown as { __janelaEnviar(texto: string): void };
    dentro.__janelaEnviar(JSON.stringify(['pedir', 1, ['intruso', []]]));
    window.open('about:blank');
    document.title = 'outro';
    location.href = 'data:text/html,fora';
  });
  const ponte = () =>
    pagina.evaluate(() => (window as unknown as { pdv: { app: { info(): unknown } } }).pdv.app.info());
  // This round trip comes before the checks for what must not have happened: it shows that the
  // bridge still answers, and gives the frame's message time to arrive.
  expect(await ponte()).toMatchObject({ origemIdentidade: 'DESENVOLVIMENTO' });
  expect(atender).not.toHaveBeenCalledWith(['intruso', []]);
  expect([pagina.url(), await pagina.title()]).toEqual([endereco, titulo]);
  expect(await pagina.browser().pages()).toHaveLength(1);
});

test('ignores the keys of the browser, but not those that edit text', async () => {
  programa = await abrirPrograma();
  // The login, which takes Escape for itself.
  await programa.pagina.waitForSelector('input');
  // dispatchEvent returns false once a listener has prevented a cancelable event, so only the
  // combinations that nobody blocked are collected. 'Ctrl r' becomes key 'r' with ctrlKey true,
  // while 'F5' stays as it is with ctrlKey false.
  const livres = await programa.pagina.evaluate(() =>
    ['Ctrl r', 'Ctrl c', 'Ctrl Delete', 'Ctrl ArrowLeft', 'Escape', 'F5', 'a'].flatMap(tecla =>
      ['', 'Shift '].flatMap(shift => {
        const key = tecla.replace('Ctrl ', '');
        const opcoes = { key, ctrlKey: key !== tecla, shiftKey: shift !== '', cancelable: true };
        return document.dispatchEvent(new KeyboardEvent('keydown', opcoes)) ? [shift + tecla] : [];
      }),
    ),
  );
  const edicao = ['Ctrl c', 'Ctrl Delete', 'Ctrl ArrowLeft', 'Shift Ctrl ArrowLeft'];
  // The order is that of the two loops, plain before Shift. Shift with Ctrl c or Ctrl Delete is
  // therefore expected to be blocked, but Shift with Ctrl ArrowLeft to stay free.
  expect(livres).toEqual([...edicao, 'a', 'Shift a']);

  // Nor may those do anything that come before the page is there.
  const vazia = await abrirJanelaDoNavegador(path.join(programa.pasta, 'vazia'));
  const f7 = () => dispatchEvent(new KeyboardEvent('keydown', { key: 'F7', cancelable: true }));
  await expect.poll(() => vazia.pagina.evaluate(f7)).toBe(false);
  // This second browser is not the one in `programa`, so afterEach would leave it running.
  await vazia.matar();
});

test('leaves the keys in an open panel whatever is clicked outside its fields, also on the way out', async () => {
  programa = await abrirPrograma();
  const { pagina, ctx } = programa;
  ctx.sessao.entrar(1, '7351');
  await ctx.caixa.abrir(0);
  // The session and the cash were opened without the page; only after loading again does it show
  // the sale's entry field.
  await pagina.reload();
  await pagina.waitForSelector('#entrada-venda');
  await pagina.keyboard.down('Control');
  await pagina.keyboard.press('F3');
  await pagina.keyboard.up('Control');
  const comAsTeclas = await pagina.waitForSelector('[role=dialog] select:focus');
  // The focus is not put back between the clicks, so each one starts from what the click before it
  // has left.
  for (const alvo of ['.barra-nome', '.barra-sair', '[role=dialog] h2', '[role=dialog] button:disabled']) {
    await pagina.click(alvo);
    expect(await comAsTeclas!.evaluate(campo => campo === document.activeElement)).toBe(true);
  }
});

test("draws an open list in the page, so that no key reaches the browser's own", async () => {
  programa = await abrirPrograma();
  const { pagina } = programa;
  await comItemNaVenda();
  await pagina.reload();
  const { apertar, digitar } = await criarTeclado(programa);
  await pagina.waitForSelector('#entrada-venda');
  await apertar('F5');
  await pagina.waitForSelector('.pagamento input:focus');
  await digitar('3');
  const lista = (await pagina.waitForSelector('.pagamento select'))!;
  // Gives the chosen value and whether the list is open: an open one is the same select with a
  // size above 1.
  const ver = () => lista.evaluate(({ value, size }) => [value, size > 1]);
  await lista.click();
  await apertar('ArrowDown');
  expect(await ver()).toEqual(['MASTERCARD', true]);
  await apertar('Escape');
  expect(await ver()).toEqual(['VISA', false]);
  // The letter moves to ELO and Enter keeps it, whereas Escape above dropped MASTERCARD and went
  // back to VISA.
  await apertar('Space', 'e', 'Enter');
  expect(await ver()).toEqual(['ELO', false]);
  await apertar('Space');
  await pagina.waitForSelector('.pagamento select[size]');
  const [, , , amex] = await lista.$$('option');
  // A click rejects as long as its element cannot be clicked. The two handlers turn that into true
  // or false, so the poll tries again until one click has gone through.
  await expect
    .poll(() =>
      amex!.click().then(
        () => true,
        () => false,
      ),
    )
    .toBe(true);
  expect(await ver()).toEqual(['AMEX', false]);
  await apertar('Enter', 'ArrowUp');
  expect(await ver()).toEqual(['ELO', true]);
  // The payment's own key: it takes the keyboard to another field.
  await apertar('F7');
  // ELO was reached with the arrow but not confirmed, so leaving through another key falls back to
  // AMEX, as Escape fell back to VISA.
  expect(await ver()).toEqual(['AMEX', false]);
  expect(await lista.evaluate(campo => campo === document.activeElement)).toBe(false);
});

test('keeps the keys in the payment, whatever Tab or a click on a field that is off would reach', async () => {
  programa = await abrirPrograma();
  const { pagina } = programa;
  await comItemNaVenda();
  await pagina.reload();
  await pagina.waitForSelector('#entrada-venda');
  await pagina.keyboard.press('F5');
  const numero = await pagina.waitForSelector('.pagamento input:focus');
  // Compares with the very element that had the focus at first, so another input taking it would
  // fail as well.
  const comAsTeclas = () => numero!.evaluate(campo => campo === document.activeElement);
  await pagina.click('label:has(input:disabled)');
  expect(await comAsTeclas()).toBe(true);
  // The next one would be the window's own buttons.
  await pagina.keyboard.down('Shift');
  await pagina.keyboard.press('Tab');
  await pagina.keyboard.up('Shift');
  // The body is itself a child of the root element, so false rules out both the window's buttons
  // and a focus that was lost to the body.
  expect(
    await pagina.evaluate(() => document.activeElement?.parentElement === document.documentElement),
  ).toBe(false);
});

test('asks before closing on a sale with payments, and lets no key through to it meanwhile', async () => {
  programa = await abrirPrograma();
  const { pagina, ctx, fim } = programa;
  await comItemNaVenda();
  // The refusal is staged: the sale has one item and no payment, but the closing is told that
  // payments stand in the way and has to ask.
  ctx.guardarVendaInterrompida = () => ({ ok: false, erro: 'Remova os pagamentos antes de salvar o pedido' });
  // The array lives in the page, and each jsonValue reads it as it is by then. The listener sits
  // on the window, the last stop of a bubbling event, so a key stopped on the way never appears.
  const teclas = await pagina.evaluateHandle(() => {
    const vistas: string[] = [];
    addEventListener('keydown', evento => vistas.push(evento.key));
    return vistas;
  });

  await apertarFechar();
  await aPergunta();
  await pagina.keyboard.press('F4');
  await pagina.keyboard.press('Enter');
  // Enter has answered the question with the choice that was focused first, which keeps the
  // program open. Neither it nor F4 was seen by the page, and the item is still there.
  expect([await teclas.jsonValue(), ctx.venda.estado().itens.length]).toEqual([[], 1]);
  await pagina.keyboard.press('a');
  expect(await teclas.jsonValue()).toEqual(['a']);

  await apertarFechar();
  await aPergunta();
  // Moves from the answer that stays to the one that closes.
  await pagina.keyboard.press('Tab');
  // The window is gone before the key comes up again.
  await pagina.keyboard.press('Enter').catch(() => {});
  // The elements are evaluated from left to right, so the database is looked at only after the
  // program has ended.
  expect([await fim, ctx.banco.open]).toEqual([0, false]);
});

test('asks before the system closes the window, and brings a crashed page back with its sale', async () => {
  programa = await abrirPrograma();
  const { pagina, ctx } = programa;
  await comItemNaVenda();
  ctx.guardarVendaInterrompida = () => ({ ok: false, erro: 'Remova os pagamentos antes de salvar o pedido' });
  // The browser asks a page only once somebody has touched it.
  await pagina.keyboard.press('a');
  await pagina.close({ runBeforeUnload: true });
  await aPergunta();

  // Listening starts before the crash, so the load cannot be missed. The crash command itself is
  // not awaited, since the page it kills may never answer it.
  const volta = new Promise(resolver => pagina.once('load', resolver));
  pagina
    .createCDPSession()
    .then(cdp => cdp.send('Page.crash'))
    .catch(() => {});
  await volta;
  expect(await itensNaPagina()).toHaveLength(1);
  // Without it the scanner types into nothing.
  await expect.poll(() => pagina.evaluate(() => document.hasFocus())).toBe(true);
});

test('takes a reload of the page for no closing, and goes on with the sale', async () => {
  programa = await abrirPrograma();
  const { pagina, processo, ctx } = programa;
  await comItemNaVenda();
  // The browser asks a page only once somebody has touched it.
  await pagina.keyboard.press('a');
  await pagina.reload();
  expect(await itensNaPagina()).toHaveLength(1);
  // Had the reload counted as a closing, the program would have left ABERTO or put the sale away
  // among the saved orders.
  expect([processo.fase, ctx.pedidos.listar()]).toEqual(['ABERTO', []]);
  // The next question is about a closing again.
  await pagina.keyboard.press('a');
  await pagina.close({ runBeforeUnload: true });
  // Nothing is stubbed here, so this closing runs through to the end, and as an end, not as a
  // restart.
  expect([await programa.fim, processo.reabrirAoTerminar]).toEqual([0, false]);
});

test('comes back with the sale when the whole browser crashes', async () => {
  programa = await abrirPrograma();
  const { pagina, janela } = programa;
  await comItemNaVenda();
  // One that falls right after its start stays down.
  const agora = performance.now();
  // The crash now happens ten seconds later on the program's clock, which stands still at that
  // value until the mocks are restored.
  vi.spyOn(performance, 'now').mockReturnValue(agora + 10_000);
  const cdp = await pagina.createCDPSession();
  cdp.send('Browser.crash').catch(() => {});
  // Waiting for any page would not do, because the old one may still be there just after the
  // crash; only a different one shows that a browser was started again.
  await vi.waitUntil(() => janela.pagina && janela.pagina !== pagina, 30_000);
  vi.restoreAllMocks();
  await expect.poll(itensNaPagina).toHaveLength(1);
});

// On Windows this lock is no link, and making one takes an administrator.
const foraDoWindows = test.skipIf(process.platform === 'win32');
foraDoWindows('opens the window as always on a computer that was renamed', async () => {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-janela-'));
  mkdirSync(path.join(pasta, 'navegador'));
  // Chromium's lock is a link whose target names the computer and the process holding the profile.
  // The target need not exist, and the link has to be there before the program starts.
  symlinkSync('nome-antigo-4321', path.join(pasta, 'navegador/SingletonLock'));
  programa = await abrirPrograma({ pasta });
  expect(await itensNaPagina()).toEqual([]);
});

test('gets its smallest size back when it is made smaller', async () => {
  programa = await abrirPrograma();
  const { pagina } = programa;
  await pagina.waitForSelector('input');
  // Found from the right edge like the close button, 69 - 23 = 46 pixels further left.
  const restaurar = (await pagina.evaluate(() => innerWidth)) - 69;
  await pagina.mouse.click(restaurar, 22);
  const cdp = await pagina.createCDPSession();
  const janela = () => cdp.send('Browser.getWindowForTarget');
  // The browser resizes a window only in its normal state, so the restoring has to be finished
  // before the bounds are set.
  await expect.poll(async () => (await janela()).bounds.windowState).toBe('normal');
  const { windowId } = await janela();
  await cdp.send('Browser.setWindowBounds', { windowId, bounds: { width: 640, height: 480 } });
  await expect.poll(async () => (await janela()).bounds).toMatchObject({ width: 1100, height: 700 });
});

test('shows a hidden window again with the same sale', async () => {
  programa = await abrirPrograma();
  const { janela } = programa;
  await comItemNaVenda();
  await janela.esconder();
  // Hiding gives up the page altogether, so the sale shown later can only come from the program.
  expect(janela.pagina).toBeNull();
  await janela.mostrar();
  expect(await itensNaPagina()).toHaveLength(1);
});

test('stays covered in the next window, too, until the operator types the PIN', async () => {
  programa = await abrirPrograma();
  const { janela, ctx } = programa;
  await comItemNaVenda();
  gravarConfiguracao(ctx.banco, 'bloqueioInatividadeMinutos', '0.01');
  await programa.pagina.reload();
  await (await criarTeclado(programa)).ver('Caixa bloqueado');
  // The 0.01 minutes above are 0.6 seconds, enough to lock almost at once. With 5 minutes again, a
  // cover in the next window can only come from the lock that was remembered.
  gravarConfiguracao(ctx.banco, 'bloqueioInatividadeMinutos', '5');
  await janela.esconder();
  await janela.mostrar();
  const { ver, digitar } = await criarTeclado({ pagina: janela.pagina! });
  await ver('Caixa bloqueado');
  await digitar('7351');
  await janela.pagina!.waitForSelector('#entrada-venda:focus');
  // Left alone while there was no window.
  ctx.sessao.registrarInatividade({ ultimoUso: Date.now() - 301_000, bloqueada: false });
  // 301 seconds are one more than the 5 minutes set above, and bloqueada is false, so the cover
  // has to follow from the time alone.
  await janela.pagina!.reload();
  await ver('Caixa bloqueado');
});

test('shows the whole page from whatever folder the program is in', async () => {
  // The blank, the accent and above all the # need encoding in an address, where a bare # would
  // cut the path short; pathToFileURL does that below.
  const pasta = mkdtempSync(path.join(tmpdir(), "pdv-janela (x86) d'água #1 -"));
  await cp('dist/renderer', path.join(pasta, 'renderer'), { recursive: true });
  const enderecoDaPagina = pathToFileURL(path.join(pasta, 'renderer/index.html')).href;
  programa = await abrirPrograma({ enderecoDaPagina });
  const letras = programa.pagina.evaluate(
    async () => (await document.fonts.load('16px "Letra da tela"')).length,
  );
  expect(await letras).toBe(1);
  rmSync(pasta, { recursive: true });
});
