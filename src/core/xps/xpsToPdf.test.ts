/*
 * Converts small XPS files built in memory and checks the resulting PDFs through outside readers.
 * Most drawing tests put two pages in one file: the first uses the feature under test, the second
 * draws the expected look with plain glyphs or boxes, and both are rendered and compared pixel by
 * pixel. That way no stored pictures are needed. The other tests look at text, fonts, links,
 * refusals and the count of lost pictures.
 */
import { strToU8 } from 'fflate';
import { describe, expect, test } from 'vitest';
import { cantarell, dejaVuSans } from '../../../test/fixtures/fonts';
import { type Parts, xpsFile, zipParts } from '../../../test/fixtures/xps';
import { type Picture, pdfReaders } from '../../../test/pdfReaders';
import { pngFile } from '../pdf/pngFile';
import { parseFace } from '../systemFonts/parseFace';
import { deobfuscateFont } from './deobfuscateFont';
import { xpsToPdf } from './xpsToPdf';

/**
 * Names the font part and is also the key that its bytes are hidden with, so both uses must stay
 * the same string.
 */
const GUID = '0A1B2C3D-1111-2222-3333-445566778899';
const PARTS: Parts = {
  // Hidden and shown are the same step.
  [`Resources/${GUID}.odttf`]: deobfuscateFont(dejaVuSans(), GUID),
  'Resources/c.otf': cantarell(),
  // Black on the left, white on the right.
  'Resources/halves.png': pngFile(2, 1, { bytes: new Uint8Array([0, 255]), count: 1 }),
  'Resources/brushes.dict':
    '<ResourceDictionary><SolidColorBrush x:Key="black" Color="#000000"/><SolidColorBrush x:Key="none" Color="#00000000"/></ResourceDictionary>',
};

const face = parseFace(dejaVuSans());
const glyphOf = (character: string) => face.glyphForCodePoint(character.codePointAt(0) as number);
/**
 * Advance on the page at the em size of 40 that glyphs() uses: 1024 of 2048 font units would be
 * 20.
 */
const widthOf = (character: string) => (40 * glyphOf(character).advanceWidth) / face.unitsPerEm;

/**
 * Entries in more replace the defaults of the same name, such as OriginX or FontUri.
 */
function glyphs(text: string, more: Record<string, string | number> = {}) {
  const attributes = {
    FontUri: `../../../Resources/${GUID}.odttf`,
    FontRenderingEmSize: 40,
    OriginX: 100,
    OriginY: 100,
    Fill: '#000000',
    UnicodeString: text,
    ...more,
  };
  return `<Glyphs ${Object.entries(attributes)
    .map(([name, value]) => `${name}="${value}"`)
    .join(' ')}/>`;
}

/**
 * The pages share one file and thus its resources. Without encode, the encoding is left to
 * xpsFile.
 */
const read = async (pages: readonly string[], encode?: (text: string) => Uint8Array) =>
  pdfReaders((await xpsToPdf(xpsFile(pages, PARTS, encode), 'Titre')).bytes);

/** How many pixels differ clearly, beside others that do: readers soften edges in their own way. */
function differences({ width, greys }: Picture, other: Picture) {
  const differs = (at: number) => Math.abs((greys[at] ?? 0) - (other.greys[at] ?? 0)) > 40;
  // A pixel counts only if its right, lower and diagonal neighbours differ too. A stray line one
  // pixel wide gives 0, a block of 3 by 3 gives 4.
  return greys.filter((_, at) => [at, at + 1, at + width, at + width + 1].every(differs)).length;
}

