/*
 * Fills in forms in the whole program, mostly by keyboard, and checks the answers on screen or in
 * the file on disk. `openInvoice` writes a fresh invoice for a test and returns its page along
 * with `answers`, which reads the file again and so sees nothing that hasn't been saved. Other
 * tests make their own files, for lists and for a page with thousands of fields. Since controls
 * carry the field's name as title, tests find them by title and `focused` tells where the keyboard
 * is.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { readForm } from '../../src/core/forms/file/readForm';
import { openPdf } from '../../src/core/pdf/openPdf';
import { scripts } from '../fixtures/formFields';
import { handmade } from '../fixtures/handmade';
import { type Program, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const field = (name: string, place: string, entries: string) =>
  `<</Subtype/Widget/F 4/T(${name})/Rect[${place}]/DA(/F 10 Tf)${entries}>>`;
/**
 * Two decimals, a point between thousands and a comma before the decimals: 1250,5 is shown as
 * 1.250,50.
 */
const AMOUNT = 'AFNumber_Format(2, 2, 0, 0, "", false);';

/** Two pages: on the first a name, a date, a tick, two amounts and their read-only sum, on the second a remark. */
async function openInvoice(program: Program, shown = '6 champ(s) à remplir') {
  const path = join(temporaryFolder(), 'facture.pdf');
  const names = ['nom', 'date', 'urgent', 'prix', 'port', 'total'];
  // Seven fields, but `total` is read-only (Ff 1), which leaves the six that the message counts.
  const all = [...names, 'remarque'].map(name => `@${name}`).join(' ');
  writeFileSync(
    path,
    handmade('Facture Suite', {
      nom: field('nom', '20 120 120 135', '/FT/Tx'),
      date: field('date', '140 120 240 135', `/FT/Tx${scripts({ F: 'AFDate_FormatEx("dd/mm/yyyy");' })}`),
      urgent: field('urgent', '260 120 275 135', '/FT/Btn/AS/Off/AP<</N<</oui @look/Off @look>>>>'),
      look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream ',
      prix: field('prix', '20 80 120 95', `/FT/Tx${scripts({ F: AMOUNT })}`),
      port: field('port', '20 60 120 75', `/FT/Tx${scripts({ F: AMOUNT })}`),
      total: field(
        'total',
        '20 40 120 55',
        `/FT/Tx/Ff 1${scripts({ F: AMOUNT, C: 'AFSimple_Calculate("SUM", new Array("prix", "port"));' })}`,
      ),
      remarque: field('remarque', '20 80 200 95', '/FT/Tx'),
      Facture: `/Annots[${names.map(name => `@${name}`).join(' ')}]`,
      Suite: '/Annots[@remarque]',
      catalog: `/AcroForm<</Fields[${all}]/DR<</Font<</F @font>>>>>>`,
    }),
  );
  program.launch([path]);
  const page = await program.pageShowing(shown);
  const answers = async () => {
    const { fields } = await readForm(await openPdf(readFileSync(path)));
    return Object.fromEntries(Array.from(fields.values(), ({ name, value }) => [name, value]));
  };
  return { page, answers };
}

const focused = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('title'));

