/*
 * Types into text comments with real key, mouse and composition events, and compares what is shown
 * with what the document stores. Most journeys go through `openPages`, which sets the scale to 1,
 * so that pixels from a page's corner equal points. An open text is not yet among the comments: it
 * gets there when the typing ends, by a press elsewhere, another tool or Control+Enter. The checks
 * therefore read `typed()` before that moment and `comments()` after it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

async function openPages(pdf = numberedPages(6, { P2: '/Rotate 90' }), query = '') {
  const viewer = await open(pdf, { query });
  const { page, settled } = viewer;
  await viewer.zoomTo(1);
  const { keyboard, mouse } = page;
  // The box is asked for anew at each call, because scrolling and zooming move the page in the
  // window.
  const from = async (number: number, x: number, y: number): Promise<[number, number]> => {
    const box = await viewer.box(number);
    return [box.x + x, box.y + y];
  };
  return {
    ...viewer,
    keyboard,
    mouse,
    from,
    /** Opens a text box with the user's tool, at a place of a page. */
    async write(text: string, number = 1, [x, y] = [150, 200]) {
      await page.evaluate(() => window.probe.chooseTool('freetext'));
      await mouse.click(...(await from(number, x, y)));
      await settled();
      await keyboard.type(text);
    },
    // Opens a comment of the first page by its index, through the state and without the mouse,
    // then waits until the view has settled.
    edit: (comment: number) =>
      page
        .evaluate(comment => {
          const { app, slices } = window.probe;
          const [page] = app.get(slices.documentState).pages;
          const annotationId = page?.annotations[comment]?.id ?? '';
          app.set(slices.commentsUi, { editRequest: { pageId: page?.id ?? '', annotationId } });
        }, comment)
        .then(settled),
    comments: () =>
      page.evaluate(() =>
        window.probe.app.get(window.probe.slices.documentState).pages.flatMap(({ annotations }) => annotations),
      ),
    typed: () => page.locator('.typed-text'),
  };
}

/** The greatest distance between a letter as it is drawn and where the caret takes it to be, in points. */
function misplaced() {
  // The drawn letters are gathered first, in document order; the letters of the editable text are
  // then walked in the same order and matched by their running number. Blanks are left out on both
  // sides, since a blank at a line's end need not have a comparable place.
  const left: number[] = [];
  const baselines: number[] = [];
  for (const text of document.querySelectorAll<SVGTextElement>('.comment-shapes:has(+ .typing-frame) text')) {
    // The matrix takes the position from the drawing's own units to window pixels, the units in
    // which a range reports its box.
    const toScreen = text.getScreenCTM();
    for (const [at, letter] of [...(text.textContent ?? '')].entries()) {
      if (!letter.trim()) continue;
      const { x, y } = text.getStartPositionOfChar(at).matrixTransform(toScreen ?? undefined);
      left.push(x);
      baselines.push(y);
    }
  }
  const texts = document.createTreeWalker(document.querySelector('.typed-text') as Node, NodeFilter.SHOW_TEXT);
  const scale = window.probe.app.get(window.probe.slices.viewScale);
  let [count, aside, above] = [0, 0, 0];
  for (let node = texts.nextNode() as Text | null; node; node = texts.nextNode() as Text | null) {
    for (const [at, letter] of [...node.data].entries()) {
      if (!letter.trim()) continue;
      const range = new Range();
      range.setStart(node, at);
      range.setEnd(node, at + 1);
      const box = range.getBoundingClientRect();
      // A letter without a drawn partner gives NaN, which stays in the maximum and fails the
      // comparison with the limit, so a missing letter cannot pass unnoticed.
      aside = Math.max(aside, Math.abs(box.left - (left[count] ?? NaN)) / scale);
      // Of any font, the baseline lies in the lower half.
      const baseline = baselines[count] ?? NaN;
      // This is 0 while the baseline lies between the middle and the bottom of the letter's box,
      // and otherwise the distance outside it. A box from 100 to 120 with its baseline at 108
      // gives 2 at scale 1.
      above = Math.max(above, (box.top + box.height / 2 - baseline) / scale, (baseline - box.bottom) / scale);
      count++;
    }
  }
  return { count: count - left.length, aside, above };
}

const LETTER =
  'Est-ce peut-être un rendez-vous ? Voir https://www.exemple.fr/dossier/2024/compte-rendu_final-v2.pdf pour 12\u202f500 € — Łódź, Привет мир.';

