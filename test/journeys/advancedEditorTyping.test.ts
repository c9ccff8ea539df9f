/*
 * Types into paragraphs of the advanced editor with a real mouse and keyboard, and checks which
 * text opens, what gets selected and what is kept. The documents are written by hand, so the place
 * of each line is known, and `at` turns it into a point of the window. Two tests hold back
 * messages to the workers, to act while the page still shows an earlier state. Results come from
 * the open paragraph, from the browser's selection, or from the edits in the state of the app,
 * which `texts` reads.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

/**
 * Here y counts up from the bottom of a page 800 high, but `at` counts down from its top. A line
 * at 500 has its baseline 300 below the top, so the tests press at 296, within its letters.
 */
const text = (x: number, y: number, shown: string) => `BT /F 12 Tf ${x} ${y} Td (${shown}) Tj ET`;

/** A paragraph of three lines and a last line. The second page is turned. */
const LETTER = handmade('P1 P2', {
  P1: '/MediaBox[0 0 600 800]',
  P2: '/MediaBox[0 0 600 800]/Rotate 90',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  P1text: `<<>> stream ${[
    text(60, 640, 'Le contrat est conclu pour une'),
    text(60, 625, 'dur\\351e de trois ans entre les'),
    text(60, 610, 'parties.'),
    text(60, 500, 'Fait au Mans'),
  ].join(' ')}`,
  P2text: `<<>> stream ${text(100, 400, 'En travers')}`,
});

async function openEditor(file = LETTER) {
  const viewer = await open(file, { query: '?frame' });
  const { page, command } = viewer;
  await command('advancedEdit');
  await page.getByRole('button', { name: 'Convertir' }).click();
  const sheet = page.locator('.advanced-editor .viewer-page').first();
  await sheet.locator('.advanced-paragraphs').waitFor();
  // Measured once, so `at` holds as long as the first page stays where it is.
  const { x, y } = (await sheet.boundingBox()) ?? { x: 0, y: 0 };
  return {
    ...viewer,
    keyboard: page.keyboard,
    /** In the window, from the corner of the first page. */
    at: (dx: number, dy: number) => [x + dx, y + dy] as const,
    // Looked up anew at each use: after the caret has moved on, it means the paragraph that is
    // open then.
    typed: () => page.locator('.typed-paragraph[contenteditable]'),
    selected: () => page.evaluate(() => String(getSelection())),
    // What has been edited, page by page. A paragraph that nobody changed is not in it.
    texts: () =>
      page.evaluate(() =>
        window.probe.app
          .get(window.probe.slices.documentState)
          .pages.flatMap(({ textEdits }) => textEdits.map(({ text }) => text)),
      ),
  };
}

test('the press that opens a text goes on to select in it, and one beside its line means its end', async () => {
  const { page, at, keyboard, typed, selected } = await openEditor();
  await page.mouse.move(...at(61, 296));
  await page.mouse.down();
  // The line ends well before x = 300, so the drag runs past its end and must take all of it.
  await page.mouse.move(...at(300, 296), { steps: 4 });
  await page.mouse.up();
  expect(await selected()).toBe('Fait au Mans');
  // Over the next paragraph, too.
  await page.mouse.move(...at(61, 187));
  await page.mouse.down();
  // Starts at `parties.` and ends at the height of `Fait au Mans`. The selection stops at the end
  // of the paragraph in which it began.
  await page.mouse.move(...at(90, 296), { steps: 4 });
  await page.mouse.up();
  expect((await selected()).trim()).toBe('parties.');
  // Right of the second line, whose baseline is 175 below the top. The caret goes to the end of
  // that line and not of the paragraph, so the word comes between `les` and `parties.`
  await page.mouse.click(...at(400, 172));
  await keyboard.type(' fermes');
  expect(await typed().textContent()).toContain('trois ans entre les fermes parties.');
});

