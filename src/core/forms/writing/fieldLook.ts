// How a widget looks: what other readers draw it from (ISO 32000-1, 12.5.4, 12.5.6.19 and 12.7.3.3).
import { isNumber } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { formatName, formatOperand } from '../../content/writeContent';
import type { Rgb } from '../../document/color';
import { dictAt, ensureDict, nameAt, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { byteString, textString } from '../../pdf/textString';
import { writtenStyle } from '../answers/answerStyle';
import type { CheckStyle, FieldAppearance, FormField } from '../fields/formField';
import type { Changed } from './fieldEntries';

const GREY: Rgb = [0.45, 0.45, 0.45];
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

/** An entry of a widget that may be changed: files share them. */
export const ownDict = (widget: PDFDict, key: string): PDFDict =>
  dictAt(widget, key)?.clone(widget.context) ?? (widget.context.obj({}) as PDFDict);

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Of a new field all is written, of one of the file only what differs. */
export function writeLookEntries(widget: PDFDict, form: PDFDict, record: FormField, changed: Changed) {
  const { kind, appearance = {}, read, label, checkStyle, turn, fontSize } = record;
  const before = read && (read.appearance ?? {});
  const differs = (...keys: readonly (keyof FieldAppearance)[]) =>
    !before || keys.some(key => !isSame(appearance[key], before[key]));
  const isSign = kind === 'checkbox' || kind === 'radio';

  const frame = ownDict(widget, 'MK');
  const { border = GREY, background } = appearance;
  if (differs('border')) setEntry(frame, 'BC', border ?? undefined);
  if (differs('background'))
    setEntry(frame, 'BG', (kind === 'button' ? (background ?? BUTTON_GREY) : background) ?? undefined);
  if (changed.has('turn')) setEntry(frame, 'R', turn);
  if (changed.has('label')) setEntry(frame, 'CA', label === undefined ? undefined : textString(label));
  if (changed.has('checkStyle')) setEntry(frame, 'CA', byteString(latin1Bytes(SIGNS[checkStyle ?? 'check'])));
  setEntry(widget, 'MK', frame.keys().length ? frame : undefined);

  if (differs('border', 'borderWidth', 'borderStyle')) {
    const lines = ownDict(widget, 'BS');
    const { borderWidth = 1, borderStyle = 'solid' } = appearance;
    if (differs('border', 'borderWidth')) setEntry(lines, 'W', border ? borderWidth : 0);
    if (differs('borderStyle')) {
      setEntry(lines, 'S', BORDERS[borderStyle]);
      setEntry(lines, 'D', borderStyle === 'dashed' ? [3, 2] : undefined);
    }
    setEntry(widget, 'BS', lines);
  }

  const font = differs('font') ? fontName(form, isSign ? 'Signs' : (appearance.font ?? 'Helvetica')) : undefined;
  const size = !read || changed.has('fontSize') ? (fontSize ?? 0) : undefined;
  const color = differs('textColor') ? (appearance.textColor ?? BLACK) : undefined;
  if (font !== undefined || size !== undefined || color) writeStyle(widget, form, { font, size, color });
}

interface NewStyle {
  font: string | undefined;
  size: number | undefined;
  color: Rgb | undefined;
}

/** What stays undefined stays as it is written. */
function writeStyle(widget: PDFDict, form: PDFDict, { font, size, color }: NewStyle) {
  const written = parseContent(latin1Bytes(writtenStyle(widget, form)));
  const [ownFont, ownSize] = written.findLast(({ op }) => op === 'Tf')?.args ?? [];
  const ownColor = written.findLast(({ op }) => ['g', 'rg', 'k'].includes(op));
  const others = written.filter(({ op }) => !['Tf', 'g', 'rg', 'k'].includes(op));
  const text = [
    font || !ownFont ? formatName(font ?? fontName(form, 'Helvetica')) : formatOperand(ownFont),
    formatOperand(size ?? (isNumber(ownSize) ? ownSize : 0)),
    'Tf',
    ...(color || !ownColor
      ? [...(color ?? BLACK).map(formatOperand), 'rg']
      : [...ownColor.args.map(formatOperand), ownColor.op]),
    ...others.flatMap(({ args, op }) => [...args.map(formatOperand), op]),
  ];
  setEntry(widget, 'DA', byteString(latin1Bytes(text.join(' '))));
}