test('a form is filled in by Tab alone: its sum follows, a save takes what is being typed, a refused date stays', async () => {
  const { page, answers } = await openInvoice(await shareProgram());
  const { keyboard } = page;
  const box = (name: string) => page.getByTitle(name, { exact: true });
  await box('nom').click();
  await keyboard.type('Anne');
  await keyboard.press('Tab');
  await keyboard.type('31/02/2026');
  await keyboard.press('Tab');
  await page.getByRole('alert').getByText('Date impossible').waitFor();
  await keyboard.press('Space');
  await keyboard.press('Tab');
  await keyboard.type('1250,5');
  await keyboard.press('Tab');
  // 'port' is still empty, so the sum is the price alone. The next Tab passes over the read-only
  // sum and goes on to the second page.
  expect(await page.getByTitle('total').inputValue()).toBe('1.250,50');
  await keyboard.press('Tab');
  expect(await focused(page)).toBe('remarque');

  await keyboard.press('Shift+Tab');
  expect(await focused(page)).toBe('port');
  await keyboard.type('1');
  // The user looks at another window, and goes on.
  await page.evaluate(() => {
    for (const type of ['focusout', 'focusin'])
      document.activeElement?.dispatchEvent(new FocusEvent(type, { bubbles: true }));
  });
  // So does who rather doesn't print yet.
  await keyboard.press('Control+p');
  await page.getByRole('dialog', { name: 'Imprimer' }).waitFor();
  await keyboard.press('Escape');
  await expect.poll(() => focused(page)).toBe('port');
  // Has to join the '1' typed before both interruptions. Had the text been selected or begun anew,
  // 'port' would be 0; with 10 the sum is 1250.5 + 10 = 1260.5.
  await keyboard.type('0');
  await keyboard.press('Control+s');
  await page.getByText('Enregistré sans la réponse à « date »').waitFor();
  expect(await answers()).toMatchObject({ nom: 'Anne', date: '', urgent: true, prix: '1250.5', total: '1260.5' });

  // The save has led to it, with its text selected.
  await expect.poll(() => focused(page)).toBe('date');
  await keyboard.press('Tab');
  // The refused date isn't among the saved answers, so the window itself has to bring it back
  // after scrolling away.
  await page.locator('.viewer').evaluate(view => view.scrollTo(0, view.scrollHeight));
  await page.locator('.viewer').evaluate(view => view.scrollTo(0, 0));
  expect(await box('date').inputValue()).toBe('31/02/2026');
  await box('date').fill('28/02/2026');
  await keyboard.press('Control+s');
  await expect.poll(answers).toMatchObject({ date: '28/02/2026' });
  // One goes on where one was. Ctrl+Z takes back what is being typed, then one answer after the other; Ctrl+Y brings all again.
  await keyboard.type('9');
  // The first press takes away the 9, the second the date as a whole. The other two take back
  // answers in other fields, so this one stays empty.
  for (const left of ['28/02/2026', '', '', '']) {
    await keyboard.press('Control+z');
    expect(await box('date').inputValue()).toBe(left);
  }
  // One press more than was undone; the last has nothing left to bring back.
  for (let step = 0; step < 5; step++) await keyboard.press('Control+y');
  expect(await box('date').inputValue()).toBe('28/02/20269');
  await keyboard.press('Control+z');
  const shown = () => Promise.all(['nom', 'date', 'prix', 'port'].map(name => box(name).inputValue()));
  expect(await shown()).toEqual(['Anne', '28/02/2026', '1.250,50', '10,00']);
  // In another field, Ctrl+Z takes back what was typed there alone.
  await keyboard.press('Control+f');
  await page.locator('.panel input:focus').waitFor();
  await keyboard.type('a');
  // One letter was typed and undo is pressed twice, so the second press is the one that could
  // reach the form.
  for (const _ of [1, 2]) await keyboard.press('Control+z');
  expect(await shown()).toEqual(['Anne', '28/02/2026', '1.250,50', '10,00']);

  // With the view split, Tab stays in the part that is being filled in, also on the next page.
  await page.getByRole('tab', { name: 'Affichage' }).click();
  await page.getByRole('button', { name: 'Fractionner la vue' }).click();
  await page.getByText('Fractionner horizontalement').click();
  // Begins with the second part, so that a jump to the first would be noticed, and then tries the
  // other way round.
  for (const part of [1, 0]) {
    const view = page.locator('.viewer').nth(part);
    await view.getByTitle('port', { exact: true }).focus();
    await keyboard.press('Tab');
    await view.locator('[title="remarque"]:focus').waitFor();
  }
});

test('who writes more than a field can show is told so', async () => {
  const { page } = await openInvoice(await shareProgram());
  await page.getByTitle('nom', { exact: true }).click();
  // 55 characters of size 10 for a field 100 units wide.
  await page.keyboard.type('Anne-Marie '.repeat(5));
  await page.keyboard.press('Tab');
  // From then on the whole window knows the answer.
  await page.waitForFunction(() => document.title.startsWith('•'));
  await page.getByText('Réponse trop longue pour son champ').waitFor();
});

test('who begins before the fields are there finds each answer in its place', async () => {
  const program = await shareProgram();
  const context = program.firstPage().context();
  let letCome = () => {};
  // Holds back the script that brings the fields until `letCome` is called, so that the clicks and
  // keys before it meet a page without them.
  const typed = new Promise<void>(resolve => {
    letCome = resolve;
  });
  const layer = '**/FormLayer*.js';
  await context.route(layer, route => typed.then(() => route.continue()));
  const { page, answers } = await openInvoice(program, 'Ouvert : facture.pdf');
  const { keyboard } = page;
  const sheet = page.locator('.viewer-page').first();
  // Until then the window still arranges itself.
  await sheet.locator('[data-state=drawn]').waitFor();
  /** At a point of the first page, in its own space. */
  async function click(x: number, y: number) {
    const { width = 0, height = 0 } = (await sheet.boundingBox()) ?? {};
    // From a page of 300 by 200 units with its origin at the bottom to pixels from the top: on a
    // sheet of 600 by 400, (70, 127) lies at 140 across and 146 down.
    await sheet.click({ position: { x: (x * width) / 300, y: ((200 - y) * height) / 200 }, force: true });
  }
  // This is in `nom`. 'nna' loses its last letter, gets an e, and after a way through the date
  // field an A in front: 'Anne'.
  await click(70, 127);
  await keyboard.type('nna');
  await keyboard.press('Backspace');
  await keyboard.type('e');
  await keyboard.press('Tab');
  await keyboard.type('28/02/2026');
  await keyboard.press('Shift+Tab');
  await keyboard.press('Home');
  await keyboard.type('A');
  await click(267, 127);
  await click(70, 87);
  await keyboard.type('12,5');
  // The save is asked for while the fields are still missing, which the next check makes sure of.
  // The answers are looked for in the file only after `letCome`.
  await keyboard.press('Control+s');
  expect(await page.getByText('champ(s) à remplir').count()).toBe(0);
  letCome();
  await expect.poll(answers).toMatchObject({ nom: 'Anne', date: '28/02/2026', urgent: true, prix: '12.5' });
  await context.unroute(layer);
});

