import { beforeEach, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { setFontSource } from '../../systemFonts/systemFonts';
import type { TextEdit } from '../edits/textEdit';

beforeEach(() => setFontSource(null));

/** Ten points wide and high, each pixel is a shade: paper, and a name in it. */
const SAMPLES = `${'p'.repeat(30 * 10 + 12)}DUPONT${'p'.repeat(30 * 10 - 18)}`;
const image = (entries = '/ColorSpace/DeviceGray', data = SAMPLES) =>
  `<</Type/XObject/Subtype/Image/Width 30/Height 20/BitsPerComponent 8${entries}>> stream ${data}`;
const DRAWN = 'q 300 0 0 200 0 0 cm /I Do Q';
const resources = '<</XObject<</I @image>>>>';
const page = (content: string) => `<<>> stream ${content}`;

const correction: TextEdit = {
  id: 'scan:0:0:0',
  runs: ['scan:0:0:0'],
  original: 'DUPONT',
  text: 'MARTIN',
  offset: [0, 0],
  scan: {
    erase: [101, 81, 199, 119],
    lines: [{ x: 110, y: 90, width: 80 }],
    lineSpacing: 20,
    size: 16,
    family: 'Arial',
    bold: false,
    italic: false,
    align: 'left',
    color: [0, 0, 0],
    paper: [0.4, 0.4, 0.4],
  },
};

const form = `<</Type/XObject/Subtype/Form/BBox[0 0 300 200]/Resources<</XObject<</I @image>>>>>> stream ${DRAWN}`;
const plain = image('/ColorSpace/DeviceGray', 'p'.repeat(600));

test.each<[string, string, Record<string, string>, number]>([
  ['a picture', 'A', { image: image(), Atext: page(DRAWN) }, 0],
  ['one in a form', 'A', { image: image(), form, resources: '<</XObject<</X @form>>>>', Atext: page('/X Do') }, 0],
  [
    'a mask',
    'A',
    { mask: image(), image: image('/ColorSpace/DeviceGray/SMask @mask', 'p'.repeat(600)), Atext: page(DRAWN) },
    0,
  ],
  [
    'letters over the paper',
    'A',
    {
      image: plain,
      ink: image(),
      resources: '<</XObject<</I @image/L @ink>>>>',
      Atext: page(`${DRAWN} q 300 0 0 200 0 0 cm /L Do Q`),
    },
    0,
  ],
  ['one that another page only lists', 'A B', { image: image(), Atext: page(DRAWN), Btext: page('') }, 0],
  ['one that another page shows', 'A B', { image: image(), Atext: page(DRAWN), Btext: page(DRAWN) }, 1],
  [
    'one that the page shows elsewhere too',
    'A',
    { image: image(), Atext: page(`${DRAWN} q 9 0 0 9 0 0 cm /I Do Q`) },
    1,
  ],
  ['one that can’t be unpacked', 'A', { image: image('/Filter/JPXDecode'), Atext: page(DRAWN) }, 1],
])('what was corrected leaves %s, or the user is told', async (_, pages, objects, kept) => {
  const { page, save } = await opened(handmade(pages, { resources, ...objects }));
  const others = pages
    .split(' ')
    .slice(1)
    .map((_, at) => page(at + 1));
  const saved = await save([page(0, { textEdits: [correction] }), ...others]);
  expect(saved.correctedScansKept).toBe(kept);
  expect(saved.everything().includes('DUPONT')).toBe(kept > 0);
  expect(saved.pages()[0]).toContain('MARTIN');
  expect((await save()).everything()).toContain('DUPONT');
});
