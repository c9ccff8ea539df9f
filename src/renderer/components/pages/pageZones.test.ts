import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { ReadingZone } from '../../../core/accessibility/zones/readingZone';
import { createZone } from '../../../core/accessibility/zones/readingZones';
import { storedZonesOf } from '../../../core/accessibility/zones/storedZones';
import { withZones } from '../../../core/pages/pageZones';
import { openPdf } from '../../../core/pdf/openPdf';
import { reopenBuilt } from '../../state/document/reopenBuilt';
import { addFiles } from '../files/incoming/addFiles';
import { duplicateSelection, moveSelectionTo } from './arrangePages';
import { replacePages } from './replacePages';

const HEADING = createZone([20, 140, 120, 180], 'H1');
const TABLE = createZone([20, 20, 280, 120], 'Table');
const FIGURE: ReadingZone = { ...createZone([150, 130, 290, 190], 'Figure'), alt: 'Le maire et son fils' };

const described = (zones: readonly ReadingZone[] = []) =>
  zones.map(({ type, rect, alt = '' }) => `${type}${rect[0]},${rect[1]}${alt && '!'}`).join(' ');

async function play(bytes = handmade('A B C')) {
  const played = playDocuments();
  const { app, open, state } = played;
  await open('/a.pdf', bytes);
  const built = async () => (await app.doc.build()).bytes;
  return {
    ...played,
    built,
    draw: (page: number, ...zones: ReadingZone[]) =>
      app.doc.updateExtras(extras => withZones(extras, { readingZones: { [state().pages[page]?.id ?? '']: zones } })),
    /** What the window shows, and what it writes. */
    async zones() {
      const shown = state().pages.map(({ id }) => described(state().extras.readingZones?.[id]));
      const file = await built();
      const stored = storedZonesOf(await openPdf(file));
      const written = pdfReaders(file)
        .pages()
        .map((name, index) => `${name} ${described(stored.get(index))}`.trim());
      expect(written.map(line => line.slice(2))).toEqual(shown);
      return written;
    },
  };
}

test('zones stay with their pages, whatever becomes of these', async () => {
  const { app, draw, zones, built, select, state } = await play();
  draw(0, HEADING, FIGURE);
  draw(2, TABLE);
  app.doc.updateExtras(extras => ({ ...extras, tagging: true }));
  const drawn = ['A H120,140 Figure150,130!', 'B', 'C Table20,20'];
  expect(await zones()).toEqual(drawn);

  for (let round = 0; round < 2; round++) {
    await app.doc.open([{ name: 'a.pdf', bytes: await built() }]);
    expect(await zones()).toEqual(drawn);
  }
  expect(state().extras.tagging).toBe(true);
  expect(state().extras.readingZones?.[state().pages[2]?.id ?? '']).toEqual([TABLE]);

  const other = await play(handmade('X Y'));
  other.draw(1, TABLE);
  const bytes = await other.built();
  select(1);
  await addFiles(app, [{ name: 'x.pdf', bytes }]);
  const [, , , y] = state().pages;
  expect(await zones()).toEqual(['A H120,140 Figure150,130!', 'B', 'X', 'Y Table20,20', 'C Table20,20']);
  // A page whose zones were all removed has none from its file either.
  draw(3);
  select(0, 3);
  duplicateSelection(app);
  select(5);
  moveSelectionTo(app, 0);
  expect(await zones()).toEqual([
    ...['Y', 'A H120,140 Figure150,130!', 'B', 'X', 'Y', 'A H120,140 Figure150,130!', 'C Table20,20'],
  ]);
  const ids = Object.values(state().extras.readingZones ?? {}).flatMap(list => list.map(({ id }) => id));
  expect(new Set(ids).size).toBe(ids.length);

  app.doc.update(pages => pages.filter(page => page.id === y?.id || page.pageIndex === 2));
  expect(await zones()).toEqual(['Y', 'C Table20,20']);
  select(1);
  await replacePages(app, [{ name: 'x.pdf', bytes }], undefined, '1');
  expect(await zones()).toEqual(['Y', 'X Table20,20']);
  for (let steps = 0; steps < 5; steps++) app.doc.undo();
  const joined = await built();
  expect(await zones()).toEqual(['A H120,140 Figure150,130!', 'B', 'X', 'Y Table20,20', 'C Table20,20']);

  // The first file says whether the document is tagged.
  const files = [bytes, joined].map((bytes, index) => ({ name: `${index}.pdf`, bytes }));
  await app.doc.open(files);
  expect(await zones()).toEqual(['X', 'Y Table20,20', ...drawn.slice(0, 2), 'X', 'Y Table20,20', 'C Table20,20']);
  expect(state().extras.tagging).toBeUndefined();
  await app.doc.open(files.reverse());
  expect(state().extras.tagging).toBe(true);
});

