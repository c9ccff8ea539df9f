import { expect, test } from 'vitest';
import type { AddedObject } from '../../addedObjects/addedObject';
import type { PageRef } from '../../document/pageRef';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { changeArrived, reachOf } from './arrivedTexts';
import { continuedObject, type LeavingText } from './continuation';

const GEOM = { view: [0, 0, 595, 842] as const, rotation: 0 };

test('in a table that has come from the page before, a text runs on within its cell', () => {
  const line = (start: number, end: number, top: number, width: number) => ({
    ...{ start, end, left: 100, width },
    ...{ top, baseline: top + 9, bottom: top + 12 },
  });
  const lines = [line(0, 16, 100, 72), line(17, 22, 112, 24)];
  const text = 'mille cinq cents\neuros';
  const of: LeavingText = { text, style: { ...DEFAULT_TEXT_STYLE, size: 10 }, spans: [], lines, width: 72 };
  const object = continuedObject({ page: 0, down: 0, aside: 0, lines, of }, GEOM, 'p1-0');
  const rules = [97, 180].map((x, at) => ({ kind: 'shape', id: `p1-t0-${at}`, rect: [x, 700, x + 0.5, 760] }));
  const page = { objects: [object, ...(rules as unknown as AddedObject[])] } as unknown as PageRef;
  const changed = changeArrived(object, reachOf(object, page, [], GEOM), GEOM, ({ text }) => ({
    text: text.replace('cinq cents euros', 'deux cents euros'),
  }));
  expect(changed.text).toBe('mille deux cents\neuros');
});
