import { joinBytes } from '../../../shared/joinBytes';
import { annotations } from '../../pdf/annotations';
import { refsFrom } from '../../pdf/cleanup';
import { deleteEntries, dictAt, entryAt, inheritedAt, nameAt, numberAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streamBytes';
import { cffGlyphs } from '../../pdfFonts/cffEncoding';
import { baseEncoding, simpleFontGlyphNames } from '../../pdfFonts/encodings';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { operationOf } from '../../text/operations';
import type { PageText, ShownItem } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { emptyShapes } from './compactGlyphs';
import {
  type EmbeddedFont,
  embeddedFont,
  forgetCodes,
  glyphsOfCodes,
  hasPlainCodes,
  tellsLetters,
} from './embeddedFont';
import { emptyGlyphs } from './trueTypeGlyphs';
import { withoutLetters } from './type1Letters';

/** Codes by their fonts. */
export type Letters = PageText['used'];

export function noteRemoved(letters: Letters, text: PageText, removed: ReadonlySet<ShownItem>) {
  for (const item of removed) {
    const { id, op } = operationOf(item);
    const font = text.streams.get(id)?.opText.get(op)?.style?.font;
    if (font) addLetters(letters, font, [item.glyph.code]);
  }
}

function addLetters(letters: Letters, font: FontInfo, codes: Iterable<number>) {
  const known = letters.get(font) ?? new Set();
  letters.set(font, known);
  for (const code of codes) known.add(code);
}

/**
 * Takes out of the embedded fonts the letters that only removed text had. Many programs number letters as they first
 * come: the list of a font's letters then spells each name that has brought new ones.
 */
export function forgetLetters(out: PDFDocument, removed: Letters, onRefusal: (reason: unknown) => void) {
  const fonts = [...removed.keys()].flatMap(font => embeddedFont(font) ?? []);
  const telling = fonts.filter(font => tellsLetters(font, removed.get(font.font) ?? []));
  const { used, known } = usedLetters(out, telling, removed);
  const all = [...new Set([...removed.keys(), ...used.keys()])].flatMap(font => embeddedFont(font) ?? []);
  for (const program of known) {
    try {
      forget(
        all.filter(font => font.program === program),
        removed,
        used,
      );
    } catch (reason) {
      onRefusal(reason);
    }
  }
}

/** `known` are the programs that still hold more than is used. */
function usedLetters(out: PDFDocument, fonts: readonly EmbeddedFont[], removed: Letters) {
  const { context } = out;
  const used: Letters = new Map();
  const known = new Set(fonts.map(font => font.program));
  /** A font may stand in the resources themselves, where it can't be told who else uses it. */
  const met = new Set<PDFObject>();
  const knownIn = (objects: (PDFObject | undefined)[]) =>
    [...refsFrom(context, objects)].flatMap(ref => {
      const object = context.lookup(ref);
      return object && known.has(object) ? object : [];
    });
  const giveUp = (programs: readonly PDFObject[]) => {
    for (const program of programs) known.delete(program);
  };
  const isUsed = ({ font }: EmbeddedFont) => [...(removed.get(font) ?? [])].every(code => used.get(font)?.has(code));

  // Readers write answers and comments anew, in any letters.
  giveUp(knownIn([entryAt(dictAt(out.catalog, 'AcroForm'), 'DR')]));
  /** Most pages share their resources. */
  const drawnWith = new Map<PDFObject | undefined, PDFObject[]>();
  for (const page of out.getPages()) {
    if (known.size === 0) break;
    giveUp(knownIn(annotations(page).map(({ dict }) => entryAt(dict, 'AP'))));
    const resources = inheritedAt(page.node, 'Resources');
    const programs = drawnWith.get(resources) ?? knownIn([resources]);
    drawnWith.set(resources, programs);
    for (const program of programs) met.add(program);
    if (!programs.some(program => known.has(program))) continue;

    const text = salvagePageText(page, undefined, []);
    if (text.doubts.size) giveUp(programs);
    for (const [font, codes] of text.used) addLetters(used, font, codes);
    for (const program of programs) {
      if (fonts.filter(font => font.program === program).every(isUsed)) giveUp([program]);
    }
  }
  return { used, known: [...known].filter(program => met.has(program)) };
}

/** The codes of each font that shares a program. */
type Codes = readonly (readonly [EmbeddedFont, ReadonlySet<number>])[];

function forget(fonts: readonly EmbeddedFont[], removed: Letters, used: Letters) {
  const [{ key, program, dict }] = fonts as [EmbeddedFont];
  if (!fonts.every(hasPlainCodes)) throw new Error('a font with codes of its own');
  const codesOf = (letters: Letters, { font }: EmbeddedFont) => letters.get(font) ?? new Set<number>();
  const codes = (letters: Letters): Codes => fonts.map(font => [font, codesOf(letters, font)]);
  const forgetful = { FontFile: withoutNames, FontFile2: withoutGlyphs, FontFile3: withoutShapes };
  const left =
    key === 'CharProcs'
      ? withoutDrawings(dict, codes(removed), codes(used))
      : forgetful[key](program as PDFStream, codes(removed), codes(used));
  const entry = dict.context.register(left);
  for (const font of fonts) {
    setEntry(font.holder, key, entry);
    const together = fonts.filter(({ holder }) => holder === font.holder);
    const shown = new Set(together.flatMap(other => [...codesOf(used, other)]));
    forgetCodes(font, new Set([...codesOf(removed, font)].filter(code => !shown.has(code))), shown);
  }
}

function goneNames(removed: Codes, used: Codes): Set<string> {
  const namesOf = (codes: Codes) =>
    codes.flatMap(([{ dict }, codes]) => {
      const names = simpleFontGlyphNames(dict);
      return Array.from(codes, code => names[code] ?? '');
    });
  const stays = new Set(namesOf(used)).add('.notdef');
  return new Set(namesOf(removed).filter(name => !stays.has(name)));
}

function withoutDrawings(font: PDFDict, removed: Codes, used: Codes): PDFDict {
  const drawings = dictAt(font, 'CharProcs')?.clone() as PDFDict;
  deleteEntries(drawings, ...goneNames(removed, used));
  return drawings;
}

function withoutGlyphs(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const bytes = streamBytes(program);
  const glyphsOf = (codes: Codes) => codes.flatMap(([font, codes]) => [...glyphsOfCodes(font, bytes, codes)]);
  const left = emptyGlyphs(bytes, glyphsOf(removed), glyphsOf(used));
  return program.dict.context.flateStream(left, { Length1: left.length });
}

function withoutNames(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const bytes = streamBytes(program);
  const [end1 = 0, length2 = 0] = [numberAt(program.dict, 'Length1'), numberAt(program.dict, 'Length2')];
  const gone = goneNames(removed, used);
  const [clear, encrypted] = withoutLetters(bytes.subarray(0, end1), bytes.subarray(end1, end1 + length2), gone);
  const rest = bytes.subarray(end1 + length2);
  const lengths = { Length1: clear.length, Length2: encrypted.length, Length3: rest.length };
  return program.dict.context.flateStream(joinBytes([clear, encrypted, rest]), lengths);
}

function withoutShapes(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const { dict } = program;
  if (nameAt(dict, 'Subtype') === 'OpenType') throw new Error('an OpenType font');
  const bytes = streamBytes(program);
  const font = cffGlyphs(
    bytes,
    baseEncoding('StandardEncoding').filter(name => name !== undefined),
  );
  const glyphsOf = (codes: Codes) =>
    codes.flatMap(([{ cidFont, dict }, codes]) => {
      if (cidFont) return Array.from(codes, code => (font.isNumbered ? font.ids.indexOf(code) : code));
      const names = simpleFontGlyphNames(dict);
      return Array.from(codes, code => font.names.indexOf(names[code] ?? ''));
    });
  const stays = new Set(glyphsOf(used));
  const gone = glyphsOf(removed).filter(glyph => glyph > 0 && !stays.has(glyph));
  return dict.context.flateStream(emptyShapes(bytes, font, new Set(gone)), { Subtype: nameAt(dict, 'Subtype') });
}
