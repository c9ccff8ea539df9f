import { expect, test } from 'vitest';
import { DEFAULT_WATERMARK } from './watermark';
import {
  addItem,
  changeItem,
  misreadItem,
  pagesOf,
  removeItem,
  replaceItem,
  settingsOf,
  unfinishedItem,
  type WatermarkDraft,
  watermarkDraft,
} from './watermarkDraft';

const image = { format: 'png', base64: 'AAAA', width: 1, height: 1 } as const;
const text = (text: string) => ({ ...DEFAULT_WATERMARK, text });
const shown = ({ items }: WatermarkDraft) =>
  items.map(({ settings }) => (settings.kind === 'image' ? 'image' : settings.text)).join(' ');

test('a set is edited and given back; a picture that comes too late is dropped', () => {
  const set = { ...text('A'), extra: [text('B')] };
  const begun = watermarkDraft(set);
  expect(settingsOf(begun)).toEqual(set);

  const added = addItem(begun);
  expect([shown(added), unfinishedItem(added)?.id]).toEqual(['A B image', added.current]);
  const removed = removeItem(added);
  expect(changeItem(removed, added.current, { image })).toEqual(removed);
  expect(shown(addItem(addItem(removed)))).toBe('A B image CONFIDENTIEL');
  expect(settingsOf(removeItem(removed))).toEqual(text('B'));
});

test('a saved set takes the place of one watermark', () => {
  const draft = replaceItem(watermarkDraft({ ...text('A'), extra: [text('B')] }), { ...text('C'), extra: [text('D')] });
  expect([shown(draft), new Set(draft.items.map(({ id }) => id)).size]).toEqual(['C D B', 3]);
});

test('pages that can’t be read stay as they were typed, and their watermark as it was', () => {
  const pages = { which: 'range', range: '3-', parity: 'all' } as const;
  const begun = watermarkDraft({ ...text('A'), extra: [text('B')] });
  const chosen = changeItem(begun, 1, { range: { from: 3, to: 0 } }, pages);
  const misread = changeItem(chosen, 1, {}, { ...pages, range: '3-2' });
  const renamed = changeItem(misread, 1, { text: 'C' });
  const [, other] = renamed.items;
  expect([misreadItem(chosen), misreadItem(renamed), other && pagesOf(other).range]).toEqual([undefined, other, '3-2']);
  expect(other?.settings).toEqual({ ...text('C'), range: { from: 3, to: 0 } });
});
