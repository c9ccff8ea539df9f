import type { HexColor } from '../../pages/exportPage';
import type { ParagraphBlock } from '../exportStructure';

interface Border {
  side: 'top' | 'left' | 'bottom' | 'right';
  color: HexColor;
  /** From the text, in points. */
  distance: number;
}

/** From a text to a line above or below it. */
const USUAL = 2;
/** Word draws no line further from its text, in points. */
export const FURTHEST = 31;

const SIDES = ['top', 'left', 'bottom', 'right'] as const;

/** The lines around a paragraph. A shade reaches as far as they do: it has some of its own colour. */
export function bordersOf({ box, shade, ruleAbove, ruleBelow, padding }: ParagraphBlock): Border[] {
  const around = box ?? (padding?.left === undefined ? undefined : shade);
  const colors = { top: around ?? ruleAbove, left: around, bottom: around ?? ruleBelow, right: around };
  return SIDES.flatMap(side => {
    const color = colors[side];
    const distance = Math.min(Math.max(0, padding?.[side] ?? USUAL), FURTHEST);
    return color ? [{ side, color, distance }] : [];
  });
}
