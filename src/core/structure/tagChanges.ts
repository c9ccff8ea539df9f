// What changes of a page tell the structure, which knows the page’s content by numbers.
import { type ContentOp, isDict, isName } from '../content/operands';
import { pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { asDict, dictAt, inheritedAt, type LiteralDict, numberAt } from '../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';

/** From what of a page’s tagged content something has gone: by its numbers, or all of it. */
export type LostContent = ReadonlySet<number> | 'all';

export const joinLost = (before: LostContent = new Set(), now: LostContent = new Set()): LostContent =>
  before === 'all' || now === 'all' ? 'all' : new Set([...before, ...now]);

/** The marked content that a page's own content still has; none when it can't be read. */
export function pageMcids(page: PDFPage): Set<number> {
  let isReadable = true;
  const content = pageContentBytes(page, undefined, () => {
    isReadable = false;
  });
  return isReadable ? mcidsIn(content, asDict(inheritedAt(page.node, 'Resources'))) : new Set();
}

export function mcidsIn(content: Uint8Array, resources: PDFDict | undefined): Set<number> {
  const properties = dictAt(resources, 'Properties');
  return new Set(parseContent(content).flatMap(operation => mcidOf(operation, properties) ?? []));
}

/** The number by which an operation opens tagged content. */
export function mcidOf({ op, args: [, list] }: ContentOp, properties: PDFDict | undefined): number | undefined {
  if (op !== 'BDC') return undefined;
  const mcid = isDict(list) ? list.v.get('MCID') : isName(list) && numberAt(dictAt(properties, list.v), 'MCID');
  return typeof mcid === 'number' ? mcid : undefined;
}

/** Something of a page that was written again elsewhere in its content, under numbers that follow the old one. */
export interface RewrittenTag {
  /** The number that marked it, in the page's content or in that of a form. */
  mcid: number;
  form?: PDFObject;
  /** The new numbers of the text; none when it is gone. */
  now: number[];
  /** Those of paragraphs that were typed below it. */
  below?: number[][];
  /** Something else still has the old number. */
  stays: boolean;
  /** The text says what it said before. */
  isMoved?: boolean;
}

/** Several changes of a page, the latest last. */
export function joinRewritten(tags: readonly RewrittenTag[]): RewrittenTag[] {
  const joined: RewrittenTag[] = [];
  for (const tag of tags) {
    const known = joined.findIndex(({ mcid, form }) => mcid === tag.mcid && form === tag.form);
    const before = joined[known];
    if (!before) joined.push(tag);
    else
      joined[known] = {
        ...tag,
        now: [...before.now, ...tag.now],
        below: [...(before.below ?? []), ...(tag.below ?? [])],
        isMoved: !!before.isMoved && !!tag.isMoved,
      };
  }
  return joined;
}

/** An annotation that has become content of its page. */
export interface DrawnTag {
  page: PDFRef;
  mcid: number;
  /** What its element is to say of it from now on. */
  attributes?: LiteralDict | undefined;
}

/** What the structure of a document has to hear of. */
export interface TagChanges {
  /** The pages that have lost content, and with it what their elements say of it. */
  pages: Map<PDFPage, LostContent>;
  /** The changes of forms, in the same way. */
  forms: Map<PDFObject, ReadonlySet<number>>;
  /** Corrected text, by its page: its elements lead to its new place. */
  rewritten: Map<PDFObject | undefined, readonly RewrittenTag[]>;
  /** Comments that say something else now. */
  reworded: Set<PDFObject>;
  /** Annotations that have become content. */
  drawn: Map<PDFObject, DrawnTag>;
  /** Pages that no longer draw some of their forms. */
  redrawn: Set<PDFPage>;
}
