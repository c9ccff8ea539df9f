import { t } from '../i18n';
import { asName, asStream, bytesAt, dictAt, nameAt, numberAt, objectAt, streamAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import { readableBytes, streamBytes } from '../pdf/streams/streamBytes';
import { bytesToNumber, latin1 } from '../pdf/strings';
import { blankOutlines } from './blankOutlines';
import { readCidMetrics } from './cidMetrics';
import { type CodeRange, cidOf, type ParsedCMap, rangeHolds } from './cmap';
import { encodeGreedy, reverseMap } from './encodeGreedy';
import type { DecodedGlyph, FontCodec } from './fontInfo';
import { parseCMap } from './parseCMap';
import { identityCMap, standardCMap } from './standardCMaps';
import { isLacking } from './untold';

const TWO_BYTES: CodeRange = { bytes: 2, lo: 0, hi: 0xffff };
/** The standard ones build on two others at most; those of a file may form a ring. */
const MAX_CMAPS = 8;
/** Each code of each string is looked for in them; real CMaps have a handful. */
const MAX_RANGES = 256;

/** A Type 0 font: its CMap cuts a string into codes of one to four bytes, and gives each the number of a glyph. */
export function compositeCodec(
  dict: PDFDict,
  cidFont: PDFDict | undefined,
  toUnicode: ReadonlyMap<number, string>,
): FontCodec {
  const cmaps = readCMaps(objectAt(dict, 'Encoding'));
  const vertical = cmaps[0]?.vertical ?? false;
  const ranges = cmaps.flatMap(cmap => cmap.ranges).slice(0, MAX_RANGES);
  if (ranges.length === 0) ranges.push(TWO_BYTES);
  const usualLength = ranges[0]?.bytes ?? 2;
  const shortestFirst = ranges.toSorted((a, b) => a.bytes - b.bytes);
  const metrics = readCidMetrics(cidFont, vertical);
  const textOfCid = collectionText(cidFont);
  const codeIsText = nameAt(dict, 'ToUnicode')?.startsWith('Identity');
  const isBlank = blankGlyphs(cidFont);
  /** Many lists leave out the space. */
  const textOfGlyph = (cid: number) => textOfCid(cid) || (metrics(cid).width > 0 && isBlank(cid) ? ' ' : '');

  const glyphs = new Map<number, DecodedGlyph>();
  function glyphOf(code: number, length: number): DecodedGlyph {
    const key = code * 4 + length - 1;
    const known = glyphs.get(key);
    if (known) return known;

    const cid = cmaps.reduce<number | undefined>((found, cmap) => found ?? cidOf(cmap, code), undefined);
    const listed = toUnicode.get(code);
    const measures = metrics(cid ?? 0);
    const glyph = {
      code,
      bytes: length,
      raw: Uint8Array.from({ length }, (_, index) => code >>> (8 * (length - 1 - index))),
      unicode:
        (listed && isLacking(cid ?? 0, listed, measures.width) ? ' ' : listed) ??
        (codeIsText ? String.fromCharCode(code) : cid ? textOfGlyph(cid) : ''),
      ...measures,
      guessed: !ranges.some(range => range.bytes === length && rangeHolds(range, code)),
    };
    glyphs.set(key, glyph);
    return glyph;
  }

  function lengthAt(bytes: Uint8Array, at: number) {
    for (const range of shortestFirst) {
      const end = at + range.bytes;
      if (end <= bytes.length && rangeHolds(range, bytesToNumber(bytes, at, end))) return range.bytes;
    }
    return Math.min(usualLength, bytes.length - at);
  }

  const written = (code: number) =>
    glyphOf(code, shortestFirst.find(range => rangeHolds(range, code))?.bytes ?? usualLength);

  let reverse: { used: ReadonlySet<number> | undefined; codes: Map<string, number> } | undefined;
  return {
    vertical,
    em: 1,
    decode(bytes) {
      const decoded: DecodedGlyph[] = [];
      for (let at = 0; at < bytes.length; ) {
        const length = lengthAt(bytes, at);
        decoded.push(glyphOf(bytesToNumber(bytes, at, at + length), length));
        at += length;
      }
      return decoded;
    },
    encode(text, used) {
      // Many East Asian fonts have no list of their own: then the page tells what they can draw.
      if (!reverse || reverse.used !== used) {
        const shown = Array.from(used ?? [], code => [code, written(code).unicode] as const);
        reverse = { used, codes: reverseMap([...toUnicode, ...shown]) };
      }
      const codes = encodeGreedy(text, reverse.codes);
      return codes && { codes, widths: codes.map(written).map(glyph => glyph.vertical?.advance ?? glyph.width) };
    },
    codeBytes: codes => Uint8Array.from(codes.flatMap(code => [...written(code).raw])),
  };
}

/** The font's CMap, then those that it builds on. */
export function readCMaps(encoding: PDFObject | undefined): ParsedCMap[] {
  const cmaps: ParsedCMap[] = [];
  let next = asStream(encoding) ?? asName(encoding);
  while (next !== undefined && cmaps.length < MAX_CMAPS) {
    if (typeof next === 'string') {
      const cmap = standardCMap(next);
      if (!cmap) throw new Error(t('Le codage de police « {name} » est inconnu.', { name: next }));
      cmaps.push(cmap);
      next = cmap.base;
    } else {
      const cmap = parseCMap(streamBytes(next));
      cmaps.push({ ...cmap, vertical: cmap.vertical || numberAt(next.dict, 'WMode') === 1 });
      const base = objectAt(next.dict, 'UseCMap');
      next = asStream(base) ?? asName(base) ?? cmap.base;
    }
  }
  return cmaps.length > 0 ? cmaps : [identityCMap(false)];
}

/** Tells which glyphs of an embedded TrueType program draw nothing. */
function blankGlyphs(cidFont: PDFDict | undefined): (cid: number) => boolean {
  const isBlank = blankOutlines(dictAt(cidFont, 'FontDescriptor'));
  let map: { gids: Uint8Array | undefined } | undefined;
  return cid => {
    map ??= { gids: readableBytes(streamAt(cidFont, 'CIDToGIDMap')) };
    return isBlank(map.gids ? bytesToNumber(map.gids, 2 * cid, 2 * cid + 2) : cid);
  };
}

/** In Adobe's Chinese, Japanese and Korean collections the number of a glyph tells its text (ISO 32000-1, 9.10.2). */
function collectionText(cidFont: PDFDict | undefined): (cid: number) => string {
  const info = dictAt(cidFont, 'CIDSystemInfo');
  const collection = ['Registry', 'Ordering'].map(key => latin1(bytesAt(info, key) ?? new Uint8Array())).join('-');
  if (!/^Adobe-(?:GB1|CNS1|Japan1|Korea1)$/.test(collection)) return () => '';
  const texts = standardCMap(`${collection}-UCS2`)?.toUnicode;
  return cid => texts?.get(cid) ?? '';
}
