/*
 * Checks that the codes of a font lead to the same letters in every reader. For composite fonts it
 * looks at the CMap in Encoding: whether it is embedded or known by name, fits the font's
 * character collection, agrees with itself on direction and stays in the range of CIDs. For
 * TrueType fonts it compares the Encoding with the character maps in the program. Each check
 * stands alone and gives true for fonts it doesn't concern, so a true result from one says nothing
 * about the others.
 */
import { familyOf, type Standard } from '../../metadata/standard';
import {
  asName,
  asStream,
  bytesAt,
  dictAt,
  dictOf,
  listAt,
  nameAt,
  numberAt,
  objectAt,
  streamAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { knownGlyphText } from '../../pdfFonts/glyphText';
import { parseCMap } from '../../pdfFonts/parseCMap';
import type { FontUse } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import { programOf } from './readProgram';
import { isSymbolic } from './shownGlyphs';
import { cidFontOf, hasProgram, isVisible } from './usedFonts';

const IDENTITY = /^Identity-[HV]$/;

/** The CMaps that every reader has, by their collections (ISO 32000-1, table 118). */
const KNOWN_CMAPS = {
  GB1: /^(?:GB-EUC|GBpc-EUC|GBK-EUC|GBKp-EUC|GBK2K|UniGB-UCS2|UniGB-UTF16)-[HV]$/,
  CNS1: /^(?:B5pc|HKscs-B5|ETen-B5|ETenms-B5|CNS-EUC|UniCNS-UCS2|UniCNS-UTF16)-[HV]$/,
  Japan1: /^(?:83pv-RKSJ-H|90pv-RKSJ-H|(?:(?:90msp?|Add|Ext)-RKSJ|EUC|UniJIS-UCS2(?:-HW)?|UniJIS-UTF16)-[HV]|[HV])$/,
  Korea1: /^(?:KSCpc-EUC-H|(?:KSC-EUC|KSCms-UHC(?:-HW)?|UniKS-UCS2|UniKS-UTF16)-[HV])$/,
};

interface Collection {
  registry: string;
  ordering: string;
  supplement: number | undefined;
}

function collectionOf(holder: PDFDict | undefined): Collection {
  const info = dictAt(holder, 'CIDSystemInfo');
  const read = (key: string) => latin1(bytesAt(info, key) ?? new Uint8Array());
  return { registry: read('Registry'), ordering: read('Ordering'), supplement: numberAt(info, 'Supplement') };
}

function collectionOfCMap(cmap: PDFObject | undefined): Collection | undefined {
  const name = asName(cmap);
  if (name === undefined) return collectionOf(dictOf(cmap));
  // A name such as "UniJIS-UTF16-H" gives Adobe and Japan1. The name tells no supplement, so that
  // stays undefined.
  const [ordering] = Object.entries(KNOWN_CMAPS).find(([, names]) => names.test(name)) ?? [];
  return ordering ? { registry: 'Adobe', ordering, supplement: undefined } : undefined;
}

/** Whether a composite font numbers its letters as its CMap does. */
export function fitsItsCMap(font: PDFDict, standard: Standard) {
  const encoding = objectAt(font, 'Encoding');
  if (nameAt(font, 'Subtype') !== 'Type0' || IDENTITY.test(asName(encoding) ?? '')) return true;
  const own = collectionOf(cidFontOf(font));
  const asked = collectionOfCMap(encoding);
  // A CMap name that isn't in the table can't be compared, and is left to hasKnownCMap.
  if (!asked) return true;
  // A font with supplement 6 doesn't fit a CMap with 4, except in A-1, which ignores this. Where
  // the CMap tells no supplement, infinity stands in for it and no font is newer.
  const isNewer =
    familyOf(standard) !== 'A-1' && (own.supplement ?? 0) > (asked.supplement ?? Number.POSITIVE_INFINITY);
  return own.registry === asked.registry && own.ordering === asked.ordering && !isNewer;
}

/** Whether an embedded TrueType program of a composite font has a table from numbers to glyphs. */
export function hasGlyphMap(font: PDFDict) {
  const cidFont = cidFontOf(font);
  if (nameAt(cidFont, 'Subtype') !== 'CIDFontType2' || !hasProgram(font)) return true;
  return nameAt(cidFont, 'CIDToGIDMap') === 'Identity' || streamAt(cidFont, 'CIDToGIDMap') !== undefined;
}

/** Whether the file holds the CMap of a composite font, or every reader does. */
export function hasKnownCMap(font: PDFDict, standard: Standard) {
  if (nameAt(font, 'Subtype') !== 'Type0') return true;
  // A-1 takes only the two Identity CMaps by name; all others have to be embedded.
  const isKnown = (name: string) =>
    IDENTITY.test(name) || (familyOf(standard) !== 'A-1' && Object.values(KNOWN_CMAPS).some(names => names.test(name)));
  const encoding = objectAt(font, 'Encoding');
  const stream = asStream(encoding);
  if (!stream) return isKnown(asName(encoding) ?? '');
  const embedded = dictOf(objectAt(stream.dict, 'UseCMap'));
  // An embedded CMap may build on another. Its dictionary is asked first, by name or by the
  // CMapName of an embedded base, and only then the CMap's own text. Without a base it needs
  // nothing else.
  const base =
    nameAt(stream.dict, 'UseCMap') ??
    nameAt(embedded, 'CMapName') ??
    parseCMap(readableBytes(stream) ?? new Uint8Array()).base;
  return base === undefined || isKnown(base);
}

/** Whether a CMap says the same of the direction of writing in both places. */
export function writesOneWay(font: PDFDict) {
  const cmap = nameAt(font, 'Subtype') === 'Type0' ? streamAt(font, 'Encoding') : undefined;
  const bytes = readableBytes(cmap);
  // A missing WMode counts as horizontal, the same as 0.
  return !bytes || parseCMap(bytes).vertical === (numberAt(cmap?.dict, 'WMode') === 1);
}

const MAX_CID = 65535;

/** Whether every reader can count as far as a CMap numbers the letters. */
export function hasUsualNumbers(font: PDFDict) {
  const bytes = nameAt(font, 'Subtype') === 'Type0' ? readableBytes(streamAt(font, 'Encoding')) : undefined;
  if (!bytes) return true;
  const { toCid, cidRanges } = parseCMap(bytes);
  const isUsual = (cid: number) => cid <= MAX_CID;
  // Numbers rise along a range, so its last one is enough: codes 256 to 511 from CID 65400 end at
  // 65400 + 255 = 65655, which is too large.
  return [...toCid.values()].every(isUsual) && cidRanges.every(({ lo, hi, cid }) => isUsual(cid + hi - lo));
}

const REGULAR = ['WinAnsiEncoding', 'MacRomanEncoding'];
const [MACINTOSH, WINDOWS] = [1, 3];

/** Whether every reader finds the same letters in a TrueType font. */
export function hasRegularEncoding(use: FontUse, seen: Inspection, standard: Standard) {
  const { font } = use;
  if (nameAt(font, 'Subtype') !== 'TrueType') return true;
  const program = programOf(font, seen);
  // Without a readable program, or when the font isn't visible, maps stays undefined and the
  // conditions on maps below are passed over.
  const maps = program && 'maps' in program && isVisible(use) ? program.maps : undefined;
  const has = (platform: number, encoding: number) =>
    maps?.some(map => map.platform === platform && map.encoding === encoding) ?? false;
  const isFirst = familyOf(standard) === 'A-1';
  if (isSymbolic(font)) {
    // A symbolic font may have no Encoding, and its program needs exactly one map. Outside A-1, a
    // Windows map with encoding 0 will do instead, whatever stands beside it.
    const isClear = !maps || maps.length === 1 || (!isFirst && has(WINDOWS, 0));
    return !objectAt(font, 'Encoding') && isClear;
  }
  const encoding = dictAt(font, 'Encoding');
  // Differences mixes codes with names; the codes fall out here.
  const names = (listAt(encoding, 'Differences') ?? []).flatMap(item => asName(item) ?? []);
  const isRegular = REGULAR.includes(nameAt(font, 'Encoding') ?? nameAt(encoding, 'BaseEncoding') ?? '');
  if (!isRegular) return false;
  // A-1 allows no Differences at all. Other families need names with a known text and, if the maps
  // were read, a Windows map with encoding 1 to find those letters.
  if (names.length > 0 && (isFirst || !names.every(knownGlyphText) || (maps && !has(WINDOWS, 1)))) return false;
  if (familyOf(standard) === 'A-4') return !maps || has(WINDOWS, 1) || has(MACINTOSH, 0);
  // One map other than Windows with encoding 0 is enough here; a program with an empty list of
  // maps fails.
  return isFirst || !maps || maps.some(({ platform, encoding }) => platform !== WINDOWS || encoding !== 0);
}