test.each([
  [1, 0.5, 'left'],
  [1, 1.37, 'justify'],
  [1, 3, 'center'],
  [2, 1, 'right'],
] as const)(
  'on page %i at a scale of %d, aligned %s, letters are typed where they are drawn',
  async (number, scale, align) => {
    const { page, zoomTo, command, from, drag, keyboard, settled } = await openPages();
    await zoomTo(scale);
    if (number === 2) await command('nextPage');
    await page.evaluate(align => {
      window.probe.chooseTool('freetext');
      window.probe.app.set(window.probe.slices.toolSettings, { textStyle: { align } });
    }, align);
    // At a large scale the page is wider than the view, so the view goes to its left end before
    // the corner is measured.
    await page.locator('.viewer').evaluate(view => view.scrollBy(-1000, 0));
    const corner = await from(number, 40, 60);
    const [x, y] = [Math.max(corner[0], 200), Math.max(corner[1], 100)];
    await drag(x, y, x + 200 * scale, y + 60 * scale);
    await keyboard.insertText(LETTER);
    // The first word becomes bold and wider, so the letters after it match only if both sides
    // measure the two styles alike.
    for (const key of ['Control+Home', 'Control+Shift+ArrowRight', 'Control+b']) await keyboard.press(key);
    await settled();
    const { count, aside, above } = await page.evaluate(misplaced);
    expect(count).toBe(0);
    expect(aside).toBeLessThan(0.5);
    expect(above).toBeLessThan(1);
  },
);

test('the ribbon formats the selected part of an open text, shows how it looks, and the rest as a whole', async () => {
  const { page, write, keyboard, comments, from, mouse, settled } = await openPages(undefined, '?frame');
  await write('Un texte important');
  await keyboard.press('Control+Shift+ArrowLeft');
  await page.getByRole('tab', { name: 'Format du commentaire' }).click();
  const bold = page.getByRole('button', { name: 'Gras (zones' });
  await bold.click();
  await expect.poll(() => bold.getAttribute('aria-pressed')).toBe('true');
  await page.getByTitle('Taille du texte des zones').locator('select').selectOption({ label: '18 pt' });
  // The caret leaves the bold word for the plain beginning, so the button must change although
  // nothing was formatted.
  await keyboard.press('Home');
  await expect.poll(() => bold.getAttribute('aria-pressed')).toBe('false');
  await mouse.click(...(await from(1, 400, 400)));
  await settled();
  // The size was chosen while one word was selected, yet it applies to the whole comment; bold
  // stays with the selected run.
  expect(await comments()).toMatchObject([
    { fontSize: 18, runs: [{ text: 'Un texte ' }, { text: 'important', bold: true }] },
  ]);
});

test('typing goes on out of view, past a scroll bar and a zoom; a press elsewhere ends it and begins nothing', async () => {
  const { write, keyboard, mouse, typed, scrollTo, command, comments, from, settled, drag, page } = await openPages();
  await write('Un ');
  await scrollTo(4000);
  await keyboard.type('mot');
  await settled();
  expect(await typed().textContent()).toBe('Un mot');
  // The text box has been scrolled far away, but the element that takes the keys still lies below
  // the window's top.
  expect((await typed().boundingBox())?.y).toBeGreaterThan(0);
  await drag(1193, 200, 1193, 400);
  await command('zoomIn');
  await keyboard.type(' de');
  // Undo takes back "de" and leaves the blank before it: "Un mot " and then "plus" make the "Un
  // mot plus" expected below.
  await keyboard.press('Control+z');
  await keyboard.type('plus');
  // The document has no comment yet, while the title bar already marks it as changed.
  expect([await comments(), await page.locator('.title-bar').textContent()]).toEqual([
    [],
    expect.stringContaining('•'),
  ]);

  await command('firstPage');
  await page.evaluate(() => window.probe.chooseTool('rectangle'));
  await settled();
  expect(await comments()).toMatchObject([{ contents: 'Un mot plus' }]);
  await write('Deux');
  const [x, y] = await from(1, 400, 300);
  // The tool for text boxes is still in hand, but this drag ends the open text and makes no box of
  // its own.
  await drag(x, y, x + 100, y + 100);
  expect(await comments()).toMatchObject([{ contents: 'Un mot plus' }, { contents: 'Deux' }]);
  await mouse.click(x, y);
  await command('undo');
  // Two undos empty the page, so the click before them has added no step.
  await command('undo');
  expect(await comments()).toEqual([]);
});

