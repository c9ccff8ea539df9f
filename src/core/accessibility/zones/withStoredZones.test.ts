import { expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../../document/extras';
import { pagesFromSource } from '../../document/pageRef';
import { setCellHeaders, setCellId } from './editGrid';
import type { ReadingZone } from './readingZone';
import { createTable } from './tableGrid';
import { withStoredZones } from './withStoredZones';

test('a file that joins a document twice brings tables whose cells are told apart', () => {
  const table = setCellHeaders(setCellId(createTable(2, 1), 0, 0, 'a'), 1, 0, ['a']);
  const stored: ReadingZone = { id: 'z', rect: [0, 0, 9, 9], type: 'Table', table };
  const pages = [...pagesFromSource('s1', 1), ...pagesFromSource('s2', 1)];
  const { extras } = withStoredZones({ pages, extras: EMPTY_EXTRAS }, () => new Map([[0, [stored]]]));

  const [first, second] = pages.map(({ id }) => extras.readingZones?.[id]?.[0]);
  expect(first).toEqual(stored);
  const id = second?.table?.cells[0]?.id;
  expect([second?.id === 'z', id === 'a']).toEqual([false, false]);
  expect(second?.table?.cells[1]?.headers).toEqual([id]);
});
