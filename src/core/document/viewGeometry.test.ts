import { describe, expect, test } from 'vitest';
import { applyMatrix, type Matrix, type Rect } from './geometry';
import {
  localFrame,
  pointFromViewFraction,
  rectAroundCenter,
  rectFromVisualBox,
  viewportTransform,
  visualSize,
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
