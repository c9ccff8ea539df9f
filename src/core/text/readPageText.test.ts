import { describe, expect, test } from 'vitest';
import {
  context,
  dict,
  type Entries,
  evenFont,
  form,
  japaneseFont,
  pageWith,
  readWithEngineCMaps,
  stream,
} from '../../../test/fixtures/textPages';
import { PDFName, PDFString } from '../pdf/pdflib';
import { boundsOfGlyphs } from './boundsOfGlyphs';
import { isBold } from './fragmentStyle';
import { lineText } from './lines/cells';
import type { Doubt, TextFragment } from './pageText';
import { readPageText, salvagePageText } from './readPageText';

readWithEngineCMaps();

/** At size 10, so that each glyph is 5 points wide, with the pen at (0, 0). */
const read = (content: string, resources?: Entries) => readPageText(pageWith(`BT /F 10 Tf ${content} ET`, resources));
const texts = (runs: TextFragment[]) => runs.map(run => lineText(run.cells)).join('|');
const rounded = (values: readonly number[]) => values.map(value => Math.round(value * 1000) / 1000 + 0).join(' ');
const boxes = (runs: TextFragment[]) => runs.map(run => rounded(boundsOfGlyphs(run.glyphs, run.style))).join('|');

describe('where glyphs stand', () => {
  test.each([
    ['(ab) Tj (c) Tj', '0 0, 5 0, 10 0'],
    ['1 Tc 2 Tw 50 Tz (a b) Tj', '0 0, 3 0, 7 0'],
    ['[(a) -100 (b) 200] TJ (c) Tj', '0 0, 6 0, 9 0'],
    ['3 -12 TD (a) Tj T* (b) Tj (c) \' 1 2 (d e) "', '3 -12, 3 -24, 3 -36, 3 -48, 10 -48, 18 -48'],
    ['0 2 -2 0 7 9 Tm (ab) Tj 1 0 Td (c) Tj', '7 9, 7 19, 7 11'],
    ['ET q 2 0 0 2 0 0 cm 1 0 0 1 1 1 cm BT (ab) Tj ET Q Q BT (c) Tj', '2 2, 12 2, 0 0'],
  ])('%s', (content, origins) => {
    const text = read(content);
    expect(text.runs.flatMap(run => run.glyphs.map(glyph => rounded(glyph.origin))).join(', ')).toBe(origins);
    expect(text.doubts).toEqual(new Set());
  });

  test.each([
    ['plain', '(ab) Tj', '0 -2 10 8'],
    ['raised', '2 0 0 2 0 0 Tm 30 Ts (ab) Tj', '0 56 20 76'],
    ['turned', '0 1 -1 0 0 0 Tm (ab) Tj', '-8 0 2 10'],
    ['mirrored', '1 0 0 -1 0 0 Tm (ab) Tj', '0 -8 10 2'],
    ['upright by a negative size', '/F -10 Tf -1 0 0 -1 0 0 Tm [(a) -300 (b)] TJ', '0 -2 13 8'],
    ['whose spacing takes its width back', '-5 Tc (a) Tj', '0 -2 5 8'],
  ])('the box of %s text', (_, content, box) => expect(boxes(read(content).runs)).toBe(box));

  test('the rise moves the place of a glyph, and not its origin', () => {
    expect(read('4 Ts (a) Tj').runs[0]?.glyphs[0]).toMatchObject({ origin: [0, 0], place: [0, 4] });
  });

  test('a bitmap font that counts pixels downwards is as high as its letters', () => {
    const F = evenFont({ Subtype: 'Type3', FontMatrix: [1, 0, 0, -1, 0, 0], Widths: Array(256).fill(50) });
    expect(boxes(read('/F 0.1 Tf 1 0 0 -1 0 0 Tm (ab) Tj', { Font: { F } }).runs)).toBe('0 -2 10 8');
  });

  test('vertical text runs down its column, and its record can be written again like any other', () => {
    const F = japaneseFont('Identity-V', { W2: [844, [-500, 500, 880]] });
    const { runs, opText } = read('[<034b034c> 100 <034d>] TJ <034b> Tj', { Font: { F } });
    expect(texts(runs)).toBe('あぃい|あ');
    expect(runs.flatMap(run => run.glyphs.map(glyph => rounded(glyph.origin)))).toEqual([
      '0 0',
      '0 -10',
      '0 -16',
      '0 -26',
    ]);
    expect(boxes(runs)).toBe('-5 -26 5 0|-5 -36 5 -26');
    expect(opText.get(2)).toMatchObject({ th: 1, items: [{ tx: -10 }, { tx: -5 }, 100, { tx: -10 }] });
  });
});

