import { expect, test } from 'vitest';
import type { FormValues } from '../../src/core/forms/formValue';
import { numberedPages, serveViewer } from '../viewerPage/driveViewer';

const open = serveViewer();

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

const ANSWERS: FormValues = { nom: 'Ada Lovelace', ville: 'Łódź', accord: true };

/** Where a see-through edge is blended in two steps instead of one. */
const ROUNDING = 4;

async function openForm(pdf: Uint8Array) {
  const viewer = await open(pdf);
  const { page } = viewer;
  /** A picture of the page, once nothing is left to draw. */
  async function shown() {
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
        return one?.reduce((most, value, at) => Math.max(most, Math.abs(value - (other?.[at] ?? 0))), 0);
      },
      [a, b],
    );
  return {
    ...viewer,
    shown,
    difference,
    answer: (values: FormValues) =>
      page.evaluate(formValues => window.probe.app.doc.updateExtras(extras => ({ ...extras, formValues })), values),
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
  expect(await difference(before, answered)).toBeGreaterThan(100);
  await command('undo');
  expect(await difference(await shown(), before)).toBeLessThan(ROUNDING);
  await command('redo');
  expect(await difference(await shown(), answered)).toBeLessThan(ROUNDING);
  await reopenBuilt();
  expect(await difference(await shown(), answered)).toBeLessThan(ROUNDING);
});