test.each([
  ['UTF-16', undefined],
  ['UTF-8', strToU8],
])('texts in %s are found, and each font is there once, with the glyphs that are used', async (_, encode) => {
  const pdf = await read(
    [glyphs('Été à Łódź'), glyphs('&lt;2&gt;'), glyphs('{}{a}', { FontUri: '/Resources/c.otf' })],
    encode,
  );
  // A leading {} tells XPS that the braces after it are plain text and no reference, so only {a}
  // is left.
  expect(pdf.pages()).toEqual(['Été à Łódź', '<2>', '{a}']);
  // Three pages but two fonts, as the first two share one. Six characters and a plus sign are how
  // PDF marks a font cut down to some of its glyphs.
  expect(pdf.fonts()).toEqual([
    expect.stringMatching(/^\w{6}\+DejaVuSans .* yes yes yes/),
    expect.stringMatching(/^\w{6}\+Cantarell-Regular .* yes yes yes/),
  ]);
});

/**
 * Text from right to left has its origin at the right edge, so the first glyph starts its own
 * width to the left of 300.
 */
const rightToLeft = 300 - widthOf('א');
// Columns are the name, the text to be found, the run under test and the same look in plain runs.
// Indices has an entry per glyph, split by semicolons: (characters:glyphs), glyph, advance and two
// offsets, in hundredths of an em. With an em of 40, ",90,10" moves a by 4 to 104 and puts b at
// 100 + 36 = 136, where -50 lowers it by 20 to 120. In the column, the transform takes (x, y) to
// (300 - y, x - 50), so the origin (100, 100) lands on (200, 50).
test.each([
  ['the glyph that is named', 'A', glyphs('A', { Indices: glyphOf('B').id }), glyphs('B')],
  ['a ligature', 'affine', glyphs('affine', { Indices: `;(3:1)${glyphOf('ﬃ').id}` }), glyphs('aﬃne')],
  [
    'a letter of two glyphs',
    'éa',
    glyphs('éa', { Indices: `(1:2)${glyphOf('´').id},0;${glyphOf('e').id}` }),
    glyphs('´') + glyphs('ea'),
  ],
  ['a character of two units', '😀a', glyphs('😀a', { Indices: '(2:1);,50' }), glyphs('😀a')],
  [
    'a written place',
    'ab',
    glyphs('ab', { Indices: ',90,10;,,,-50' }),
    glyphs('a', { OriginX: 104 }) + glyphs('b', { OriginX: 136, OriginY: 120 }),
  ],
  [
    'text from right to left',
    'אב',
    glyphs('אב', { BidiLevel: 1, OriginX: 300 }),
    glyphs('א', { OriginX: rightToLeft }) + glyphs('ב', { OriginX: rightToLeft - widthOf('ב') }),
  ],
  [
    'a column of glyphs on their back',
    'abc',
    glyphs('abc', { IsSideways: 'true', RenderTransform: '0,1,-1,0,300,-50' }),
    [...'abc']
      .map((letter, index) =>
        glyphs(letter, {
          OriginX: 200 - widthOf(letter) / 2,
          OriginY: 50 + 40 * index + (40 * face.ascent) / face.unitsPerEm,
        }),
      )
      .join(''),
  ],
])('%s', async (_, text, run, same) => {
  const pdf = await read([run, same]);
  expect(pdf.pages()[0]).toContain(text);
  // Fewer than 60 differing blocks are let through for glyphs, while the drawings further down
  // allow none.
  expect(differences(pdf.picture(1), pdf.picture(2))).toBeLessThan(60);
});

/**
 * The second argument takes the place of the black fill, so passing a stroke there gives a path
 * without a fill.
 */
const path = (data: string, fill = 'Fill="#000000"', more = '') => `<Path Data="${data}" ${fill} ${more}/>`;
const box = (x: number, y: number, width: number, height: number, fill?: string) =>
  path(`M${x},${y} h${width} v${height} h-${width} z`, fill);
const filled = (data: string, brush: string) => `<Path Data="${data}"><Path.Fill>${brush}</Path.Fill></Path>`;
/**
 * Far larger than the tile in tiles(), so paint that leaks out of the tile shows up as a
 * difference.
 */
