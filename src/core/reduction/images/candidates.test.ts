import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { resampleCandidates } from './candidates';

const GREY = 'BitsPerComponent 8/ColorSpace/DeviceGray';
const image = (entries = GREY, size = '/Width 300/Height 300') =>
  `<</Subtype/Image${size}/${entries}>> stream ${'x'.repeat(300)}`;
const inch = (name: string, width = 72, height = width) => `q ${width} 0 0 ${height} 0 0 cm /${name} Do Q`;
const form = (content: string, entries = '') => `<</Subtype/Form/BBox[0 0 999 999]${entries}>> stream ${content}`;
const drawing = (content: string) => `<<>> stream ${content}`;
const nested = (depth: number) =>
  Object.fromEntries(
    Array.from({ length: depth }, (_, at) => [`F${at}`, form(at === depth - 1 ? inch('I') : `/F${at + 1} Do`)]),
  );

/** The picture is drawn over one inch, unless `objects` say otherwise. */
async function found(objects: Record<string, string>, dpi = 150) {
  const forms = Object.keys(objects).filter(name => /^F\d/.test(name));
  const names = ['I', 'J', ...forms].map(name => `/${name} @${name}`).join('');
  const resources = `<</XObject<<${names}>>>>`;
  const file = handmade('A', { I: image(), J: image(), Atext: drawing(inch('I')), resources, ...objects });
  return resampleCandidates(await openPdf(file), dpi).map(each => `${each.targetWidth} x ${each.targetHeight}`);
}

test.each<[what: string, objects: Record<string, string>, target: string | undefined]>([
  ['over an inch', {}, '150 x 150'],
  ['at several sizes', { Atext: drawing(`${inch('I', 36, 72)} ${inch('I', 72, 36)}`) }, '150 x 150'],
  ['larger than its pixels need', { Atext: drawing(`${inch('I')} ${inch('I', 144)}`) }, undefined],
  ['turned', { Atext: drawing('0 36 -72 0 99 0 cm /I Do') }, '150 x 150'],
  ['after more ends than beginnings', { Atext: drawing(`Q Q ${inch('I')}`) }, '150 x 150'],
  ['on a page of larger units', { A: '/UserUnit 2' }, undefined],
  ['by a form', { Atext: drawing('/F0 Do'), F0: form(inch('I', 36), '/Matrix[2 0 0 2 0 0]') }, '150 x 150'],
  ['by forms six deep', { Atext: drawing('/F0 Do'), ...nested(6) }, '150 x 150'],
  ['by forms seven deep', { Atext: drawing('/F0 Do'), ...nested(7) }, undefined],
  ['by a form within itself', { Atext: drawing('/F0 Do'), F0: form(`${inch('I')} /F0 Do`) }, '150 x 150'],
])('a picture that is drawn %s', async (_, objects, target) => {
  expect(await found(objects)).toEqual(target ? [target] : []);
});

test.each<[what: string, objects: Record<string, string>]>([
  ['a pattern', { catalog: '/Pattern @P', P: form('', '/PatternType 1/Resources<</XObject<</I @I>>>>') }],
  ['a comment', { A: '/Annots[<</AP<</N @N>>>>]', N: form(inch('I', 200), '/Resources<</XObject<</I @I>>>>') }],
  ['a letter', { catalog: '/Font<</Subtype/Type3/Resources<</XObject<</I @I>>>>>>' }],
  ['a mask', { J: image(`${GREY}/SMask @I`) }],
])('one that %s draws as well keeps its resolution', async (_, objects) => {
  expect(await found(objects)).toEqual([]);
});

test.each<[what: string, picture: string, target: string | undefined]>([
  ['of 16 bits', image('BitsPerComponent 16/ColorSpace/DeviceGray'), undefined],
  ['with a palette', image('BitsPerComponent 8/ColorSpace[/Indexed/DeviceRGB 0<000000>]'), undefined],
  ['of inks', image('BitsPerComponent 8/ColorSpace/DeviceCMYK/Decode[1 0 1 0 1 0 1 0]'), '150 x 150'],
  ['of profiled colours', image('BitsPerComponent 8/ColorSpace[/ICCBased @icc]'), '150 x 150'],
  ['with a colour that is not drawn', image(`${GREY}/Mask[0 1]`), undefined],
  ['whose samples mean something else', image(`${GREY}/Decode[1 0]`), undefined],
  ['that is a stencil', image(`${GREY}/ImageMask true`), undefined],
  ['with a predictor', image(`${GREY}/Filter/FlateDecode/DecodeParms[<</Predictor 15>>]`), '150 x 150'],
  ['in two filters', image(`${GREY}/Filter[/ASCIIHexDecode/FlateDecode]`), '150 x 150'],
  ['in a filter of faxes', image(`${GREY}/Filter[/ASCIIHexDecode/CCITTFaxDecode]`), undefined],
  ['with a mask as large', image(`${GREY}/SMask @J`), '150 x 150'],
  ['with a mask of another size', image(`${GREY}/SMask @small`), undefined],
  ['of few pixels', image(GREY, '/Width 15/Height 300'), undefined],
])('a picture %s', async (_, I, target) => {
  const icc = '<</N 3>> stream x';
  expect(await found({ I, icc, small: image(GREY, '/Width 30/Height 30') })).toEqual(target ? [target] : []);
});

test('only what is finer by a quarter is reduced', async () => {
  expect([await found({}, 240), await found({}, 239.9)]).toEqual([[], ['240 x 240']]);
});

test('what is stored without loss can be packed anew at the size that it has', async () => {
  const file = handmade('A', {
    Atext: drawing(`${inch('I')} ${inch('J')}`),
    resources: '<</XObject<</I @I/J @J>>>>',
    I: image(),
    J: image(`${GREY}/Filter/DCTDecode`),
  });
  const found = resampleCandidates(await openPdf(file), 300, 1.25, undefined, true);
  expect(found.map(({ targetWidth, targetHeight }) => [targetWidth, targetHeight])).toEqual([[300, 300]]);
});
