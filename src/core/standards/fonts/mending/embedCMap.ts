/*
 * Replaces the Encoding of a composite font with an embedded CMap that holds just the codes in
 * use. The font's CMaps are read as a chain, which gives the code ranges and the CID of each code;
 * both are written out as text and stored as a new stream. Nothing in the font changes when the
 * result is false.
 */
import { dictAt, nameAt, objectAt, setEntry } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { cidOf, type ParsedCMap, rangeHolds } from '../../../pdfFonts/cmap';
import { readCMaps } from '../../../pdfFonts/compositeFont';
import type { FontUse } from '../../inspection/fontUses';
import { cidFontOf } from '../usedFonts';

/**
 * The CMap format allows no more entries between a begin and its end, so 250 lines become blocks
 * of 100, 100 and 50.
 */
const MOST_IN_A_BLOCK = 100;

/**
 * Writes the CMap that a font names, or builds on, into the file, as far as pages show its codes. `numberOf` gives
 * letters other numbers than it does.
 */
export function embedCMap({ font, codes }: FontUse, numberOf?: (code: number) => number | undefined): boolean {
  const cmaps = knownCMaps(font);
  const ranges = cmaps.flatMap(cmap => cmap.ranges);
  // The digits tell readers how many bytes a code has: 65 in two bytes has to be <0041>, not <41>.
  const written = (code: number, bytes: number) => `<${code.toString(16).padStart(2 * bytes, '0')}>`;
  const spaces = ranges.map(({ bytes, lo, hi }) => `${written(lo, bytes)} ${written(hi, bytes)}`);
  const letters = Array.from(codes.keys())
    .sort((a, b) => a - b)
    .flatMap(code => {
      const bytes = ranges.find(range => rangeHolds(range, code))?.bytes;
      const known = cmaps.reduce<number | undefined>((found, cmap) => found ?? cidOf(cmap, code), undefined);
      // When numberOf is given it decides alone: a code for which it gives undefined is left out,
      // even if the CMaps know it.
      const cid = numberOf ? numberOf(code) : known;
      return bytes && cid !== undefined ? `${written(code, bytes)} ${cid}` : [];
    });
  const info = dictAt(cidFontOf(font), 'CIDSystemInfo');
  // An unknown CMap leaves no ranges, so the font is given up here, before anything is written.
  if (spaces.length === 0 || !info) return false;

  const WMode = cmaps[0]?.vertical ? 1 : 0;
  // An Encoding that isn't a name gives "Own-Part".
  const CMapName = `${nameAt(font, 'Encoding') ?? 'Own'}-Part`;
  const content = `/CIDInit /ProcSet findresource begin
12 dict begin
begincmap
/CIDSystemInfo ${info} def
/CMapName /${CMapName} def
/CMapType 1 def
/WMode ${WMode} def
${blocks('codespacerange', spaces)}
${blocks('cidchar', letters)}
endcmap
CMapName currentdict /CMap defineresource pop
end
end`;
  const { context } = font;
  const entries = { Type: 'CMap', CMapName, CIDSystemInfo: info, WMode };
  setEntry(font, 'Encoding', context.register(context.flateStream(content, entries)));
  return true;
}

/** The CMaps that a font names; none when one of them isn't known here. */
function knownCMaps(font: PDFDict): ParsedCMap[] {
  try {
    return readCMaps(objectAt(font, 'Encoding'));
  } catch {
    return [];
  }
}

function blocks(kind: string, lines: readonly string[]): string {
  const written: string[] = [];
  for (let first = 0; first < lines.length; first += MOST_IN_A_BLOCK) {
    const block = lines.slice(first, first + MOST_IN_A_BLOCK);
    written.push(`${block.length} begin${kind}`, ...block, `end${kind}`);
  }
  return written.join('\n');
}
