import { expect, test } from 'vitest';
import type { Rect, Screen } from '../shell/shell';
import {
  CASCADE,
  cascadeFrom,
  centeredIn,
  DEFAULT_SIZE,
  MIN_SIZE,
  placed,
  sideBySide,
  workAreaAt,
  workAreaOf,
} from './placement';

const rect = (x: number, y: number, width: number, height: number): Rect => ({ x, y, width, height });
const AREA = rect(0, 0, 1920, 1040);

test.each([
  [AREA, rect(280, 80, 1360, 880)],
  [rect(0, 0, 1280, 720), rect(0, 0, 1280, 720)],
])('a first window is centred in %o', (area, expected) => {
  expect(centeredIn(DEFAULT_SIZE, area)).toEqual(expected);
});

test.each([
  [rect(100, 100, 1200, 800), rect(128, 128, 1200, 800)],
  [rect(700, 100, 1200, 800), rect(0, 128, 1200, 800)],
  [rect(-500, 230, 2400, 800), rect(0, 0, 1920, 800)],
])('the window after %o', (from, expected) => {
  expect(cascadeFrom(from, AREA, CASCADE)).toEqual(expected);
});

test.each([
  ['under the pointer', rect(600, 300, 1200, 800), [100, 20], rect(500, 240, 1200, 800)],
  ['whole at the left edge', rect(50, 30, 1200, 800), [100, 20], rect(0, 10, 1200, 800)],
  ['no larger than the area', rect(1900, 1000, 2500, 800), [0, 0], rect(0, 240, 1920, 800)],
] as const)('a window is placed %s', (_where, { x, y, width, height }, [dx, dy], expected) => {
  expect(placed({ x, y }, { x: dx, y: dy }, { width, height }, AREA)).toEqual(expected);
});

test.each([
  [AREA, [rect(0, 0, 960, 1040), rect(960, 0, 960, 1040)]],
  [rect(10, 0, 1366, 728), [rect(10, 0, 683, 728), rect(693, 0, 683, 728)]],
  [rect(0, 0, 960, 500), [rect(0, 0, 500, 500), rect(460, 0, 500, 500)]],
])('two halves of %o, never smaller than a window can be', (area, expected) => {
  expect(sideBySide(area, MIN_SIZE)).toEqual(expected);
});

test('a window belongs to the screen that shows most of it, a point to the nearest one', () => {
  const screen = (x: number): Screen => {
    const bounds = rect(x, 0, 1920, 1080);
    return { bounds, workArea: bounds, primary: x === 0, scale: 1 };
  };
  const screens = [screen(0), screen(1920)];
  expect(workAreaOf(screens, rect(1500, 100, 1200, 800)).x).toBe(1920);
  expect(workAreaOf(screens, rect(5000, 100, 1200, 800)).x).toBe(1920);
  expect(workAreaAt(screens, { x: 1000, y: -50 }).x).toBe(0);
});
