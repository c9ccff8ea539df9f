/** In shares of the font size above the baseline, and how much of the width is free on each side. */
export interface LetterShape {
  below: number;
  above: number;
  side: number;
}

/** How signs lie in nearly all fonts. Letters are told by their parts. */
const SIGNS: readonly (readonly [signs: string, below: number, above: number, side: number])[] = [
  ['.…', 0, 0.11, 0.2],
  [',‚„', -0.15, 0.11, 0.25],
  [';', -0.14, 0.5, 0.25],
  [':', 0, 0.5, 0.3],
  ['!', 0, 0.7, 0.3],
  ['\'"’‘“”*°²³¹ªº™^`´¨ˆ˜', 0.42, 0.71, 0.15],
  ['-\xad\u2010\u2011–—~·•∙−', 0.2, 0.35, 0.08],
  ['«»‹›+=<>±×÷', 0.08, 0.52, 0.08],
  ['_', -0.2, -0.08, 0],
  ['()[]{}|', -0.2, 0.72, 0.2],
  ['@$§', -0.1, 0.72, 0.08],
];
const SIGN_SHAPES = new Map(
  SIGNS.flatMap(([signs, below, above, side]) => Array.from(signs, sign => [sign, { below, above, side }] as const)),
);
const ASCENDING = /[bdfhijkltßðþβδζθλξφψбђћєіїјф]/;
const DESCENDING = /[gjpqyþµβγζημξρςφχψруфцщџ]/;
/** Accents above the letter, and those below it. */
const RAISED_MARK = /[\u0300-\u0315\u031a\u033d-\u0344]/;
const LOWERED_MARK = /[\u0316-\u0319\u031c-\u0333]/;

const shapes = new Map<string, LetterShape | undefined>();

/** Undefined for scripts whose letters fill their box, and when nothing tells what is drawn. */
export function letterShape(text: string): LetterShape | undefined {
  if (!shapes.has(text)) shapes.set(text, SIGN_SHAPES.get(text) ?? shapeByParts(text.normalize('NFD')));
  return shapes.get(text);
}

function shapeByParts(text: string): LetterShape | undefined {
  if (!/^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{M}\d%&#?/\\€£µ]+$/u.test(text)) return undefined;
  const isSmall = /^[\p{Ll}\p{M}]+$/u.test(text) && !ASCENDING.test(text);
  const accent = RAISED_MARK.test(text) ? 0.2 : 0;
  const isDeep = DESCENDING.test(text) || LOWERED_MARK.test(text);
  return { below: isDeep ? -0.21 : 0, above: (isSmall ? 0.52 : 0.7) + accent, side: 0.08 };
}

/** Letters of which nothing is known fill their box. */
const FULL = { above: 0.86, below: -0.1 };

/** How far some letters reach together from their baseline. */
export function reachOf(text: string): Pick<LetterShape, 'above' | 'below'> {
  const shapes = Array.from(text, letter => letterShape(letter) ?? FULL);
  return {
    above: Math.max(...shapes.map(shape => shape.above)),
    below: Math.min(...shapes.map(shape => shape.below)),
  };
}
