/*
 * Drives the editor of page text with real mouse and keyboard input in a viewer page, mostly on
 * one letter built by hand. Most tests go through openLetter, which chooses the text tool and adds
 * helpers to the viewer. What is being typed is read from the editable element, what has been
 * taken over from the textEdits in the document's state; the two differ until a paragraph is left
 * or confirmed. Places are given in pixels from the top left of a page at zoom 1, while the PDF
 * counts points from the bottom left.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { openViewer as open } from '../viewerPage/driveViewer';

/**
 * x and y give the start of the baseline, counted from the bottom left of the page. The words go
 * into a PDF string as they are, so an accent needs an octal escape: \351 is é.
 */
const text = (size: number, x: number, y: number, shown: string, colour = '0 g') =>
  `BT ${colour} /F ${size} Tf ${x} ${y} Td (${shown}) Tj ET`;

/** A table's head in white on blue, a paragraph of three lines, and below both a last line. The second page is turned. */
const LETTER = handmade('P1 P2 P3 P4', {
  ...Object.fromEntries(['P1', 'P3', 'P4'].map(name => [name, '/MediaBox[0 0 600 800]'])),
  P2: '/MediaBox[0 0 600 800]/Rotate 90',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  P1text: `<<>> stream 0 0 0.6 rg 50 700 300 30 re f ${[
    text(14, 60, 710, 'Montant', '1 g'),
    text(12, 60, 640, 'Le contrat est conclu pour une'),
    text(12, 60, 625, 'dur\\351e de trois ans entre les'),
    text(12, 60, 610, 'parties.'),
    text(12, 60, 500, 'Fait au Mans'),
  ].join(' ')}`,
  P2text: `<<>> stream ${text(20, 100, 400, 'En travers')}`,
  P3text: `<<>> stream ${[text(12, 60, 640, 'Mme Li'), text(12, 60, 625, '4 rue Foch'), text(12, 60, 610, '35000 Rennes')].join(' ')}`,
});

/**
 * The first page is at zoom 1 and the text tool is chosen when this returns. The paragraphs may
 * still be on their way, so a test that clicks by coordinates has to wait for their frames itself.
 */
async function openLetter() {
  const viewer = await open(LETTER, { query: '?frame' });
  const { page } = viewer;
  await viewer.zoomTo(1);
  await page.evaluate(() => window.probe.chooseTool('editText'));
  const frame = (name: string) => page.getByRole('button', { name, exact: false });
  return {
    ...viewer,
    keyboard: page.keyboard,
    frame,
    // Matches the paragraph that is open for typing; when none is open, the count is 0.
    typed: () => page.locator('.typed-paragraph[contenteditable]'),
    // Edits of all pages in one list, without their page. A paragraph still being typed in is not
    // among them.
    edits: () =>
      page.evaluate(() =>
        window.probe.app
          .get(window.probe.slices.documentState)
          .pages.flatMap(({ textEdits }) => textEdits.map(({ text, offset }) => ({ text, offset }))),
      ),
    /** The page's picture shows what has been changed. */
    pictured: () => expect.poll(() => page.locator('.paragraph-editor').count()).toBe(0),
  };
}

test('a paragraph opens for a press that comes before it is there, and gets what is typed', async () => {
  const { page, box, zoomTo } = await open(LETTER);
  await zoomTo(1);
  const { x, y } = await box(1);
  await page.evaluate(() => window.probe.chooseTool('editText'));
  // The baseline of "Fait au Mans" is at 500 on a page 800 high, so 300 from the top. The press 4
  // pixels above it and 1 pixel right of its start at 60 puts the caret before the F.
  await page.mouse.click(x + 61, y + 296);
  await page.keyboard.type('Ici ');
  await expect.poll(() => page.locator('.typed-paragraph').textContent()).toBe('Ici Fait au Mans');
});

