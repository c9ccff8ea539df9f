import { afterAll, describe, expect, test } from 'vitest';
import { cantarell, dejaVuSans, fontFile } from '../../../test/fixtures/fonts';
import { pdfReaders, strayInk } from '../../../test/pdfReaders';
import { grayscale, PDFDocument, type PDFFont } from '../pdf/pdflib';
import { sfntTable, tableRecords } from '../pdfFonts/sfnt';
import { drawnGlyphs } from './drawnGlyphs';
import { extractFace } from './fontFiles';
import { embedSystemFont, fontTextWidth, loadFontFace, type SystemFontFace, setFontSource } from './systemFonts';

afterAll(() => setFontSource(null));

const SIZE = 40;
const START = { x: 10, y: 20 };

/** A document to write in with one face, a page for each text. */
async function writer(bytes: Uint8Array, subset = true) {
  setFontSource(async () => ({ bytes, subset }));
  const doc = await PDFDocument.create();
  const embed = async () => (await embedSystemFont(doc, 'A', false, false)) as PDFFont;
  const font = await embed();
  const newPage = () => doc.addPage([900, 70]);
  return {
    face: (await loadFontFace('A', false, false)) as SystemFontFace,
    embed,
    newPage,
    write: (text: string, withFont = font) => newPage().drawText(text, { font: withFont, size: SIZE, ...START }),
    save: async () => pdfReaders(await doc.save()),
  };
}

describe.each([
  ['TrueType as a subset', dejaVuSans, true, /^[A-Z]{6}\+DejaVuSans +CID TrueType +Identity-H +yes yes yes/],
  ['TrueType whole', dejaVuSans, false, /^DejaVuSans +CID TrueType +Identity-H +yes no +yes/],
  ['CFF as a subset', cantarell, true, /^[A-Z]{6}\+Cantarell-Regular +CID Type 0C +Identity-H +yes yes yes/],
  ['CFF whole', cantarell, false, /^Cantarell-Regular +CID Type 0C +Identity-H +yes no +yes/],
])('%s', (_, bytes, subset, listed) => {
  // "fi" and "ﬁ" share a glyph, and so do the two characters that the fonts lack.
  const TEXT = 'Œuvre affinée, fin ﬁn, E\u0301te\u0301 日本 çà';

  test('accents and ligatures come back as they were written, as wide as they were measured', async () => {
    const { face, write, save } = await writer(bytes(), subset);
    write(TEXT);
    const pdf = await save();
    expect(pdf.pages()).toEqual([TEXT.normalize('NFC')]);
    expect(pdf.fonts()).toEqual([expect.stringMatching(listed)]);
    expect(pdf.rightEdge()).toBeCloseTo(START.x + fontTextWidth(face, TEXT, SIZE), 2);
  });

  test('a reader draws the outlines of the face', async () => {
    const { face, write, newPage, save } = await writer(bytes(), subset);
    write(TEXT);
    const outlines = newPage();
    const scale = SIZE / face.font.unitsPerEm;
    let { x } = START;
    for (const glyph of drawnGlyphs(face.font, TEXT)) {
      outlines.drawSvgPath(glyph.path.scale(scale, -scale).toSVG(), { ...START, x, color: grayscale(0) });
      x += glyph.advanceWidth * scale;
    }

    const pdf = await save();
    const [written, expected] = [pdf.picture(1), pdf.picture(2)];
    expect(expected.greys.includes(0)).toBe(true);
    expect(strayInk(written, expected) + strayInk(expected, written)).toBeLessThan(20);
  });
});

test('two subsets of one face have different names', async () => {
  const { write, embed, save } = await writer(dejaVuSans());
  write('un');
  write('nu', await embed());
  const names = (await save()).fonts().map(line => line.split(' ')[0]);
  expect(new Set(names).size).toBe(2);
});

test('letters that are first used after a save are in the next one', async () => {
  const { write, save } = await writer(cantarell());
  await save();
  write('après');
  expect((await save()).pages()).toEqual(['après']);
});

function withTables(font: Uint8Array, changed: Record<string, Uint8Array>) {
  const tables = tableRecords(font).map(({ tag }) => [tag, sfntTable(font, tag) as Uint8Array] as const);
  return fontFile({ ...Object.fromEntries(tables.filter(([tag]) => !(tag in changed))), ...changed });
}

test.each([
  ['colour tables', () => withTables(dejaVuSans(), { COLR: new Uint8Array(14), CPAL: new Uint8Array(12) })],
  ['none of the optional tables', () => extractFace(dejaVuSans(), 0, ['GSUB', 'GPOS', 'OS/2', 'post', 'name'])],
])('a face with %s can be written with', async (_, bytes) => {
  const { write, save } = await writer(bytes());
  write('E\u0301te\u0301');
  expect((await save()).pages()).toEqual(['Été']);
});

test('a face whose damage shows only when saving is named', async () => {
  // The first glyph claims 32,639 contours in ten bytes; the others are empty.
  const loca = new Uint8Array(40_000).map((_, at) => (at > 4 && at % 4 === 3 ? 10 : 0));
  const { write, save } = await writer(withTables(dejaVuSans(), { loca, glyf: new Uint8Array(20).fill(0x7f) }));
  write('texte');
  await expect(save()).rejects.toThrow('La police « DejaVu Sans » est endommagée');
});
