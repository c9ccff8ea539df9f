import { expect, test } from 'vitest';
import { face, fontFile } from '../../../../test/fixtures/fonts';
import { dict, evenFont, stream } from '../../../../test/fixtures/textPages';
import { PDFString } from '../../pdf/pdflib';
import { readFont } from '../../pdfFonts/readFont';
import { windowsFontName, windowsFontOf, wordColor } from './windowsLook';

test.each([
  ['ABCDEF+Calibri,Bold', 'Calibri'],
  ['GillSansMT-Bold', 'Gill Sans MT'],
  ['TimesNewRomanPS-BoldMT', 'Times New Roman'],
  ['CourierNewPSMT', 'Courier New'],
  ['ArialMT', 'Arial'],
  ['ArialNarrow', 'Arial Narrow'],
  ['DejaVuSans-Bold', 'DejaVu Sans'],
  ['MS-Gothic', 'MS Gothic'],
  ['CIDFont+F1', 'Arial'],
  ['ABCDEF+OstrelInvisible', 'Arial'],
  ['', 'Arial'],
])('%j is called %j by Windows', (name, expected) => {
  expect(windowsFontName(name)).toBe(expected);
});

test.each([
  ['CIDFont+F1', 'PT DinText', '', 'PT DinText'],
  ['F2', 'Liberation Sans', '', 'Arial'],
  ['GlyphLessFont', 'GlyphLessFont', '', 'Arial'],
  ['ABCDEF+ArialNova-Light', 'ABCDEF+ArialNova-Light', 'Arial Nova Light', 'Arial Nova Light'],
  ['ABCDEF+SourceSans-Bold', '', 'Autre Police', 'Source Sans'],
])('%j, whose file tells of %j and %j, is %j', (BaseFont, family, FontFamily, expected) => {
  const program = stream(fontFile(face(family)));
  const FontDescriptor = dict({ FontFile2: program, FontFamily: PDFString.of(FontFamily) });
  expect(windowsFontOf(readFont(evenFont({ BaseFont, FontDescriptor })))).toBe(expected);
});

test('nearly black is the automatic colour', () => {
  expect([wordColor([0.1, 0.1, 0.1]), wordColor([0.12, 0, 1.2])]).toEqual([undefined, '1F00FF']);
});