test('Tab leads past a text that was deleted, which does not come back by that', async () => {
  const { frame, keyboard, typed, edits } = await openLetter();
  await frame('Montant').click();
  await keyboard.press('Tab');
  await expect.poll(() => typed().textContent()).toContain('Le contrat');
  await keyboard.press('Control+a');
  await keyboard.press('Delete');
  await keyboard.press('Tab');
  await expect.poll(() => typed().textContent()).toBe('Fait au Mans');
  // Going back from the last line skips the emptied paragraph and lands on the head. Opening the
  // deleted text here would risk bringing it back.
  await keyboard.press('Shift+Tab');
  await expect.poll(() => typed().textContent()).toBe('Montant');
  await keyboard.press('Escape');
  // The head was opened too, but left unchanged, so the deletion is the one edit.
  expect(await edits()).toMatchObject([{ text: '' }]);
});

test('a head is typed in its colours; Tab leads on, Escape gives up, and one step of undo takes each edit back', async () => {
  const { frame, keyboard, typed, edits, colors, command, pictured, page } = await openLetter();
  // The caret goes where one clicks.
  await frame('Montant').click({ position: { x: 3, y: 8 } });
  await keyboard.type('Le ');
  await keyboard.press('End');
  await keyboard.type(' TTC');
  const { x = 0, y = 0, width = 0, height = 0 } = (await typed().boundingBox()) ?? {};
  // Colours are sorted by how often they occur, the most frequent first. That has to be the blue
  // behind the head, 0.6 of 255 being 153, with the white of the letters somewhere after it.
  const inks = Object.entries(await colors(x, y, width, height)).sort(([, a], [, b]) => b - a);
  expect(inks[0]?.[0]).toBe('0,0,153');
  expect(inks.map(([color]) => color)).toContain('255,255,255');

  await keyboard.press('Tab');
  await expect.poll(() => typed().textContent()).toContain('Le contrat');
  await keyboard.press('Control+End');
  await keyboard.type(' Puis');
  await keyboard.press('Tab');
  await expect.poll(() => typed().textContent()).toBe('Fait au Mans');
  await keyboard.type(' hier');
  await keyboard.press('Escape');
  // Escape drops " hier", so the last line leaves no edit. The three printed lines of the contract
  // have become one text, with spaces where the lines broke.
  expect(await edits()).toMatchObject([
    { text: 'Le Montant TTC' },
    { text: 'Le contrat est conclu pour une durée de trois ans entre les parties. Puis' },
  ]);
  await pictured();
  // Tab ended one edit and began another, so this takes back the addition to the contract and
  // leaves the head as edited.
  await command('undo');
  expect(await edits()).toMatchObject([{ text: 'Le Montant TTC' }]);

  await frame('Le Montant TTC').click();
  await keyboard.press('Control+a');
  await keyboard.type('Montant');
  await frame('Fait au Mans').click();
  // Typing the printed words again removes the edit altogether: the list is empty, instead of
  // holding an edit that changes nothing. The click on the other paragraph is what ends the
  // typing.
  expect([await edits(), await typed().textContent()]).toEqual([[], 'Fait au Mans']);
  await page.mouse.click(900, 700);
});

