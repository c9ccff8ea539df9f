/*
 * Compares screenshots of a form page at several stages: as opened, once answered or edited, and
 * after the document has been built into a file and opened again. `openForm` wraps the viewer with
 * the tools for this: `shown` waits and takes a picture, `difference` compares two of them inside
 * the browser, and `reopenBuilt` replaces the open document by its own built file. The last two
 * tests use the viewer directly: one follows typed answers through sums, undo and a reset, the
 * other measures where text stands while typed and once drawn.
 */
import { expect, test } from 'vitest';
import type { FormField } from '../../src/core/forms/fields/formField';
import type { FormValues } from '../../src/core/forms/formValue';
import type { Rect } from '../../src/core/geometry/geometry';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

/**
 * F 4 marks the field for printing. `entries` comes after it, and `note` sets F anew there to 6,
 * which is print (4) plus hidden (2).
 */
const field = (rect: string, entries: string) => `<</Type/Annot/Subtype/Widget/F 4/Rect[${rect}]${entries}>>`;
const look = (content: string, width = 200) =>
  `<</Subtype/Form/BBox[0 0 ${width} 40]/Resources<</Font<</F @font>>>>>> stream ${content}`;
const FRAME = '1 1 0.8 rg 0 0 200 40 re f 0 G 1 1 198 38 re S';

/** A field with an answer, an empty one with a frame, a box, and one that is hidden. */
const form = (page = '') =>
  numberedPages(1, {
    catalog: '/AcroForm<</Fields[@nom @ville @accord @note]/DR<</Font<</F @font>>>>/DA(/F 20 Tf 0 g)>>',
    P1: `/Annots[@nom @ville @accord @note]${page}`,
    nom: field('100 600 300 640', '/FT/Tx/T(nom)/V(Durand)/MK<</BG[1 1 0.8]/BC[0]>>/AP<</N @durand>>'),
    durand: look(`${FRAME} BT /F 20 Tf 0 g 4 12 Td (Durand) Tj ET`),
    ville: field('100 500 300 540', '/FT/Tx/T(ville)/MK<</BG[1 1 0.8]/BC[0]>>/AP<</N @empty>>'),
    empty: look(FRAME),
    accord: field('100 400 140 440', '/FT/Btn/T(accord)/V/Off/AS/Off/AP<</N<</Oui @on/Off @off>>>>'),
    on: look('1 0 0 rg 5 5 30 30 re f', 40),
    off: look('5 5 30 30 re S', 40),
    note: field('100 300 300 340', '/FT/Tx/T(note)/F 6/V(cachée)'),
  });

/**
 * Ł and ź don't exist in WinAnsiEncoding, so 'ville' needs more than a font with that encoding.
 * `note` stays out, as it is hidden and has a value of its own.
 */
const ANSWERS: FormValues = { nom: 'Ada Lovelace', ville: 'Łódź', accord: true };

/** Where a see-through edge is blended in two steps instead of one. */
const ROUNDING = 4;

