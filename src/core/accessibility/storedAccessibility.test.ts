import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';

const tagged = (root: string, figure: string, page = '') =>
  handmade('A B', {
    catalog: `/StructTreeRoot<<${root}/K @document>>`,
    document: '<</S/Document/K[@figure]>>',
    figure: `<</S/Figure/Pg @B/P @document/Alt(Logo)${figure}>>`,
    B: page,
  });
const zone = '/OPdfZones([{"id":"z1","type":"P","rect":[0,0,9,9]}])';

test.each([
  ['another program has made belong to the file', tagged('', ''), undefined],
  ['the editor has made are made anew', tagged('/OPdfAutoTag true', ''), true],
  ['hold tables that it found by itself are made anew', tagged('/OPdfAutoTag true', '/OPdfZone(auto-t1)'), true],
  ['were made of stored zones are made anew', tagged('/OPdfAutoTag true', '/OPdfZone(z1)', zone), true],
  ['were made of zones that are lost belong to the file', tagged('/OPdfAutoTag true', '/OPdfZone(z1)'), undefined],
])('tags that %s', async (_, file, tagging) => {
  const { extras, save } = await opened(file);
  expect(extras.tagging).toBe(tagging);
  const before = pdfReaders(file).carries().tags;
  // Carried along, they belong to the file from then on. Switched off, those that the editor has made go.
  const carried = await save(undefined, { tagging: undefined });
  expect([carried.has.tags, (await opened(carried.bytes)).extras.tagging]).toEqual([before, undefined]);
  const { has, everything } = await save(undefined, { tagging: false });
  expect(has.tags).toEqual(tagging ? [] : before);
  expect(/StructTreeRoot|MarkInfo/.test(everything())).toBe(!tagging);
});

test('figures get their descriptions back', async () => {
  const { pages } = await opened(tagged('/OPdfAutoTag true/OPdfFigures[@figure]', '/OPdfFigure 0'));
  expect(pages.map(({ altTexts }) => altTexts)).toEqual([undefined, ['Logo']]);
});