const SHEET = 'M0,0 h400 v300 h-400 z';
/**
 * The tile covers 100 to 140 both ways, and the Viewbox is stretched over it. For halves.png,
 * "0,0,2,1" takes in both pixels, so the black one is 20 wide and comes back at 140 when tiled.
 */
const tiles = (kind: string, more: string, content = '') =>
  `<${kind} Viewport="100,100,40,40" ViewportUnits="Absolute" ViewboxUnits="Absolute" ${more}>${content}</${kind}>`;
/**
 * The colours change within a hundredth of a unit, in effect a hard edge at x = 100, which plain
 * boxes can imitate. Offsets are the indexes 0 and 1, so it takes two colours.
 */
const gradient = (...colors: string[]) =>
  `<LinearGradientBrush StartPoint="100,0" EndPoint="100.01,0"><LinearGradientBrush.GradientStops>${colors.map((color, at) => `<GradientStop Color="${color}" Offset="${at}"/>`).join('')}</LinearGradientBrush.GradientStops></LinearGradientBrush>`;
/**
 * Black at half opacity on white paper. In the fading test the overlap of the boxes must have this
 * grey too, and not a darker one.
 */
const GREY = 'Fill="#808080"';

describe('drawings look as they did', () => {
  // Columns are the name, the markup under test and its plain equivalent. Some expected boxes need
  // working out: the clip from 10 to 30 under the matrix 2,0,0,2,10,20 covers 30 to 70 across and
  // 40 to 80 down. The mirrored drawing fills the right half of its first tile, 120 to 140, and
  // the left half of the flipped one, 140 to 160, which makes one box 40 wide.
  test.each([
    [
      'a hole',
      path('M100,100 h80 v80 h-80 z M120,120 h40 v40 h-40 z'),
      box(100, 100, 80, 80) + box(120, 120, 40, 40, 'Fill="#ffffff"'),
    ],
    ['no hole', path('F1 M100,100 h80 v80 h-80 z M120,120 h40 v40 h-40 z'), box(100, 100, 80, 80)],
    [
      'a clip in a space of its own',
      `<Canvas RenderTransform="2,0,0,2,10,20" Clip="M10,10 h20 v20 h-20 z">${path(SHEET)}</Canvas>`,
      box(30, 40, 40, 40),
    ],
    [
      'a named brush of another part',
      `<Canvas><Canvas.Resources><ResourceDictionary Source="../../../Resources/brushes.dict"/></Canvas.Resources>${box(10, 10, 50, 50, 'Fill="{StaticResource black}"')}${box(80, 10, 50, 50, 'Fill="{StaticResource none}"')}</Canvas>`,
      box(10, 10, 50, 50),
    ],
    [
      'shapes that fade as one',
      `<Canvas Opacity="0.5">${box(10, 10, 50, 50)}${box(30, 30, 50, 50)}</Canvas>`,
      box(10, 10, 50, 50, GREY) + box(30, 30, 50, 50, GREY),
    ],
    [
      'a part of a picture',
      filled(SHEET, tiles('ImageBrush', 'ImageSource="/Resources/halves.png" Viewbox="0,0,1,1"')),
      box(100, 100, 40, 40),
    ],
    [
      'a picture again and again',
      filled(
        'M100,100 h80 v40 h-80 z',
        tiles('ImageBrush', 'ImageSource="/Resources/halves.png" Viewbox="0,0,2,1" TileMode="Tile"'),
      ),
      box(100, 100, 20, 40) + box(140, 100, 20, 40),
    ],
    [
      'a drawing and its mirror',
      filled(
        'M100,100 h80 v40 h-80 z',
        tiles(
          'VisualBrush',
          'Viewbox="0,0,4,4" TileMode="FlipX"',
          `<VisualBrush.Visual>${box(2, 0, 2, 4)}</VisualBrush.Visual>`,
        ),
      ),
      box(120, 100, 40, 40),
    ],
    ['a gradient', filled(SHEET, gradient('#000000', '#ffffff')), box(0, 0, 100, 300)],
    [
      'a gradient to nothing',
      box(0, 0, 400, 300, GREY) + filled(SHEET, gradient('#ff000000', '#00000000')),
      box(0, 0, 400, 300, GREY) + box(0, 0, 100, 300),
    ],
    [
      'a mask',
      `<Canvas><Canvas.OpacityMask>${gradient('#ff000000', '#00000000')}</Canvas.OpacityMask>${box(50, 50, 100, 100)}</Canvas>`,
      box(50, 50, 50, 100),
    ],
    [
      'a line with a gap',
      '<Path Stroke="#000000" StrokeThickness="20"><Path.Data><PathGeometry><PathFigure StartPoint="50,50" IsClosed="true" IsFilled="false"><PolyLineSegment Points="150,50"/><PolyLineSegment Points="150,150" IsStroked="false"/><PolyLineSegment Points="50,150"/></PathFigure></PathGeometry></Path.Data></Path>',
      box(50, 40, 100, 20) + path('M150,150 L50,150 L50,50', 'Stroke="#000000" StrokeThickness="20"'),
    ],
    [
      "what other programs can't draw",
      `<AlternateContent><Choice Requires="new">${path(SHEET)}</Choice><Fallback>${box(10, 10, 50, 50)}</Fallback></AlternateContent>`,
      box(10, 10, 50, 50),
    ],
  ])('%s', async (_, markup, same) => {
    const pdf = await read([markup, same]);
    expect(differences(pdf.picture(1), pdf.picture(2))).toBe(0);
    // Two blank pages would be equal as well, so the expected page must have something dark on it.
    expect(pdf.picture(2).greys.some(grey => grey < 150)).toBe(true);
  });
});

