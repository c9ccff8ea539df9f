// Some of what was added to a page is its text for whoever reads it: tables that can be changed, what was typed into
// empty cells of printed ones, headers and footers, and what has come from the page before. Ids tell it, in files too.

import { newObjectId } from './addedObject';

/** A table, from its edges and fills to its cells. A copied page has other ids, each with an ending of its own. */
export const TABLE_PART = /^(ae-table-[0-9a-z]+)-(?:([xyfm])(\d+)(?:-\d+)*|(\d+)-(\d+))((?:-c[0-9a-z]+)*)$/;

/** The id of the table to which something belongs. */
export const tableOfPart = (id: string) => TABLE_PART.exec(id)?.[1];

/** Of a table that can be changed, or of a printed one where it was empty. */
export const isInCell = (id: string) => !!tableOfPart(id) || id.startsWith('ae-cell-');

/** Until the file is written, and the page's own text from then on. */
export const hasCome = (id: string) => /^p\d+(?:\+\d+)*-[nrt]?\d/.test(id);

export const isTextOfPage = (id: string) => isInCell(id) || /^ae-(?:header|footer)-/.test(id) || hasCome(id);

/** What is moved, copied or removed together: a table without one of its cells has amounts beside other names. */
export const wholeOf = (objects: readonly { id: string }[], id: string): string[] => {
  const table = tableOfPart(id);
  const others = objects.filter(other => other.id !== id && table && tableOfPart(other.id) === table);
  return [...others.map(other => other.id), id];
};

/** The ids of copies, in the same order. A copied table is a table, too. */
export function copiedIds(objects: readonly { id: string }[]): string[] {
  const tables = new Map<string, string>();
  return objects.map(({ id }) => {
    const table = tableOfPart(id);
    if (!table) return newObjectId();
    const copy = tables.get(table) ?? `ae-table-${crypto.randomUUID().replaceAll('-', '')}`;
    tables.set(table, copy);
    return id.replace(table, copy);
  });
}
