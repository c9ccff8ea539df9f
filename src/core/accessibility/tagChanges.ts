// What text edits and redactions of a page tell the structure, which knows the page's content by numbers.
import { isDict, isName } from '../content/operands';
import { pageContentBytes } from '../content/pageContent';
import { parseContent } from '../content/parseContent';
import { asDict, dictAt, inheritedAt, numberAt } from '../pdf/objects';
import type { PDFDict, PDFObject, PDFPage } from '../pdf/pdflib';

/** What of a page's tagged content a redaction has changed: by its numbers, or all of it. */
export type LostContent = ReadonlySet<number> | 'all';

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
  const numbers = parseContent(content).map(({ op, args: [, list] }) => {
    if (op !== 'BDC') return undefined;
    return isDict(list) ? list.v.get('MCID') : isName(list) ? numberAt(dictAt(properties, list.v), 'MCID') : undefined;
  });
  return new Set(numbers.filter(number => typeof number === 'number'));
}

/** Text of a page that was written again elsewhere in its content, under numbers that follow the old one. */
export interface RewrittenTag {
  /** The number that marked it, in the page's content or in that of a form. */
  mcid: number;
  form?: PDFObject;
  /** None when the text is gone. */
  now: number[];
  /** Something else still has the old number. */
  stays: boolean;
}

/** By page. */
export type RewrittenTags = ReadonlyMap<PDFObject | undefined, readonly RewrittenTag[]>;