describe('fragments and their cells', () => {
  const ACCENTS = {
    Font: { F: evenFont({ Encoding: { Differences: [1, 'acute', 'cedilla', 'dieresis', 'dotlessi'] } }) },
  };

  test.each([
    ['[(a) -150 (b) -151 (c) -600 (d) -601 (e) 401 (f)] TJ', 'ab c d|e|f'],
    ['[(a ) -300 (b) -300 ( c)] TJ', 'a b c'],
    ['[(\\1) 500 (e c) 500 (\\2 \\3) 500 (\\4)] TJ', 'é ç ï'],
    ['(\\1e) Tj [(\\1) 500 (q)] TJ', '´e|´|q'],
    ['(a\\5) Tj', 'a\ufffd'],
    [
      '/S <</ActualText <feff007800ad>>> BDC [(a) -300 (b)] TJ /S <</ActualText (y)>> BDC (c) Tj EMC EMC (d) Tj',
      'x-||d',
    ],
    ['(a) Tj /S <</ActualText <feff00ad>>> BDC ( ) Tj EMC -5 0 Td (b) Tj', 'a||b'],
    ['/S <</ActualText <feff006600ad0066>>> BDC (x) Tj EMC', 'ff'],
    // A space that the next letter stands on: Ghostscript and cairo leave one wherever a word may be broken.
    ['[(a ) 500 (b) 20 ( ) 500 (c )] TJ [500 (d )] TJ (e) Tj', 'abc|d |e'],
    ['3 Tr (a) Tj 7 Tr (b) Tj 6 Tr (c) Tj', 'c'],
  ])('%s reads %j', (content, expected) => expect(texts(read(content, ACCENTS).runs)).toBe(expected));

  test('each glyph can be found again in the content, also an invisible one', () => {
    const Properties = { P: { MCID: 4, ActualText: PDFString.of('x') } };
    const text = read('q q 3 Tr /P /P BDC /A BMC [(a) -700 (b)] TJ EMC EMC 0 Tr (c) Tj', { Properties });
    expect(text.allRuns.map(({ key, mcid }) => [key, mcid])).toEqual([
      ['7.0', 4],
      ['7.1', 4],
      ['11.0', undefined],
    ]);
    const item = (code: number, run: string) => ({ bytes: Uint8Array.of(code), run, tx: 5 });
    expect(text.opText.get(7)).toMatchObject({ size: 10, items: [item(97, '7.0'), -700, item(98, '7.1')] });
    expect(text.opText.get(11)?.items).toMatchObject([item(99, '11.0')]);
    expect([...text.used.values()]).toEqual([new Set([97, 98, 99])]);
    expect(text.depth).toBe(2);
  });

  test.each([
    ['(ab) Tj 0.3 0 Td (ab) Tj 0 0.3 Td (ab) Tj', 'ab', true],
    ['(a) Tj (b) Tj 0.3 0 Td (a) Tj (b) Tj', 'a|b', true],
    ['(ab) Tj 2 0 Td (ab) Tj', 'ab|ab', false],
    ['(ab) Tj 0.3 0 Td (ac) Tj', 'ab|ac', false],
    ['(ab) Tj 0 0 Td 0.5 Tc (ab) Tj', 'ab|ab', false],
    ['(2) Tj 0 0 Td 5 Ts (2) Tj', '2|2', false],
    ['25 Tz (l) Tj (l) Tj', 'l|l', false],
  ])('%s reads %j, made bold by copies: %s', (content, expected, bold) => {
    const { runs } = read(content);
    expect(texts(runs)).toBe(expected);
    expect(runs.every(run => isBold(run.style))).toBe(bold);
  });

  test('fragments of one operation with the same copies go on sharing their style', () => {
    const { runs, allRuns } = read('[(a) -700 (b)] TJ 0.5 0 Td 0.5 g [(a) -700 (b)] TJ');
    expect(runs[0]?.style.shadows).toEqual([{ offset: [0.5, 0], fill: '0.5 g', tr: 0 }]);
    expect(runs[1]?.style).toBe(runs[0]?.style);
    expect(runs.flatMap(run => run.shadows)).toEqual(allRuns.slice(2));
  });

  test.each([
    ['', '0 g', '0 0 0'],
    ['1 0 0.5 rg 0 1 0 RG', '1 0 0.5 rg', '1 0 0.5'],
    ['0 1 0 0.5 k q 1 g Q', '0 1 0 0.5 k', '0.5 0 0.5'],
    ['k', '0 0 0 1 k', '0 0 0'],
    ['/Spot#201 cs 0.3 scn', '/Spot#201 cs 0.3 scn', '0.7 0.7 0.7'],
    ['/Blue cs 0.5 scn', '/Blue cs 0.5 scn', '0.5 0.6 1'],
    ['/Table cs 1 scn', '/Table cs 1 scn', '0.8 0.4 0'],
    ['/Grey cs 0.2 sc', '/Grey cs 0.2 sc', '0.2 0.2 0.2'],
    ['1 g /Pattern cs /P scn', '/Pattern cs /P scn', '0 0 0'],
  ])('the fill after %j', (content, ops, rgb) => {
    const Blue = [
      'Separation',
      'Reflex',
      'DeviceCMYK',
      { FunctionType: 2, N: 1, C0: [0, 0, 0, 0], C1: [1, 0.8, 0, 0] },
    ];
    const samples = { FunctionType: 0, Size: [2], BitsPerSample: 8, Range: [0, 1, 0, 1, 0, 1] };
    const Table = ['Separation', 'Orange', 'DeviceRGB', stream('\xff\xff\xff\xcc\x66\0', samples)];
    const ColorSpace = { 'Spot 1': ['Separation'], Blue, Table, Grey: ['ICCBased', stream('', { N: 1 })] };
    const fill = read(`${content} (a) Tj`, { ColorSpace }).runs[0]?.style.fill;
    expect([fill?.ops, rounded(fill?.rgb ?? [])]).toEqual([ops, rgb]);
  });
});

