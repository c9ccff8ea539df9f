// How a widget looks: what other readers draw it from (ISO 32000-1, 12.5.4, 12.5.6.19 and 12.7.3.3).

import { isNumber } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { formatName, formatOperand } from '../../content/writeContent';
import type { Rgb } from '../../geometry/color';
import { dictAt, ensureDict, type LiteralDict, nameAt, setEntries, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { byteString, textString } from '../../pdf/textString';
import { writtenStyle } from '../answers/answerStyle';
import { isBoxKind } from '../fieldKinds';
import { isSame } from '../fields/changedFeatures';
import { type CheckStyle, type FieldAppearance, type FormField, USUAL_BORDER } from '../fields/formField';
import type { Changed } from './fieldEntries';

const BUTTON_GREY: Rgb = [0.92, 0.92, 0.92];
const BLACK: Rgb = [0, 0, 0];

export const BORDERS = { solid: 'S', dashed: 'D', beveled: 'B', inset: 'I', underline: 'U' } as const;

/** In ZapfDingbats. */
export const SIGNS: Readonly<Record<CheckStyle, string>> = {
  check: '4',
  cross: '8',
  circle: 'l',
  star: 'H',
  diamond: 'u',
  square: 'n',
};

const FONTS = {
  Helvetica: { name: 'Helv', BaseFont: 'Helvetica', Encoding: 'WinAnsiEncoding' },
  Times: { name: 'TiRo', BaseFont: 'Times-Roman', Encoding: 'WinAnsiEncoding' },
  Courier: { name: 'Cour', BaseFont: 'Courier', Encoding: 'WinAnsiEncoding' },
  Signs: { name: 'ZaDb', BaseFont: 'ZapfDingbats', Encoding: undefined },
} as const;
export type FormFont = keyof typeof FONTS;

/** The name of a standard font in the resources of a form, which gets it if it has none. */
export function fontName(form: PDFDict, font: FormFont): string {
  const { name, BaseFont, Encoding } = FONTS[font];
  const fonts = ensureDict(ensureDict(form, 'DR'), 'Font');
  let free: string = name;
  const isOther = (known: PDFDict | undefined) => known && nameAt(known, 'BaseFont') !== BaseFont;
  for (let number = 2; isOther(dictAt(fonts, free)); number++) free = `${name}_${number}`;
  if (!dictAt(fonts, free))
    setEntry(
      fonts,
      free,
      form.context.register(form.context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont, Encoding })),
    );
  return free;
}

/** A dictionary of a widget that may be changed: files share them. */
export const ownDict = (widget: PDFDict, key: string): PDFDict =>
  dictAt(widget, key)?.clone(widget.context) ?? (widget.context.obj({}) as PDFDict);

/** Writes into one; what is undefined goes. */
export function changeOwn(widget: PDFDict, key: string, entries: LiteralDict) {
  if (Object.keys(entries).length === 0) return;
  const own = ownDict(widget, key);
  setEntries(own, entries);
  setEntry(widget, key, own.keys().length ? own : undefined);
}

/** Of a new field all is written, of one of the file only what differs. */
export function writeLookEntries(widget: PDFDict, form: PDFDict, record: FormField, changed: Changed) {
  const { kind, appearance = {}, read, label, checkStyle, turn, fontSize } = record;
  const before = read && (read.appearance ?? {});
  const differs = (...keys: readonly (keyof FieldAppearance)[]) =>
    !before || keys.some(key => !isSame(appearance[key], before[key]));
  const isSign = isBoxKind(kind);

  const { border = USUAL_BORDER, borderWidth = 1, borderStyle = 'solid', background } = appearance;
  const ground = kind === 'button' ? (background ?? BUTTON_GREY) : background;
  changeOwn(widget, 'MK', {
    ...(differs('border') && { BC: border ?? undefined }),
    ...(differs('background') && { BG: ground ?? undefined }),
    ...(changed.has('turn') && { R: turn }),
    ...(changed.has('label') && { CA: label === undefined ? undefined : textString(label) }),
    ...(changed.has('checkStyle') && { CA: byteString(latin1Bytes(SIGNS[checkStyle ?? 'check'])) }),
  });
  changeOwn(widget, 'BS', {
    ...(differs('border', 'borderWidth') && { W: border ? borderWidth : 0 }),
    ...(differs('borderStyle') && {
      S: BORDERS[borderStyle],
      D: borderStyle === 'dashed' ? [3, 2] : undefined,
    }),
  });

  const font = differs('font') ? (isSign ? 'Signs' : (appearance.font ?? 'Helvetica')) : undefined;
  const size = !read || changed.has('fontSize') ? (fontSize ?? 0) : undefined;
  const color = differs('textColor') ? (appearance.textColor ?? BLACK) : undefined;
  if (font || size !== undefined || color) writeStyle(widget, form, font && fontName(form, font), size, color);
}

/** What is undefined stays as it is written. */
function writeStyle(
  widget: PDFDict,
  form: PDFDict,
  font: string | undefined,
  size: number | undefined,
  color: Rgb | undefined,
) {
  const isNew = font !== undefined && size !== undefined && color;
  const written = isNew ? [] : parseContent(latin1Bytes(writtenStyle(widget, form)));
  const [ownFont, ownSize] = written.findLast(({ op }) => op === 'Tf')?.args ?? [];
  const ownColor = written.findLast(({ op }) => COLORS.includes(op));
  const others = written.filter(({ op }) => op !== 'Tf' && !COLORS.includes(op));
  const text = [
    font === undefined && ownFont ? formatOperand(ownFont) : formatName(font ?? fontName(form, 'Helvetica')),
    formatOperand(size ?? (isNumber(ownSize) ? ownSize : 0)),
    'Tf',
    ...(!color && ownColor
      ? [...ownColor.args.map(formatOperand), ownColor.op]
      : [...(color ?? BLACK).map(formatOperand), 'rg']),
    ...others.flatMap(({ args, op }) => [...args.map(formatOperand), op]),
  ];
  setEntry(widget, 'DA', byteString(latin1Bytes(text.join(' '))));
}

const COLORS = ['g', 'rg', 'k'];
