import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { ReadingZone } from '../../../core/accessibility/zones/readingZone';
import { createZone } from '../../../core/accessibility/zones/readingZones';
import { storedZonesOf } from '../../../core/accessibility/zones/storedZones';
import { withZones } from '../../../core/pages/pageZones';
import { openPdf } from '../../../core/pdf/openPdf';
import { addFiles, replacePages } from '../files/incoming/addFiles';
import { duplicateSelection, moveSelectionTo } from './arrangePages';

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
  const drawn = ['A H120,140 Figure150,130!', 'B', 'C Table20,20'];
  expect(await zones()).toEqual(drawn);

  for (let round = 0; round < 2; round++) {
    await app.doc.open([{ name: 'a.pdf', bytes: await built() }]);
    expect(await zones()).toEqual(drawn);
  }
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
  expect(await zones()).toEqual(['A H120,140 Figure150,130!', 'B', 'X', 'Y Table20,20', 'C Table20,20']);
});
