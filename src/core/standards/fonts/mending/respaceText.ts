// Text whose font has a fault that stays in its program is written anew, and stands where it stood.
import { listAt, nameAt, numberAt, objectAt, setEntries, setEntry } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { readCidMetrics } from '../../../pdfFonts/cidMetrics';
import { drawnFont } from '../../../pdfFonts/drawnFont';
import { simpleFontGlyphNames } from '../../../pdfFonts/encodings';
import { type FontUse, VISIBLE } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { codeTexts } from '../codeTexts';
import { drawsAll, hasRightWidths } from '../programFaults';
import { type Program, programOf } from '../readProgram';
import { forgetGlyphs, shownGlyphs } from '../shownGlyphs';
import { cidFontOf, fontName } from '../usedFonts';
import { readLetters } from './readLetters';
import { type Change, rewriteText } from './rewriteText';

/** Of the codes of a font, when all are as long and lead to the right. */
function codeBytesOf(font: PDFDict): 1 | 2 | undefined {
  if (nameAt(font, 'Subtype') !== 'Type0') return 1;
  return nameAt(font, 'Encoding') === 'Identity-H' ? 2 : undefined;
}

function soundProgram(font: PDFDict, seen: Inspection) {
  const program = programOf(font, seen);
  return program?.kind === 'damaged' || program?.kind === 'Type3' ? undefined : program;
}

/** In thousandths of the text size. Readers take wider steps for spaces. */
const MOST_MOVED = 80;

/** The font says how wide its letters really are, and what follows each is moved as much. */
export async function respaceText(use: FontUse, seen: Inspection): Promise<boolean> {
  const { font } = use;
  const [program, codeBytes] = [soundProgram(font, seen), codeBytesOf(font)];
  if (!program || !codeBytes) return false;
  const changes = new Map<number, Change>();
  const widths = new Map<number, number>();
  for (const { code, cid = code, glyph, width, how } of shownGlyphs(use, seen)) {
    const own = glyph && how & VISIBLE ? program.widthOf(glyph) : undefined;
    if (own === undefined || width === undefined || Math.abs(own - width) < 0.5) continue;
    if (Math.abs(own - width) > MOST_MOVED) return false;
    changes.set(code, { back: own - width });
    widths.set(cid, own);
  }
  if (changes.size === 0 || !(await rewriteText({ font, codeBytes, changes }, seen))) return false;
  writeWidths(font, widths, program.cids);
  forgetGlyphs(font, seen);
  return hasRightWidths(use, seen);
}

/** Of this font alone: others may share the lists. */
function writeWidths(font: PDFDict, changed: ReadonlyMap<number, number>, cids: readonly number[]) {
  const cidFont = cidFontOf(font)?.clone();
  if (!cidFont) {
    const first = numberAt(font, 'FirstChar') ?? 0;
    const widths = listAt(font, 'Widths')?.map((width, index) => changed.get(first + index) ?? width);
    return setEntry(font, 'Widths', widths);
  }
  const widthOf = readCidMetrics(cidFont, false);
  const W: (number | number[])[] = [];
  let run: number[] = [];
  let next: number | undefined;
  for (const cid of [...new Set([...cids, ...changed.keys()])].sort((a, b) => a - b)) {
    if (cid !== next) {
      run = [];
      W.push(cid, run);
    }
    run.push(changed.get(cid) ?? widthOf(cid).width);
    next = cid + 1;
  }
  setEntry(cidFont, 'W', W);
  setEntry(font, 'DescendantFonts', [font.context.register(cidFont)]);
}

/** Of the first letter without a place in ASCII's signs for control. */
const FIRST_CODE = 33;

/** Whether readers disagree on which numbers count: those of a table for TrueType, or those of outlines that have their own. */
function isNumberedTwice(font: PDFDict, program: Program) {
  const cidFont = cidFontOf(font);
  if (!cidFont || program.kind === 'TrueType') return false;
  return nameAt(cidFont, 'Subtype') === 'CIDFontType2' || objectAt(cidFont, 'CIDToGIDMap') !== undefined;
}

/** Letters for which the program has nothing to draw, mostly spaces, become those of a font that only has gaps. */
export async function replaceGaps(use: FontUse, seen: Inspection): Promise<boolean> {
  const { font, codes } = use;
  const [program, codeBytes] = [soundProgram(font, seen), codeBytesOf(font)];
  const textOf = codeTexts(font);
  const letters = readLetters(use, seen);
  const names = codeBytes === 1 ? simpleFontGlyphNames(font) : [];
  const isSpace = (code: number) => {
    const texts = letters.get(code)?.texts ?? [];
    // A name that says nothing may lead other readers to a letter.
    return texts.every(text => !text.trim()) && (texts.some(text => text) || (names[code] ?? '.notdef') === '.notdef');
  };
  const missing = shownGlyphs(use, seen).filter(({ code, glyph, width = 0 }) => {
    if (!program?.isBlank(glyph ?? 0)) return false;
    if (glyph) return Math.abs((program.widthOf(glyph) ?? 0) - width) > 1;
    // Some readers find other letters by their text, or by other numbers.
    return isSpace(code) && !isNumberedTwice(font, program);
  });
  if (!codeBytes || missing.length === 0 || missing.length > 256 - FIRST_CODE) return false;
  const gaps = missing.map(({ code, width = 0 }, index) => ({
    // Spacing of words goes by the code.
    code: codeBytes === 1 ? code : FIRST_CODE + index,
    name: `gap${index}`,
    width,
    // What a list of texts leaves out is a gap, whatever the code would be without it.
    text: textOf(code) || (!objectAt(font, 'ToUnicode') && letters.get(code)?.texts[0]) || ' ',
    shape: '',
  }));
  const changes = new Map(missing.map(({ code }, index) => [code, { other: gaps[index]?.code ?? 0 }]));
  const { context } = font;
  const gapFont = context.obj({}) as PDFDict;
  setEntries(gapFont, drawnFont(context, gaps, fontName(use)));
  const other = context.register(gapFont);
  if (!(await rewriteText({ font, codeBytes, changes, other }, seen))) return false;
  for (const code of changes.keys()) codes.delete(code);
  forgetGlyphs(font, seen);
  return drawsAll(use, seen) && hasRightWidths(use, seen);
}
