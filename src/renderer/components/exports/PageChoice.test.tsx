import { expect, test } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { PageChoice } from './PageChoice';

test.each<[selected: number[], range: string | null, excluded: string, expected: string]>([
  [[2], null, '', '1,2,3,4'],
  [[2, 3], null, '', '2,3'],
  [[], '3, 1-2', '2', '3,1'],
  [[], '5-3', '', ''],
  [[], null, 'x', ''],
  [[], null, '1-4', ''],
])('with the pages %j selected, the range %s without %s gives %s', async (selected, range, excluded, expected) => {
  let pages: readonly number[] = [];
  const host = draw(
    playWindow().app,
    <PageChoice pageCount={4} selected={selected} onChange={next => (pages = next)} />,
  );
  const field = (label: string) => host.querySelector(`[aria-label="${label}"]`) as HTMLInputElement;
  if (range) await type(field('Étendue de pages'), range);
  await type(field('Pages exclues'), excluded);
  await expect.poll(() => pages.join()).toBe(expected);
});
