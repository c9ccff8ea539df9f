import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { windowFor } from '../journeyBrowser';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

declare global {
  interface Window {
    axe: typeof axe;
  }
}

/** The browser itself lets the Tab key stop at what scrolls. */
const rules = { 'scrollable-region-focusable': { enabled: false } };

async function faultsIn(page: Page) {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(rules => window.axe.run({ rules }), rules);
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

test('the controls of the kit have names and roles that fit', async () => {
  const { page, address } = await windowFor('kitPage');
  await page.goto(address);
  expect(await faultsIn(page)).toEqual([]);
  await page.getByRole('button', { name: 'Dialog', exact: true }).click();
  expect(await faultsIn(page)).toEqual([]);
});

test('so has the window with a document', async () => {
  const { page, command } = await open(
    numberedPages(3, { P1: '/Annots[@note]', note: '<</Type/Annot/Subtype/Text/Rect[50 700 70 720]/Contents(Oui)>>' }),
    { query: '?frame' },
  );
  await command('toggleComments');
  await page.locator('.comment-row').first().waitFor();
  expect(await faultsIn(page)).toEqual([]);
});

test('so has the advanced editor, with its panes', async () => {
  const { page, command } = await open(numberedPages(2), { query: '?frame' });
  await command('advancedEdit');
  await page.getByRole('button', { name: 'Convertir' }).click();
  await page.locator('.advanced-paragraphs').first().waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Texte', exact: true }).waitFor();
  const editor = page.locator('.advanced-editor');
  await editor.getByRole('tab', { name: 'Affichage' }).click();
  await editor.getByRole('button', { name: 'Styles' }).click();
  for (const pane of ['Styles', 'Explorateur', 'Graphiques', 'Suivi']) {
    await editor.getByRole('tab', { name: pane, exact: true }).click();
    expect([pane, await faultsIn(page)]).toEqual([pane, []]);
  }
});
