import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { asList } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { drawingsOf } from './drawings';
import { inspect } from './inspection';
import { walkDrawings } from './walkDrawings';

const form = (entries: string, content: string) => `<</Subtype/Form/BBox[0 0 9 9]${entries}>> stream ${content}`;
const tile = (entries: string, content: string) =>
  `<</PatternType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9/Resources<<>>${entries}>> stream ${content}`;
const SQUARE = '0 0 5 5 re f';

const DRAWINGS = {
  own: form('/Resources<<>>', `1 0 0 rg ${SQUARE}`),
  heir: form('/Resources<<>>', SQUARE),
  colored: tile('/PaintType 1', SQUARE),
  stencil: tile('/PaintType 2', `1 0 0 rg ${SQUARE}`),
  mask: form('/Group<</S/Transparency>>/Resources<<>>', SQUARE),
  letters: `<</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[1 0 0 1 0 0]/FirstChar 97/LastChar 98/Widths[9 9]
    /Encoding<</Differences[97/shown/unused]>>/CharProcs<</shown @shown/unused @unused>>/Resources<<>>>>`,
  shown: `<<>> stream 9 0 0 0 9 9 d1 1 0 0 rg ${SQUARE}`,
  unused: `<<>> stream 9 0 d0 1 0 0 rg ${SQUARE}`,
  resources: `<</XObject<</Own @own/Heir @heir>>/Pattern<</Colored @colored/Stencil @stencil>>
    /ColorSpace<</Ink[/Pattern/DeviceCMYK]>>/ExtGState<</Masked<</SMask<</S/Luminosity/G @mask>>>>>>/Font<</L @letters>>>>`,
};

test.each([
  ['a form goes on in the colours around it', '0 0 0 1 k /Heir Do', ['DeviceCMYK']],
  ['or chooses its own', '0 0 0 1 k /Own Do', ['DeviceRGB']],
  ['which are gone after it', `0 0 0 1 k /Own Do ${SQUARE}`, ['DeviceRGB', 'DeviceCMYK']],
  ['a pattern begins as a page does', `0 0 0 1 k /Pattern cs /Colored scn ${SQUARE}`, ['Pattern', 'DeviceGray']],
  ['a stencil has the colour chosen with it', `/Ink cs 0 0 0 1 /Stencil scn ${SQUARE}`, ['Pattern', 'DeviceCMYK']],
  ['a soft mask begins in black', '1 0 0 rg /Masked gs', ['DeviceGray']],
  ['letters are drawn as far as they are used', '0 0 0 1 k BT /L 9 Tf (aa) Tj ET', ['DeviceCMYK', 'DeviceCMYK']],
  ['a lost form draws nothing', '/Lost Do', []],
])('%s', async (_, content, expected) => {
  const doc = await openPdf(handmade('A', { ...DRAWINGS, Atext: `<<>> stream ${content}` }));
  const painted: string[] = [];
  walkDrawings(doc, [{ paint: ({ space }) => painted.push(String(asList(space)?.[0] ?? space).slice(1)) }]);
  expect(painted).toEqual(expected);
});

test('a font may have codes of one byte in its own CMap', async () => {
  const doc = await openPdf(
    handmade('A', {
      font: '<</Type/Font/Subtype/Type0/BaseFont/A/Encoding @cmap/DescendantFonts[<</Type/Font/Subtype/CIDFontType2>>]>>',
      cmap: '<</Type/CMap>> stream 1 begincodespacerange <00> <ff> endcodespacerange 1 begincidrange <00> <ff> 0 endcidrange',
      Atext: '<<>> stream BT /F 9 Tf (ab) Tj ET',
    }),
  );
  const [use] = drawingsOf(inspect(doc)).fonts.uses.values();
  expect([...(use?.codes.keys() ?? [])]).toEqual([97, 98]);
});
