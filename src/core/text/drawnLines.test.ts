import { expect, test } from 'vitest';
import { pageWith } from '../../../test/fixtures/textPages';
import { drawnLines } from './drawnLines';
import { readPageText } from './readPageText';

test.each([
  ['a thin box', '10 20 50 1 re f', ['10 20.5 60 20.5 1']],
  [
    'a line as wide as its parameters say, in a space half as large',
    '.5 0 0 .5 0 0 cm /Wide gs 20 40 m 120 40 l S',
    ['10 20 60 20 2'],
  ],
  ['only what a clip leaves of it', '0 0 30 99 re W n 10 20 50 1 re f', ['10 20.5 30 20.5 1']],
  ['none that lies beside the clip', '0 0 30 9 re W n 10 20 50 1 re f', []],
  ['none where a slit shows the inside of a frame', '0 50 99 1 re W n 10 20 80 80 re S', []],
  ['none that is dashed', '[3] 0 d 10 20 m 60 20 l S', []],
])('the lines of a page: %s', (_, content, lines) => {
  const page = pageWith(content, { ExtGState: { Wide: { LW: 4 } } });
  const drawn = drawnLines(readPageText(page)).map(({ from, to, width }) => [...from, ...to, width].join(' '));
  expect(drawn).toEqual(lines);
});
