import { compact } from '../../../shared/compact';
import { colorOfHex, type Rgb } from '../../document/color';
import type { TextAlign } from '../../objects/textStyle';
import { numberAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { standardFamily } from '../../pdfFonts/fontFacts';
import type { CommentFont } from '../annotation';
import { richTextOf } from './entryValues';

/** What an annotation's entries say of the text that it shows. */
export interface WrittenLook {
  fontSize: number;
  color: Rgb;
  /** Of its frame. */
  borderColor: Rgb;
  font?: CommentFont;
  align?: TextAlign;
}

/** Of text from a stranger, in which no search may go on for long. */
const POINTS = /(?:^|\s)([\d.]{1,9})pt/;

/** What forms call the standard fonts: "Helv", "TiBo", "CoBO". */
const SHORT_NAMES = { He: 'helvetica', Ti: 'times', Co: 'courier' } as const;
const SHORT_NAME = /^(He|Ti|Co)(lv|Ro|ur|B?[OI]|Bo|Ob|It)$/;

/** Nothing for what is usual. */
function fontOf(family: CommentFont['family'], bold: boolean, italic: boolean): CommentFont | undefined {
  const isUsual = family === 'helvetica' && !bold && !italic;
  return isUsual ? undefined : { family, ...(bold && { bold }), ...(italic && { italic }) };
}

function fontNamed(name: string) {
  const [, family, style = ''] = SHORT_NAME.exec(name) ?? [];
  if (family) return fontOf(SHORT_NAMES[family as 'He'], style.startsWith('B'), /^B?[OI]/.test(style));
  return fontOf(standardFamily(name, 0), /bold/i.test(name), /italic|oblique/i.test(name));
}

/** /DA alone. */
function defaultLook(dict: PDFDict): WrittenLook {
  const words = (textAt(dict, 'DA') ?? '').replaceAll('/', ' /').split(/\s+/);
  /** What stands before the first of these operators. */
  const before = (operator: string, count: number) => {
    const at = words.indexOf(operator);
    return at < count ? undefined : words.slice(at - count, at);
  };
  const [name = '', size] = before('Tf', 2) ?? [];
  const [red = 0, green = red, blue = red] = (before('rg', 3) ?? before('g', 1) ?? []).map(part => Number(part) || 0);
  const color: Rgb = [red, green, blue];
  return compact({
    fontSize: Number(size) > 0 ? Number(size) : 12,
    color,
    borderColor: color,
    font: fontNamed(name.slice(1)),
  });
}

/**
 * With the styles of the text itself, which programs show before those of /DS, and these before /DA: for some of them
 * that holds the colour of the frame, and any font.
 */
export function writtenLook(dict: PDFDict): WrittenLook {
  const look = defaultLook(dict);
  const richText = richTextOf(dict);
  const styles = `${textAt(dict, 'DS') ?? ''};${firstStyles(richText)}`;
  const said = new Map(styles === ';' ? [] : declarations(styles));
  const { font = '', 'font-size': size = font, 'font-family': family = font } = Object.fromEntries(said);
  const weight = `${font} ${said.get('font-weight')} ${said.get('font-style')}`;
  // What is bold in a rich text is so by its runs.
  const isBold = !richText && /bold|[6-9]00/.test(weight);
  const isItalic = !richText && /italic|oblique/.test(weight);
  return compact({
    ...look,
    fontSize: Number(POINTS.exec(size)?.[1]) || look.fontSize,
    color: colorOfHex(said.get('color') ?? '') ?? look.color,
    font: family ? fontOf(standardFamily(family, 0), isBold, isItalic) : look.font,
    align:
      (['center', 'right', 'justify'] as const).find(side => side === said.get('text-align')) ??
      ([undefined, 'center', 'right'] as const)[numberAt(dict, 'Q') ?? 0],
  });
}

/** Of two for one property, the later one holds. */
const declarations = (style: string) =>
  style.split(';').map((declaration): [string, string] => {
    const colon = declaration.indexOf(':');
    return [
      declaration.slice(0, colon).trim().toLowerCase(),
      declaration
        .slice(colon + 1)
        .trim()
        .toLowerCase(),
    ];
  });

/** Of all elements around the first character of a rich text. A raised or lowered one has a size of its own. */
function firstStyles(xhtml: string) {
  const start = />\s*[^<\s]/.exec(xhtml)?.index ?? 0;
  const styles = Array.from(xhtml.slice(0, start + 1).matchAll(/\sstyle="([^"]*)"/g), ([, style = '']) => style);
  return styles.filter(style => !/vertical-align:\s*[^\sb]/.test(style)).join(';');
}
