import { expect, test } from 'vitest';
import type { CompareOutcome, Difference } from '../difference';
import { compareReport } from './compareReport';

const on = (page: number) => [{ page, rects: [] }];
const DIFFERENCES: Difference[] = [
  { kind: 'changed', older: on(2), newer: on(2), before: 'chat', after: 'chien' },
  { kind: 'removed', older: on(5), newer: [], before: 'tout', after: '', wholePage: true },
  { kind: 'format', older: on(6), newer: on(5), before: 'mot (Arial 12 pt)', after: 'mot (Arial 14 pt)' },
];
const OUTCOME: CompareOutcome = {
  differences: DIFFERENCES,
  pairs: Array.from({ length: 7 }, (_, page) => ({
    older: page,
    newer: page === 5 ? null : page > 5 ? page - 1 : page,
    status: page === 5 ? 'removed' : 'different',
    differences: page === 2 ? [0] : page > 4 ? [page - 4] : [],
  })),
  words: { added: 0, removed: 0, formatted: 0, identical: 0 },
  pageCount: { older: 7, newer: 6 },
  options: {},
};

test('the report names each difference with its pages, also a page that has gone', () => {
  const [title, date, ...lines] = compareReport(OUTCOME, 'b.pdf', 'a.pdf', 6).split('\r\n');
  expect([title, date]).toEqual(['Comparaison de documents — Ostrel PDF', expect.stringMatching(/^Date : \d/)]);
  expect(lines).toEqual([
    'Document ouvert : b.pdf (6 pages)',
    'Document de référence : a.pdf (7 pages)',
    '',
    '3 différence(s) : 0 ajout(s), 1 suppression(s), 1 modification(s). Dont 1 de mise en forme.',
    '',
    '[page 3, réf. page 3] Modifié : « chat » → « chien »',
    '[page 6, réf. page 6] Supprimé (page entière) : « tout »',
    '[page 6, réf. page 7] Mise en forme : « mot (Arial 12 pt) » → « mot (Arial 14 pt) »',
    '',
  ]);
  const repeated = { ...DIFFERENCES[0], older: [0, 1, 2, 5].flatMap(on), newer: [0, 1, 4].flatMap(on) } as Difference;
  expect(compareReport({ ...OUTCOME, differences: [repeated] }, 'b.pdf', 'a.pdf', 6)).toContain(
    '[page 1-2, 5, réf. page 1-3, 6] Modifié',
  );
  const turned = compareReport({ ...OUTCOME, options: { openIsOld: true } }, 'a.pdf', 'b.pdf', 7);
  expect(turned).toContain('Document ouvert (ancienne version) : a.pdf (7 pages)\r\n');
  expect(turned).toContain('Document de référence (nouvelle version) : b.pdf (6 pages)\r\n');
});
