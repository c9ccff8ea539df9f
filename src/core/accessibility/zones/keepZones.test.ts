import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import type { PageRef } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import { blankEdit } from '../../pageObjects/objectEdit';
import { openPdf } from '../../pdf/openPdf';
import type { ReadingZone } from './readingZone';
import { createZone } from './readingZones';
import { storedZonesOf } from './storedZones';
import { createTable } from './tableGrid';

const LEFT: Rect = [10, 10, 60, 60];
const RIGHT: Rect = [100, 10, 150, 60];
const picture = ([x, y]: Rect, name: string) => `q 50 0 0 50 ${x} ${y} cm /${name} Do Q `;

/** Two pictures side by side, which the zones describe. */
const pictures = () =>
  handmade('A', {
    A: '/Resources<</XObject<</L @image/R @image>>>>',
    Atext: `<<>> stream ${picture(LEFT, 'L')}${picture(RIGHT, 'R')}`,
    image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
  });

const figure = (rect: Rect, alt: string): ReadingZone => ({ ...createZone(rect, 'Figure'), alt });
const ZONES = [figure(LEFT, 'Dupont'), figure([95, 5, 155, 65], 'Martin'), figure([5, 5, 155, 65], 'ensemble')];

test.each<[string, Partial<PageRef>, string[]]>([
  [
    'a turned and cropped page',
    { rotation: 90, crop: { left: 20, right: 0, top: 0, bottom: 20 } },
    ['Dupont', 'Martin', 'ensemble'],
  ],
  ['a redacted picture', { redactions: [[0, 30, 30, 40]] }, ['Martin']],
  ['a deleted picture', { objectEdits: [{ ...blankEdit('L#0'), deleted: true }] }, ['Martin', 'ensemble']],
  ['two deleted pictures', { objectEdits: ['L#0', 'R#0'].map(id => ({ ...blankEdit(id), deleted: true })) }, []],
])('of %s, the file keeps what is said of all that stays', async (_, changes, left) => {
  const { page, save } = await opened(pictures());
  const record = page(0, changes);
  const { bytes, everything } = await save([record], { readingZones: { [record.id]: ZONES } });
  const kept = storedZonesOf(await openPdf(bytes)).get(0) ?? [];
  expect(kept.map(({ rect, alt }) => [rect, alt])).toEqual(
    ZONES.map(({ rect, alt }) => [rect, left.includes(alt ?? '') ? alt : undefined]),
  );
  const said = ['Dupont', 'Martin', 'ensemble'].filter(word => everything().includes(word));
  expect(said).toEqual(left);
});

test('on a redacted page, cells lose the names that the user has given them, and what can’t be read goes', async () => {
  const [name, total, ...others] = createTable(2, 2, true).cells;
  const cells = [
    { ...name, id: 'Dupont' },
    { ...total, id: 'Total' },
    ...others.map(cell => ({ ...cell, headers: ['Dupont', 'Total', 'Martin'] })),
  ];
  const table = { ...createZone([0, 0, 200, 200], 'Table', 'z1'), table: { rows: 2, cols: 2, cells } };
  const damaged = `{"id":"z1","alt":"Dupont"`;
  for (const stored of [JSON.stringify([table]), damaged]) {
    const { page, save } = await opened(handmade('A', { A: `/OPdfZones(${stored})` }));
    const { bytes, everything } = await save([page(0, { redactions: [[0, 0, 20, 20]] })]);
    const [zone] = storedZonesOf(await openPdf(bytes)).get(0) ?? [];
    expect(everything()).not.toMatch(/Dupont|Martin/);
    expect(zone?.table?.cells.map(({ id, headers }) => id ?? headers?.join(' '))).toEqual(
      stored === damaged ? undefined : ['z1-l1c1', 'z1-l1c2', 'z1-l1c1 z1-l1c2', 'z1-l1c1 z1-l1c2'],
    );
  }
});
