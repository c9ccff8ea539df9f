import { describe, expect, test } from 'vitest';
import { context, dict, type Entries, evenFont, form, pageWith, stream } from '../../../../test/fixtures/textPages';
import { asDict, dictAt, objectAt, streamAt } from '../../pdf/objects';
import { type PDFDict, PDFName, type PDFObject, type PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { latin1, toHex } from '../../pdf/strings';
import { readPageText } from '../../text/readPageText';
import { type Replacements, rewriteContent } from '../../text/rewriting/rewriteContent';
import { redactDrawings } from './redactDrawings';

const ZONE = [10, 10, 20, 20] as const;

/** What the page draws without what lies under the zone; nothing when it must become its picture. */
async function redacted(content: string, resources?: Entries, zones = [ZONE]) {
  const page = pageWith(content, resources);
  const text = readPageText(page);
  const replacements: Replacements = new Map();
  if (!(await redactDrawings({ page, text, zones, replacements }))) return { page, left: undefined };
  return { page, left: short(latin1(rewriteContent(page, text, replacements))) };
}

const short = (content: string) =>
  content
    .replace(/(\.\d*?)0+(?= |$)/g, '$1')
    .replace(/\.(?= |$)/g, '')
    .replace(/\s+/g, ' ')
    .trim();

describe('paths', () => {
  test.each([
    ['a dot of a code', '12 12 4 4 re f 30 12 4 4 re f', '30 12 4 4 re f'],
    ['one of many', '12 12 4 4 re 30 12 4 4 re f', '30 12 4 4 re f'],
    ['a bar that ends in the zone', '12 0 2 15 re f', '12 0 2 10 re f'],
    ['a background', '0 0 90 90 re f', '0 0 90 90 re f'],
    ['a rule', '0 15 m 90 15 l S', '0 15 m 90 15 l S'],
    ['one that only touches the zone', '0 20 m 90 20 l 90 25 l f', '0 20 m 90 20 l 90 25 l f'],
    ['a stroke of a pen', '0 w 0 15 m 12 15 l 14 12 l 16 18 l 24 14 l S', '0 w 0 15 m 10 15 l 20 16 m 24 14 l S'],
    ['a frame that is cut at its corner', '0 w 15 15 20 20 re S', '0 w 20 15 m 35 15 l 35 35 l 15 35 l 15 20 l S'],
    ['a filled one with its line', '0 w 5 12 10 4 re B', '0 w 5 12 5 4 re f 10 16 m 5 16 l 5 12 l 10 12 l S'],
    [
      'one in a space of its own',
      'q 0.5 0 0 -0.5 0 40 cm 22 42 6 6 re 22 42 60 6 re f Q',
      'q 0.5 0 0 -0.5 0 40 cm 40 42 42 6 re f Q',
    ],
    ['a shape that paints through a word', '12 12 m 18 12 l 15 18 l W n 0 0 90 90 re f', ''],
    ['what a clip hides beside the zone', '11 11 8 8 re W n 0 0 m 30 25 l 30 0 l f', ''],
    ['one whose space moves before it is painted', '2 2 4 4 re 1 0 0 1 10 10 cm f', ''],
  ])('%s', async (_, content, left) => expect((await redacted(content)).left).toBe(left));

  test('of a curve nothing is left in the zone', async () => {
    const { left = '' } = await redacted('0 w 0 15 m 10 18 20 12 30 15 c S');
    const points = Array.from(left.matchAll(/([\d.]+) ([\d.]+)(?= )/g), ([, x, y]) => [Number(x), Number(y)] as const);
    expect(left).toMatch(/^0 w 0 15 m .* c .* m .* 30 15 c S$/);
    expect(points.filter(([x, y]) => x > 10.1 && x < 19.9 && y > 10 && y < 20)).toEqual([]);
  });
});

describe('images', () => {
  /** Each pixel is a point wide and high; two columns of the upper two rows lie in the zone. */
  const DRAWN = 'q 8 0 0 4 4 8 cm /I Do Q';
  const gray = { Subtype: 'Image', Width: 8, Height: 4, ColorSpace: 'DeviceGray', BitsPerComponent: 8 };
  const bits = { ...gray, BitsPerComponent: 1 };
  const even = (byte: string, count: number) => byte.repeat(count);

  /** The image that the content now draws in the place of the first one. */
  function imageIn({ dict: page }: { dict: PDFDict }, content = '') {
    const [, name = ''] = /\/(OPdf\d+) Do/.exec(content) ?? [];
    return streamAt(dictAt(dictAt(page, 'Resources'), 'XObject'), name) as PDFStream;
  }
  const samples = (image: PDFStream | undefined) => toHex(streamBytes(image as PDFStream));

  test.each<[string, Entries, string, string]>([
    ['shades', gray, even('\xff', 32), `${even('ffffffffffff0000', 2)}${even('ff', 16)}`],
    ['black and white', bits, even('\xff', 4), 'fcfcffff'],
    [
      'inks',
      { ...gray, ColorSpace: 'DeviceCMYK' },
      even('\0', 128),
      `${even(`${even('00', 24)}${even('f', 16)}`, 2)}${even('00', 64)}`,
    ],
    ['a stencil', { ...bits, ImageMask: true }, even('\xff', 4), 'fcfcffff'],
    ['the other way round', { ...bits, Decode: [1, 0] }, even('\0', 4), '03030000'],
  ])('%s', async (_, entries, data, expected) => {
    const { page, left } = await redacted(DRAWN, { XObject: { I: stream(data, entries) } });
    expect(samples(imageIn({ dict: page.node }, left))).toBe(expected);
  });

  test('what a frame crops away goes on from the zone', async () => {
    const { page, left } = await redacted(`4 10 8 2 re W n ${DRAWN}`, {
      XObject: { I: stream(even('\xff', 32), gray) },
    });
    expect(samples(imageIn({ dict: page.node }, left))).toBe(even('ffffffffffff0000', 4));
  });

  test('what a frame hides under the zone goes too', async () => {
    const { page, left } = await redacted(`4 8 5 4 re W n ${DRAWN}`, {
      XObject: { I: stream(even('\xff', 32), gray) },
    });
    expect(samples(imageIn({ dict: page.node }, left))).toBe(`${even('ffffffffffff0000', 2)}${even('ff', 16)}`);
  });

  test.each<[string, Entries, string]>([
    ['that is drawn as a line', gray, 'q 90 0 0 0 4 12 cm /I Do Q'],
    ['that no reader shows', { Subtype: 'PS' }, '/I Do'],
    ['without its kind', { Width: 8, Height: 4 }, DRAWN],
  ])('nothing is left of one %s', async (_, entries, content) => {
    const { left } = await redacted(content, { XObject: { I: stream(even('\xff', 32), entries) } });
    expect(left).not.toContain('Do');
  });

  test('one that is drawn elsewhere too stays there, and its copy brings nothing else along', async () => {
    const I = stream(even('\xff', 32), {
      ...gray,
      Metadata: stream('DUPONT'),
      SMask: stream(even('\0', 8), { ...gray, Width: 4, Height: 2 }),
    });
    const { page, left } = await redacted(`${DRAWN} q 8 0 0 4 30 8 cm /I Do Q q 2 0 0 2 12 12 cm /I Do Q`, {
      XObject: { I },
    });
    expect(left).toBe('q 8 0 0 4 4 8 cm /OPdf2 Do Q q 8 0 0 4 30 8 cm /I Do Q');
    const copy = imageIn({ dict: page.node }, left);
    expect(objectAt(copy.dict, 'Metadata')).toBeUndefined();
    expect(samples(streamAt(copy.dict, 'SMask'))).toBe('000000ff00000000');
  });

  test('in a form, and in the content itself', async () => {
    const I = stream(even('\xff', 32), gray);
    const inline = `q 8 0 0 4 4 8 cm BI /W 8/H 4/BPC 1/IM true/D[1 0] ID \0\0\0\0 EI Q`;
    const F = form(`${DRAWN} ${inline}`, { BBox: [0, 0, 90, 90], Resources: dict({ XObject: { I } }) });
    const { page, left } = await redacted('/F Do q 1 0 0 1 50 50 cm /F Do Q', { XObject: { F } });
    expect(left).toBe('/OPdf2 Do q 1 0 0 1 50 50 cm /F Do Q');
    const copy = imageIn({ dict: page.node }, left);
    const content = short(latin1(streamBytes(copy)));
    expect(content).toBe('q 8 0 0 4 4 8 cm /OPdf2 Do Q q 8 0 0 4 4 8 cm /OPdf3 Do Q');
    expect(samples(imageIn(copy, content.slice(30)))).toBe('03030000');
  });
});

describe('patterns and masks that are pictures', () => {
  const SIGNATURE = '11 11 m 12 18 15 18 19 11 c f 40 40 m 42 48 45 48 49 41 c f';
  const LEFT = '40 40 m 42 48 45 48 49 41 c f';
  const tile = (step: number, content = SIGNATURE) =>
    stream(content, { Resources: {}, PatternType: 1, PaintType: 1, BBox: [0, 0, 90, 90], XStep: step, YStep: step });
  const patterns = (step = 90) => ({ Pattern: { P: tile(step) } });
  const group = form(SIGNATURE, { BBox: [0, 0, 90, 90] });
  const masks = { ExtGState: { M: dict({ LW: 3, SMask: { S: 'Luminosity', G: group } }) } };

  test.each<[string, string, Entries, string, readonly string[]]>([
    [
      'a pattern',
      '/Pattern cs /P scn 0 0 90 90 re f',
      patterns(),
      '/Pattern cs /OPdf2 scn 0 0 90 90 re f',
      ['Pattern', 'OPdf2'],
    ],
    [
      'a pattern in letters beside it',
      '/Pattern cs /P scn BT /F 10 Tf 30 12 Td (ab) Tj ET',
      { ...patterns(), Font: { F: evenFont() } },
      '/Pattern cs /OPdf2 scn BT /F 10 Tf 30 12 Td (ab) Tj ET',
      ['Pattern', 'OPdf2'],
    ],
    ['a mask', '/M gs 0 0 90 90 re f', masks, '/OPdf2 gs 0 0 90 90 re f', ['ExtGState', 'OPdf2', 'SMask', 'G']],
  ])('%s loses what lies under the zone', async (_, content, resources, expected, [kind = '', ...path]) => {
    const { page, left } = await redacted(content, resources);
    expect(left).toBe(expected);
    const holder = path
      .slice(0, -1)
      .reduce((dict, key) => dictAt(dict, key), dictAt(dictAt(page.node, 'Resources'), kind));
    expect(short(latin1(streamBytes(streamAt(holder, path.at(-1) ?? '') as PDFStream)))).toBe(LEFT);
  });

  test('a pattern that paints with itself comes to an end', async () => {
    const P = tile(90, '/Pattern cs /P scn 0 0 90 90 re f');
    asDict(objectAt((context.lookup(P) as PDFStream).dict, 'Resources'))?.set(PDFName.of('Pattern'), dict({ P }));
    expect((await redacted('/Pattern cs /P scn 0 0 90 90 re f', { Pattern: { P } })).left).toBeUndefined();
  });

  const field = dict({ ShadingType: 1, Matrix: [90, 0, 0, 90, 0, 0] });

  test.each<[string, string, Entries]>([
    ['a pattern that repeats', '/Pattern cs /P scn 0 0 300 90 re f', patterns()],
    ['a shading of many colours', '/S sh', { Shading: { S: field } }],
  ])('%s makes the page a picture, unless the zone alone shows it', async (_, content, resources) => {
    expect((await redacted(content, resources)).left).toBeUndefined();
    expect((await redacted(`12 12 4 4 re W n ${content}`, resources)).left).toBe('');
  });

  /** Three points in the plane of the page, a byte for each number. */
  const mesh = (...points: number[]) =>
    stream(Uint8Array.from([0, 3, 6].flatMap(at => [0, ...points.slice((at / 3) * 2, (at / 3) * 2 + 2), at])), {
      ...{ ShadingType: 4, ColorSpace: 'DeviceGray', Decode: [0, 255, 0, 255, 0, 1] },
      ...{ BitsPerCoordinate: 8, BitsPerComponent: 8, BitsPerFlag: 8 },
    });
  const beside = '30 30 9 9 re W n';

  test.each<[string, string, PDFObject, boolean]>([
    ['what a clip hides under the zone counts', `${beside} /S sh`, mesh(5, 5, 50, 5, 50, 50), false],
    ['what lies beside the zone may stay', '/S sh', mesh(25, 5, 50, 5, 50, 50), true],
    ['the same goes for a function', `${beside} /S sh`, field, false],
    ['the same goes for a pattern', '/Pattern cs /P scn 30 30 9 9 re f', mesh(5, 5, 50, 5, 50, 50), false],
  ])('of a shading that may be a picture, %s', async (_, content, S, stays) => {
    const Pattern = { P: dict({ PatternType: 2, Shading: S }) };
    expect((await redacted(content, { Shading: { S }, Pattern })).left !== undefined).toBe(stays);
  });
});
