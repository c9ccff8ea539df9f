import { pruneResources } from '../../content/resources';
import { annotations } from '../../pdf/annotations';
import { refsFrom } from '../../pdf/cleanup';
import { dictAt, entryAt, inheritedAt, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFPage } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { operationOf } from '../../text/glyphs/operations';
import type { PageText, ShownItem } from '../../text/pageText';
import { salvageCodes } from '../../text/readPageText';
import { type EmbeddedFont, embeddedFont, forgetCodes, hasPlainCodes, tellsLetters } from './embeddedFont';
import { type Codes, programWithout } from './programWithout';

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
  const { used, larger, pagesWith } = usedLetters(out, telling, removed);
  const all = [...new Set([...removed.keys(), ...used.keys()])].flatMap(font => embeddedFont(font) ?? []);
  /** Letters that are drawings may have been the last to show a picture of their font, or of its pages. */
  const drawnLetters = new Set<PDFPage>();
  for (const program of larger) {
    const fonts = all.filter(font => font.program === program);
    try {
      forget(fonts, removed, used);
      if (fonts.some(({ font }) => font.type3)) for (const page of pagesWith(program)) drawnLetters.add(page);
    } catch (reason) {
      onRefusal(reason);
    }
  }
  pruneResources([...drawnLetters]);
}

/** `larger` are the programs that hold more than is used. */
function usedLetters(out: PDFDocument, fonts: readonly EmbeddedFont[], removed: Letters) {
  const { context } = out;
  const used: Letters = new Map();
  const candidates = new Set(fonts.map(font => font.program));
  /** A font may stand in the resources themselves, where it can't be told who else uses it. */
  const met = new Set<PDFObject>();
  const candidatesIn = (objects: (PDFObject | undefined)[]) =>
    [...refsFrom(context, objects)].flatMap(ref => {
      const object = context.lookup(ref);
      return object && candidates.has(object) ? object : [];
    });
  const giveUp = (programs: readonly PDFObject[]) => {
    for (const program of programs) candidates.delete(program);
  };
  const isUsed = ({ font }: EmbeddedFont) => [...(removed.get(font) ?? [])].every(code => used.get(font)?.has(code));

  // Readers write answers and comments anew, in any letters.
  giveUp(candidatesIn([entryAt(dictAt(out.catalog, 'AcroForm'), 'DR')]));
  /** Most pages share their resources. */
  const drawnWith = new Map<PDFObject | undefined, PDFObject[]>();
  for (const page of out.getPages()) {
    if (candidates.size === 0) break;
    giveUp(candidatesIn(annotations(page).map(({ dict }) => entryAt(dict, 'AP'))));
    const resources = inheritedAt(page.node, 'Resources');
    const programs = drawnWith.get(resources) ?? candidatesIn([resources]);
    drawnWith.set(resources, programs);
    for (const program of programs) met.add(program);
    if (!programs.some(program => candidates.has(program))) continue;

    const text = salvageCodes(page);
    if (text.doubts.size) giveUp(programs);
    for (const [font, codes] of text.used) addLetters(used, font, codes);
    for (const program of programs) {
      if (fonts.filter(font => font.program === program).every(isUsed)) giveUp([program]);
    }
  }
  const pagesWith = (program: PDFObject) =>
    out.getPages().filter(({ node }) => drawnWith.get(inheritedAt(node, 'Resources'))?.includes(program));
  return { used, larger: [...candidates].filter(program => met.has(program)), pagesWith };
}

/** `fonts` are all that share a program. */
function forget(fonts: readonly EmbeddedFont[], removed: Letters, used: Letters) {
  const [{ key, dict }] = fonts as [EmbeddedFont];
  if (!fonts.every(hasPlainCodes)) throw new Error('a font with codes of its own');
  const codesOf = (letters: Letters, { font }: EmbeddedFont) => letters.get(font) ?? new Set<number>();
  const codes = (letters: Letters): Codes => fonts.map(font => [font, codesOf(letters, font)]);
  const entry = dict.context.register(programWithout(codes(removed), codes(used)));
  for (const font of fonts) {
    setEntry(font.holder, key, entry);
    const together = fonts.filter(({ holder }) => holder === font.holder);
    const shown = new Set(together.flatMap(other => [...codesOf(used, other)]));
    forgetCodes(font, new Set([...codesOf(removed, font)].filter(code => !shown.has(code))), shown);
  }
}
