import { expect, test } from 'vitest';
import { IDENTITY } from '../../../geometry/geometry';
import type { Annotation } from '../../annotation';
import { layoutSheets, type SheetOptions, type SummarySheet } from './layoutSheets';
import { DEFAULT_SHEETS } from './sheetChoices';

const note = (y: number, contents: string): Annotation => ({
  id: contents,
  kind: 'note',
  at: [40, y],
  author: 'Zoé',
  created: '',
  modified: '',
  color: [1, 0, 0],
  opacity: 1,
  contents,
});

const layOut = (annotations: readonly Annotation[], more: Partial<SheetOptions> = {}) =>
  layoutSheets([{ number: 7, width: 600, height: 800, matrix: IDENTITY, annotations }], {
    ...DEFAULT_SHEETS,
    title: 'plan.pdf',
    ...more,
  });

const textsOf = ({ texts }: SummarySheet) =>
  texts.map(({ segments }) => segments.map(segment => segment.text).join(''));

/** More than one sheet has room for. */
const many = Array.from({ length: 40 }, (_, index) => note(790 - 5 * index, `texte ${index + 1}`));

test('a long list goes on, no comment begins at the very end of a sheet, and arrows lead where comments begin', () => {
  const [page, ...others] = layOut(many, { layout: 'connectors' }) as [SummarySheet, ...SummarySheet[]];
  expect(others).toHaveLength(2);
  expect(textsOf(others[0] as SummarySheet)[0]).toBe('plan.pdf — page 7 — 40 commentaire(s) (suite)');
  const begun = textsOf(page).filter(text => /^\d+\. Note/.test(text));
  expect(textsOf(page).at(-2)).toBe(`texte ${begun.length}`);
  expect([page.arrows.length, page.markers.length]).toEqual([begun.length, 40]);
  expect(others.flatMap(({ arrows }) => arrows)).toEqual([]);
  expect(layOut(many)[0]?.arrows).toEqual([]);
});

test('on facing sheets an arrow leaves one at the height where it enters the other', () => {
  const [page, list, ...rest] = layOut(many.slice(0, 3), { layout: 'facing', sheet: 'letter' });
  expect(rest).toEqual([]);
  expect(page).toMatchObject({ width: 612, height: 792 });
  const leaving = page?.arrows.map(({ to }) => to) ?? [];
  expect(leaving.map(([x]) => x)).toEqual([612, 612, 612]);
  expect(list?.arrows.map(({ from }) => from)).toEqual(leaving.map(([, y]) => [0, y]));
});

test('numbers of comments that lie on one another stay apart, and within the page', () => {
  const [sheet] = layOut([
    note(799, 'a'),
    note(799, 'b'),
    note(793, 'c'),
    { ...note(0, 'd'), at: [-90, 900] } as Annotation,
  ]);
  const [left = 0, bottom = 0, right = 0, top = 0] = sheet?.picture?.rect ?? [];
  const places = sheet?.markers.map(({ at }) => at) ?? [];
  for (const [index, [x, y]] of places.entries()) {
    expect(x >= left + 6 && x <= right - 6 && y >= bottom + 6 && y <= top - 6).toBe(true);
    for (const [otherX, otherY] of places.slice(0, index))
      expect(Math.hypot(x - otherX, y - otherY)).toBeGreaterThan(10);
  }
});

test('of a long title so much is left that the page is still named', () => {
  const title = `${'un très long nom de fichier '.repeat(9)}.pdf`;
  const [heading = ''] = textsOf(layOut([], { title })[0] as SummarySheet);
  expect(heading).toMatch(/^un très long nom .*… — page 7 — 0 commentaire\(s\)$/);
});