test('what is typed stays when its page leaves the view, is drawn with it and moves; a deleted paragraph comes back', async () => {
  const { page, frame, keyboard, typed, edits, scrollTo, drag, pictured, command, settled } = await openLetter();
  await frame('Fait au Mans').click();
  await keyboard.press('End');
  await keyboard.type(' le 3');
  // This takes the first page out of view while its paragraph is still open. The keys that follow
  // must reach it all the same, and nothing is taken over yet.
  await scrollTo(2500);
  await keyboard.type(' mai');
  expect(await edits()).toEqual([]);
  await scrollTo(0);
  await expect.poll(() => typed().textContent()).toBe('Fait au Mans le 3 mai');
  await keyboard.press('Control+Enter');
  await pictured();

  const handle = (await page.locator('.paragraph-move').boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await drag(handle.x + 10, handle.y + 5, handle.x + 40, handle.y + 45);
  // The drag goes 30 pixels right and 40 down. The offset is in the PDF's directions, where up is
  // positive, so it reads 30, -40.
  expect(await edits()).toMatchObject([{ text: 'Fait au Mans le 3 mai', offset: [30, -40] }]);
  await command('delete');
  await settled();
  // A deletion is an edit with an empty text. It keeps the offset, so that the paragraph can come
  // back where it had been moved to.
  expect(await edits()).toMatchObject([{ text: '', offset: [30, -40] }]);
  // Opened and left as it is, it stays deleted.
  await frame('Texte supprimé').click();
  // The editor offers the printed words, not the ones typed before the deletion.
  await expect.poll(() => typed().textContent()).toBe('Fait au Mans');
  await frame('Montant').click();
  await keyboard.press('Escape');
  expect(await edits()).toMatchObject([{ text: '', offset: [30, -40] }]);
  await frame('Texte supprimé').click();
  // Control+Enter confirms what the editor shows even if nothing was typed, and this brings the
  // paragraph back; leaving it by a click or Escape does not.
  await keyboard.press('Control+Enter');
  expect(await edits()).toMatchObject([{ text: 'Fait au Mans', offset: [30, -40] }]);
});

test('a click right of a short line opens the text there, one in the margin none', async () => {
  const { page, box, typed, keyboard, edits } = await openLetter();
  const { x, y } = await box(1);
  // The page has three paragraphs. A click by coordinates opens nothing before their frames are
  // there, so all of them are waited for.
  await expect.poll(() => page.locator('.paragraph-frame').count()).toBeGreaterThan(2);
  // "Montant" ends at 115, the text of the page at 230.
  await page.mouse.click(x + 200, y + 86);
  // The click was 85 points past the end of the word, and the caret stands at that end.
  await keyboard.type(' total');
  expect(await typed().textContent()).toBe('Montant total');
  await page.mouse.click(x + 500, y + 86);
  // The click in the margin closes the paragraph. The keys typed after it go nowhere, as the edit
  // without "a " shows.
  await expect.poll(() => typed().count()).toBe(0);
  await keyboard.type('a ');
  await expect.poll(edits).toMatchObject([{ text: 'Montant total' }]);
});

test('a drag over the letters of a paragraph selects them, and what is typed takes their place', async () => {
  const { frame, keyboard, edits, drag } = await openLetter();
  const { x = 0, y = 0 } = (await frame('Fait au Mans').boundingBox()) ?? {};
  await drag(x + 2, y + 8, x + 22, y + 8);
  await keyboard.type('Lu');
  await keyboard.press('Control+Enter');
  // The offset stays at zero: a drag over the letters selects and does not move the paragraph.
  expect(await edits()).toMatchObject([{ text: 'Lu au Mans', offset: [0, 0] }]);
});

test('who turns to another tab and comes back goes on typing', async () => {
  const { page, frame, keyboard, typed } = await openLetter();
  await page.evaluate(() => {
    // Only the first tab is active, as its id is 0.
    const tabs = ['a.pdf', 'b.pdf'].map((title, id) => ({ id, title, active: !id, dirty: false, hasDoc: true }));
    window.probe.app.set(window.probe.slices.tabsState, { tabs });
  });
  await frame('Fait au Mans').click();
  await keyboard.press('End');
  await keyboard.type(' le');
  await page.locator('.doc-tab').nth(1).click();
  await page.locator('.doc-tab').nth(0).click();
  // There is no click into the paragraph after the return, so both the focus and the caret have to
  // be restored for this to land at the end.
  await keyboard.type(' 3');
  expect(await typed().textContent()).toBe('Fait au Mans le 3');
});

test('the caret goes up line by line in an address, and from an empty last line', async () => {
  const { page, frame, keyboard, typed, command } = await openLetter();
  await command('nextPage');
  await command('nextPage');
  // The lines are 15 points apart, so 38 pixels down is within the third one.
  await frame('Mme Li').click({ position: { x: 20, y: 38 } });
  await keyboard.press('End');
  // From the end of the third line the caret goes up to the second, and End takes it to the end of
  // that line, not of the whole text.
  await keyboard.press('ArrowUp');
  await keyboard.press('End');
  await keyboard.type(' bis');
  expect(await typed().textContent()).toBe('Mme Li\n4 rue Foch bis\n35000 Rennes');
  await keyboard.press('Control+End');
  await keyboard.press('Enter');
  await keyboard.press('Enter');
  // Two Enters leave two empty lines with the caret in the second. Going up one line puts Bretagne
  // into the first, and the text still ends with the empty line below it.
  await keyboard.press('ArrowUp');
  await keyboard.type('Bretagne');
  expect(await typed().textContent()).toBe('Mme Li\n4 rue Foch bis\n35000 Rennes\nBretagne\n');
  await page.mouse.click(900, 700);
});

test('a double click opens text on a turned page too, where broken lines are pasted as one and a part is formatted', async () => {
  const { page, command, keyboard, typed, edits, sheet } = await openLetter();
  await page.evaluate(() => window.probe.chooseTool('select'));
  await command('nextPage');
  await sheet(2).locator('.text-select span').first().dblclick();
  await expect.poll(() => typed().textContent()).toBe('En travers');
  const { width = 0, height = 0 } = (await typed().boundingBox()) ?? {};
  // On the turned page the text runs along the height, so its box is much taller than wide.
  expect(height).toBeGreaterThan(2 * width);
  await page.evaluate(() => navigator.clipboard.writeText('de la\r\nroute\r\n'));
  await keyboard.press('End');
  await keyboard.press('Control+End');
  await keyboard.press('Control+Shift+ArrowLeft');
  // The pasted text replaces "travers". Its inner line break becomes a space and the one at the
  // end is dropped, which gives "En de la route".
  await keyboard.press('Control+v');
  await keyboard.press('Control+Shift+ArrowLeft');
  await page.getByRole('button', { name: 'Gras', exact: true }).click();
  await keyboard.press('Control+Enter');
  expect(await edits()).toMatchObject([{ text: 'En de la route' }]);
  const [edit] = await page.evaluate(
    () => window.probe.app.get(window.probe.slices.documentState).pages[1]?.textEdits ?? [],
  );
  // In "En de la route" the last word begins at index 9 and has five letters; the end is the index
  // after the last one, 14.
  expect(edit?.charStyles).toEqual([{ start: 9, end: 14, style: { bold: true } }]);
});

test('Hebrew is typed as it is read, and seen as the page shows it', async () => {
  // The codes from 41 on stand for the Hebrew letters from U+05D0 on. The page draws N, F, M, Z
  // from left to right, which are ם, ו, ל, ש, and a reader of Hebrew takes them from the right:
  // שלום.
  const file = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @map>>',
    map: '<<>> stream 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <41> <5a> <05d0> endbfrange',
    Atext: `<<>> stream ${text(20, 100, 100, 'NFMZ')}`,
  });
  const { page } = await open(file, { query: '?frame' });
  await page.evaluate(() => window.probe.chooseTool('editText'));
  await page.getByRole('button', { name: 'שלום' }).click();
  const box = page.locator('.typed-paragraph[contenteditable]');
  /** From the left. */
  const seen = () =>
    box.evaluate(box => {
      const letters: [left: number, letter: string][] = [];
      const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
      for (let node = texts.nextNode() as Text | null; node; node = texts.nextNode() as Text | null)
        for (const [at, letter] of [...node.data].entries()) {
          // Each letter is measured by itself, since the text of the element has the order of
          // reading and tells nothing about places. The index serves as an offset because each of
          // these letters is a single UTF-16 unit.
          const range = document.createRange();
          range.setStart(node, at);
          range.setEnd(node, at + 1);
          letters.push([range.getBoundingClientRect().left, letter]);
        }
      return letters
        .sort(([a], [b]) => a - b)
        .map(([, letter]) => letter)
        .join('');
    });
  await expect.poll(seen).toBe('םולש');
  // Home goes to where reading begins, the right edge, so the new word appears at the right of the
  // old one.
  await page.keyboard.press('Home');
  await page.keyboard.type('חדש ');
  await expect.poll(seen).toBe('םולש שדח');
});

