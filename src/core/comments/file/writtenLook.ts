import { compact } from '../../../shared/compact';
import { colorOfHex, type Rgb } from '../../geometry/color';
import { numberAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { standardFamily } from '../../pdfFonts/fontFacts';
import type { TextAlign } from '../../textStyle/textStyle';
import type { CommentFont } from '../annotation';
import { fontOf, parseDefaultAppearance } from './defaultAppearance';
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

/** `defaultAppearance` alone. */
function defaultLook(defaultAppearance: string): WrittenLook {
  const { font, size, color = [0, 0, 0] } = parseDefaultAppearance(defaultAppearance);
  return compact({ fontSize: size || 12, color, borderColor: color, font });
}

/** /DA, /DS, /RC and /Q; empty for none. */
interface SaidLook {
  defaultAppearance: string;
  defaultStyle: string;
  richText: string;
  align?: TextAlign;
}

export const writtenLook = (dict: PDFDict) =>
  lookOf({
    defaultAppearance: textAt(dict, 'DA') ?? '',
    defaultStyle: textAt(dict, 'DS') ?? '',
    richText: richTextOf(dict),
    align: ([undefined, 'center', 'right'] as const)[numberAt(dict, 'Q') ?? 0],
  });

/**
 * With the styles of the text itself, which programs show before those of /DS, and these before /DA: for some of them
 * that holds the colour of the frame, and any font.
 */
export function lookOf({ defaultAppearance, defaultStyle, richText, align }: SaidLook): WrittenLook {
  const look = defaultLook(defaultAppearance);
  const styles = `${defaultStyle};${firstStyles(richText)}`;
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
    align: (['center', 'right', 'justify'] as const).find(side => side === said.get('text-align')) ?? align,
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