test('a double click takes the word that is seen there in a justified text that was corrected before', async () => {
  // Stretches a line to 240 points by the space between words. The first line has seven words and
  // is 185.4 wide, so each of its six gaps gets (240 - 185.4) / 6 = 9.1 more.
  const line = (y: number, shown: string, width: number) =>
    `${(240 - width) / (shown.split(' ').length - 1)} Tw ${text(60, y, shown)}`;
  const { page, at, keyboard, typed, selected } = await openEditor(
    handmade('P', {
      P: '/MediaBox[0 0 600 800]',
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      Ptext: `<<>> stream ${[
        line(640, 'Le preneur doit au bailleur un loyer', 185.4),
        line(625, 'annuel de mille euros, payable par', 183.4),
        line(610, 'quarts le premier jour de chaque', 172.7),
        `0 Tw ${text(60, 595, 'saison.')}`,
        text(60, 500, 'Fait au Mans'),
      ].join(' ')}`,
    }),
  );
  await page.mouse.click(...at(61, 156));
  await keyboard.press('Home');
  await keyboard.type('Ici, ');
  // The word is measured only when all children of the paragraph are `.printed`, as its place may
  // differ before that.
  await expect.poll(() => typed().locator(':scope > :not(.printed)').count()).toBe(0);
  // Looks for the word within single text nodes and gives the middle of its rectangle, in the
  // window's coordinates that `page.mouse` takes.
  const [x, y] = await typed().evaluate(box => {
    const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
    const range = new Range();
    while (texts.nextNode()) {
      const { data } = texts.currentNode as Text;
      const start = data.indexOf('jour');
      if (start < 0) continue;
      range.setStart(texts.currentNode, start);
      range.setEnd(texts.currentNode, start + 4);
    }
    const { x, y, width, height } = range.getBoundingClientRect();
    return [x + width / 2, y + height / 2] as const;
  });
  await keyboard.press('Escape');

  const release = await page.evaluateHandle(() => {
    // How the lines are broken is told late.
    const held: (() => void)[] = [];
    const send = Worker.prototype.postMessage;
    // Set on the prototype, so it also catches workers that are already running. Messages named
    // `lines` wait, the others go through at once with the same arguments.
    Worker.prototype.postMessage = function (this: Worker, ...sent: unknown[]) {
      const go = () => Reflect.apply(send, this, sent);
      if ((sent[0] as { name?: string }).name === 'lines') held.push(go);
      else go();
    };
    // Stays in the page as a handle. Calling it puts the real `postMessage` back and sends what
    // was held, in its old order.
    return () => {
      Worker.prototype.postMessage = send;
      for (const go of held) go();
    };
  });
  await page.mouse.dblclick(x, y);
  expect(await selected()).toBe('jour');
  await keyboard.press('Escape');

  // An edit whose lines nobody has seen yet, as after a restart.
  await page.evaluate(() =>
    window.probe.app.doc.update(pages => pages.map(page => ({ ...page, textEdits: structuredClone(page.textEdits) }))),
  );
  // The press comes before the lines are told, and the selection is polled because it may be set
  // only after they arrive.
  await page.mouse.dblclick(x, y);
  await release.evaluate(release => release());
  await expect.poll(selected).toBe('jour');
});

test('the mark of an item stays when its text is replaced, and a date has none', async () => {
  // The baselines lie 100, 200 and 300 below the top, hence the presses at 96, 196 and 296.
  const lines = ['2. Facture', '- Devis', '1. Mai 2027'].map((line, at) => text(60, 700 - 100 * at, line));
  const resources = '/MediaBox[0 0 600 800]';
  const { page, at, keyboard, texts } = await openEditor(
    handmade('P', {
      P: resources,
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
      Ptext: `<<>> stream ${lines.join(' ')}`,
    }),
  );
  // Beside the text, too.
  await page.mouse.click(...at(300, 96), { clickCount: 3 });
  await keyboard.type('Achat');
  await page.mouse.click(...at(80, 196));
  // Selecting all leaves out the mark just as the triple click does: `- ` must survive.
  await keyboard.press('Control+a');
  await keyboard.type('Offre');
  await page.mouse.click(...at(80, 296), { clickCount: 3 });
  await keyboard.type('Juni');
  await keyboard.press('Escape');
  // `1. Mai 2027` looks like a first item, but the whole of it is replaced, number included.
  expect(await texts()).toEqual(['2. Achat', '- Offre', 'Juni']);
});