test('what won’t come out right is told at its paragraph while it is typed and afterwards, until it is put right', async () => {
  const { page, frame, keyboard, command } = await openLetter();
  await frame('Le contrat').click();
  await keyboard.press('Control+End');
  // Seven lines of 15 points lead from the baseline at 610 down to 505, onto the text at 500. The
  // sign typed there is one that the warning has to quote as well.
  for (let line = 0; line < 7; line++) await keyboard.press('Enter');
  await keyboard.type('Fin 𓀀');
  // The warning has the role status while the paragraph is open, and note once it is closed.
  const told = (role: 'status' | 'note') => page.getByRole(role).filter({ hasText: 'Ce texte en recouvre un autre' });
  await expect.poll(() => told('status').textContent()).toMatch(/«\s𓀀\s»/u);
  await keyboard.press('Control+Enter');
  await expect.poll(() => told('note').textContent()).toMatch(/«\s𓀀\s»/u);
  // The warning has to outlast the editing tool, and go when undo removes its cause.
  await page.evaluate(() => window.probe.chooseTool('select'));
  const sign = page.getByRole('note', { name: 'Ce texte en recouvre un autre' });
  await sign.waitFor();
  await command('undo');
  await sign.waitFor({ state: 'detached' });
});

test('a text that would touch the one below says so, and the advanced editor makes room for it', async () => {
  const { page, frame, keyboard } = await openLetter();
  await frame('Le contrat').click();
  await keyboard.press('Control+End');
  for (let line = 0; line < 7; line++) await keyboard.press('Enter');
  await keyboard.type('Fin');
  await page.getByRole('button', { name: 'Rendre éditable et faire de la place' }).click();
  await page.getByRole('button', { name: 'Convertir' }).click();
  await page.locator('.advanced-editor .advanced-paragraphs').first().waitFor();
  await page
    .getByRole('button', { name: /^Fermer l.éditeur avancé/ })
    .first()
    .click();
  const texts = () =>
    page.evaluate(() =>
      window.probe.app
        .get(window.probe.slices.documentState)
        .pages.flatMap(({ textEdits }) =>
          textEdits.map(({ text, style }) => [text.trimEnd().slice(-4), style?.pushed]),
        ),
    );
  // The typed paragraph keeps its place, blank lines included, and has not been pushed. The line
  // below gets an edit of its own for having been pushed, although its words are unchanged.
  await expect.poll(texts).toEqual([
    ['\nFin', undefined],
    ['Mans', expect.any(Number)],
  ]);
});

