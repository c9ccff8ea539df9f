import { expect, test } from 'vitest';
import { applyMatrix, type Point, type Rect } from '../geometry/geometry';
import type { Overlay, OverlayLayer } from './overlays';
import { ALL_PAGES } from './pageRange';
import { modelPageFor, placeOverlay } from './placeOverlay';

const OVERLAY = { name: '', bytes: new Uint8Array(), pageCount: 2, pageIndex: 5, pageByPage: false, behind: true };
const IN_TURN = { pageByPage: true, range: { from: 3, to: 0 } };

test.each<[Partial<Overlay>, number[]]>([
  [{}, [1, 1, 1, 1, 1, 1]],
  [IN_TURN, [-1, -1, 0, 1, 1, 1]],
  [{ ...IN_TURN, once: true }, [-1, -1, 0, 1, -1, -1]],
  [{ ...IN_TURN, range: { from: 3, to: 5, parity: 'odd' } }, [-1, -1, 0, -1, 1, -1]],
])('%o lays these pages of a template on six pages', (settings, expected) => {
  const overlay = { ...OVERLAY, range: ALL_PAGES, ...settings };
  expect([1, 2, 3, 4, 5, 6].map(page => modelPageFor(overlay, page))).toEqual(expected);
});

const VIEW: Rect = [10, 20, 610, 820];
const LAYER: OverlayLayer = { name: '', offset: [0, 0], rotation: 0, opacity: 1, keepLayers: false };

// Where the bottom left corner of the template comes, and the end of its lower edge.
test.each<[string, Parameters<typeof placeOverlay>[0], [number, number], number, Point, Point]>([
  ['at the top, no larger', {}, [300, 400], 0, [160, 420], [460, 420]],
  ['reduced to the page', {}, [1200, 800], 0, [10, 420], [610, 420]],
  ['enlarged to the page', { fit: true }, [300, 200], 0, [10, 420], [610, 420]],
  ['along the top of a turned page', { position: 'tl' }, [300, 400], 90, [410, 20], [410, 320]],
  [
    'half as large, to the right',
    { position: 'mc', layer: { ...LAYER, scale: 50, offset: [25.4, 0] } },
    [300, 400],
    0,
    [307, 320],
    [457, 320],
  ],
  [
    'turned about its centre',
    { position: 'mc', layer: { ...LAYER, rotation: 90 } },
    [300, 400],
    0,
    [510, 270],
    [510, 570],
  ],
  ['as a layer never enlarged', { fit: true, position: 'bl', layer: LAYER }, [300, 200], 0, [10, 20], [310, 20]],
])('a template is laid %s', (_case, overlay, [width, height], rotation, corner, end) => {
  const matrix = placeOverlay(overlay, { width, height }, VIEW, rotation);
  const points = [applyMatrix(matrix, [0, 0]), applyMatrix(matrix, [width, 0])];
  expect(points.flat().map(value => Math.round(value * 1000) / 1000)).toEqual([...corner, ...end]);
});
