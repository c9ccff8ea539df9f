import type { Point } from '../../geometry/geometry';
import { familyOfName } from '../../pdfFonts/familyOfName';
import type { TextBlock } from '../lines/textBlocks';
import type { ScanInfo } from './scanInfo';

/** A paragraph that was read from the picture of a page, as the text editor shows it. */
export interface ScanBlock {
  scan: ScanInfo;
  block: TextBlock;
}

const RIGHTWARDS: Point = [1, 0];

/** `text` has a line for each of those that were read. */
export function scanBlock(key: string, text: string, scan: ScanInfo): ScanBlock {
  const { lines, family, bold, italic, size, color, lineSpacing, align, direction = RIGHTWARDS } = scan;
  const texts = text.split('\n');
  const block: TextBlock = {
    key,
    runs: [key],
    text,
    flowText: text,
    spans: [],
    lines: lines.map(({ x, y, width }, at) => ({ text: texts[at] ?? '', origin: [x, y], width })),
    bbox: scan.erase,
    fontSize: size,
    angle: (Math.atan2(direction[1], direction[0]) * 180) / Math.PI,
    family: familyOfName(family),
    fontName: family,
    bold,
    italic,
    color,
    lineSpacing,
    align,
    mixed: lines.some(line => line.bold !== bold || line.size !== size),
  };
  return { scan, block };
}