/** Pages whose letters nothing tells. */
const UNTOLD_PAGE = {
  ...Object.fromEntries(['P1', 'P2'].map(name => [name, '/MediaBox[0 0 600 800]'])),
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding/ToUnicode @letters>>',
  letters: '<<>> stream 1 begincodespacerange <00> <FF> endcodespacerange 1 beginbfrange <21> <FF> <E021> endbfrange',
};
/**
 * The map sends every code into the private use area: L, code 4C, becomes U+E04C. The text in the
 * file therefore says nothing about its letters, and they have to be recognised.
 */
const UNTOLD_LINE = text(14, 60, 500, 'Le contrat est conclu pour trois ans');
/** Only the second page shows a line. */
const UNTOLD = handmade('P1 P2', { ...UNTOLD_PAGE, P2text: `<<>> stream ${UNTOLD_LINE}` });

test('what is typed while letters are recognised lands where the caret was put, in a view that stays', async () => {
  const { page, box, zoomTo, scrollTo, current } = await open(UNTOLD, { query: '?frame' });
  const typed = page.locator('.typed-paragraph[contenteditable]');
  await zoomTo(1);
  await page.evaluate(() => window.probe.chooseTool('editText'));
  await scrollTo(900);
  await page.locator('.viewer-page[data-index="1"] .paragraph-frame').first().waitFor();
  const { x, y } = await box(2);
  // The click comes 5 pixels above the baseline and just right of the line's start, so "Ici "
  // belongs before the first letter.
  await page.mouse.click(x + 61, y + 295);
  await page.keyboard.type('Ici ');
  await page.mouse.click(x + 200, y + 500);
  await expect.poll(() => typed.textContent()).toBe('Ici Le contrat est conclu pour trois ans');
  // Neither the recognition nor the opening of the paragraph may scroll the view away from the
  // second page.
  expect(await current()).toBe(2);
});