test('an item that is deleted or cut as a whole leaves no number, and those below it count on', async () => {
  const lines = [
    text(60, 700, '6.1 Un avis'),
    text(60, 600, '6.2 Un recours'),
    text(60, 500, '1. Plan'),
    text(60, 487, '2. Devis'),
    text(60, 474, '3. Facture'),
  ];
  const { page, at, keyboard, typed, texts } = await openEditor(
    handmade('P', {
      P: '/MediaBox[0 0 600 800]',
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
      Ptext: `<<>> stream ${lines.join(' ')}`,
    }),
  );
  await page.mouse.click(...at(100, 96));
  await keyboard.press('Control+a');
  await keyboard.press('Delete');
  // Cutting takes the number along: the paste below brings `6.2 Un recours` and not just its
  // words.
  await page.mouse.click(...at(100, 196), { clickCount: 3 });
  await keyboard.press('Control+x');
  // The baseline of `2. Devis` is 313 below the top. Once that item is gone, `3. Facture` becomes
  // number 2, and End puts the caret behind it.
  await page.mouse.click(...at(90, 309), { clickCount: 3 });
  await keyboard.press('Backspace');
  await keyboard.press('End');
  await keyboard.press('Control+v');
  await keyboard.press('Escape');
  expect(await texts()).toEqual(['', '', '1. Plan\n2. Facture6.2 Un recours']);
  // A deleted text that is entered again stays deleted.
  for (const key of ['Enter', 'Control+a', 'Delete', 'Escape', 'Enter']) {
    // Enter opens the text, the next keys empty and leave it, and the last Enter opens it again.
    // The wait after Enter keeps the following keys from coming too early.
    await keyboard.press(key);
    if (key === 'Enter') await typed().waitFor();
  }
  expect(await typed().textContent()).toBe('');
});

test('a press means the text that is seen there, while the page makes room for what was typed above', async () => {
  const items = ['Avocat 100', 'Banque 200', 'Camion 300', 'Devis 400'];
  const list = handmade('P', {
    P: '/MediaBox[0 0 600 800]',
    Ptext: `<<>> stream ${[
      text(60, 640, 'Le contrat est conclu pour une'),
      text(60, 625, 'nouvelle ann\\351e entre les deux'),
      text(60, 610, 'parties.'),
      ...items.map((item, at) => text(60, 580 - 34 * at, item)),
    ].join(' ')}`,
  });
  const { page, at, keyboard, typed, selected } = await openEditor(list);
  const release = await page.evaluateHandle(() => {
    // The pictures of the changed page come late.
    const held: (() => void)[] = [];
    const send = Worker.prototype.postMessage;
    // Holds back the messages named `preview`, so that the page goes on showing the old picture
    // while the layout has already moved.
    Worker.prototype.postMessage = function (this: Worker, ...sent: unknown[]) {
      const go = () => Reflect.apply(send, this, sent);
      if ((sent[0] as { name?: string }).name === 'preview') held.push(go);
      else go();
    };
    return () => {
      Worker.prototype.postMessage = send;
      for (const go of held) go();
    };
  });
  // Tells whether the new layout has pushed a text down, which must be so before the presses below
  // prove anything.
  const below = () =>
    page.evaluate(() => {
      const { app, slices } = window.probe;
      return app.get(slices.laidOutPages)[0]?.textEdits.some(({ style }) => style?.pushed);
    });
  await page.mouse.click(...at(300, 186));
  await keyboard.type(' Et voici une phrase de plus, qui prend deux lignes.');
  await expect.poll(below).toBe(true);

  // Places from before the push, as the old picture is still seen. `Camion 300` was set at 580 -
  // 68 = 512, so its baseline is 288 below the top. `Devis 400` follows 34 lower.
  const [inCamion, inDevis] = [at(100, 284), at(61, 318)];
  await page.mouse.click(...inCamion);
  await keyboard.type('s');
  // x = 100 is about where `Camion` ends, so the letter is added to that word.
  expect(await typed().textContent()).toBe('Camions 300');
  await page.mouse.dblclick(...inDevis);
  expect([await typed().textContent(), await selected()]).toEqual(['Devis 400', 'Devis']);
  await keyboard.press('Escape');
  await page.mouse.move(...inDevis);
  await page.mouse.down();
  await page.mouse.move(...at(200, 318), { steps: 4 });
  await page.mouse.up();
  expect(await selected()).toBe('Devis 400');
  await release.evaluate(go => go());
});

