import { expect, test } from 'vitest';
import { labelTexts } from '../document/pageLabels';
import { type LabelRow, rangesOfRows, rowsOfRanges } from './labelRows';

const pages = Array.from('abcdefgh', id => ({ id }));
const row = (page: number, style: string, start = 1): LabelRow => ({ page, style, prefix: '', start });

test('rows are put in order; the last on a page counts, and those beyond the document go', () => {
  const ranges = rangesOfRows([row(5, 'D', 0), row(1, 'A'), row(12, 'R'), row(1, 'r')], pages);
  expect(labelTexts(ranges, pages).join()).toBe('i,ii,iii,iv,1,2,3,4');
  expect(rowsOfRanges([...ranges, { pageId: 'gone', style: 'D', prefix: '', start: 1 }], pages)).toEqual([
    row(1, 'r'),
    row(5, 'D'),
  ]);
});
