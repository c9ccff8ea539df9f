import { expect, test } from 'vitest';
import type { Annotation, Common } from '../annotation';
import { arrangeAnnotations } from './arrange';

const common: Common = { id: '', author: '', created: '', modified: '', contents: '', color: [0, 0, 0], opacity: 1 };

test('what can be sized takes the width of the first, a mark moves to the middle of it', () => {
  const model: Annotation = { ...common, kind: 'rectangle', rect: [0, 0, 40, 10], width: 1 };
  const narrow: Annotation = { ...common, kind: 'line', from: [5, 20], to: [15, 30], width: 1 };
  const mark: Annotation = { ...common, kind: 'highlight', quads: [[100, 20, 120, 30]] };
  const arranged = arrangeAnnotations([model, narrow, mark], 'sameWidth');
  expect(arranged).toEqual([model, { ...narrow, to: [45, 30] }, { ...mark, quads: [[110, 20, 130, 30]] }]);
  expect(arranged[0]).toBe(model);
});
