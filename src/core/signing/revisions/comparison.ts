import { nameText } from '../../pdf/objects';
import { PDFArray, PDFDict, PDFName, type PDFObject, PDFRef } from '../../pdf/pdflib';
import { hasMoreFonts } from './hasMoreFonts';
import type { Revision } from './revision';
import { sameMeaning } from './sameMeaning';

/** Whether what stands at some place may have changed like this. Both are as they are stored. */
export type Rule = (before: PDFObject | undefined, after: PDFObject | undefined) => boolean;
/** For the entries of a dictionary. All others must be as they were. */
export type Rules = Readonly<Record<string, Rule>>;

const FONTS = PDFName.of('Font');
/**
 * Entries that lead to lists whose names the author chooses: a name that is free in a page may mean a drawing there.
 */
const LISTS = new Set([
  'XObject',
  'ExtGState',
  'ColorSpace',
  'Pattern',
  'Shading',
  'Properties',
  'CharProcs',
  'N',
  'R',
  'D',
]);

/**
 * Two revisions side by side. An object that both refer to by one number is not followed but noted, to be judged by the
 * rule of each place that refers to it: the same object can be harmless metadata here and the font of the text there.
 */
export class Comparison {
  /** By which rules the signed revision refers to the objects that matter. */
  readonly uses: ReadonlyMap<PDFRef, Set<Rule>>;
  /** The uses in the order in which they were found. The list grows while it is worked through. */
  readonly noted: [ref: PDFRef, rule: Rule][] = [];

  constructor(
    readonly before: Revision,
    readonly after: Revision,
    matters: ReadonlySet<PDFRef>,
  ) {
    this.uses = new Map(Array.from(matters, ref => [ref, new Set()]));
  }

  note(ref: PDFRef, rule: Rule) {
    const rules = this.uses.get(ref);
    if (!rules || rules.has(rule)) return;
    rules.add(rule);
    this.noted.push([ref, rule]);
  }

  readonly same: Rule = (before, after) =>
    sameMeaning([before, this.before.context], [after, this.after.context], (ref, key) =>
      this.note(ref, this.ruleAt(key)),
    );

  /** Of entries that have none of their own. */
  private ruleAt(key?: PDFName): Rule {
    if (key === FONTS) return this.fonts;
    return key && LISTS.has(nameText(key)) ? this.list : this.same;
  }

  private readonly list: Rule = (before, after) => this.same(this.before.at(before), this.after.at(after));

  /** For the list of fonts that a page, a picture or the form has. */
  private readonly fonts: Rule = (before, after) => hasMoreFonts(this, before, after);

  /** Judges a value by the rule of its place. */
  private allows(rule: Rule, before: PDFObject | undefined, after: PDFObject | undefined): boolean {
    if (!(before instanceof PDFRef && before === after)) return rule(before, after);
    this.note(before, rule);
    return true;
  }

  /** A dictionary of which some entries have rules of their own. */
  readonly entries =
    (rules: Rules): Rule =>
    (before, after) => {
      const [was, is] = [this.before.at(before), this.after.at(after)];
      if (!isDictOrMissing(was) || !isDictOrMissing(is)) return false;
      const keys = new Set([...(was?.keys() ?? []), ...(is?.keys() ?? [])]);
      // Many programs leave out what an object is, others add it.
      if (!was?.has(PDFName.Type)) keys.delete(PDFName.Type);
      // All are looked at: each may tell of a change of its own.
      const wrong = [...keys].filter(
        key => !this.allows(rules[nameText(key)] ?? this.ruleAt(key), was?.get(key), is?.get(key)),
      );
      return wrong.length === 0;
    };

  /** Allows a dictionary to have got further entries. */
  readonly moreEntries =
    (rule: Rule, rules: Rules = {}): Rule =>
    (before, after) => {
      const [was, is] = [this.before.at(before), this.after.at(after)];
      if (!(was instanceof PDFDict)) return !was || this.same(was, is);
      return (
        is instanceof PDFDict &&
        was.keys().every(key => this.allows(rules[nameText(key)] ?? rule, was.get(key), is.get(key)))
      );
    };

  /** A list in which all is left, in its order, and what is new passes the test. */
  readonly moreItems =
    (isAllowed: (item: PDFObject | undefined) => boolean, size = 1): Rule =>
    (before, after) => {
      const [was, is] = [itemsOf(this.before, before), itemsOf(this.after, after)];
      let found = 0;
      for (let at = 0; at < is.length; at += size) {
        const [first, last] = [is[at], is[at + size - 1]];
        if (found < was.length && this.same(was[found], first) && this.same(was[found + size - 1], last)) found += size;
        else if (!isAllowed(this.after.at(last))) return false;
      }
      return found === was.length;
    };
}

type Maybe<Kind> = Kind | undefined;
const isDictOrMissing = (object: Maybe<PDFObject>): object is Maybe<PDFDict> => !object || object instanceof PDFDict;

/** The items of a list, for which a single one may stand. */
export function itemsOf(revision: Revision, stored: PDFObject | undefined): PDFObject[] {
  const object = revision.at(stored);
  if (object instanceof PDFArray) return object.asArray();
  return stored && object ? [stored] : [];
}