// Puts several faults on one page: a font that isn't there, a font file used as a picture, a brush
// that leads back to itself, and broken markup at the end. The text must still be found, although
// its font is lost.
test('what is damaged or missing leaves the rest of the page', async () => {
  const lost = glyphs('Sans police', { FontUri: '/lost.odttf' });
  const picture = filled(SHEET, tiles('ImageBrush', 'ImageSource="/Resources/c.otf" Viewbox="0,0,1,1"'));
  // The visual inside brush a is filled with brush a, so following the reference without a limit
  // would not end.
  const itself = `<VisualBrush.Visual>${path(SHEET, 'Fill="{StaticResource a}"')}</VisualBrush.Visual>`;
  const brush = `<VisualBrush x:Key="a" Viewbox="0,0,1,1" Viewport="0,0,1,1">${itself}</VisualBrush>`;
  const endless = `<Canvas.Resources><ResourceDictionary>${brush}</ResourceDictionary></Canvas.Resources>${path(SHEET, 'Fill="{StaticResource a}"')}`;
  const broken = '<Path Data="x" Fill=></Canvas>';
  const pdf = await read([`${lost}${picture}<Canvas>${endless}</Canvas>${broken}`]);
  expect(pdf.pages()).toEqual(['Sans police']);
});

// The file that is cut off loses the ZIP directory, which stands at the end. The bomb is one byte
// more than 256 MiB of zeros, which pack into very little. The bottomless page nests 100,000
// elements, far above the depth of 500 that the element reader accepts.
test.each([
  ['a text', strToU8('Bonjour'), 'ce fichier n’est pas un document XPS'],
  [
    'a ZIP file of something else',
    zipParts({ 'word/document.xml': '<a/>' }),
    'ce fichier XPS ne contient aucun document',
  ],
  ['a file without pages', xpsFile([]), 'ce document XPS ne contient aucune page'],
  ['a file that is cut off', xpsFile(['']).subarray(0, 500), 'Ce fichier XPS est endommagé.'],
  [
    'a bomb',
    xpsFile([''], { 'Documents/1/Pages/1.fpage': new Uint8Array(2 ** 28 + 1) }),
    'Ce document XPS est trop volumineux pour être converti.',
  ],
  [
    'a bottomless page',
    xpsFile(['<Canvas>'.repeat(100_000)]),
    'Ce document XPS est trop volumineux pour être converti.',
  ],
])('%s is refused with a sentence', async (_, file, message) => {
  // A string given to toThrow has to be contained in the message, not equal to it.
  await expect(xpsToPdf(file, '')).rejects.toThrow(message);
});