test('a long document, shown before it is whole, gets its zones and descriptions when it is', async () => {
  const names = Array.from({ length: 200 }, (_, index) => `P${index}`);
  const { state } = await play(
    handmade(names.join(' '), {
      P7: `/OPdfZones(${JSON.stringify([TABLE])})`,
      catalog: '/StructTreeRoot<</OPdfAutoTag true/OPdfFigures[@figure]>>',
      figure: '<</S/Figure/Pg @P9/OPdfFigure 1/Alt(Logo)>>',
    }),
  );
  await vi.waitFor(() => expect(state().arriving).toBe(false));
  const { pages, extras, dirty } = state();
  expect([extras.readingZones, extras.tagging, pages[9]?.altTexts, dirty]).toEqual([
    { [pages[7]?.id ?? '']: [TABLE] },
    true,
    ['', 'Logo'],
    false,
  ]);
});

test('what was said of a redacted picture is gone, and does not come back with the next save', async () => {
  const drawn = ([10, 100, 200] as const).map(x => `q 50 0 0 50 ${x} 10 cm /I${x} Do Q`).join(' ');
  const image = (shade: string) =>
    `<</Type/XObject/Subtype/Image/Width 2/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream ${shade}${shade}`;
  const { app, state, draw, built, zones } = await play(
    handmade('A B', {
      A: '/Resources<</Font<</F @font>>/XObject<</I10 @one/I100 @two/I200 @three>>>>',
      Atext: `<<>> stream BT /F 20 Tf 20 150 Td (A) Tj ET ${drawn}`,
      one: image('a'),
      two: image('b'),
      three: image('c'),
    }),
  );
  draw(0, { ...createZone([195, 5, 255, 65], 'Figure'), alt: 'Petit' }, HEADING);
  app.doc.updateBoth(({ pages, extras }) => ({
    pages: pages.map((page, index) => (index ? page : { ...page, altTexts: ['Dupont', 'Martin'] })),
    extras: { ...extras, tagging: true },
  }));
  const said = async () => {
    const file = pdfReaders(await built()).everything();
    const inHex = (word: string) => Buffer.from(word, 'utf16le').swap16().toString('hex');
    return ['Dupont', 'Martin', 'Petit'].filter(word => file.includes(word) || file.includes(inHex(word)));
  };
  expect(await said()).toEqual(['Dupont', 'Martin', 'Petit']);

  const { snapshot } = state();
  const redactions = [
    [0, 30, 30, 40],
    [200, 30, 210, 40],
  ] as const;
  const marked = snapshot.pages.map((page, index) => (index ? page : { ...page, redactions }));
  const { bytes } = await app.doc.build(marked, { isWhole: true });
  expect(await reopenBuilt(app, snapshot, bytes, { unsaved: true })).toBe(true);
  const [first] = state().pages;
  expect(first).toMatchObject({ id: snapshot.pages[0]?.id, altTexts: ['', 'Martin'] });
  expect(state().extras.tagging).toBe(true);
  expect(await zones()).toEqual(['A Figure195,5 H120,140', 'B']);
  expect(await said()).toEqual(['Martin']);
});
