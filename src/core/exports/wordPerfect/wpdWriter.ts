import { joinBytes } from '../../../shared/joinBytes';
import { latin1Bytes } from '../../pdf/strings';
import { isPale, LINK_COLOR } from '../pages/windowsLook';
import type { Alignment, StyledRun } from '../structure/exportStructure';
import { attributes, BOLD, ITALIC, SCRIPTS, sizeAttribute, UNDERLINE } from './attributes';
import { u16, type WpdPacket, wpdGroup, zeros } from './wpdFile';
import { wpdText } from './wpdText';

const FALLBACK_FONT = 'Times New Roman';
const BLACK = '000000';
/** The number of a font is one byte. */
const MOST_FONTS = 256;

export const fontName = (name: string | undefined) =>
  (name ?? '')
    .replace(/[^ -~]/g, '')
    .trim()
    .slice(0, 40) || FALLBACK_FONT;

const ALIGNMENTS: Readonly<Record<Alignment, number>> = { justify: 1, center: 2, right: 3 };

/** The document area while it is written. */
export class WpdWriter {
  readonly area: Uint8Array[] = [];
  private readonly fonts: string[];
  private font = 0;
  private color = BLACK;
  private alignment = 0;

  constructor(
    private readonly documentSize: number,
    documentFont: string,
  ) {
    this.fonts = [documentFont];
  }

  write(...bytes: number[]) {
    this.area.push(Uint8Array.from(bytes));
  }

  run({ text, font, color, bold, italic, script, link, size: ownSize }: StyledRun, size: number) {
    if (!text) return;
    this.setFont(this.fontOf(fontName(font)));
    this.setColor(link ? LINK_COLOR : color);
    const [on, off] = attributes(
      sizeAttribute(ownSize ?? size, this.documentSize),
      bold && BOLD,
      italic && ITALIC,
      script && SCRIPTS[script],
      link && UNDERLINE,
    );
    this.area.push(on, wpdText(text), off);
  }

  /** Of the paragraphs that follow. */
  align(wanted: Alignment | undefined) {
    const alignment = wanted ? ALIGNMENTS[wanted] : 0;
    if (alignment === this.alignment) return;
    this.write(...wpdGroup(0xd0, 6, [this.alignment, alignment]));
    this.alignment = alignment;
  }

  /** As the next page begins. */
  reset() {
    this.setColor(BLACK);
    this.setFont(0);
  }

  private fontOf(name: string): number {
    const found = this.fonts.indexOf(name);
    if (found >= 0) return found;
    return this.fonts.length < MOST_FONTS ? this.fonts.push(name) - 1 : 0;
  }

  private setFont(font: number) {
    if (font === this.font) return;
    this.font = font;
    this.write(...wpdGroup(0xd1, 1, [...zeros(25), font, 0, 0, ...u16(this.wpdSize)]));
  }

  /** WordPerfect has no backgrounds: what is white on a dark one becomes black. */
  private setColor(wanted = BLACK) {
    const color = /^[\da-f]{6}$/i.test(wanted) && !isPale(wanted) ? wanted.toUpperCase() : BLACK;
    if (color === this.color) return;
    this.write(...wpdGroup(0xd1, 0, [...channels(this.color), ...channels(color)]));
    this.color = color;
  }

  private get wpdSize() {
    return Math.round(50 * this.documentSize);
  }

  /** The fonts, with what WordPerfect wants to find beside them. */
  packets(): WpdPacket[] {
    let nameAt = 0;
    const list = this.fonts.map(name => {
      const entry = [...zeros(18), ...u16(nameAt), ...zeros(27), ...u16(this.wpdSize), ...zeros(37)];
      nameAt += name.length + 1;
      return Uint8Array.from(entry);
    });
    return [
      { type: 6, data: Uint8Array.from(u16(8, 124, 120, 0)) },
      { type: 15, data: joinBytes(list) },
      { type: 7, data: latin1Bytes(this.fonts.map(name => `${name}\0`).join('')) },
      { type: 8, data: Uint8Array.from(u16(0)) },
    ];
  }
}

const channels = (color: string) => [0, 2, 4].map(at => Number.parseInt(color.slice(at, at + 2), 16));
