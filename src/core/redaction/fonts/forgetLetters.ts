import { annotations } from '../../pdf/annotations';
import { refsFrom } from '../../pdf/cleanup';
import { dictAt, entryAt, inheritedAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streamBytes';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import type { PageText, ShownItem } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { operationOf } from '../../text/shownItems';
import { forgetCodes, glyphsOfCodes, type SubsetFont, subsetFont } from './subsetFont';
import { emptyGlyphs } from './trueTypeGlyphs';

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
  const fonts = [...removed.keys()].flatMap(font => subsetFont(font) ?? []);
  const { used, known } = usedLetters(out, fonts, removed);
  for (const program of known) {
    const users = [...new Set([...removed.keys(), ...used.keys()])].flatMap(font => subsetFont(font) ?? []);
    const ofProgram = users.filter(user => user.program === program);
    try {
      forget(program, ofProgram, removed, used);
    } catch (reason) {
      onRefusal(reason);
    }
  }
}

/** `known` are the programs that still hold more than is used. */
function usedLetters(out: PDFDocument, fonts: readonly SubsetFont[], removed: Letters) {
  const { context } = out;
  const used: Letters = new Map();
  const known = new Set(fonts.map(font => font.program));
  const knownIn = (objects: (PDFObject | undefined)[]) =>
    [...refsFrom(context, objects)].flatMap(ref => {
      const object = context.lookup(ref) as PDFStream;
      return known.has(object) ? object : [];
    });
  const giveUp = (programs: readonly PDFStream[]) => {
    for (const program of programs) known.delete(program);
  };
  const isUsed = ({ font }: SubsetFont) => [...(removed.get(font) ?? [])].every(code => used.get(font)?.has(code));

  // Readers write answers and comments anew, in any letters.
  giveUp(knownIn([entryAt(dictAt(out.catalog, 'AcroForm'), 'DR')]));
  /** Most pages share their resources. */
  const drawnWith = new Map<PDFObject | undefined, PDFStream[]>();
  for (const page of out.getPages()) {
    if (known.size === 0) break;
    giveUp(knownIn(annotations(page).map(({ dict }) => entryAt(dict, 'AP'))));
    const resources = inheritedAt(page.node, 'Resources');
    const programs = drawnWith.get(resources) ?? knownIn([resources]);
    drawnWith.set(resources, programs);
    if (!programs.some(program => known.has(program))) continue;

    const text = salvagePageText(page, undefined, []);
    if (text.doubts.size) giveUp(programs);
    for (const [font, codes] of text.used) addLetters(used, font, codes);
    for (const program of programs) {
      if (fonts.filter(font => font.program === program).every(isUsed)) giveUp([program]);
    }
  }
  return { used, known };
}

function forget(program: PDFStream, users: readonly SubsetFont[], removed: Letters, used: Letters) {
  const bytes = streamBytes(program);
  const codesOf = (letters: Letters, { font }: SubsetFont) => letters.get(font) ?? new Set<number>();
  const glyphsOf = (letters: Letters) => users.flatMap(user => [...glyphsOfCodes(user, bytes, codesOf(letters, user))]);
  const left = emptyGlyphs(bytes, glyphsOf(removed), glyphsOf(used));

  const { context } = program.dict;
  const stream = context.register(context.flateStream(left, { Length1: left.length }));
  for (const user of users) {
    setEntry(user.descriptor, 'FontFile2', stream);
    const together = users.filter(({ descriptor }) => descriptor === user.descriptor);
    const left = new Set(together.flatMap(other => [...codesOf(used, other)]));
    forgetCodes(user, new Set([...codesOf(removed, user)].filter(code => !left.has(code))), left);
  }
}
