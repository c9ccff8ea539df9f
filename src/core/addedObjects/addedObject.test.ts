import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { newObjectId, translateObject } from './addedObject';

test('ids have the form by which saved objects are known, and differ', () => {
  expect(newObjectId()).toMatch(/^opdf-obj-[\da-f-]{36}$/);
  expect(newObjectId()).not.toBe(newObjectId());
});

test('a moved object is a copy that keeps its other fields', () => {
  const object = Object.freeze({ id: 'a', rect: [10, 20, 30, 40] as Rect });
  expect(translateObject(object, 1, -2)).toEqual({ id: 'a', rect: [11, 18, 31, 38] });
});
