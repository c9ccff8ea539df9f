/*
 * Runs the program on a screen of its own and judges it from outside: by the titles of its
 * windows, the colours drawn, and what real keys and clicks do. Some tests also join the page to
 * look inside; others start the core alone, because joining would change how the browser behaves.
 * Most checks are polled, since windows come and go in their own time. Where the polled function
 * itself presses a key, the key is pressed again at each try. The tests run on Linux only.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { emptyPdf } from '../fixtures/pdf';
import { startCore, startProgram } from '../program';
import { startScreen } from '../screen';
import { temporaryFolder } from '../temporaryFolder';

test.runIf(process.platform === 'linux')('a window has one entry, its title, and every key first', async () => {
  const screen = await startScreen();
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'rapport.pdf'), emptyPdf());
  const program = await startProgram({ args: ['rapport.pdf'], folder, display: screen.display });
  const page = await program.pageShowing('rapport.pdf');
  await expect.poll(screen.windows).toEqual(['rapport.pdf — Ostrel PDF']);

  // Unsaved changes put a dot before the title, and the title is all that the list of windows
  // shows of them.
  await page.evaluate(() => window.desktop?.setDirty(true, 'rapport.pdf', true, undefined));
  await expect.poll(screen.windows).toEqual(['• rapport.pdf — Ostrel PDF']);

  // The title stands in the middle of a window that began smaller.
  const besideButtons = () =>
    page.locator('.title-bar').evaluate(bar => Number.parseFloat(getComputedStyle(bar).paddingRight));
  await expect.poll(besideButtons).toBeLessThan(300);

  const count = (selector: string) => expect.poll(() => page.locator(selector).count());
  // A menu of the browser would take the next key.
  const [besideTheTitle, menuButton] = [1000, 1920 - 128];
  // First something that could draw the keys to the browser, then the same key twice. The first
  // press must show its effect and the second take it away, so a key that is lost fails either
  // count.
  for (const [before, keys, selector] of [
    [() => {}, 'alt', '.key-tips'],
    [() => screen.press('alt+f'), 'F11', '.reading'],
    [() => screen.click('left', menuButton, 14), 'F11', '.reading'],
    [() => screen.click('right', besideTheTitle, 14), 'F11', '.reading'],
  ] as const) {
    before();
    screen.press(keys);
    await count(selector).toBe(1);
    screen.press(keys);
    await count(selector).toBe(0);
  }

  // As where F11 has waited long for its document: the browser gives the screen only soon after a key.
  const session = await page.context().newCDPSession(page);
  // Asked over the protocol without a user gesture, so that the question itself does not renew the
  // activation that is to run out.
  const answer = async (expression: string) => (await session.send('Runtime.evaluate', { expression })).result.value;
  await expect.poll(() => answer('navigator.userActivation.isActive')).toBe(false);
  // An event made by script does not count as an act of the user. Full screen must therefore be
  // reached without a fresh key.
  await answer(`void dispatchEvent(new KeyboardEvent('keydown', { key: 'F11' }))`);
  await expect.poll(() => answer('!!document.fullscreenElement')).toBe(true);
  screen.press('F11');
  await count('.reading').toBe(0);

  screen.press('ctrl+o');
  await expect.poll(screen.windows).toContain('Ouvrir');
  // Turned while the file dialog is open. Had it zoomed the page, devicePixelRatio would no longer
  // be 1.
  screen.turnWheelWithCtrl();
  screen.press('Escape');
  await expect.poll(screen.windows).toHaveLength(1);
  expect(await page.evaluate(() => devicePixelRatio)).toBe(1);

  program.launch(['disparu.pdf', 'parti.pdf', 'perdu.pdf', 'volé.pdf']);
  const box = await program.pageShowing('« disparu.pdf » est introuvable');
  // What would have to be scrolled to be seen; four missing files make the message longer than one
  // would.
  const unseen = box.locator('main').evaluate(main => main.scrollHeight - main.clientHeight);
  expect(await unseen, 'a box is as large as what it says').toBe(0);
  await program.answer('« disparu.pdf » est introuvable', 'OK');

  await page.evaluate(() => {
    // Listens in the capture phase and writes down the keys that reach the page, while keeping
    // them from acting there.
    const take = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      document.body.append(` ${event.key}`);
    };
    window.addEventListener('keydown', take, true);
  });
  for (const keys of ['ctrl+n', 'ctrl+t', 'ctrl+w', 'ctrl+p', 'F12']) screen.press(keys);
  // Control has a keydown of its own, so it stands before each letter. The unchanged list of
  // windows then shows that the browser opened and closed none.
  await expect.poll(() => page.locator('body').innerText()).toMatch(/n Control t Control w Control p F12$/);
  expect(screen.windows()).toEqual(['• rapport.pdf — Ostrel PDF']);
});

// Nobody joins the browser here: it would be silent.
async function showAlone() {
  const screen = await startScreen();
  const [folder, profile] = [temporaryFolder(), temporaryFolder()];
  writeFileSync(join(folder, 'rapport.pdf'), emptyPdf());
  // Begun before the program starts, so that the list also holds the colours from the time when
  // the window appears.
  const endsOfRibbon = await screen.colorsOf(80, 200, 1880);
  startCore(['rapport.pdf'], folder, { OSTREL_PROFILE: profile, DISPLAY: screen.display });
  await expect.poll(endsOfRibbon).toContain('ffffff ffffff');
  await expect.poll(screen.active).toBe('rapport.pdf — Ostrel PDF');
  return { ...screen, endsOfRibbon };
}

test.runIf(process.platform === 'linux')('a window is seen only once it is drawn to its edges', async () => {
  const { endsOfRibbon } = await showAlone();
  // Compares the two places: "ffffff ffffff" passes, while "000000 ffffff" would be a window drawn
  // on one side only.
  const isTheSame = (colors: string) => /^(\w+) \1$/.test(colors);
  expect(endsOfRibbon().filter(colors => !isTheSame(colors))).toEqual([]);
});

test.runIf(process.platform === 'linux')('a key pressed before the window is seen prints no empty page', async () => {
  const screen = await startScreen();
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'rapport.pdf'), emptyPdf());
  startCore(['rapport.pdf'], folder, { OSTREL_PROFILE: temporaryFolder(), DISPLAY: screen.display });
  // The dialog of the browser is a window, and holds up the page.
  const windowsAfterKey = () => {
    // Pressed at each try, from before there is a window. A print dialog would add a second entry
    // and the list would not match.
    screen.press('ctrl+p');
    return screen.windows();
  };
  await expect.poll(windowsAfterKey).toEqual(['rapport.pdf — Ostrel PDF']);
});

test.runIf(process.platform === 'linux')('over a full screen nothing names the address of the page', async () => {
  const screen = await showAlone();
  // There is no notice when the key had to wait long for its document.
  const pressAgain = () => {
    screen.press('F11');
    return screen.popUps();
  };
  // Three seconds lie between the tries, as each one presses F11 again.
  await expect.poll(pressAgain, { interval: 3000 }).toEqual(['taken away']);
});

test.runIf(process.platform === 'linux')('what a list offers is shown', async () => {
  const screen = await showAlone();
  // The dialog of prints takes a moment to appear, the first time.
  const openList = () => {
    // Escape first closes what an earlier try has left open; the tabs then lead to the list, and
    // the space opens it.
    for (const keys of ['Escape', 'ctrl+p', 'Tab', 'Tab', 'Tab', 'Tab', 'space']) screen.press(keys);
    return screen.popUps();
  };
  await expect.poll(openList).toContain('shown');
});

test.runIf(process.platform === 'linux')(
  'the splash gives way; a page that has crashed comes back with the keys',
  async () => {
    const screen = await startScreen();
    const folder = temporaryFolder();
    const windows = () => expect.poll(screen.windows);
    writeFileSync(join(folder, 'rapport.pdf'), emptyPdf());
    const program = await startProgram({ args: ['rapport.pdf'], folder, display: screen.display, splash: true });
    await windows().toEqual(['rapport.pdf — Ostrel PDF']);

    // The report gets a window of its own beside the document, which must be back under its old
    // title.
    await program.crash(await program.pageShowing('rapport.pdf'));
    await windows().toEqual(['rapport.pdf — Ostrel PDF', 'Ostrel PDF']);
    expect(screen.active(), 'the report leaves the keyboard to the document').toBe('rapport.pdf — Ostrel PDF');
    await program.answer('Ostrel PDF a rencontré un problème', 'Fermer');
    await windows().toEqual(['rapport.pdf — Ostrel PDF']);
    // Until the page has started.
    const quit = () => program.core.process.exitCode ?? screen.press('ctrl+q');
    // The exit code is null while the program runs, and only then is the key pressed. An exit code
    // of 0 is kept by ?? and ends the tries.
    await expect.poll(quit, { interval: 500 }).toBe(0);
  },
);
