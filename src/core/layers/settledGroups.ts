// What becomes of content once some layers are final (ISO 32000-1, 8.11.2): a group that is no longer there decides nothing.
import { asDict, asList, asName, dictAt, entryAt, itemsAt, nameAt, objectAt, setEntry } from '../pdf/objects';
import { PDFArray, type PDFContext, type PDFDict, type PDFObject } from '../pdf/pdflib';

/** Shown or hidden for good; undefined while a layer still decides. */
export type Verdict = boolean | undefined;
export type VerdictOf = (entry: PDFObject | undefined) => Verdict;

/** By the names that content has for them, of which a plan has thousands. */
export function verdictsIn(resources: PDFDict | undefined, verdictOf: VerdictOf): (name: string) => Verdict {
  const groups = dictAt(resources, 'Properties');
  const known = new Map<string, Verdict>();
  return name => {
    if (!known.has(name)) known.set(name, verdictOf(entryAt(groups, name)));
    return known.get(name);
  };
}

const MAX_DEPTH = 32;

/**
 * Tells of what an /OC entry or marked content names whether it is final. `final` are the groups that are, each with
 * its state. A membership that still depends on others loses them: they no longer matter to it. Who only `asks` leaves the
 * document as it is.
 */
export function createVerdicts(
  context: PDFContext,
  final: ReadonlyMap<PDFObject, boolean>,
  { asks = false } = {},
): VerdictOf {
  const memberships = new Map<PDFDict, Verdict>();

  return function verdictOf(entry: PDFObject | undefined): Verdict {
    const state = entry && final.get(entry);
    const dict = asDict(context.lookup(entry));
    if (state !== undefined || nameAt(dict, 'Type') !== 'OCMD' || !dict) return state;
    if (!memberships.has(dict)) memberships.set(dict, ofMembership(dict));
    return memberships.get(dict);
  };

  function ofMembership(dict: PDFDict): Verdict {
    const groups = itemsAt(dict, 'OCGs');
    const left = groups.filter(group => !final.has(group));
    const states = groups.flatMap(group => final.get(group) ?? []);
    if (states.length && !asks) setEntry(dict, 'OCGs', left);
    const expression = objectAt(dict, 'VE');
    if (expression instanceof PDFArray) {
      const { verdict, rest } = evaluate(expression, 0);
      if (rest && !asks) setEntry(dict, 'VE', rest);
      return verdict;
    }
    return states.length ? byPolicy(nameAt(dict, 'P'), states, left.length > 0) : undefined;
  }

  /** `rest` is what still has to be asked. */
  function evaluate(entry: PDFObject, depth: number): { verdict: Verdict; rest?: PDFObject } {
    const items = asList(context.lookup(entry));
    if (!items) return { verdict: final.get(entry), rest: entry };
    const operator = asName(items[0]);
    const operands = (context.lookup(entry) as PDFArray).asArray().slice(1);
    if (depth > MAX_DEPTH) return { verdict: undefined, rest: entry };
    const parts = operands.map(operand => evaluate(operand, depth + 1));
    if (operator === 'Not') {
      const [part] = parts;
      if (part?.verdict !== undefined) return { verdict: !part.verdict };
      return { verdict: undefined, rest: part?.rest ? context.obj([items[0] as PDFObject, part.rest]) : entry };
    }
    const deciding = operator === 'Or';
    if (parts.some(({ verdict }) => verdict === deciding)) return { verdict: deciding };
    const open = parts.flatMap(({ verdict, rest }) => (verdict === undefined && rest ? [rest] : []));
    if (open.length === 0) return { verdict: parts.length ? !deciding : undefined, rest: entry };
    return { verdict: undefined, rest: context.obj([items[0] as PDFObject, ...open]) };
  }
}

/** `states` are those of the final groups of a membership; `hasOthers` tells that it names more. */
function byPolicy(policy: string | undefined, states: readonly boolean[], hasOthers: boolean): Verdict {
  const wanted = policy === 'AllOn' || policy === 'AnyOn' || !policy;
  const isAny = policy !== 'AllOn' && policy !== 'AllOff';
  const isDecided = states.some(state => (state === wanted) === isAny);
  if (isDecided) return isAny;
  return hasOthers ? undefined : !isAny;
}