test('what is typed before a paragraph is open goes where the double click has put the caret, unless one gives up', async () => {
  const { page, sheet } = await open(LETTER, { query: '?frame' });
  const { keyboard } = page;
  let arrive = () => {};
  const arrived = new Promise<void>(resolve => {
    arrive = resolve;
  });
  // Holds back the script of the editing layer until arrive is called, so that the keys below are
  // pressed while no paragraph can open. It has to be in place before the first double click,
  // which sets off the loading.
  await page.route(/TextEditLayer/, async route => {
    await arrived;
    await route.continue();
  });
  const printed = sheet(1).locator('.text-select span', { hasText: 'Fait au Mans' });
  const { width = 0 } = (await printed.boundingBox()) ?? {};
  const doubleClick = () => printed.dblclick({ position: { x: width - 1, y: 5 } });
  await doubleClick();
  // Escape throws these letters away; they must not turn up when the layer arrives.
  await keyboard.type('non');
  await keyboard.press('Escape');
  // Back to the tool that selects.
  await keyboard.press('Escape');
  await doubleClick();
  await keyboard.type(', le 4');
  // Waiting keys are replayed as keys, not as plain text: Backspace takes the 4, leaving ", le "
  // for "3 mai".
  await keyboard.press('Backspace');
  await keyboard.type('3 mai');
  // These two cancel each other out and lead back to the same paragraph. Home and Delete then take
  // away the capital F, for which a small one is typed.
  await keyboard.press('Shift+Tab');
  await keyboard.press('Tab');
  await keyboard.press('Home');
  await keyboard.press('Delete');
  await keyboard.type('f');
  arrive();
  await expect.poll(() => page.locator('.typed-paragraph').textContent()).toBe('fait au Mans, le 3 mai');
  // The caret is still behind the f after the replay, so typing simply goes on from there.
  await keyboard.type('-');
  await expect.poll(() => page.locator('.typed-paragraph').textContent()).toBe('f-ait au Mans, le 3 mai');
});

test('a word on a scan that lies on its side is corrected in its line, and is the one that other programs find', async () => {
  const { page, frame, keyboard, typed, pictured } = await openLetter();
  await page.evaluate(async () => {
    const { straightenedPagePdf } = await window.probe.recognition();
    const { doc } = window.probe.app;
    const [{ pdf }] = doc.sources() as [never];
    // The first page of the letter becomes a document of its own, which replaces the open one and
    // is then turned by 270 degrees for the view.
    const bytes = await straightenedPagePdf({ pdf, pageIndex: 0 }, 90, 0, false);
    await doc.open([{ name: 'scan.pdf', bytes }]);
    doc.update(pages => pages.map(page => ({ ...page, rotation: 270 })));
    window.probe.chooseTool('editText');
  });
  await page.getByRole('button', { name: 'Lire le texte de la page' }).click();
  await frame('Le contrat est conclu').click();
  await expect.poll(() => typed().textContent()).toContain('durée de trois ans');
  await keyboard.press('Control+Home');
  await keyboard.press('Control+Shift+ArrowRight');
  await keyboard.type('Ce ');
  await keyboard.press('Control+Enter');
  await pictured();

  const saved = await page.evaluate(async () => Array.from((await window.probe.app.doc.build()).bytes));
  const { words } = pdfReaders(Uint8Array.from(saved));
  // The reader finds the words of the corrected line and no others, with the new word in its place
  // and the old one gone.
  expect(words().map(({ text }) => text)).toEqual('Ce contrat est conclu pour une'.split(' '));
  // A precision of -0.5 allows a difference of about 1.6 points from 60, where the line begins in
  // the letter.
  expect(words()[0]?.x1).toBeCloseTo(60, -0.5);
});
