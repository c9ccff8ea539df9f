import { expect, test } from 'vitest';
import { DEFAULTS } from '../../../core/printing/settings/layoutSettings';
import { choiceOf, chosenPages, firstChoice, firstSettings, type PagesChoice } from './choiceOf';
import type { PrintOffer } from './printOffer';

const offer: PrintOffer = {
  title: 'a',
  pageCount: 12,
  currentPage: 4,
  selectedPages: [],
  view: null,
  zone: null,
  isZoneNew: false,
  hasFields: false,
  lowResolution: false,
};
const view = [0, 0.2, 1, 0.8] as const;
const zone = { page: 7, rect: [10, 20, 30, 40] as const };
const all: PagesChoice = { which: 'all', range: '', subset: 'all' };

test.each<[Partial<PrintOffer>, PagesChoice['which']]>([
  [{ selectedPages: [2] }, 'all'],
  [{ selectedPages: [2, 5] }, 'selection'],
  [{ selectedPages: [2, 5], zone, isZoneNew: true }, 'zone'],
  [{ zone }, 'all'],
])('with %j it opens on "%s"', (change, which) => {
  expect(firstChoice({ ...offer, ...change })).toEqual({ which, range: '1-12', subset: 'all' });
});

test.each<[Partial<PagesChoice>, string]>([
  [{ subset: 'even' }, '2 4 6 8 10 12'],
  [{ which: 'view' }, '4'],
  [{ which: 'zone' }, '7'],
  [{ which: 'selection', subset: 'odd' }, '5'],
  [{ which: 'range', range: '8, 1-3' }, '8 1 2 3'],
  [{ which: 'range', range: '2–5', subset: 'odd' }, '3 5'],
  [{ which: 'range', range: '13' }, ''],
])('%j prints the pages %s', (change, expected) => {
  expect(chosenPages({ ...all, ...change }, { ...offer, selectedPages: [2, 5], zone }).join(' ')).toBe(expected);
});

test('what is printed keeps to the rights of the document, and to the part that was chosen', () => {
  const settings = { ...DEFAULTS, dpi: 300, fieldsOnly: true };
  const shown = { ...offer, lowResolution: true, view, zone };
  const choose = (which: PagesChoice['which']) => choiceOf({ ...all, which }, settings, shown);
  expect(choose('view')).toMatchObject({
    pages: [4],
    dpi: 150,
    comments: false,
    fieldsOnly: true,
    area: { kind: 'view', rect: view },
  });
  expect([choose('zone').area, choose('current').area]).toEqual([{ kind: 'rect', rect: zone.rect }, undefined]);
});

test('"answers only", kept from a form, leaves no other document blank', () => {
  const kept = { ...DEFAULTS, fieldsOnly: true };
  const opened = [true, false].map(hasFields => firstSettings(kept, { ...offer, hasFields }).fieldsOnly);
  expect(opened).toEqual([true, false]);
});
