import { joinBytes } from '../../../shared/joinBytes';
import { bigEndian16, TRUETYPE_VERSION, writeSfnt } from '../../pdfFonts/sfnt';

const UNITS_PER_EM = 1000;

/** The heights are above the baseline, the widths those of its glyphs, all in thousandths of the size. */
interface Metrics {
  ascent: number;
  descent: number;
  widths: readonly number[];
}

/** A TrueType program whose glyphs take up room, and show nothing (ISO 14496-22). */
export function fontWithoutOutlines({ ascent, descent, widths }: Metrics): Uint8Array {
  const none = (count: number) => Array.from<number>({ length: count }).fill(0);
  const below = descent & 0xffff;
  const widest = widths.reduce((a, b) => Math.max(a, b), 0);
  const tables: [tag: string, values: number[]][] = [
    ['glyf', [0, 0]],
    // Version, revision, checksum, magic number, flags, units, dates, bounds, style, smallest size, direction, format.
    ['head', [1, 0, 1, 0, 0, 0, 0x5f0f, 0x3cf5, 0, UNITS_PER_EM, ...none(8), 0, below, widest, ascent, 0, 8, 2, 0, 0]],
    ['hhea', [1, 0, ascent, below, 0, widest, ...none(11), widths.length]],
    ['hmtx', widths.flatMap(width => [width, 0])],
    ['loca', none(widths.length + 1)],
    ['maxp', [1, 0, widths.length, ...none(4), 2, ...none(8)]],
  ];
  const parts = tables.map(([, values]) => bigEndian16(values));
  let end = 0;
  const records = tables.map(([tag, values]) => {
    end += 2 * values.length;
    return { tag, checksum: 0, offset: end - 2 * values.length, length: 2 * values.length };
  });
  return writeSfnt(TRUETYPE_VERSION, joinBytes(parts), records);
}
