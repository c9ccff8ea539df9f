import { isName } from '../../content/operands';
import { dictAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { mcidOf } from '../../structure/tagChanges';
import type { PageText } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { readTagTree } from './readTagTree';
import { textOf, untaggedAnnotations } from './tagAnnotations';
import { type TagFindings, type TagSearch, walkNodes } from './tagTree';

/** How many places are listed; the others are only counted. */
const MOST_LISTED = 50;

/** What the structure leaves out. */
export function searchContent(doc: PDFDocument, kind: TagSearch): TagFindings {
  const texts = kind === 'annotations' ? annotationTexts(doc) : contentTexts(doc, kind);
  const found: { page: number; text: string }[] = [];
  let count = 0;
  for (const [page, each] of doc.getPages().entries()) {
    for (const text of texts(each, page)) if (count++ < MOST_LISTED) found.push({ page, text });
  }
  return { found, count };
}

function annotationTexts(doc: PDFDocument) {
  const untagged = untaggedAnnotations(doc);
  return (page: PDFPage) =>
    untagged(page).map(({ dict }) => {
      const subtype = nameAt(dict, 'Subtype') ?? '?';
      const label = textOf(dict, 'Contents', 'TU', 'T') ?? textAt(dictAt(dict, 'Parent'), 'T');
      return label?.trim() ? `${subtype} — ${label.trim()}` : subtype;
    });
}

function contentTexts(doc: PDFDocument, kind: 'untagged' | 'artifacts') {
  const owned = new Map<number, Set<number>>();
  for (const { content } of walkNodes(readTagTree(doc).kids ?? []))
    for (const { page, mcid } of content) owned.set(page, (owned.get(page) ?? new Set()).add(mcid));
  return (page: PDFPage, index: number) => textsIn(page, kind, owned.get(index) ?? new Set());
}

function textsIn(page: PDFPage, kind: 'untagged' | 'artifacts', owned: ReadonlySet<number>): string[] {
  const text = salvagePageText(page);
  const states = textStates(text, owned);
  const wanted = kind === 'artifacts' ? 'artifact' : 'untagged';
  const unseen = text.allRuns.filter(({ style }) => style.tr === 3);
  return [...text.runs, ...unseen].flatMap(({ stream, op, cells }) => {
    if (states.get(stream)?.[op] !== wanted) return [];
    return cells.reduce((joined, cell) => joined + cell.text, '').trim() || [];
  });
}

export type TextState = 'tagged' | 'artifact' | 'untagged';

/**
 * What each operation of a page and of its forms lies in: by the id of the content, then by its index there. The page
 * keeps the marks of a deleted tag: only those count that an element has, `owned`.
 */
export function textStates(
  { streams }: Pick<PageText, 'streams'>,
  owned: ReadonlySet<number>,
): Map<string, TextState[]> {
  const states = new Map<string, TextState[]>();
  // Every form comes after its caller.
  for (const { id, ops, resources, caller } of streams.values()) {
    const properties = dictAt(resources, 'Properties');
    let state: TextState = (caller && states.get(caller.id)?.[caller.op]) ?? 'untagged';
    const around: TextState[] = [];
    const isTagged = (mcid: number | undefined) => mcid !== undefined && (!!caller || owned.has(mcid));
    const inside = ops.map(operation => {
      const {
        op,
        args: [tag],
      } = operation;
      if (op === 'EMC') state = around.pop() ?? state;
      if (op !== 'BMC' && op !== 'BDC') return state;
      around.push(state);
      if (isName(tag) && tag.v === 'Artifact') state = 'artifact';
      else if (state === 'untagged' && isTagged(mcidOf(operation, properties))) state = 'tagged';
      return state;
    });
    states.set(id, inside);
  }
  return states;
}
