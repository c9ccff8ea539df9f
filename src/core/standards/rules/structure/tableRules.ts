import { rowWidths } from '../../../accessibility/tags/rowWidths';
import { readTableAttributes } from '../../../accessibility/tags/tableAttributes';
import { t } from '../../../i18n';
import { textAt } from '../../../pdf/objects';
import type { Inspection } from '../../inspection/inspection';
import { type Tag, tagsOf } from '../../inspection/tags';
import { type Rule, rulesOf } from '../rule';
import { shownList } from '../shownList';
import { pageNameOf } from './pageNames';

interface Table {
  tag: Tag;
  /** The cells of each. */
  rows: Tag[][];
}

const GROUPS = ['THead', 'TBody', 'TFoot'];
/** A damaged file may ask for more than any table has. */
const MOST_CELLS = 1000;

const tablesOf = (seen: Inspection): Table[] =>
  seen.once(tagsOf).all.flatMap(tag => {
    if (tag.type !== 'Table') return [];
    const kids = tag.kids.flatMap(kid => (GROUPS.includes(kid.type) ? kid.kids : [kid]));
    const rows = kids.filter(({ type }) => type === 'TR');
    return [{ tag, rows: rows.map(row => row.kids.filter(({ type }) => type === 'TH' || type === 'TD')) }];
  });

/** Whether the header cells of each cell can be told: by their scope, or because the cells name them. */
function hasClearHeaders({ rows }: Table) {
  const cells = rows.flat();
  const headers = cells.filter(({ type }) => type === 'TH');
  if (headers.every(({ element }) => readTableAttributes(element)?.scope)) return true;
  const ids = new Set(headers.flatMap(({ element }) => textAt(element, 'ID') ?? []));
  return cells.every(({ type, element }) => {
    const named = readTableAttributes(element)?.headers ?? [];
    return type === 'TH' || (named.length > 0 && named.every(id => ids.has(id)));
  });
}

function isRegular({ rows }: Table) {
  const spanOf = (cells = 1) => Math.min(Math.max(Math.round(cells), 1), MOST_CELLS);
  const widths = rowWidths(
    rows.map(cells =>
      cells.map(({ element }) => {
        const { rowSpan, colSpan } = readTableAttributes(element) ?? {};
        return { rowSpan: spanOf(rowSpan), colSpan: spanOf(colSpan) };
      }),
    ),
  );
  return widths.every(width => width === widths[0]);
}

const nameOf = ({ tag }: Table) => pageNameOf(tag);

const rules: readonly Rule<Table>[] = [
  {
    line: 'tables',
    asked: { 'UA-1': '7.5' },
    isKept: hasClearHeaders,
    nameOf,
    says: (names, { length: n }) =>
      t(
        '{n} {n|tableau|tableaux} dont les en-têtes ne disent pas à quelles cellules ils se rapportent, page(s) {pages}.',
        {
          n,
          pages: shownList(names),
        },
      ),
  },
  {
    line: 'tableRegular',
    asked: { 'UA-1': '7.2' },
    isKept: isRegular,
    nameOf,
    says: (names, { length: n }) =>
      t('{n} {n|tableau|tableaux} dont les lignes n’ont pas le même nombre de cellules, page(s) {pages}.', {
        n,
        pages: shownList(names),
      }),
  },
];

export const tableRules = rulesOf(tablesOf, rules);
