import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { latin1 } from '../../pdf/strings';
import { readPageText } from '../readPageText';
import { spliceContent } from './spliceContent';

test('a line stays where it is when those above it go, which had another leading', () => {
  const text = readPageText(pageWith("BT /F 10 Tf 9 99 Td 12 TL (a) ' (b) ' 20 TL (c) ' ET"));
  const lineBreaks = text.ops.flatMap(({ op }, index) => (op === "'" ? [[index, 'T*'] as const] : [])).slice(0, 2);
  const { data } = spliceContent(text, new Map(lineBreaks));
  const left = readPageText(pageWith(latin1(data))).runs;
  expect(left.map(({ cells, glyphs }) => [cells[0].text, ...glyphs[0].origin])).toEqual([['c', 9, 55]]);
});