async function openForm(pdf: Uint8Array) {
  const viewer = await open(pdf);
  const { page } = viewer;
  /** A picture of the page, once nothing is left to draw. */
  async function shown() {
    // `every` is true of an empty list, so without the count the wait would end before the fields
    // have arrived. The forms shown here have at least three visible ones, even after the removal
    // further down.
    await page.waitForFunction(() => {
      const controls = [...document.querySelectorAll('.viewer-page .field-control')];
      return controls.length > 2 && controls.every(control => control.matches('.pictured'));
    });
    await viewer.settled();
    return [...(await viewer.sheet(1).screenshot())];
  }
  /** By how much the pixel that differs most does, from 0 to 255. */
  const difference = (a: number[], b: number[]) =>
    page.evaluate(
      async pictures => {
        const [one, other] = await Promise.all(
          pictures.map(async png => {
            const image = await createImageBitmap(new Blob([new Uint8Array(png)]));
            const { width, height } = image;
            const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
            context.drawImage(image, 0, 0);
            return context.getImageData(0, 0, width, height).data;
          }),
        );
        // All four channels of each pixel count. Where the second picture is smaller, its missing
        // values are taken as 0, so a change of size tends to show as a large difference.
        return one?.reduce((most, value, at) => Math.max(most, Math.abs(value - (other?.[at] ?? 0))), 0);
      },
      [a, b],
    );
  return {
    ...viewer,
    shown,
    difference,
    // Sets all answers at once: what was in `formValues` before is replaced, not added to.
    answer: (values: FormValues) =>
      page.evaluate(formValues => window.probe.app.doc.updateExtras(extras => ({ ...extras, formValues })), values),
    // From here on the page shows what the built file holds, no longer what the viewer had in
    // memory. So a picture taken afterwards tells whether both agree.
    async reopenBuilt() {
      await page.evaluate(async () => {
        const { app, slices } = window.probe;
        const { bytes } = await app.doc.build(app.get(slices.documentState).pages, { isWhole: true });
        await app.doc.open([{ name: 'b.pdf', bytes }]);
      });
      await viewer.settled();
    },
  };
}

test.each([
  ['as it stands', '', {}],
  ['turned, in large units', '/Rotate 90/UserUnit 2', {}],
  ['in reading colours', '', { colors: 'contrast' }],
])('a page shows its answers before a save as after it: %s', async (_, entries, colors) => {
  const { page, command, answer, shown, difference, reopenBuilt } = await openForm(form(entries));
  await page.evaluate(colors => window.probe.setAccessibility(colors), colors);
  const before = await shown();
  await answer(ANSWERS);
  const answered = await shown();
  // Proves that the answers can be seen at all. Without it, the comparisons below would also pass
  // if nothing had been drawn.
  expect(await difference(before, answered)).toBeGreaterThan(100);
  await command('undo');
  expect(await difference(await shown(), before)).toBeLessThan(ROUNDING);
  await command('redo');
  expect(await difference(await shown(), answered)).toBeLessThan(ROUNDING);
  await reopenBuilt();
  expect(await difference(await shown(), answered)).toBeLessThan(ROUNDING);
});

const FIELDS: readonly Omit<FormField, 'id'>[] = [
  { kind: 'text', name: 'Nom', rect: [50, 700, 250, 725], defaultValue: 'Éloïse' },
  {
    kind: 'text',
    name: 'Prix',
    rect: [50, 660, 250, 685],
    align: 'right',
    inputFormat: {
      kind: 'number',
      format: { decimals: 2, separators: 2, parentheses: false, currency: ' €', currencyBefore: false },
    },
    appearance: { background: [1, 1, 0.8], textColor: [0, 0, 0.8], borderStyle: 'beveled', borderWidth: 2 },
  },
  { kind: 'checkbox', name: 'Accord', rect: [50, 620, 70, 640], defaultValue: 'checked' },
  { kind: 'radio', name: 'Groupe 1', rect: [100, 620, 120, 640], exportValue: 'a' },
  { kind: 'radio', name: 'Groupe 1', rect: [130, 620, 150, 640], exportValue: 'b' },
  { kind: 'dropdown', name: 'Ville', rect: [50, 580, 250, 600], options: ['Lyon', 'Paris'], defaultValue: 'Paris' },
  { kind: 'listbox', name: 'Choix', rect: [50, 500, 250, 560], options: ['Un', 'Deux', 'Trois'], multiSelect: true },
  { kind: 'signature', name: 'Signature 1', rect: [50, 420, 250, 480] },
  { kind: 'button', name: 'Bouton 1', rect: [50, 380, 160, 404], label: 'Envoyer' },
  { kind: 'text', name: 'Code', rect: [50, 340, 250, 360], comb: true, maxLength: 8, appearance: { font: 'Courier' } },
  { kind: 'text', name: 'Note', rect: [300, 600, 500, 700], multiline: true, fontSize: 12 },
];

/**
 * The keys are field names, and the two radio buttons share one. 'Nom', 'Accord' and 'Ville' are
 * left out, as they have default values. 'Prix' is given as a bare number, without the separators
 * and currency of its format.
 */
