import { expect, test } from 'vitest';
import { withBates } from '../decorations/bates';
import type { BatesCounter } from '../decorations/headerFooter';
import { jobRepeated } from './jobRepeated';

const job = (start: number, last: string) => ({ start, last, date: '' });
const jobs = new Map([
  ['', job(14, 'VEXA-000013')],
  ['Martin', job(31, 'VEXA-000030')],
  ['Durand', job(900, 'D-0899/24')],
  ['nothing was written', job(5000, '')],
]);

test.each<[string, Partial<BatesCounter>, string | undefined]>([
  ['from the first one', {}, 'Martin'],
  ['from the last one', { start: 30 }, 'Martin'],
  ['after the last one', { start: 31 }, undefined],
  ['with another prefix', { prefix: 'V-' }, undefined],
  ['with other digits', { digits: 4 }, undefined],
  ['with a suffix', { prefix: 'D-', digits: 4, suffix: '/24' }, 'Durand'],
])('numbers that an earlier job has given, %s', (_case, changed, plan) => {
  const settings = withBates(null);
  expect(jobRepeated({ ...settings, bates: { ...settings.bates, ...changed } }, jobs)?.[0]).toBe(plan);
});