describe('forms', () => {
  test('are read at each drawing, with names that hold in the page', () => {
    const font = context.register(evenFont());
    const Inner = form('BT /G 10 Tf /S cs 1 scn (b) Tj ET q', {
      Resources: { Font: { G: font }, ColorSpace: { S: ['Separation'] } },
    });
    const Outer = form('/Inner Do', { Matrix: [2, 0, 0, 2, 0, 0] });
    const text = readPageText(
      pageWith('/P <</MCID 1 /ActualText (x)>> BDC /Outer Do EMC 1 0 0 1 0 50 cm /Inner Do /Layer Do', {
        // Left by an earlier edit.
        Font: { OPdfX1: evenFont() },
        XObject: { Outer, Inner, Layer: form('(c) Tj', { OPdfLayer: true }) },
      }),
    );
    expect([...text.streams.keys()]).toEqual(['', 'Outer@1', 'Outer@1/Inner@0', 'Inner@4']);
    expect(text.runs.map(({ key, mcid, style }) => [key, mcid, style.fontKey, style.fill.ops])).toEqual([
      ['Outer@1/Inner@0#4.0', undefined, 'OPdfX2', '0 0 0 rg'],
      ['Inner@4#4.0', undefined, 'OPdfX2', '0 0 0 rg'],
    ]);
    expect(boxes(text.runs)).toBe('0 -4 10 16|0 48 5 58');
    expect(text.fontAliases).toEqual(new Map([['OPdfX2', font]]));
    expect(text.streams.get('Outer@1/Inner@0')).toMatchObject({ path: ['Outer', 'Inner'] });
    expect([texts(text.runs), text.depth, text.doubts.size]).toEqual(['b|b', 0, 0]);
  });

  test('that multiply each other end with a doubt, not with the memory', () => {
    const level = (next: string) => form(`/${next} Do `.repeat(1000));
    const XObject = { A: level('B'), B: level('C'), C: level('D'), D: form('BT 3 Tr (many words) Tj ET') };
    expect(read('/A Do', { XObject }).doubts).toEqual(new Set(['size']));
  });
});

