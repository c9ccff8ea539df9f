import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { readEditorData } from '../document/readEditorData';
import { combineFiles } from '../pages/combining/combineFiles';
import { hexText } from '../pdf/textString';
import type { PageRange } from './pageRange';
import { DEFAULT_WATERMARK } from './watermark';

/** Two pages as the editor saves them, with a watermark on both. */
function marked(letter: string, range: PageRange = { from: 1, to: 0 }) {
  const page = `/Resources<</Font<</F @font>>/Properties<</OPdfOC @own>>/XObject<</Over @over>>>>`;
  return handmade(`${letter}1 ${letter}2`, {
    catalog: `/OPdfDoc${hexText(JSON.stringify({ headerFooter: null, watermark: { ...DEFAULT_WATERMARK, range } }))}
      /OCProperties<</OCGs[@own @plan]/D<</Order[@own @plan]/ON[@own]>>>>`,
    [`${letter}1`]: page.replace('@own', '@own/Plan @plan'),
    [`${letter}2`]: page,
    [`${letter}1text`]: '<</OPdfLayer true>> stream /OC /Plan BDC EMC /OC /OPdfOC BDC q /Over Do Q EMC',
    [`${letter}2text`]: '<</OPdfLayer true>> stream /OC /OPdfOC BDC q /Over Do Q EMC',
    over: `<</Subtype/Form/BBox[0 0 300 200]/OPdfLayer true/OPdfData${hexText('[]')}/Resources<</Font<</F @font>>>>>> stream
      BT /F 40 Tf 20 50 Td (filigrane ${letter}) Tj ET`,
    own: '<</Type/OCG/Name(ajout)/OPdfLayer true>>',
    plan: '<</Type/OCG/Name(plan)>>',
  });
}

const settingsOf = async (bytes: Uint8Array) => (await readEditorData(bytes)).extras.watermark?.range;

test.each<[string, number[], PageRange | undefined, PageRange | undefined]>([
  ['after its pages', [0, 1, 2, 3], undefined, { from: 1, to: 2 }],
  ['among its pages', [0, 2, 1], undefined, undefined],
  ['where it has no watermark', [0, 2, 1], { from: 1, to: 1 }, { from: 1, to: 1 }],
  ['before its pages', [2, 0, 1], undefined, undefined],
])(
  'a document keeps its watermark when pages come %s only if it can leave them alone',
  async (_, pages, range, left) => {
    const { save } = await opened(marked('A', range), marked('B'));
    const { bytes, everything, has, picture } = await save(pages);
    expect(await settingsOf(bytes)).toEqual(left);
    const marks = everything().match(/^ {2}\/OPdfLayer/gm) ?? [];
    // Those of its two pages, of the form that they draw, and of its layer.
    expect([marks.length, has.layers.at(-1)?.match(/ajout|plan/g)]).toEqual(
      left ? [4, ['ajout', 'plan', 'plan']] : [0, ['plan', 'plan']],
    );
    for (const page of pages.keys()) expect(picture(page + 1).greys.includes(0)).toBe(true);
  },
);

test('joined files bring no settings', async () => {
  const files = ['A', 'B'].map(name => ({ name, bytes: marked(name, { from: 1, to: 1 }) }));
  expect(await settingsOf((await combineFiles(files)).bytes)).toBeUndefined();
});
