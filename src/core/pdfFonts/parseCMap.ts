import { isName, isNumber, isString, type Operand } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { bytesToNumber, utf16 } from '../pdf/strings';
import { emptyCMap, type ParsedCMap, textInRange } from './cmap';
import { glyphText } from './glyphText';

const MAX_RANGE_CODES = 65536;
/** No font has more glyphs than one full range, but a few lines can ask for millions of texts. */
const MAX_CODES_OF_RANGES = 4 * MAX_RANGE_CODES;

/** Reads the CMap of a composite font or a ToUnicode map. Entries of the wrong kinds are passed over. */
export function parseCMap(data: Uint8Array): ParsedCMap {
  const cmap = emptyCMap();
  let codesLeft = MAX_CODES_OF_RANGES;

  function mapRange(lo: number, hi: number, target: Operand | undefined) {
    const count = Math.max(0, Math.min(hi - lo + 1, MAX_RANGE_CODES, codesLeft));
    if (isString(target)) {
      const first = utf16(target.v);
      for (let index = 0; index < count; index++) cmap.toUnicode.set(lo + index, textInRange(first, index));
      codesLeft -= count;
    } else if (Array.isArray(target)) {
      for (const [index, text] of target.slice(0, count).entries()) {
        if (isString(text)) cmap.toUnicode.set(lo + index, utf16(text.v));
      }
    }
  }

  for (const { op, args } of parseContent(data)) {
    const [key, value] = args.slice(-2);
    switch (op) {
      case 'endcodespacerange':
        for (const [lo, hi] of groupsOf(args, 2)) {
          if (!isString(lo) || !isString(hi) || lo.v.length < 1 || lo.v.length > 4) continue;
          cmap.ranges.push({ bytes: lo.v.length, lo: bytesToNumber(lo.v), hi: bytesToNumber(hi.v) });
        }
        break;
      case 'endbfchar':
        for (const [code, text] of groupsOf(args, 2)) {
          if (isString(code) && isString(text)) cmap.toUnicode.set(bytesToNumber(code.v), utf16(text.v));
          else if (isString(code) && isName(text)) cmap.toUnicode.set(bytesToNumber(code.v), glyphText(text.v));
        }
        break;
      case 'endbfrange':
        for (const [lo, hi, target] of groupsOf(args, 3)) {
          if (isString(lo) && isString(hi)) mapRange(bytesToNumber(lo.v), bytesToNumber(hi.v), target);
        }
        break;
      case 'endcidchar':
        for (const [code, cid] of groupsOf(args, 2)) {
          if (isString(code) && isNumber(cid)) cmap.toCid.set(bytesToNumber(code.v), cid);
        }
        break;
      case 'endcidrange':
        for (const [lo, hi, cid] of groupsOf(args, 3)) {
          if (!isString(lo) || !isString(hi) || !isNumber(cid)) continue;
          cmap.cidRanges.push({ lo: bytesToNumber(lo.v), hi: bytesToNumber(hi.v), cid });
        }
        break;
      case 'usecmap': {
        const base = args.at(-1);
        if (isName(base)) cmap.base = base.v;
        break;
      }
      case 'def':
        if (isName(key) && key.v === 'WMode') cmap.vertical = value === 1;
    }
  }
  return cmap;
}

function* groupsOf(operands: readonly Operand[], size: number) {
  for (let at = 0; at + size <= operands.length; at += size) yield operands.slice(at, at + size);
}
