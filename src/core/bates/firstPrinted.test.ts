import { expect, test } from 'vitest';
import { withBates } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { firstPrinted } from './firstPrinted';

const settings = withBates(null);
const footer = { left: '', center: '', right: 'Pièce {bates2}' };
const more = [{ prefix: 'P', start: 40, digits: 3 }];
const nothing = { header: { left: '', center: '', right: '' }, footer: { left: '', center: '', right: '' } };

test.each<[string, Partial<HeaderFooterSettings>, number[], string | undefined]>([
  ['usual settings', {}, [5], 'VEXA-000001'],
  ['covers without a number', { range: { from: 2, to: 0 } }, [1, 3], 'VEXA-000003'],
  ['another first page', { firstPage: nothing }, [5], 'VEXA-000002'],
  ['a further counter alone', { footer, batesMore: more }, [5], 'P040'],
  ['one that is not there', { footer }, [5], undefined],
  ['files that end before the first page with one', { range: { from: 9, to: 0 } }, [5, 8], undefined],
  ['a section with another text', { ...nothing, sections: [{ ...settings, start: 30 }] }, [40], 'VEXA-000030'],
])('the first number on a page, for %s', (_case, changed, pageCounts, first) => {
  expect(firstPrinted({ ...settings, ...changed }, pageCounts)?.number).toBe(first);
});