const FILLED: FormValues = {
  Prix: '1250.5',
  Code: 'AB12',
  Note: 'Une\nlongue note',
  'Groupe 1': 'b',
  Choix: ['Deux', 'Trois'],
};

test.each([
  ['as it stands', false],
  ['that is turned', true],
])('new fields of every kind are seen as their file will show them, on a page %s', async (_, isTurned) => {
  const { page, answer, shown, difference, reopenBuilt } = await openForm(
    numberedPages(1, { P1: isTurned ? '/Rotate 90' : '' }),
  );
  // The tabs by which new fields are moved.
  await page.addStyleTag({ content: '.field-surface { display: none }' });
  const fields = FIELDS.map((field, at): FormField => {
    const [x1, y1, x2, y2] = field.rect;
    // On a page of 600 by 800 units turned by 90 degrees, the rectangle is turned along so that
    // the field reads upright: [50, 700, 250, 725] becomes [75, 50, 100, 250], 25 wide and 200
    // high.
    const turned = { turn: 90, rect: [800 - y2, x1, 800 - y1, x2] } as const;
    return { ...field, id: `f${at}`, ...(isTurned && turned) };
  });
  await page.evaluate(fields => window.probe.app.doc.update(pages => pages.map(page => ({ ...page, fields }))), fields);
  const empty = await shown();
  await answer(FILLED);
  const filled = await shown();
  expect(await difference(empty, filled)).toBeGreaterThan(100);
  await reopenBuilt();
  expect(await difference(await shown(), filled)).toBeLessThan(ROUNDING);
});

test('changed fields of a file are seen at their new place, and as a save will write them', async () => {
  const { page, answer, shown, difference, reopenBuilt, sheet, colors } = await openForm(form());
  await page.addStyleTag({ content: '.field-surface { display: none }' });
  await answer({ accord: true, ville: 'Lyon' });
  await shown();
  const { x, y, width } = (await sheet(1).boundingBox()) as DOMRect;
  /** The colour that a field has most of. */
  const seen = async ([x1, , , y2]: Rect) => {
    const scale = width / 600;
    // A patch of 30 by 24 units, 150 to the right of the field's left edge and 8 below its top.
    // For [100, 600, 300, 640] that is 250 to 280 across and 168 to 192 from the top, clear of the
    // short answer at the left.
    const found = await colors(x + (x1 + 150) * scale, y + (800 - y2 + 8) * scale, 30 * scale, 24 * scale);
    return Object.entries(found).sort((a, b) => b[1] - a[1])[0]?.[0];
  };
  await page.evaluate(async () => {
    const { fieldHighlight } = await window.probe.formSettings();
    window.probe.app.set(fieldHighlight, { on: false });
  });
  const before = await seen([100, 600, 300, 640]);
  await page.evaluate(async () => {
    const { app, slices } = window.probe;
    const [record] = app.get(slices.documentState).pages;
    if (!record) throw new Error('no page');
    const { fieldsOn, putFields } = await window.probe.fieldEditing();
    const [nom, ville, accord, note] = app.get(fieldsOn)(record);
    if (!nom || !ville || !accord || !note) throw new Error('no fields');
    const fields = [
      { ...nom, rect: [300, 700, 500, 740] as const },
      { ...ville, rect: [100, 500, 350, 530] as const, appearance: { background: [0.8, 1, 0.8] as const } },
      { ...accord, rect: [200, 400, 230, 430] as const },
      { ...note, visibility: 'visible' as const },
    ];
    putFields(app, new Map([[record.id, fields]]));
  });
  await expect.poll(() => seen([300, 700, 500, 740])).toBe(before);
  await expect.poll(() => seen([100, 600, 300, 640])).toBe('255,255,255');
  await page.evaluate(async () => {
    const { app, slices, fieldEditing } = window.probe;
    const { fieldsOn, removeFields } = await fieldEditing();
    const [record] = app.get(slices.documentState).pages;
    if (record) removeFields(app, new Map([[record.id, app.get(fieldsOn)(record).slice(2, 3)]]));
  });
  // `seen` looks 150 to the right, so a left edge of 60 makes it begin at 210, inside the box that
  // stood at 200 to 230.
  await expect.poll(() => seen([60, 400, 260, 430])).toBe('255,255,255');
  const changed = await shown();
  await reopenBuilt();
  expect(await difference(await shown(), changed)).toBeLessThan(ROUNDING);
});

