import type { TextStyle } from '../../textStyle/textStyle';
import { type DecorationStroke, underlineStrokes } from './paragraphLayout';

/** An underline or a strike-through where it is drawn, from the upper left corner of its frame, y downwards. */
export interface TextStroke {
  x: number;
  y: number;
  length: number;
  width: number;
  /** None for a solid one. */
  dash: readonly number[];
}

/** The lines under and through letters of a size, by their height above the baseline. */
export const decorationStrokes = (
  size: number,
  { underline, underlineStyle, strike }: Partial<Pick<TextStyle, 'underline' | 'underlineStyle' | 'strike'>>,
): DecorationStroke[] => [
  ...(underline ? underlineStrokes(underlineStyle, size, -0.12 * size) : []),
  ...(strike ? underlineStrokes('single', size, 0.28 * size) : []),
];