// The three rows fail at different points: the first when its opening bytes are looked at, the
// second only after its intact header has given a size, the third because there is no part to
// read. The flag true keeps \xbc a single byte.
test.each([
  ['of a format that no PDF can hold', strToU8('II\xbc\x01', true)],
  ['whose end is missing', pngFile(2, 1, { bytes: new Uint8Array([0, 255]), count: 1 }).subarray(0, 50)],
  ['that the file lacks', undefined],
])('a picture %s is counted once', async (_, picture) => {
  const brush = '<Path.Fill><ImageBrush ImageSource="/a.bin" Viewbox="0,0,9,9" Viewport="0,0,9,9"/></Path.Fill>';
  const page = `<Path Data="M0,0 h9 v9 z">${brush}</Path>`;
  // Both paths on the page use the same picture, yet the loss counts as 1 and not 2. An undefined
  // picture adds no part at all.
  const { lostPictures } = await xpsToPdf(xpsFile([page + page], picture && { 'a.bin': picture }), '');
  expect(lostPictures).toBe(1);
});

test('links and bookmarks lead where they did', async () => {
  // The area is fully transparent: a link has to work even where nothing can be seen.
  const clear = (x: number, uri: string) =>
    path(`M${x},40 h40 v20 h-40 z`, 'Fill="#00000000"', `FixedPage.NavigateUri="${uri}"`);
  // Each entry has a level, a title and a target name: "end" is a LinkTarget on page 2, "1" is a
  // page number, and "nowhere" doesn't exist.
  const outline = [
    [1, 'Un', 'end'],
    [2, 'Un bis', '1'],
    [1, 'Perdu', 'nowhere'],
  ].map(
    ([level, title, name]) =>
      `<OutlineEntry OutlineLevel="${level}" Description="${title}" OutlineTarget="../d.fdoc#${name}"/>`,
  );
  const page = (number: number, names = '') =>
    `<PageContent Source="Pages/${number}.fpage"><PageContent.LinkTargets>${names}</PageContent.LinkTargets></PageContent>`;
  // Three links on page 1 lead to a web address, a name within the document and a local program;
  // page 2 is empty and only serves as a target.
  const file = xpsFile(
    [clear(40, 'https://exemple.fr/é') + clear(100, '../a.fdseq#end') + clear(200, 'file:///C:/a.exe'), ''],
    {
      'Documents/1/FixedDoc.fdoc': `<FixedDocument>${page(1)}${page(2, '<LinkTarget Name="end"/>')}</FixedDocument>`,
      'Documents/1/_rels/FixedDoc.fdoc.rels':
        '<Relationships><Relationship Type="http://schemas.microsoft.com/xps/2005/06/documentstructure" Target="s.struct"/></Relationships>',
      'Documents/1/s.struct': `<DocumentStructure><DocumentStructure.Outline><DocumentOutline>${outline.join('')}</DocumentOutline></DocumentStructure.Outline></DocumentStructure>`,
    },
  );
  // Arrays must match in length here too, so this also proves that the bookmark without a target
  // and the file: link are gone. The é of the address comes out as its UTF-8 bytes, %C3%A9, and
  // the blank before "Un bis" shows its deeper level.
  expect(pdfReaders((await xpsToPdf(file, '')).bytes).carries()).toMatchObject({
    bookmarks: ['Un → [p2 /Fit]', ' Un bis → [p1 /Fit]'],
    links: ['1 → </S /URI /URI u:https://exemple.fr/%C3%A9>', '1 → [p2 /Fit]'],
  });
});
