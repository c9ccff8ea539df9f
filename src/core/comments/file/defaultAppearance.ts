import { compact } from '../../../shared/compact';
import type { Rgb } from '../../geometry/color';
import { standardFamily } from '../../pdfFonts/fontFacts';
import type { CommentFont } from '../annotation';
import { rgbOf } from './entryValues';

/** What a text begins with (ISO 32000-1, 12.7.3.3). */
export interface DefaultAppearance {
  /** Absent for Helvetica. */
  font?: CommentFont;
  /** 0 for one that readers fit to its frame. */
  size?: number;
  color?: Rgb;
}

/** What forms call the standard fonts: "Helv", "TiBo", "CoBO". */
const SHORT_NAMES = { He: 'helvetica', Ti: 'times', Co: 'courier' } as const;
const SHORT_NAME = /^(He|Ti|Co)(lv|Ro|ur|B?[OI]|Bo|Ob|It)$/;

/** Of the operators that set a colour. */
const NUMBERS: Readonly<Record<string, number>> = { g: 1, rg: 3, k: 4 };

export function parseDefaultAppearance(text: string): DefaultAppearance {
  const words = text.replaceAll('/', ' /').split(/\s+/);
  const before = (at: number, count: number) => (at < count ? [] : words.slice(at - count, at));
  const [name = '', size = ''] = before(words.indexOf('Tf'), 2);
  const colorAt = words.findLastIndex(word => Object.hasOwn(NUMBERS, word));
  return compact({
    font: fontNamed(name.slice(1)),
    size: size && Number(size) >= 0 ? Number(size) : undefined,
    color: rgbOf(before(colorAt, NUMBERS[words[colorAt] ?? ''] ?? 0).map(Number)),
  });
}

function fontNamed(name: string) {
  const [, family, style = ''] = SHORT_NAME.exec(name) ?? [];
  if (family) return fontOf(SHORT_NAMES[family as 'He'], style.startsWith('B'), /^B?[OI]/.test(style));
  return fontOf(standardFamily(name, 0), /bold|black|heavy/i.test(name), /italic|oblique/i.test(name));
}

/** The font of a comment; nothing for the usual one. */
export function fontOf(family: CommentFont['family'], bold: boolean, italic: boolean): CommentFont | undefined {
  const isUsual = family === 'helvetica' && !bold && !italic;
  return isUsual ? undefined : { family, ...(bold && { bold }), ...(italic && { italic }) };
}