const AMOUNT: FormField['inputFormat'] = {
  kind: 'number',
  format: { decimals: 2, separators: 2, parentheses: false, currency: '', currencyBefore: false },
};

test('new fields are filled in at once, and a refused text stays in its field when another comes before it', async () => {
  const { page, command, errors } = await open(numberedPages(1));
  const { keyboard } = page;
  const amount = (name: string, y: number): FormField => ({
    id: name,
    name,
    kind: 'text',
    rect: [100, y, 300, y + 20],
    inputFormat: AMOUNT,
  });
  // Fields already on the page stay: the second call passes 'Nom' alone, and 'Port' is still there
  // afterwards.
  const put = (...fields: FormField[]) =>
    page.evaluate(async fields => {
      const { app, slices, fieldEditing } = window.probe;
      const [record] = app.get(slices.documentState).pages;
      (await fieldEditing()).putFields(app, new Map([[record?.id ?? '', fields]]));
    }, fields);
  const answers = () => page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).extras.formValues);
  const box = (name: string) => page.getByTitle(name, { exact: true });

  // In this order Tab goes from 'Prix' over the tick box to 'Port'. 'Total' is worked out from
  // both amounts, and the button empties 'Prix' alone.
  await put(
    amount('Prix', 700),
    { id: 'oui', name: 'Accord', kind: 'checkbox', rect: [100, 670, 114, 684] },
    amount('Port', 640),
    { ...amount('Total', 600), calculation: { kind: 'sum', fields: ['Prix', 'Port'] } },
    {
      id: 'vider',
      name: 'Vider',
      kind: 'button',
      label: 'Vider',
      rect: [100, 560, 200, 584],
      action: { kind: 'reset', fields: ['Prix'] },
    },
  );
  await box('Prix').click();
  await keyboard.type('12,5');
  await keyboard.press('Tab');
  await keyboard.press('Space');
  await keyboard.press('Tab');
  await keyboard.type('dix');
  await keyboard.press('Tab');
  await page.getByRole('alert').waitFor();
  // 'dix' was refused, so 'Port' has no entry and the sum is that of 'Prix' alone. The comma typed
  // by the user is kept as a point.
  expect(await answers()).toEqual({ Prix: '12.5', Accord: true, Total: '12.5' });

  // In order of rows, 'Nom' at a height of 740 comes before 'Prix' at 700, so the other fields
  // move on by one while 'dix' is not yet an answer.
  await page.evaluate(() => {
    const { app } = window.probe;
    app.doc.updateExtras(extras => ({ ...extras, fieldTabOrder: 'rows' }));
  });
  await put({ id: 'nom', name: 'Nom', kind: 'text', rect: [100, 740, 300, 760] });
  await expect.poll(() => box('Port').inputValue()).toBe('dix');
  expect(await page.locator('[aria-invalid=true]').count()).toBe(1);
  // Takes back the new field. The refused text was not an answer in the document, so undo must
  // leave it alone.
  await command('undo');
  await expect.poll(() => box('Nom').count()).toBe(0);
  expect(await box('Port').inputValue()).toBe('dix');

  await box('Port').fill('7,5');
  await box('Port').blur();
  // 12.5 + 7.5 = 20; once the button has emptied 'Prix', 7.5 is left.
  await expect.poll(answers).toMatchObject({ Port: '7.5', Total: '20' });
  await page.getByRole('button', { name: 'Vider', exact: true }).click();
  await expect.poll(answers).toMatchObject({ Prix: '', Total: '7.5' });
  expect(errors).toEqual([]);
});