test('in the text, letters are composed, pasted and moved, and each step is undone', async () => {
  const { page, write, keyboard, typed, mouse, comments } = await openPages();
  await write('Le ');
  const session = await page.context().newCDPSession(page);
  // The provisional letters "n" and "ni" must vanish when the composed character is inserted in
  // their place.
  for (const text of ['n', 'ni'])
    await session.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await session.send('Input.insertText', { text: '你' });
  await keyboard.type(' fin');
  await keyboard.press('Enter');
  await keyboard.press('Enter');
  await keyboard.type('b');
  // Control+Backspace removes the word "b", and the next Backspace one of the two line breaks,
  // which leaves a single one.
  await keyboard.press('Control+Backspace');
  await keyboard.press('Backspace');
  expect(await typed().textContent()).toBe('Le 你 fin\n');

  await keyboard.press('Control+a');
  await keyboard.type('un deux');
  const { x = 0, y = 0, width = 0, height = 0 } = (await typed().boundingBox()) ?? {};
  // The double click selects "un". Pressing on the selection and moving then drags the word to the
  // end, with its italics.
  await mouse.dblclick(x + 8, y + height / 2);
  await keyboard.press('Control+i');
  await mouse.move(x + 8, y + height / 2);
  await mouse.down();
  // A first short move lets the browser recognise a drag before the pointer travels on to the
  // drop.
  await mouse.move(x + 20, y + height / 2);
  await mouse.move(x + width - 4, y + height / 2, { steps: 4 });
  await mouse.up();
  await expect.poll(() => typed().textContent()).toBe(' deuxun');
  await keyboard.press('Shift+Home');
  await keyboard.press('Control+c');
  await keyboard.press('Delete');
  expect(await typed().textContent()).toBe('');
  await keyboard.press('Control+v');
  await keyboard.press('Control+z');
  // The first undo takes back the paste and the second the deletion, so the text is there again
  // with its two runs.
  await keyboard.press('Control+z');
  await keyboard.press('Control+Enter');
  expect(await comments()).toMatchObject([{ runs: [{ text: ' deux' }, { text: 'un', italic: true }] }]);
});

test("a colleague's comment that is opened and left stays as it is, and is not drawn below its text meanwhile", async () => {
  const pdf = handmade('P', {
    P: '/MediaBox[0 0 600 800]/Annots[@box @note]',
    box: '<</Type/Annot/Subtype/FreeText/Rect[100 600 300 660]/Contents(Ici)/DA(/Helv 12 Tf 0 g)/T(Petit)/F 4/AP<</N @look>>>>',
    look: '<</Type/XObject/Subtype/Form/BBox[0 0 200 60]>> stream 1 1 0 rg 0 0 200 60 re f',
    note: '<</Type/Annot/Subtype/Text/Rect[400 600 420 620]/Contents(Sa note)/T(Petit)/F 4>>',
  });
  const { page, comments, edit, mouse, from, settled, colors, keyboard } = await openPages(pdf);
  await page.waitForFunction(
    () => window.probe.app.get(window.probe.slices.documentState).pages[0]?.annotations.length === 2,
  );
  const before = await comments();
  // The comment lies 140 to 200 points below the top of the page, so this point is inside its
  // yellow rectangle and to the right of its short text.
  const [x, y] = await from(1, 250, 180);
  expect(Object.keys(await colors(x, y))).toEqual(['255,255,0']);
  await edit(0);
  // White instead of yellow shows that the comment's own appearance is hidden while its text is
  // open.
  await expect.poll(async () => Object.keys(await colors(x, y))).toEqual(['255,255,255']);
  await mouse.click(...(await from(1, 500, 500)));
  await edit(1);
  await mouse.click(...(await from(1, 500, 500)));
  await settled();
  expect(await comments()).toEqual(before);
  expect(await page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).dirty)).toBe(false);

  await edit(1);
  await keyboard.type(' relue');
  await keyboard.press('Control+Enter');
  // The caret stands at the end on opening, so the typing is appended; the comment keeps its
  // author.
  expect(await comments()).toMatchObject([before[0], { contents: 'Sa note relue', author: 'Petit' }]);
});

test('the program asks before it closes on a text that is being typed, and saves it with the document', async () => {
  const path = join(temporaryFolder(), 'devis.pdf');
  writeFileSync(path, numberedPages(1));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : devis.pdf');
  await page.getByRole('tab', { name: 'Commentaire', exact: true }).click();
  await page.getByRole('button', { name: 'Zone de texte', exact: true }).click();
  await page
    .locator('.creation-surface')
    .first()
    .click({ position: { x: 100, y: 100 } });
  await page.keyboard.type('Bon');
  await program.askToClose(page);
  // After the refusal to close, the same text is still open: "Bon" and "jour" are stored as one
  // word.
  await program.answer('Le document contient des modifications non enregistrées.', 'Annuler');
  await page.keyboard.type('jour');
  await page.keyboard.press('Control+s');
  await program.pageShowing('Enregistré');
  // qpdf writes text strings in its JSON with the prefix "u:".
  expect(pdfReaders(readFileSync(path)).qpdf('--json')).toContain('"u:Bonjour"');
});
