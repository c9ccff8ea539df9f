import { expect, test } from 'vitest';
import type { Rect } from '../../../../core/geometry/geometry';
import { findDrawnTables } from '../../../../core/tables/findDrawnTables';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { printedCellAt } from '../../textEditing/shownTables';
import { type SeenText, textAt } from './seenTexts';

/** Two columns and two rows. */
const RULES = [0, 50, 100].flatMap((x): Rect[] => [[x, 0, x + 0.5, 40]]);
const TABLES = findDrawnTables([...RULES, ...[0, 20, 40].map((y): Rect => [0, y, 100, y + 0.5])]);
const MOVE = { zone: [-5, -5, 105, 45] as const, by: [0, -10] as const };

test('a press in an empty cell means none of the texts beside it, also once the table has moved', () => {
  const text = { block: { key: 'jeudi', angle: 0, lineSpacing: 12 }, box: [52, 24, 90, 36] } as unknown as SeenText;
  const frame = { toLayer: [1, 0, 0, 1, 0, 0], toPage: [1, 0, 0, 1, 0, 0] } as unknown as PageFrame;
  const pressed = (x: number, page = {}) =>
    textAt([x, 30], [text], frame, point => printedCellAt(point, TABLES, page))?.block.key;
  expect([pressed(25), pressed(95), pressed(110)]).toEqual([undefined, 'jeudi', 'jeudi']);
  const cellAt = (page: object) => printedCellAt([25, 15], TABLES, page)?.map(Math.round);
  expect([cellAt({}), cellAt({ movedRules: [MOVE] }), cellAt({ erasedZones: [MOVE.zone] })]).toEqual([
    [0, 0, 50, 20],
    [0, 10, 50, 30],
    undefined,
  ]);
});