test('an answer stays where it was typed', async () => {
  // One width for each code from 32 to 255, which makes 224. At 450 thousandths and a size of 13,
  // a letter takes 5.85 units, whatever a substitute font would give it.
  const narrow = Array.from({ length: 224 }, () => 450).join(' ');
  // Three kinds of layout: a line in the narrow font, nine cells of equal width (200 / 9 = 22.2
  // units each), and several lines inside a border 3 wide. Uneven heights, such as 20.7, give
  // rounding errors a chance to show.
  const { page, settled, status } = await open(
    numberedPages(1, {
      catalog: `/AcroForm<</Fields[@ville @code @note]/DR<</Font<</F @font/Narrow @narrow>>>>>>`,
      P1: '/Annots[@ville @code @note]',
      narrow: `<</Type/Font/Subtype/TrueType/BaseFont/Etroite/Encoding/WinAnsiEncoding/FirstChar 32/LastChar 255/Widths[${narrow}]>>`,
      ville: field('100 600.3 300 621', '/FT/Tx/T(ville)/DA(/Narrow 13 Tf 0 g)'),
      code: field('100 550 300 571.7', '/FT/Tx/T(code)/Ff 16777216/MaxLen 9/DA(/F 11.5 Tf 0 g)'),
      note: field('100 400 300 480', '/FT/Tx/T(note)/Ff 4096/BS<</W 3>>/DA(/F 12 Tf 0 g)'),
    }),
  );
  /** Left, top, right and bottom of what is written, in pixels. */
  const written = async (name: string) => {
    const png = [...(await page.locator(`.field-control[title="${name}"]`).screenshot())];
    return page.evaluate(async png => {
      const image = await createImageBitmap(new Blob([new Uint8Array(png)]));
      const { width, height } = image;
      const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
      context.drawImage(image, 0, 0);
      const [xs, ys]: number[][] = [[], []];
      for (let y = 3; y < height - 3; y++) {
        for (const [x, red] of [...context.getImageData(0, y, width, 1).data]
          .filter((_, at) => at % 4 === 0)
          .entries()) {
          // Skips light pixels and a rim of 3 pixels on each side, where the field's border would
          // count as writing.
          if (red > 120 || x < 3 || x > width - 4) continue;
          xs?.push(x);
          ys?.push(y);
        }
      }
      // With nothing written the edges are infinite. Infinity less Infinity is NaN, so the
      // comparison below then fails instead of passing.
      return [Math.min(...(xs ?? [])), Math.min(...(ys ?? [])), Math.max(...(xs ?? [])), Math.max(...(ys ?? []))];
    }, png);
  };
  for (const [name, text] of Object.entries({ ville: 'HELMUT HILL', code: '123456789', note: 'HTML\nTEXTE' })) {
    const control = page.locator(`.field-control[title="${name}"]`);
    await control.fill(text);
    // Measured while the control still has the focus, so this is the text as the browser sets it;
    // after `blur` the drawn answer is measured.
    const typed = await written(name);
    await control.blur();
    await page.locator(`.field-control.pictured[title="${name}"]`).waitFor();
    await settled();
    const drawn = await written(name);
    const moved = drawn.map((edge, at) => Math.abs(edge - (typed[at] ?? 0)));
    expect(Math.max(...moved), `${name}: ${typed} → ${drawn}`).toBeLessThanOrEqual(1);
    expect(await status()).not.toContain('Réponse trop longue');
  }

  const code = page.locator('.field-control[title="code"]');
  // Both texts are longer than the 9 characters allowed. The blanks have to go before the cut: cut
  // first, '987 654 321' would leave '987 654 3', which is only seven digits.
  for (const copied of ['987 654 321', ' 987654321']) {
    await code.fill('');
    await code.evaluate((field, copied) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', copied);
      // A paste event made by script inserts nothing by itself, so the text can only come from the
      // page's own handler.
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, copied);
    expect(await code.inputValue()).toBe('987654321');
  }
});
