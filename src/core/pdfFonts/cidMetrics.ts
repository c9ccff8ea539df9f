import { asList, asNumber, listAt, numberAt, numbersAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import type { DecodedGlyph } from './fontInfo';

type Values = (number | undefined)[];

/** The glyphs from `first` to `last`, with values for each in turn or the same for all. */
interface Span {
  first: number;
  last: number;
  values: Values;
  each: boolean;
}

/** The measures of a composite font's glyphs by their numbers (ISO 32000-1, 9.7.4.3). */
export function readCidMetrics(cidFont: PDFDict | undefined, vertical: boolean) {
  const widthsOf = readTable(listAt(cidFont, 'W') ?? [], 1);
  const usualWidth = numberAt(cidFont, 'DW') ?? 1000;
  const verticalsOf = readTable(listAt(cidFont, 'W2') ?? [], 3);
  const usualAdvance = numbersAt(cidFont, 'DW2')?.[1] ?? -1000;

  return (cid: number): Pick<DecodedGlyph, 'width' | 'vertical'> => {
    const [width = usualWidth] = widthsOf(cid);
    const [advance = usualAdvance, left = width / 2] = verticalsOf(cid);
    return { width, vertical: vertical ? { advance, left } : undefined };
  };
}

/** A table of `count` values for each glyph, in which a later entry replaces an earlier one. */
function readTable(items: readonly (PDFObject | undefined)[], count: number): (cid: number) => Values {
  const spans: Span[] = [];
  for (let at = 0; at < items.length; ) {
    const first = asNumber(items[at]);
    if (first === undefined) break;
    const list = asList(items[at + 1])?.map(asNumber);
    if (list) {
      spans.push({ first, last: first + Math.ceil(list.length / count) - 1, values: list, each: true });
      at += 2;
    } else {
      const values = items.slice(at + 2, at + 2 + count).map(asNumber);
      spans.push({ first, last: asNumber(items[at + 1]) ?? first, values, each: false });
      at += 2 + count;
    }
  }

  /** Fonts of Chinese or Japanese list thousands: each glyph is only looked for among those of its block of 256. */
  const blocks = new Map<number, Span[]>();
  function spansNear(cid: number) {
    const block = cid >> 8;
    const start = block << 8;
    const near = blocks.get(block) ?? spans.filter(({ first, last }) => first < start + 256 && last >= start);
    blocks.set(block, near);
    return near;
  }

  return cid => {
    const span = spansNear(cid).findLast(({ first, last }) => cid >= first && cid <= last);
    const start = span?.each ? (cid - span.first) * count : 0;
    return span?.values.slice(start, start + count) ?? [];
  };
}
