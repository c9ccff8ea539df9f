import { expect, test } from 'vitest';
import { joinColumns } from './joinColumns';

test.each([
  ['a year below the code of a field is its answer', '24e.', 3],
  ['a year below the name of a group names a column', 'Budget', 2],
])('%s', (_, above, count) => {
  const text = (text: string, left: number) => ({ text, left, right: left + 15 });
  const rows = [[text(above, 232)], [text('24f.', 397)], [text('2022', 232)], [text('25.', 39)]];
  const columns = joinColumns(
    [39, 232, 397].map(left => ({ left, right: left + 15 })),
    rows,
  );
  expect(columns).toHaveLength(count);
});
