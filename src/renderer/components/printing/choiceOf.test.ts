import { expect, test } from 'vitest';
import { DEFAULTS } from '../../../core/printing/settings/layoutSettings';
import { choiceOf, firstChoice, firstSettings, type PagesChoice, printedPages } from './choiceOf';
import type { PrintOffer } from './printOffer';

const offer: PrintOffer = {
  title: 'a',
  pageCount: 12,
  current: 4,
  selected: [],
  view: null,
  zone: null,
  isZoneNew: false,
  hasFields: false,
  lowResolution: false,
};
const view = [0, 0.2, 1, 0.8] as const;
const zone = { page: 7, rect: [10, 20, 30, 40] as const };
const all: PagesChoice = { which: 'all', range: '', parity: 'all' };

test.each<[Partial<PrintOffer>, PagesChoice['which']]>([
  [{ selected: [2] }, 'all'],
  [{ selected: [2, 5] }, 'selected'],
  [{ selected: [2, 5], zone, isZoneNew: true }, 'zone'],
  [{ zone }, 'all'],
])('with %j it opens on "%s"', (change, which) => {
  expect(firstChoice({ ...offer, ...change })).toEqual({ which, range: '1-12', parity: 'all' });
});

test.each<[Partial<PagesChoice>, string]>([
  [{ parity: 'even' }, '2 4 6 8 10 12'],
  [{ which: 'view' }, '4'],
  [{ which: 'zone' }, '7'],
  [{ which: 'selected', parity: 'odd' }, '5'],
  [{ which: 'range', range: '8, 1-3' }, '8 1 2 3'],
  [{ which: 'range', range: '2–5', parity: 'odd' }, '3 5'],
  [{ which: 'range', range: '13' }, ''],
])('%j prints the pages %s', (change, expected) => {
  expect(printedPages({ ...all, ...change }, { ...offer, selected: [2, 5], zone }).join(' ')).toBe(expected);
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
