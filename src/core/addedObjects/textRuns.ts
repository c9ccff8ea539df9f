import { drawnText, isRightToLeft, lettersOf, pieceWidth } from '../pdfFonts/fontPieces';
import { seenPieces } from '../pdfFonts/fromRightToLeft';
import { isStandardFamily, standardFont } from '../pdfFonts/standardFonts';
import { drawnGlyphs, widthOf } from '../systemFonts/drawnGlyphs';
import { loadedFontFace, loadFontFace, type SystemFontFace } from '../systemFonts/systemFonts';
import { shownSize, type TextSpan, type TextStyle } from '../textStyle/textStyle';

/** What one font draws of a line. */
export interface TextRun {
  text: string;
  /** The style that is drawn: its family is Helvetica in place of one that is not installed, or lacks the letters. */
  style: TextStyle;
  /** With its spacing and scale, in points. */
  width: number;
  /** The letters are in no standard font: whoever draws them stretches what another font gives to this width. */
  foreign?: true;
}

/**
 * The runs of a text written on one line, from left to right. An installed family counts as Helvetica until its face is
 * loaded: whoever measures or writes calls `loadFaces` first.
 */
export function textRuns(text: string, style: TextStyle): TextRun[] {
  const line = drawnText(text.replaceAll('\n', ''));
  const face = isStandardFamily(style.family) ? null : loadedFontFace(style.family, style.bold, style.italic);
  if (!face) return standardRuns(line, style);
  // The font library writes each text in one direction.
  const parts = isRightToLeft(line) ? seenPieces(line).map(({ text }) => text) : [line];
  return parts.flatMap(part => runsInFace(part, style, face));
}

function standardRuns(line: string, style: TextStyle): TextRun[] {
  const drawn = isStandardFamily(style.family) ? style : { ...style, family: 'helvetica' };
  return seenPieces(line).map(piece => {
    const letters = pieceWidth(piece, standardFont(drawn), shownSize(drawn));
    return { ...piece, style: drawn, width: spaced(letters, [...piece.text].length, drawn) };
  });
}

/** What a face draws of a text. */
interface Measured {
  /** It has all of the letters. */
  isWhole: boolean;
  /** In points, at size 1. */
  width: number;
  /** The spacing follows each glyph (ISO 32000, 9.3.2), so a ligature gets it once. */
  glyphs: number;
}

const MOST_MEASURED = 4000;
const measuredTexts = new WeakMap<SystemFontFace, Map<string, Measured>>();

/** While a text is typed, its words are measured at each key, and the font library takes its time for each of them. */
function measured(face: SystemFontFace, text: string): Measured {
  const before = measuredTexts.get(face);
  const known = before && before.size < MOST_MEASURED ? before : new Map<string, Measured>();
  if (known !== before) measuredTexts.set(face, known);
  const found = known.get(text) ?? measure(face, text);
  known.set(text, found);
  return found;
}

function measure({ font }: SystemFontFace, text: string): Measured {
  const glyphs = drawnGlyphs(font, text);
  return { isWhole: glyphs.every(({ id }) => id !== 0), width: widthOf(font, glyphs, 1), glyphs: glyphs.length };
}

function runsInFace(line: string, style: TextStyle, face: SystemFontFace): TextRun[] {
  const runs: TextRun[] = [];
  for (const { text, isThere } of stretchesIn(line, face)) {
    if (!isThere) runs.push(...standardRuns(text, { ...style, family: 'helvetica' }));
    else {
      const { width, glyphs } = measured(face, text);
      runs.push({ text, style, width: spaced(width * shownSize(style), glyphs, style) });
    }
  }
  return runs;
}

/** Cut between letters that the face has and others. */
function stretchesIn(line: string, face: SystemFontFace) {
  if (!line || measured(face, line).isWhole) return line ? [{ text: line, isThere: true }] : [];
  const stretches: { text: string; isThere: boolean }[] = [];
  for (const letter of lettersOf(line)) {
    const isThere = measured(face, letter).isWhole;
    const last = stretches.at(-1);
    if (last?.isThere === isThere) last.text += letter;
    else stretches.push({ text: letter, isThere });
  }
  return stretches;
}

const spaced = (letters: number, count: number, { charSpacing = 0, hScale = 100 }: TextStyle) =>
  ((letters + charSpacing * count) * hScale) / 100;

/** Of a text written on one line, in points. */
export const textWidth = (text: string, style: TextStyle) =>
  textRuns(text, style).reduce((sum, run) => sum + run.width, 0);

/** Loads the installed faces in which a text is drawn. It never fails. */
export const loadFaces = (style: TextStyle, spans: readonly TextSpan[] = []) =>
  Promise.all(
    [style, ...spans.map(span => ({ ...style, ...span.style }))]
      .filter(({ family }) => !isStandardFamily(family))
      .map(({ family, bold, italic }) => loadFontFace(family, bold, italic)),
  );
