import type { Rgb } from '../geometry/color';

export type TextAlign = 'left' | 'center' | 'right' | 'justify';

/** The style of a text that the editor adds: a text object, a header, a watermark. Files keep it as JSON. */
export interface TextStyle {
  /** A standard family, or the name of an installed one. */
  family: string;
  /** In points, before a script makes it smaller. */
  size: number;
  bold: boolean;
  italic: boolean;
  color: Rgb;
  /** The distance between lines as a multiple of the size. */
  lineHeight?: number;
  /** Points added after each character. */
  charSpacing?: number;
  /** Horizontal scale in percent. */
  hScale?: number;
  align?: TextAlign;
  script?: 'super' | 'sub';
  underline?: boolean;
  underlineStyle?: 'single' | 'double' | 'thick' | 'dotted' | 'dashed';
  strike?: boolean;
  /** Without a colour of their own, outlined letters are hollow. */
  outline?: boolean;
  outlineColor?: Rgb;
}

export const DEFAULT_TEXT_STYLE: Readonly<TextStyle> = {
  family: 'helvetica',
  size: 12,
  bold: false,
  italic: false,
  color: [0, 0, 0],
};

/** What a part of a text can have of its own. The other keys belong to the whole frame. */
export const SPAN_KEYS = [
  'family',
  'size',
  'bold',
  'italic',
  'color',
  'underline',
  'strike',
  'underlineStyle',
  'script',
  'outline',
  'outlineColor',
  'charSpacing',
] as const satisfies readonly (keyof TextStyle)[];

/** A formatted part. Its offsets count in the whole text, line feeds included; `end` is not part of it. */
export interface TextSpan {
  start: number;
  end: number;
  /** What differs from the style of the object. */
  style: Partial<Pick<TextStyle, (typeof SPAN_KEYS)[number]>>;
}

/** Points between a text and each side of its frame. */
export const FRAME_PADDING = 2;

type ScriptStyle = Pick<TextStyle, 'size' | 'script'>;

/** The size that is drawn. */
export const shownSize = ({ size, script }: ScriptStyle) => (script ? size * 0.65 : size);

/** How far above the line's baseline the text stands, in points. */
export function scriptRise({ size, script }: ScriptStyle): number {
  if (script === 'super') return size * 0.35;
  return script === 'sub' ? size * -0.15 : 0;
}

export const textLineHeight = ({ lineHeight = 0 }: Pick<TextStyle, 'lineHeight'>) =>
  lineHeight > 0 ? lineHeight : 1.2;

/** Where a line begins, from the left side of its frame. */
export function lineStartIn(frameWidth: number, lineWidth: number, align: TextAlign | undefined): number {
  if (align === 'center') return (frameWidth - lineWidth) / 2;
  return align === 'right' ? frameWidth - FRAME_PADDING - lineWidth : FRAME_PADDING;
}
