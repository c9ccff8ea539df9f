import type { ExportStructure, Note, PageItem, StructuredPage, StyledRun } from './exportStructure';

/** Word counts the notes by itself, through the whole file or on each page; others keep their signs. */
export type NoteNumbers = 'through' | 'eachPage' | 'own';

export function noteNumbers({ pages }: Pick<ExportStructure, 'pages'>): NoteNumbers {
  const marks = pages.map(page => notesOf(page).map(({ mark }) => mark));
  const count = (list: readonly string[]) => list.every((mark, index) => mark === String(index + 1));
  if (count(marks.flat())) return 'through';
  return marks.every(count) ? 'eachPage' : 'own';
}

/** The notes to which the text of a page leads. */
export const notesOf = ({ items }: Pick<StructuredPage, 'items'>): Note[] =>
  items.flatMap(textsOf).flatMap(({ runs }) => runs.flatMap(({ note }) => note ?? []));

/** The paragraphs or the cells of an item. */
export function textsOf(item: PageItem): readonly { runs: StyledRun[]; size: number }[] {
  if (item.kind === 'text') return item.paragraphs;
  if (item.kind === 'box') return item.box.paragraphs;
  return item.kind === 'table' ? item.table.rows.flatMap(({ cells }) => cells) : [];
}