test('a page takes its resources from above, shares its fonts, and stays as it is', () => {
  const Parent = dict({ Resources: { Font: { F: evenFont() } } });
  const pages = ['(a)', '(b)'].map(shown => pageWith(`/F 10 Tf ${shown} Tj`));
  for (const { node } of pages) {
    node.delete(PDFName.Resources);
    node.set(PDFName.Parent, Parent);
  }
  const before = pages.map(page => String(page.node));
  const [first, second] = pages.map(page => readPageText(page).runs[0]?.style.font);
  expect(first?.baseFont).toBe('Even');
  expect(second).toBe(first);
  expect(pages.map(page => String(page.node))).toEqual(before);
});

test('graphics parameters may choose the font', () => {
  const ExtGState = { G: { Font: [context.register(evenFont()), 20] } };
  expect(read('/G gs (a) Tj', { ExtGState }).runs[0]?.style).toMatchObject({ fontKey: 'OPdfX1', size: 20 });
});

describe('what can’t be read with certainty is told', () => {
  const BROKEN = { Filter: 'JBIG2Decode' };
  const chain = (last: string) => ({
    A: form('/B Do'),
    B: form('/C Do'),
    C: form('/D Do'),
    D: form('(d) Tj /E Do'),
    E: form(last),
  });

  test.each<[Doubt | undefined, string, Entries, string, number]>([
    ['font', '/G 10 Tf (a) Tj [-1 ()] TJ (b) Tj', {}, '', 2],
    ['font', '(a) Tj', { Font: { F: japaneseFont('Unknown-H') } }, '', 1],
    ['font', '(a) Tj', { Font: { F: evenFont({ ToUnicode: stream('x', BROKEN) }) } }, '', 1],
    ['widths', '(a) Tj', { Font: { F: dict({ BaseFont: 'Unknown' }) } }, 'a', 0],
    ['stream', '/A Do', { XObject: { A: form('x', BROKEN) } }, '', 0],
    [undefined, '/A Do /B Do', { XObject: { A: stream('x', { Subtype: 'Image', ...BROKEN }) } }, '', 0],
    ['syntax', '(a) Tj [(b) Tj', {}, 'a', 0],
    ['syntax', '0 --20 Td (a) Tj', {}, 'a', 0],
    ['syntax', '(a) (b) Tj', {}, 'b', 0],
    ['syntax', 'q (a) Tj Q (b) Tj', {}, 'a|b', 0],
    ['nesting', '/A Do', { XObject: chain('(e) Tj') }, 'd', 0],
    [undefined, '/A Do', { XObject: chain('0 0 1 1 re f') }, 'd', 0],
    ['nesting', '/A Do', { XObject: { A: form('(a) Tj 1 0 0 1 0 20 cm /A Do') } }, 'a', 0],
    ['pattern', '/P scn', { Pattern: { P: stream('/A Do') }, XObject: { A: form('(a) Tj') } }, '', 0],
    ['pattern', '/G gs', { ExtGState: { G: { SMask: { G: form('(a) Tj') } } } }, '', 0],
    [undefined, '/P scn', { Pattern: { P: stream('0 0 1 1 re f /P scn') } }, '', 0],
  ])('%s: %s (%#)', (doubt, content, resources, expected, unreadable) => {
    const text = read(content, resources);
    expect([[...text.doubts], texts(text.runs), text.unreadable]).toEqual([doubt ? [doubt] : [], expected, unreadable]);
  });

  test('a content stream that can’t be decoded stops a writer, and leaves a reader the rest', () => {
    const page = pageWith([stream('x', BROKEN), stream('/F 10 Tf (a) Tj')]);
    expect(() => readPageText(page)).toThrow('illisibles');
    const text = salvagePageText(page);
    expect([texts(text.runs), [...text.doubts]]).toEqual(['a', ['stream']]);
  });
});
