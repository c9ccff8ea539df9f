import { describe, expect, test } from 'vitest';
import { applyMatrix, type Matrix, type Rect } from './geometry';
import {
  localFrame,
  pointFromViewFraction,
  rectAroundCenter,
  rectFromVisualBox,
  viewportTransform,
  visualSize,
  zoneAt,
} from './viewGeometry';

const VIEW: Rect = [100, 200, 300, 250];

// The viewports are those that the rendering engine gives for this view at scale 2.
describe.each<{ rotation: number; viewport: Matrix; frame: Matrix; width: number; height: number }>([
  { rotation: 0, viewport: [2, 0, 0, -2, -200, 500], frame: [1, 0, 0, 1, 100, 200], width: 200, height: 50 },
  { rotation: 90, viewport: [0, 2, 2, 0, -400, -200], frame: [0, 1, -1, 0, 300, 200], width: 50, height: 200 },
  { rotation: 180, viewport: [-2, 0, 0, 2, 600, -400], frame: [-1, 0, 0, -1, 300, 250], width: 200, height: 50 },
  { rotation: 270, viewport: [0, -2, -2, 0, 500, 600], frame: [0, -1, 1, 0, 100, 250], width: 50, height: 200 },
])('a page shown at $rotation°', ({ rotation, viewport, frame, width, height }) => {
  test('has the viewport of the rendering engine', () => {
    expect(viewportTransform(VIEW, 2, rotation)).toEqual(viewport);
  });

  test('has an upright frame of the size that is seen', () => {
    expect(localFrame(VIEW, rotation)).toEqual({ matrix: frame, width, height });
    expect(visualSize(VIEW, rotation)).toEqual({ width, height });
  });

  test('shows a fraction of its view at that fraction of its pixels', () => {
    const point = pointFromViewFraction(0.25, 0.125, VIEW, rotation);
    expect(applyMatrix(viewport, point)).toEqual([width / 2, height / 4]);
  });

  test('is covered by a box of its size, from its corner or around its centre', () => {
    const topLeft = pointFromViewFraction(0, 0, VIEW, rotation);
    expect(rectFromVisualBox(topLeft, width, height, rotation)).toEqual(VIEW);
    expect(rectAroundCenter([200, 225], width, height, rotation)).toEqual(VIEW);
  });
});

test.each([
  [-90, 270],
  [450, 90],
  [-360, 0],
  [45, 0],
])('a rotation of %d° counts as %d°', (rotation, same) => {
  expect(viewportTransform(VIEW, 1, rotation)).toEqual(viewportTransform(VIEW, 1, same));
});

const A4: Rect = [0, 0, 595, 842];

test.each<[string, [number, number], width: number, rotation: number, view: Rect, zone: Rect]>([
  ['around the point', [300, 400], 170, 0, A4, [215, 355, 385, 445]],
  ['moved off the left edge', [20, 400], 170, 0, A4, [0, 355, 170, 445]],
  ['moved off the corner', [590, 840], 170, 0, A4, [425, 752, 595, 842]],
  ['on its side on a turned page', [300, 400], 170, 90, A4, [255, 315, 345, 485]],
  ['within a cropped page', [110, 400], 170, 270, [100, 0, 500, 842], [100, 315, 190, 485]],
  ['in the middle where it is too wide', [20, 400], 700, 0, A4, [-52.5, 355, 647.5, 445]],
])('a box lies %s', (_, point, width, rotation, view, zone) => {
  expect(zoneAt(point, { width, height: 90 }, rotation, view)).toEqual(zone);
});
