/*
 * Runs axe over the kit page and over the viewer, and passes when nothing is reported. A test
 * opens a window, brings one part of the interface on screen by a click, a key or a command, and
 * lets `faultsIn` turn axe's report into a flat list of strings. The viewer tests open documents
 * built in memory, so that what the commands ask for is there. Parts are looked at one after
 * another in the same window, which makes the order matter: what is opened must be drawn before
 * axe runs, and a dialog must be gone before the next one opens.
 */
import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { CommandId } from '../../src/renderer/commands';
import { outline, widget } from '../fixtures/handmade';
import { windowFor } from '../journeyBrowser';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

/**
 * Types what `faultsIn` puts into the page at run time. The callback that calls `window.axe` is
 * checked here but runs in the browser.
 */
declare global {
  interface Window {
    axe: typeof axe;
  }
}

/**
 * Goes to axe as its `rules` option: a rule that is not named here keeps axe's own default.
 */
const rules = {
  'target-size': { enabled: true },
  // The browser itself lets the Tab key stop at what scrolls.
  'scrollable-region-focusable': { enabled: false },
  // A form's field often has its tooltip for a name: given twice, it would be read twice.
  'label-title-only': { enabled: false },
};

/** In the whole page, or in what fits a selector. */
async function faultsIn(page: Page, part = 'html') {
  // A navigation drops `window.axe`, so it is looked for at each call and put in again where it is
  // missing. Later calls on the same loaded page skip that.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  // The callback runs in the browser and cannot see the variables of this function, so both values
  // travel as an argument. `as const` makes them a pair in which each keeps its own type.
  const { violations } = await page.evaluate(([part, rules]) => window.axe.run(part, { rules }), [
    part,
    rules,
  ] as const);
  // One string for each element, not for each rule: a rule that two buttons break gives two
  // entries, each with its HTML, so a failed comparison shows where to look.
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

/** Some dialogs need a comment, a field or a bookmark. */
const DOCUMENT = numberedPages(3, {
  P1: '/Annots[@note @name]',
  note: '<</Type/Annot/Subtype/Text/Rect[50 700 70 720]/Contents(Oui)>>',
  name: widget('/T(Nom)/FT/Tx'),
  catalog: '/AcroForm<</Fields[@name]>>/Outlines @outlines',
  ...outline(['/Title(Fin)/Dest[@P3/Fit]']),
});

test('the controls of the kit have names and roles that fit', async () => {
  const { page, address } = await windowFor('kitPage');
  await page.goto(address);
  expect(await faultsIn(page)).toEqual([]);
  await page.getByRole('button', { name: 'Dialog', exact: true }).click();
  expect(await faultsIn(page)).toEqual([]);
});

test('so has the window with a document, with each tab of the ribbon, panel and page of options', async () => {
  const { page, command, settled } = await open(DOCUMENT, { query: '?frame' });
  const faults: string[][] = [];
  // Collects instead of expecting, so that one run tells the faults of all tabs and panels
  // together. `settled` comes first, or axe could judge a part that is still changing.
  async function lookAt(part?: string) {
    await settled();
    faults.push(await faultsIn(page, part));
  }
  await command('splitQuad');
  await lookAt();
  // `all()` does not wait: it takes the tabs that are there at this moment. The look at the whole
  // page above has come first.
  for (const tab of await page.locator('.ribbon-tab').all()) {
    await tab.click();
    await lookAt('.ribbon');
  }
  for (const panel of await page.locator('.side-rail [aria-expanded]').all()) {
    // A panel that is already open is left alone, as a press on its button could close it and
    // leave no `.panel` to look at.
    if ((await panel.getAttribute('aria-expanded')) === 'false') await panel.click();
    await lookAt('.panel');
  }
  await command('options');
  for (const tab of await page.locator('.options-page [role=tab]').all()) {
    await tab.click();
    await lookAt('.backstage');
  }
  expect(faults.flat()).toEqual([]);
});

/** Their dialogs need neither the core nor a selection. */
// biome-ignore format: a list
const WITH_DIALOG: readonly CommandId[] = [
  'new', 'portfolio', 'add', 'saveFlattened', 'importPageLayer', 'sharedReview', 'sendFax', 'recover', 'extract', 'folderSearch',
  'textIndexes', 'embeddedIndex', 'splitDocument', 'sanitize', 'optimize', 'batch', 'saveAsStandard', 'thumbnails', 'saveAsPdfA', 'zoomToDialog',
  'pageWindow', 'viewAidsSettings', 'revisions', 'visualCompare', 'exportFormData', 'spellCheck', 'distributeForm', 'autoFill', 'collectFormData', 'crop',
  'rotatePages', 'commentSummary', 'exportComments', 'scanInbox', 'calculationOrder', 'clearSignatureFields', 'watchFolder', 'searchablePdfSettings',
  'fromWeb', 'exportExcel', 'exportPowerPoint', 'exportXps', 'exportWordForm', 'exportWordPerfect', 'exportRtf', 'exportMrc', 'print', 'manageStamps',
  'bates', 'headerFooter', 'batesFiles', 'watermark', 'pageLabels', 'overlay', 'toc', 'pageRange', 'redactStyle', 'redactPages', 'properties',
  'manageSignatures', 'protect', 'accessibilityCheck', 'checkConformance', 'altText', 'secureEnvelope',
  'protectCertificates', 'exportWord', 'exportText', 'exportImages', 'runOcr',
];

test('so has every dialog that a command opens', async () => {
  const { page, command } = await open(DOCUMENT, { query: '?frame' });
  for (const id of WITH_DIALOG) {
    await command(id);
    const dialog = page.getByRole('dialog');
    await dialog.first().waitFor();
    // The id stands on both sides so that a failure names the command whose dialog is at fault.
    expect([id, await faultsIn(page, '[role=dialog]')]).toEqual([id, []]);
    await page.keyboard.press('Escape');
    // Without this wait the next round could find the old dialog by its role and look at that one.
    await dialog.waitFor({ state: 'detached' });
  }
});

test('so has the advanced editor, with its panes', async () => {
  const { page, command } = await open(numberedPages(2), { query: '?frame' });
  await command('advancedEdit');
  await page.getByRole('button', { name: 'Convertir' }).click();
  await page.locator('.advanced-paragraphs').first().waitFor();
  // Opens a paragraph from the keyboard, so that the field in which one types is on the page when
  // axe looks.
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
