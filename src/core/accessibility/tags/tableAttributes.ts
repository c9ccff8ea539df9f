import { compact, unlessEmpty } from '../../../shared/compact';
import {
  asDict,
  asNumber,
  asText,
  deleteEntries,
  dictsAt,
  entriesOf,
  itemsAt,
  listAt,
  nameAt,
  numberAt,
  setEntries,
  setEntry,
  textAt,
} from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { hexText, textString } from '../../pdf/textString';
import type { TableAttributes } from './tagTree';

const SCOPES = ['Row', 'Column', 'Both'] as const;

const isOfTable = (attributes: PDFDict | undefined) => nameAt(attributes, 'O') === 'Table';

/** Nothing when the element has no attributes of a table, not even empty ones. */
export function readTableAttributes(element: PDFDict): TableAttributes | undefined {
  const attributes = dictsAt(element, 'A').find(isOfTable);
  if (!attributes) return undefined;
  const scope = nameAt(attributes, 'Scope');
  return compact({
    scope: SCOPES.find(known => known === scope),
    rowSpan: numberAt(attributes, 'RowSpan'),
    colSpan: numberAt(attributes, 'ColSpan'),
    headers: listAt(attributes, 'Headers')?.flatMap(id => asText(id) ?? []),
    summary: textAt(attributes, 'Summary'),
  });
}

/** What is not given goes; what else the element says of itself stays. */
export function writeTableAttributes(element: PDFDict, { scope, rowSpan, colSpan, headers, summary }: TableAttributes) {
  const { context } = element;
  const entries = itemsAt(element, 'A');
  const known = entries.findIndex(entry => isOfTable(asDict(context.lookup(entry))));
  const attributes = asDict(context.lookup(entries[known])) ?? context.obj({ O: 'Table' });

  // The cells are found by the bytes of their names.
  const written = listAt(attributes, 'Headers') ?? [];
  const ids = headers?.flatMap(id => id.trim() || []) ?? [];
  setEntries(attributes, {
    Scope: scope,
    RowSpan: spanOf(rowSpan),
    ColSpan: spanOf(colSpan),
    Headers: unlessEmpty(ids.map(id => written.find(old => asText(old) === id) ?? textString(id))),
    Summary: summary?.trim() ? hexText(summary.trim()) : undefined,
  });

  const isEmpty = entriesOf(attributes).length === 1;
  if (known < 0 && !isEmpty) entries.push(attributes);
  if (known >= 0 && isEmpty) {
    // A number after it is its revision.
    const hasRevision = asNumber(context.lookup(entries[known + 1])) !== undefined;
    entries.splice(known, hasRevision ? 2 : 1);
  }
  if (entries.every(entry => asNumber(context.lookup(entry)) !== undefined)) deleteEntries(element, 'A');
  else setEntry(element, 'A', entries.length === 1 ? entries[0] : entries);
}

const spanOf = (cells = 1) => (Math.round(cells) > 1 ? Math.round(cells) : undefined);
