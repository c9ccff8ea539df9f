import { strokeOf } from '../../../content/fill';
import { fillColor, operator } from '../../../content/writeContent';
import { familyOfName } from '../../../pdfFonts/familyOfName';
import { isStandardFamily } from '../../../pdfFonts/standardFonts';
import { overrideRise } from '../../../textStyle/editStyle';
import { isBlank } from '../../lines/cells';
import type { FragmentStyle } from '../../pageText';
import type { EditStyle } from '../textEdit';
import type { DocumentFonts, WantedFace, WordPart } from './documentFonts';
import { faceOf, type OwnFonts } from './ownFonts';
import { type Mark, type Pen, penOf } from './pen';

/** Text that is written for the first time. */
export interface Measured {
  text: string;
  /** From where it begins. */
  marks: Mark[];
  width: number;
  /** The letter in whose place it stands, which no font has. */
  missing?: string | undefined;
}

function newPen(style: FragmentStyle, edit: EditStyle): Pen {
  const pen = penOf(style);
  const scale = (edit.size ? edit.size / style.fs : 1) * (edit.script ? 0.65 : 1);
  pen.size *= scale;
  pen.tc += (edit.charSpacing ?? 0) / (pen.sx || 1);
  if (edit.hScale) {
    pen.tz = edit.hScale;
    if (!style.font.vertical) pen.th = edit.hScale / 100;
  }
  if (edit.bold === false) pen.shadows = undefined;
  return coloured(pen, edit);
}

/** What an edit changes without another width. */
export function coloured(pen: Pen, { color, outline, outlineColor }: EditStyle): Pen {
  const fill = color ? fillColor(color) : pen.fill;
  const shadows = color ? pen.shadows?.map(shadow => ({ ...shadow, fill })) : pen.shadows;
  if (outline === undefined) return { ...pen, fill, shadows };
  if (!outline) return { ...pen, fill, shadows, tr: 0 };
  const strokes = outlineColor ? operator('RG', ...outlineColor) : strokeOf(fill);
  const width = Math.max(0.3, Math.abs(pen.size * (pen.sx || 1)) * 0.04);
  return { ...pen, fill, shadows, tr: outlineColor ? 2 : 1, outline: { color: strokes, width } };
}

/** With the fonts of the page; undefined where they lack a letter. */
export function writeOnPage(text: string, style: FragmentStyle, edit: EditStyle, fonts: OwnFonts) {
  const changesFont = [edit.family, edit.fontName, edit.bold, edit.italic].some(value => value !== undefined);
  const own = changesFont ? (edit.family ? undefined : fonts.variantOf(style, edit)) : style;
  if (!own) return undefined;
  const letters: Measured[] = [];
  for (const character of text) {
    const found = fonts.encode(own, character);
    if (!found) return undefined;
    const { font } = found.style;
    const pen = newPen(found.style, edit);
    const shown = font.codeBytes(found.encoded.codes);
    let advance = 0;
    for (const { vertical, width } of font.decode(shown))
      advance += (((vertical?.advance ?? width) / 1000) * pen.size + pen.tc) * pen.th * pen.sx;
    // What a file gives no width was never meant to be shown.
    if (!found.encoded.widths.some(Boolean) && !/[\ufeff\p{M}]/u.test(character)) return undefined;
    const above = overrideRise(edit, style.fs);
    letters.push({ text: character, marks: [{ along: 0, above, pen, shown, advance }], width: advance });
  }
  return letters;
}

/** A whole word in a font that the page doesn't have, as wide as the old one would make it. */
export async function writeInNewFont(
  word: string,
  style: FragmentStyle,
  edit: EditStyle,
  fonts: OwnFonts,
  newFonts: DocumentFonts,
): Promise<Measured[]> {
  const parts = await newFonts.write(word, wantedFace(style, edit));
  const above = overrideRise(edit, style.fs);
  return parts.flatMap(part => {
    const pen = { ...newPen(style, edit), font: part.font };
    if (style.font.type3 || style.font.vertical) straighten(pen, style, edit);
    if (style.font.vertical) return inColumn(part, pen, style);
    const fit = edit.family ? 1 : fitOf(style, part, fonts);
    pen.tz *= fit;
    pen.th *= fit;
    const count = Array.from(part.text).length;
    const advance = (part.width * pen.size + pen.tc * count) * pen.th * pen.sx;
    const marks = [{ along: 0, above, pen, shown: part.text, advance }];
    return { text: part.text, marks, width: advance, missing: part.missing };
  });
}

function wantedFace(style: FragmentStyle, edit: EditStyle): WantedFace {
  const { name, bold, italic } = faceOf(style, edit);
  const { family, fontName } = edit;
  const like = fontName ? familyOfName(fontName) : style.font.family;
  return {
    families: family ? [family] : [name],
    like: family && isStandardFamily(family) ? family : like,
    // Beside a regular font, one of medium weight looks bold.
    bold: edit.bold ?? (bold || style.font.weight >= 500 || /medium/i.test(style.font.baseFont)),
    italic,
  };
}

/** A Type 3 font has units of its own, and may stand on its head. */
function straighten(pen: Pen, { u, n, fs, font }: FragmentStyle, edit: EditStyle) {
  const [right, up] = font.vertical ? [n, [-u[0], -u[1]] as const] : [u, n];
  pen.linear = [right[0], right[1], up[0], up[1]];
  pen.size = (edit.size ?? fs) * (edit.script ? 0.65 : 1);
  Object.assign(pen, { sx: 1, tz: 100, th: 1, tc: 0, ts: 0 });
}

function inColumn({ text, font, missing }: WordPart, pen: Pen, { fs }: FragmentStyle): Measured[] {
  return Array.from(text, character => {
    const mark = { along: 0.88 * fs, above: -0.5 * fs, pen: { ...pen, font, upright: true }, shown: character };
    return { text: character, marks: [{ ...mark, advance: fs }], width: fs, missing };
  });
}

const SAMPLE = 'aeinorstuldcmpAEINRSTL0123456789';

/** How much wider the letters of the old font are. */
function fitOf(style: FragmentStyle, part: WordPart, fonts: OwnFonts): number {
  const { size, sx, tz, fs, font } = style;
  const unit = font.type3 ? Math.abs((size * sx * tz) / 100 / fs) : 1;
  let [own, other, count] = [0, 0, 0];
  for (const character of part.text + SAMPLE) {
    const encoded = isBlank(character) ? undefined : fonts.encode(style, character)?.encoded;
    if (!encoded?.widths.some(Boolean)) continue;
    own += (encoded.widths.reduce((sum, width) => sum + width, 0) / 1000) * unit;
    other += part.widthOf(character);
    count++;
  }
  return count < 4 ? 1 : Math.min(1.2, Math.max(0.8, own / other));
}
