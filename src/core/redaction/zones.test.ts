import { expect, test } from 'vitest';
import { type PageRef, pagesFromSource } from '../document/pageRef';
import type { Rect } from '../geometry/geometry';
import {
  addRedactions,
  adoptForeignRedactions,
  changeZone,
  clearRedactions,
  foreignRedactionCount,
  removeRedaction,
} from './zones';

const BLANK = { ...(pagesFromSource('s', 1)[0] as PageRef), id: 'a' };
const zone = (at: number): Rect => [at, 0, at + 1, 1];
const NOTE = { author: 'Léa', created: '2026' };
const NO_NOTE = { author: '', created: '' };

test('texts, notes and looks stay with their zones, and go when none says anything', () => {
  const three = addRedactions(addRedactions([BLANK], 'a', [zone(0)], 'Secret'), 'a', [zone(1), zone(2)], '', NOTE);
  const styled = changeZone(three, 'a', 2, ({ note }) => ({
    note: { ...NOTE, ...note, subject: 'x' },
    look: { repeat: true },
  }));
  expect(styled[0]).toMatchObject({
    redactionTexts: ['Secret', '', ''],
    redactionNotes: [NO_NOTE, NOTE, { ...NOTE, subject: 'x' }],
    redactionLooks: [null, null, { repeat: true }],
  });

  const [left] = changeZone(removeRedaction(styled, 'a', 0), 'a', 1, () => ({ look: null }));
  expect(left).toStrictEqual({
    ...BLANK,
    redactions: [zone(1), zone(2)],
    redactionNotes: [NOTE, { ...NOTE, subject: 'x' }],
  });
  expect(clearRedactions(styled)).toStrictEqual([BLANK]);
  for (const index of [-1, 3]) expect(changeZone(styled, 'a', index, () => ({ text: 'x' }))[0]).toBe(styled[0]);
});

test("other programs' marks become zones one by one", () => {
  const foreignRedactions = [0, 1, 2].map(index => ({
    rects: [zone(index), zone(9)],
    text: `${index}`,
    look: null,
    note: NOTE,
    index,
  }));
  const second = adoptForeignRedactions([{ ...BLANK, foreignRedactions }], (_, rank) => rank === 1);
  expect(second[0]).toMatchObject({ redactions: [zone(1), zone(9)], redactionTexts: ['1', '1'] });
  expect(foreignRedactionCount(clearRedactions(second))).toBe(2);
  expect(adoptForeignRedactions(second)[0]).not.toHaveProperty('foreignRedactions');
});
