import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFrame } from './pageFrame';

const column = (x: number, lines: number) =>
  `BT /F 10 Tf 12 TL ${x} 600 Td ${"(le texte qui continue dans sa colonne) ' ".repeat(lines)} ET`;

test.each([
  ['Gazette - page 1 sur 2', ['Gazette - page 1 sur 2']],
  ['- 3 -', ['- 3 -']],
  ['Dublin, 15 - 20 juin, 9 / 6', []],
  ['Mairie - 14, rue Haute', []],
])('of a page that stands alone, with %j at its foot, other pages take over %j', (foot, expected) => {
  const page = pageWith(`${column(50, 40)} ${column(320, 46)} BT /F 10 Tf 50 60 Td (${foot}) Tj ET`);
  const blocks = textBlocks(readPageText(page));
  const { texts } = pageFrame({ blocks, drawings: [] }, { view: [0, 0, 595, 842], rotation: 0 }, []);
  expect(blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual(expected);
});