test('a list under a pointer that rests chooses nothing; arrow keys do', async () => {
  const path = join(temporaryFolder(), 'listes.pdf');
  // Both are drop-down lists (131072). `ville` adds 262144, which makes 393216 and lets other text
  // be typed, so a lone 'l' can stay as its answer.
  writeFileSync(
    path,
    handmade('A', {
      pays: field('pays', '20 150 120 165', '/FT/Ch/Ff 131072/Opt[(Belgique)(France)(Suisse)]/V(France)'),
      ville: field('ville', '150 150 250 165', '/FT/Ch/Ff 393216/Opt[(Lille)(Lyon)(Metz)]'),
      A: '/Annots[@pays @ville]',
      catalog: '/AcroForm<</Fields[@pays @ville]/DR<</Font<</F @font>>>>>>',
    }),
  );
  const program = await shareProgram(path);
  const page = await program.pageShowing('2 champ(s) à remplir');
  const { keyboard, mouse } = page;
  const entries = page.getByRole('listbox').getByRole('option');
  const pays = page.getByTitle('pays', { exact: true });
  const ville = page.getByTitle('ville', { exact: true });
  // Puts the pointer where the list will open, so that an entry appears under it without the mouse
  // having moved.
  async function restUnder(field: Locator) {
    const box = await field.boundingBox();
    if (box) await mouse.move(box.x + 20, box.y + box.height + 20);
  }

  await restUnder(pays);
  await pays.focus();
  await keyboard.press('Space');
  await entries.getByText('Belgique').waitFor();
  await keyboard.press('Tab');
  expect(await pays.inputValue()).toBe('France');
  await restUnder(ville);
  await keyboard.type('l');
  await entries.getByText('Lyon').waitFor();
  await keyboard.press('Tab');
  expect(await ville.inputValue()).toBe('l');

  await ville.focus();
  // The first one only opens the list.
  for (let presses = 0; presses < 3; presses++) await keyboard.press('ArrowDown');
  await keyboard.press('Shift+Tab');
  // After the press that opens the list, the second goes to 'Lille' and the third to 'Lyon'.
  expect(await ville.inputValue()).toBe('Lyon');
  await pays.click();
  await entries.getByText('Suisse').hover();
  await entries.getByText('Suisse').click();
  expect(await pays.inputValue()).toBe('Suisse');
});

test('of thousands of fields on a page few have a control or a picture, yet each is reached by a click and by Tab', async () => {
  const path = join(temporaryFolder(), 'tableau.pdf');
  const names = Array.from({ length: 2400 }, (_, at) => `c${at}`);
  // 40 columns and 60 rows of cells, each 7 by 3 units, from the top left: number 41 begins at x =
  // 17 and y = 187.
  const place = (at: number) => [10 + 7 * (at % 40), 190 - 3 * Math.floor(at / 40)] as const;
  const cells = names.map((name, at) => {
    const [x, y] = place(at);
    return [name, field(name, `${x} ${y - 3} ${x + 7} ${y}`, `/FT/Tx${at ? '/V(0)' : ''}`)] as const;
  });
  const all = names.map(name => `@${name}`).join(' ');
  const catalog = `/AcroForm<</Fields[${all}]/DR<</Font<</F @font>>>>>>`;
  writeFileSync(path, handmade('A', { ...Object.fromEntries(cells), A: `/Annots[${all}]`, catalog }));
  const page = await (await shareProgram(path)).pageShowing('2400 champ(s) à remplir');
  const controls = page.locator('.field-control');
  await controls.first().waitFor();
  expect(await controls.count()).toBeLessThan(500);
  // The first field has no control yet although it is on the page. So the click below must work
  // without one being there before.
  expect(await page.getByTitle('c0', { exact: true }).count()).toBe(0);
  // Their file brings no pictures of the answers.
  const pictures = page.locator('.viewer .answer-pictures canvas');
  await pictures.first().waitFor();
  expect(await page.locator('.viewer .answer-pictures > *').count()).toBeLessThan(500);

  const sheet = page.locator('.viewer-page').first();
  const { width = 0 } = (await sheet.boundingBox()) ?? {};
  // The middle of `c0`: it spans 10 to 17 across and 10 to 13 from the top. The width serves for
  // both directions, since the scale is the same.
  await sheet.click({ position: { x: (13.5 * width) / 300, y: (11.5 * width) / 300 } });
  await expect.poll(() => focused(page)).toBe('c0');
  await page.keyboard.type('1');
  await page.keyboard.press('Tab');
  await expect.poll(() => focused(page)).toBe('c1');
  await page.keyboard.press('Shift+Tab');
  await expect.poll(() => focused(page)).toBe('c0');
  expect(await page.getByTitle('c0', { exact: true }).inputValue()).toBe('1');
});
