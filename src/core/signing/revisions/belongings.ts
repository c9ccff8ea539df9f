import { dictOf, nameAt } from '../../pdf/objects';
import type { PDFObject, PDFRef } from '../../pdf/pdflib';
import type { Comparison, Rule } from './comparison';
import { refsIn } from './findHolders';
import type { Revision } from './revision';

/** Far more than validation data or a picture has: what leads further leads to the whole document. */
const MOST = 10_000;
const OF_THE_DOCUMENT = new Set(['Catalog', 'Pages', 'Page']);

/** All that some entries lead to in the signed revision. */
export function refsBelow({ at }: Revision, entries: readonly (PDFObject | undefined)[]): Set<PDFRef> {
  const found = new Set(entries.flatMap(entry => [...refsIn(entry)]));
  for (const ref of found) {
    const object = at(ref);
    if (found.size > MOST) break;
    if (!OF_THE_DOCUMENT.has(nameAt(dictOf(object), 'Type') ?? ''))
      for (const inner of refsIn(object)) found.add(inner);
  }
  return found;
}

/**
 * What belongs to validation data, or to the picture of a field that waited for its signature, may change: but only while
 * nothing else refers to it. `isFree` knows the rules by which these themselves are referred to.
 */
export class Belongings {
  private readonly owners = new Map<Rule, PDFRef>();

  constructor(
    private readonly comparison: Comparison,
    private readonly refs: ReadonlySet<PDFRef>,
    private readonly isFree: (rule: Rule) => boolean,
  ) {
    for (const ref of refs) {
      const rule: Rule = () => this.isOwned(ref);
      this.owners.set(rule, ref);
      for (const inner of refsIn(comparison.before.at(ref))) comparison.note(inner, rule);
    }
  }

  has = (ref: PDFRef) => this.refs.has(ref);

  /** Whether it is the rule of something that belongs to them. It can only be asked when all uses are known. */
  isRule = (rule: Rule) => this.owners.has(rule);

  private isOwned(ref: PDFRef, asked = new Set<PDFRef>()): boolean {
    if (asked.has(ref)) return true;
    asked.add(ref);
    return [...(this.comparison.uses.get(ref) ?? [])].every(rule => {
      const owner = this.owners.get(rule);
      return owner ? this.isOwned(owner, asked) : this.isFree(rule);
    });
  }
}
