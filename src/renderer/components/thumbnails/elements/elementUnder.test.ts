import { expect, test } from 'vitest';
import { playWindow, restrict, showPages } from '../../../../../test/playWindow';
import type { AddedObject } from '../../../../core/addedObjects/addedObject';
import type { Annotation } from '../../../../core/comments/annotation';
import { invertMatrix, type Rect } from '../../../../core/geometry/geometry';
import { displayTransform, pageSize } from '../../../../core/geometry/pageSize';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { commentsUi } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { elementUnder } from './elementUnder';

const said = { author: '', created: '', modified: '', contents: '', color: [1, 0, 0], opacity: 1 } as const;
const mark = (id: string, quad: Rect): Annotation => ({ ...said, id, kind: 'highlight', quads: [quad] });
const written = (id: string, rect: Rect): AddedObject => ({
  id,
  kind: 'text',
  rect,
  rotation: 0,
  text: id,
  style: DEFAULT_TEXT_STYLE,
});

/** Alone on another page, it would be missing in its table. */
const CELL = written('ae-table-a1-0-0', [100, 100, 300, 104]);

/** A page of 600 × 800 points at a fifth of its size. */
function find(pixel: [number, number], change: (app: AppWindow) => void = () => {}) {
  const { app } = playWindow();
  const [page] = showPages(app, 1);
  change(app);
  const toLayer = displayTransform(pageSize([0, 0, 600, 800]), 0, 0.2);
  const frame = {
    page: {
      ...page,
      annotations: [mark('cover', [0, 0, 600, 800]), mark('mark', [100, 600, 300, 700])],
      objects: [written('below', [100, 600, 300, 700]), written('text', [100, 100, 300, 104]), CELL],
    },
    scale: 0.2,
    width: 120,
    height: 160,
    toLayer,
    toPage: invertMatrix(toLayer),
  } as unknown as PageFrame;
  return elementUnder(app, frame, pixel)?.value.id;
}

test.each<[string, [number, number], ((app: AppWindow) => void) | undefined, string | undefined]>([
  ['a comment', [40, 30], undefined, 'mark'],
  ['nothing where a comment covers the page', [100, 80], undefined, undefined],
  ['what lies below such a one', [40, 142], undefined, 'text'],
  ['what lies below hidden comments', [40, 30], app => app.set(commentsUi, { hidden: true }), 'below'],
  ['what lies below comments that must stay', [40, 30], app => restrict(app, { annotating: false }), 'below'],
  ['no text where the author forbids changes', [40, 142], app => restrict(app, { modifying: false }), undefined],
])('the pointer finds %s', (_, pixel, change, found) => {
  expect(find(pixel, change)).toBe(found);
});
