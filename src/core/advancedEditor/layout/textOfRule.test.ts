import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { extentsAt } from './pushes';
import { textOfRule } from './textOfRule';

const textAt = (key: string, bbox: Rect) => ({ key, fontSize: 10, ...extentsAt(bbox, 0) });
const TEXTS = [
  textAt('heading', [100, 700, 200, 710]),
  textAt('paragraph', [100, 640, 400, 680]),
  textAt('upper cell', [100, 600, 200, 610]),
  textAt('upper amount', [300, 600, 400, 610]),
  textAt('lower cell', [100, 580, 200, 590]),
  textAt('lower amount', [300, 580, 400, 590]),
  textAt('left column', [100, 400, 200, 500]),
  textAt('right column', [220, 400, 320, 500]),
  textAt('name', [100, 300, 200, 310]),
];

test.each<[string, Rect, ReturnType<typeof textOfRule>]>([
  ['under a heading', [100, 696, 400, 697], { key: 'heading' }],
  ['over a name', [100, 316, 200, 317], { key: 'name' }],
  ['between two rows', [100, 594.5, 400, 595.5], { key: 'lower cell', rowAbove: 'upper cell' }],
  ['beside a paragraph', [90, 638, 92, 682], { key: 'paragraph' }],
  ['between two columns', [209, 400, 210, 500], undefined],
])('a line %s', (_, rect, text) => {
  const drawing = { rect, images: [], shapes: [{ rect, color: [0, 0, 0] as const, opacity: 1 }] };
  expect(textOfRule(drawing, { inside: new Set() }, TEXTS, 0)).toEqual(text);
});