test('the caret goes on to the text around, also on another page, and all that is typed stays', async () => {
  const { page, at, keyboard, typed, texts, command } = await openEditor();
  await page.mouse.click(...at(61, 296));
  // From the start of this line the caret goes up to the start of `parties.`, the last line above,
  // which is why `Les ` turns up in the middle of the paragraph.
  await keyboard.press('ArrowUp');
  await expect.poll(() => typed().textContent()).toContain('Le contrat');
  await keyboard.type('Les ');
  await keyboard.press('ArrowDown');
  await expect.poll(() => typed().textContent()).toBe('Fait au Mans');
  await keyboard.press('Control+End');
  // The line break of two characters must arrive as a single `\n`.
  await page.evaluate(() => navigator.clipboard.writeText(' le 3\r\nLe maire'));
  await keyboard.press('Control+v');
  // Is typed as a tab and does not move the focus.
  await keyboard.press('Tab');
  await keyboard.type('2026');
  // At the end of the last text of the page, the caret goes on to the start of the one on the
  // turned second page.
  await keyboard.press('ArrowRight');
  await expect.poll(() => typed().textContent()).toBe('En travers');
  await keyboard.type('Dessin ');
  await keyboard.press('Escape');
  expect(await typed().count()).toBe(0);
  expect(await texts()).toEqual([
    'Le contrat est conclu pour une durée de trois ans entre les Les parties.',
    'Fait au Mans le 3\nLe maire\t2026',
    'Dessin En travers',
  ]);
  await page
    .getByRole('button', { name: /^Fermer l.éditeur avancé/ })
    .first()
    .click();
  // After the editor has closed, a single undo takes back all that was typed in it, on both pages.
  await command('undo');
  expect(await texts()).toEqual([]);
});

test('one undo too many neither ends the typing nor loses what can be done again', async () => {
  const { page, at, keyboard, typed, texts } = await openEditor();
  // Four presses are more than the typing has steps. Those left over must change nothing.
  const press = async (key: string) => {
    for (let times = 0; times < 4; times++) await keyboard.press(key);
  };
  await page.mouse.click(...at(400, 296));
  await keyboard.type(', hier');
  await press('Control+z');
  expect(await typed().textContent()).toBe('Fait au Mans');
  await press('Control+y');
  await keyboard.type(' soir');
  expect(await typed().textContent()).toBe('Fait au Mans, hier soir');
  await page.mouse.click(...at(400, 187));
  await keyboard.type(' Oui.');
  // Eight undos in all, enough to go back through both paragraphs. Four redos then have to bring
  // back both.
  await press('Control+z');
  await press('Control+z');
  expect((await texts()).join()).toBe('');
  await press('Control+y');
  // Sorted, as the order in which the edits are kept does not matter here.
  expect((await texts()).sort()).toEqual(['Fait au Mans, hier soir', expect.stringMatching(/parties\. Oui\.$/)]);
});

test('a text box from the ribbon takes what is typed next', async () => {
  const { page, keyboard } = await openEditor();
  await page.getByRole('tab', { name: 'Insertion' }).click();
  await page.getByRole('button', { name: 'Zone de texte' }).click();
  // Keys typed before the new box has the focus would go elsewhere.
  await page.locator('.typed-text:focus').waitFor();
  await keyboard.type('Vu');
  await keyboard.press('Escape');
  // Boxes are kept among the additions, apart from the edits of printed text that `texts` reads.
  const boxes = () => page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).additions?.boxes);
  expect(await boxes()).toMatchObject([{ text: 'Vu' }]);
});

test('in a form, a press on a text opens it, and no field takes its keys', async () => {
  const form = handmade('P', {
    catalog: '/AcroForm<</Fields[@field]>>',
    P: '/MediaBox[0 0 600 800]/Annots[@field]',
    field: '<</Type/Annot/Subtype/Widget/FT/Tx/T(Nom)/Rect[60 300 300 320]/P @P>>',
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    Ptext: `<<>> stream ${text(60, 500, 'Fait au Mans')}`,
  });
  const { page, at, keyboard, typed } = await openEditor(form);
  // Beside the line and away from the field, which lies between 480 and 500 below the top and ends
  // at x = 300.
  await page.mouse.click(...at(400, 296));
  await keyboard.type(', le 3 mai');
  expect(await typed().textContent()).toBe('Fait au Mans, le 3 mai');
});
