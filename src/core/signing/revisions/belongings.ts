import { dictOf, nameAt } from '../../pdf/objects';
import type { PDFObject, PDFRef } from '../../pdf/pdflib';
import type { Comparison, Rule } from './comparison';
import { refsIn } from './findHolders';
import type { Revision } from './revision';

/** Far more than validation data or a picture has: what leads further leads to the whole document. */
const MOST = 10_000;
const OF_THE_DOCUMENT = new Set(['Catalog', 'Pages', 'Page']);

/** All that some entries lead to in a revision. */
export function refsBelow({ at }: Revision, entries: readonly (PDFObject | undefined)[], most = MOST): Set<PDFRef> {
  const found = new Set(entries.flatMap(entry => [...refsIn(entry)]));
  for (const ref of found) {
    const object = at(ref);
    if (found.size > most) break;
    if (!OF_THE_DOCUMENT.has(nameAt(dictOf(object), 'Type') ?? ''))
      for (const inner of refsIn(object)) found.add(inner);
  }
  return found;
}

/**
 * What is part of validation data, or of the picture of a field that waited for its signature. It may change, but only
 * while nothing else refers to it: the font of such a picture can be that of the text.
 */
export class Belongings {
  private readonly owners = new Map<Rule, PDFRef>();

  constructor(
    private readonly comparison: Comparison,
    private readonly refs: ReadonlySet<PDFRef>,
  ) {
    for (const ref of refs) {
      const ofOwner: Rule = () => true;
      this.owners.set(ofOwner, ref);
      for (const inner of refsIn(comparison.before.at(ref))) comparison.note(inner, ofOwner);
    }
  }

  readonly has = (ref: PDFRef) => this.refs.has(ref);
  readonly isRule = (rule: Rule) => this.owners.has(rule);

  /** The belongings that others refer to as well, or to what they are part of. To be asked once all uses are known. */
  shared(isFree: (rule: Rule) => boolean): Set<PDFRef> {
    const { uses, before } = this.comparison;
    const isForeign = (rule: Rule) => !this.isRule(rule) && !isFree(rule);
    const shared = new Set([...this.refs].filter(ref => [...(uses.get(ref) ?? [])].some(isForeign)));
    for (const ref of shared) for (const inner of refsIn(before.at(ref))) if (this.refs.has(inner)) shared.add(inner);
    return shared;
  }
}
