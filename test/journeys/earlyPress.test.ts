/*
 * Plays a user who clicks, types or presses Escape before the program has finished loading, and
 * checks that nothing of it is lost. In three of the journeys keepAway holds back the script that
 * the step needs, so the early input surely comes first. The other two rely on speed: one clicks
 * in the very frame in which the canvas appears, the other opens a document of 500 pages. Each
 * journey starts from the program's first page or from a document that is open, acts, and then
 * polls until the effect is seen.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { numberedPages } from '../viewerPage/driveViewer';

test('a tool that is chosen and used as soon as the page is drawn does its work', async () => {
  const path = join(temporaryFolder(), 'plan.pdf');
  writeFileSync(path, numberedPages(2));
  const program = await shareProgram();
  const page = program.firstPage();
  await page.getByRole('tab', { name: 'Commentaire', exact: true }).first().click();
  // Not awaited here: the loop must already be running in the page when the document is launched
  // below. Awaiting it first would wait forever, as no canvas would come.
  const drawn = page.evaluate(
    () =>
      new Promise<number[]>(done => {
        const look = () => {
          const canvas = document.querySelector('.viewer-page canvas');
          // Without a canvas yet, it looks again in the next frame, so the tool is chosen at the
          // earliest moment.
          if (!canvas) return void requestAnimationFrame(look);
          (document.querySelector('[title^="Rectangle\u00a0:"]') as HTMLElement)?.click();
          const { x, y } = canvas.getBoundingClientRect();
          done([x, y]);
        };
        look();
      }),
  );
  program.launch([path]);
  const [x = 0, y = 0] = await drawn;
  await page.mouse.move(x + 100, y + 100);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + 150, { steps: 3 });
  await page.mouse.up();
  await expect.poll(() => page.locator('.comments svg rect, .comments svg path').count()).toBeGreaterThan(0);
});

/** A part of the program stays away until the answer is called, as on a busy computer. */
async function keepAway(page: Page, module: string) {
  // The promise runs its function at once, so load is already the real release when it is
  // returned. The empty function only satisfies the type.
  let load = () => {};
  const mayLoad = new Promise<void>(resolve => {
    load = resolve;
  });
  const context = page.context();
  // Matches the module's name followed by a hyphen, more characters and .js at the end, such as
  // /files-abc.js. A request that matches waits inside the handler until load is called.
  await context.route(new RegExp(`/${module}-[^/]+\\.js$`), async route => {
    await mayLoad;
    await route.continue();
  });
  // The release comes first, because unrouteAll with wait stays until running handlers are done,
  // and those are waiting for load. A test that fails midway is cleaned up in this way too.
  onTestFinished(() => {
    load();
    return context.unrouteAll({ behavior: 'wait' });
  });
  return load;
}

test('a paragraph that is double-clicked before its letters lie on the page opens, and gets what is typed meanwhile', async () => {
  const path = join(temporaryFolder(), 'avis.pdf');
  writeFileSync(path, handmade('mairie'));
  const program = await shareProgram();
  const page = program.firstPage();
  // The release is not kept, so the module stays away until the test ends: the paragraph has to
  // open without it.
  await keepAway(page, 'layText');
  program.launch([path]);
  await page.locator('.viewer-page canvas').first().waitFor();
  const { width = 0 } = (await page.locator('.viewer-page').boundingBox()) ?? {};
  // Both places are shares of the width, so they grow with the zoom: on a page drawn 600 wide the
  // double click lands at 80, 90.
  const [x, y] = [(40 / 300) * width, (45 / 300) * width];
  await page.locator('.viewer-page').dblclick({ position: { x, y } });
  await page.keyboard.type('12345');
  await expect.poll(() => page.locator('.typed-paragraph').textContent()).toMatch(/^m\w*12345\w*e$/);
});

test('a field of a long form that is clicked before its last pages are read gets what is typed', async () => {
  const path = join(temporaryFolder(), 'dossier.pdf');
  const nom = '<</Subtype/Widget/F 4/T(nom)/Rect[100 500 500 700]/DA(/F 10 Tf)/FT/Tx>>';
  const catalog = '/AcroForm<</Fields[@nom]/DR<</Font<</F @font>>>>>>';
  writeFileSync(path, numberedPages(500, { nom, catalog, P1: '/Annots[@nom]' }));
  const program = await shareProgram();
  const page = program.firstPage();
  program.launch([path]);
  await page.locator('.viewer-page canvas').first().waitFor();
  const { width = 0 } = (await page.locator('.viewer-page').first().boundingBox()) ?? {};
  await page
    .locator('.viewer-page')
    .first()
    .click({ position: { x: width / 2, y: width / 3 } });
  await page.keyboard.type('Dupont');
  await expect.poll(() => page.getByRole('textbox', { name: 'nom' }).inputValue()).toBe('Dupont');
});

test('the name that is typed right after « Enregistrer sous » is that of the file', async () => {
  const path = join(temporaryFolder(), 'plan.pdf');
  writeFileSync(path, handmade('plan'));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : plan.pdf');
  const load = await keepAway(page, 'saveAs');
  await page.keyboard.press('Control+Shift+s');
  // Typed while the dialog's script is still held. The dialog must take the letters over and put
  // .pdf behind them.
  await page.keyboard.type('copie');
  load();
  const dialog = await program.fileDialog();
  await expect.poll(() => dialog.getByRole('textbox', { name: 'Nom du fichier :' }).inputValue()).toBe('copie.pdf');
  await clickToClose(dialog.getByRole('button', { name: 'Annuler' }));
});

test('Escape closes a file dialog that is still loading', async () => {
  const program = await shareProgram();
  const page = program.firstPage();
  const load = await keepAway(page, 'files');

  await page.keyboard.press('Control+o');
  const dialog = await program.fileDialog();
  // Listens before Escape is pressed, since the dialog could close before a later listener is
  // there.
  const closed = dialog.waitForEvent('close');
  // Asks only whether the property exists, whatever its value: that is the sign that the dialog's
  // page has run its first script and Escape can be sent.
  await expect.poll(() => dialog.evaluate(() => 'wasEscapePressed' in window)).toBe(true);
  await dialog.keyboard.press('Escape');
  load();
  await closed;
});
