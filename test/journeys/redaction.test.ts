/*
 * Redacts documents through the window and reads the saved files back to see that the words are
 * gone. The first test marks zones by mouse in one document, finds a mark already present in
 * another, and applies both at once. The second follows the list of places where a removed word
 * can still be read until nothing is left in it. Both end on everything that can be read in the
 * saved file, not just on the text of its pages.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade, outline } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** On the first page, by fractions of its width and height as seen. */
async function drag(page: Page, [left, top]: [number, number], [right, bottom]: [number, number]) {
  const sheet = page.locator('.viewer-page').first();
  // The surface takes the mouse, so a drag before it is there would mark nothing.
  await sheet.locator('.redaction-surface').waitFor();
  // Until then the window still arranges itself.
  await sheet.locator('[data-state=drawn]').waitFor();
  const { x, y, width, height } = (await sheet.boundingBox()) as DOMRect;
  await page.mouse.move(x + left * width, y + top * height);
  await page.mouse.down();
  // A fraction above 1 ends the drag beyond the page.
  await page.mouse.move(x + right * width, y + bottom * height, { steps: 4 });
  await page.mouse.up();
}

test('zones are drawn on a turned page, and applied with the marks of another document; both are then saved', async () => {
  const folder = temporaryFolder();
  const [acte, annexe] = ['acte.pdf', 'annexe.pdf'].map(name => join(folder, name)) as [string, string];
  // The mark brings its own overlay text, which is why "Secret" is expected in the saved file in
  // place of Durand.
  const mark = '<</Subtype/Redact/Rect[10 140 290 190]/OverlayText(Secret)>>';
  // The second zone begins in a field.
  const field = '<</Subtype/Widget/FT/Tx/T(objet)/F 4/Rect[195 10 285 70]>>';
  const catalog = '/AcroForm<</Fields[@field]>>';
  writeFileSync(acte, handmade('Dupont Martin', { Dupont: '/Rotate 90/Annots[@field]', field, catalog }));
  writeFileSync(annexe, handmade('Durand Petit', { Durand: '/Annots[@mark]', mark }));
  const program = await shareProgram(acte, annexe);
  const [page, other] = [
    await program.pageShowing('Ouvert : acte.pdf'),
    await program.pageShowing('Ce document contient 1 marque'),
  ];
  // Several buttons may bear the same name at a time, as when a dialog repeats it; the last in the
  // document is taken.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const zones = page.locator('.viewer .redaction-zone');

  await page.getByRole('tab', { name: 'Protection' }).click();
  await button('Marquer').click();
  // The text runs down the right side, and the drag ends beyond the page.
  await drag(page, [0.68, 0.02], [1.1, 0.6]);
  await drag(page, [0.1, 0.7], [0.3, 0.9]);
  // The zone that is clicked goes, not the one drawn last.
  await drag(page, [0.8, 0.3], [0.8, 0.3]);
  await page.keyboard.press('Delete');
  await page.keyboard.press('Escape');
  await expect.poll(() => zones.count()).toBe(1);
  // The label tells which zone is left: the one over the name was deleted, the other stays.
  expect(await zones.getAttribute('aria-label')).not.toContain('Dupont');
  // The first undo brings the deleted zone back, the second takes away the zone drawn last. What
  // is left is the one over Dupont, which the end of the test relies on.
  await page.keyboard.press('Control+z');
  await expect.poll(() => zones.count()).toBe(2);
  await page.keyboard.press('Control+z');
  await expect.poll(() => zones.count()).toBe(1);
  // A stroke along the name, as one selects it.
  await button('Marquer').click();
  // Both ends have the same x: the stroke has no width, yet gives a zone, because it follows the
  // text.
  await drag(page, [0.775, 0.02], [0.775, 0.4]);
  await page.keyboard.press('Escape');
  await expect.poll(() => zones.count()).toBe(2);
  await page.keyboard.press('Control+z');
  await expect.poll(() => zones.count()).toBe(1);

  // The mark of the other file counts as a zone there without anyone drawing it.
  await expect.poll(() => other.locator('.viewer .redaction-zone').count()).toBe(1);
  await button('Appliquer partout').click();
  await button('Caviarder').click();
  // Each window tells of its own zone and saves its own file. The words listed are all that may be
  // left on the two pages together.
  for (const [shown, path, words] of [
    [page, acte, ['Martin']],
    [other, annexe, ['Secret', 'Petit']],
  ] as const) {
    await shown.getByText('1 zone(s) caviardée(s)').waitFor();
    await shown.keyboard.press('Control+s');
    await shown.getByRole('button', { name: 'Remplacer', exact: true }).click();
    await shown.getByText(`Enregistré : ${path}`).waitFor();
    const saved = pdfReaders(readFileSync(path));
    // The trim is needed since a page without text would otherwise put an empty word in the list.
    expect(saved.pages().join(' ').trim().split(/\s+/)).toEqual(words);
    expect(saved.everything()).not.toMatch(/Dupont|Durand/);
  }
});

test('the list of what still tells a removed word leads to each place, and ends once all of them are clean', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'acte.pdf');
  // The name stands in three places: the text of the first page, the line "Suite Dupont" on the
  // second, and the bookmark "Avis Dupont". The bookmark "Suites" doesn't have it, so it must stay
  // off the list.
  writeFileSync(
    file,
    handmade('Dupont Martin', {
      Martintext: '<<>> stream BT /F 20 Tf 20 150 Td (Suite Dupont) Tj ET',
      ...outline(['/Title(Suites)/Dest[@Dupont/Fit]', '/Title(Avis Dupont)/Dest[@Martin/Fit]']),
      catalog: '/Outlines @outlines',
    }),
  );
  const program = await shareProgram(file);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
  async function apply() {
    await button('Appliquer').click();
    await button('Caviarder').click();
  }

  await page.getByRole('tab', { name: 'Protection' }).click();
  await button('Marquer').click();
  // The zone covers the name on the first page alone; the other two places are left for the list
  // to find.
  await drag(page, [0.02, 0.05], [0.98, 0.4]);
  await apply();
  const list = page.getByRole('dialog', { name: 'Mots caviardés encore lisibles' });
  await expect
    .poll(() => list.getByRole('button').allTextContents())
    .toEqual(['', 'Page 2', 'Signets Avis Dupont', 'Nettoyer le document…']);

  await list.getByText('Avis Dupont').click();
  const bookmark = page.getByRole('treeitem', { name: 'Avis Dupont', selected: true });
  // The bookmark has to be selected before Delete is pressed, or the key would not reach it.
  await bookmark.waitFor();
  await page.getByRole('tree').press('Delete');
  await list.getByText('Page').click();
  // Going to the page offers to mark what was found there; the marks still have to be applied.
  await button(/Caviarder les 1 occurrence/).click();
  await apply();
  await page.getByText('ne se lisent plus nulle part').first().waitFor();
  expect(await list.count()).toBe(0);
  // The searched word must not stay behind in the storage of the browser either.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Dupont');

  await page.keyboard.press('Control+s');
  await button('Remplacer').click();
  await page.getByText(`Enregistré : ${file}`).waitFor();
  expect(pdfReaders(readFileSync(file)).everything()).not.toContain('Dupont');
});
