import { asDict, asRef, entryAt, nameAt } from '../../pdf/objects';
import { PDFDict, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { Belongings, refsBelow } from './belongings';
import type { ChangeKind } from './changesAfter';
import { Comparison, type Rule } from './comparison';
import { findHolders } from './findHolders';
import type { Placed } from './hidesInk';
import { isAmbiguous } from './isAmbiguous';
import type { LaterSignatures } from './laterSignatures';
import type { Revision } from './revision';
import { anything, createRules, isWaiting } from './rules';

export interface Found {
  /** What the places themselves tell. */
  changes: Set<ChangeKind>;
  /** What proves signatures was added. */
  validationData: boolean;
  /** What describes the document was added, or has changed. */
  metadata: boolean;
  /** The objects that have changed and should not have. */
  wrong: PDFRef[];
  placed: Placed[];
  hasOtherTree: boolean;
}

/** Follows all by which the signed revision leads to something that was touched later, and judges each by its place. */
export function compareRevisions(
  before: Revision,
  after: Revision,
  touched: ReadonlySet<PDFRef>,
  later: LaterSignatures,
): Found {
  const changes = new Set<ChangeKind>();
  const wrong: PDFRef[] = [];
  const placed: Placed[] = [];
  const mayChange = refsBelow(before, [
    entryAt(before.catalog, 'DSS'),
    ...waitingPictures(before, after, touched, later),
  ]);

  // What some of their entries lead to may change, though they don't: nothing may use them for what they are not.
  const open = [before.root, asRef(entryAt(before.catalog, 'AcroForm'))].filter(ref => ref !== undefined);
  const comparison = new Comparison(before, after, new Set([...touched, ...mayChange, ...open]));
  const { same, entries, noted } = comparison;
  const belongings = new Belongings(comparison, mayChange);
  const rulesOf = createRules(
    comparison,
    later,
    kind => changes.add(kind),
    signature => placed.push(signature),
  );

  /** What an object may become where its place says nothing else. */
  function judge(ref: PDFRef): boolean {
    const [was, is] = [before.at(ref), after.at(ref)];
    return was instanceof PDFDict ? entries(rulesOf(ref, was))(was, is) : same(was, is);
  }

  const { holders, measures, ...found } = findHolders(before, new Set(comparison.uses.keys()));
  if (found.isAmbiguous || isAmbiguous(after, touched)) changes.add('damaged');
  for (const ref of holders) if (!touched.has(ref) && !belongings.has(ref)) judge(ref);
  for (const ref of measures) comparison.note(ref, same);
  if (!entries({ Info: anything })(before.trailer, after.trailer)) changes.add('damaged');
  if (before.root === after.root) comparison.note(before.root, same);
  else if (!entries(rulesOf(before.root, before.catalog))(before.catalog, after.catalog)) changes.add('other');

  for (let next = 0; next < noted.length; ) {
    for (; next < noted.length; next++) {
      const [ref, rule] = noted[next] as [PDFRef, Rule];
      const isRight = rule === same ? !touched.has(ref) || judge(ref) : belongings.isRule(rule) || rule(ref, ref);
      if (isRight) continue;
      wrong.push(ref);
      // Its pages may hang elsewhere now, and have changed besides.
      if (typeOf(before.at(ref)) === 'Pages')
        for (const page of touched) if (typeOf(before.at(page)) === 'Page') comparison.note(page, same);
    }
    for (const ref of belongings.shared(rule => rule === anything)) comparison.note(ref, same);
  }
  const isRenewed = (...entries: (PDFObject | undefined)[]) =>
    [...refsBelow(after, entries)].some(ref => touched.has(ref));
  return {
    changes,
    wrong,
    placed,
    hasOtherTree:
      entryAt(before.catalog, 'Pages') !== entryAt(after.catalog, 'Pages') ||
      wrong.some(ref => typeOf(before.at(ref)) === 'Pages'),
    validationData: isRenewed(entryAt(after.catalog, 'DSS')),
    metadata: isRenewed(entryAt(after.catalog, 'Metadata'), entryAt(after.trailer, 'Info')),
  };
}

const typeOf = (object: PDFObject | undefined) => nameAt(asDict(object), 'Type');

/** The pictures of fields that have been signed since. */
function waitingPictures(before: Revision, after: Revision, touched: Iterable<PDFRef>, { parts }: LaterSignatures) {
  return Array.from(touched, ref => {
    const field = asDict(before.at(ref));
    return field && parts.has(after.at(ref)) && isWaiting(field) ? entryAt(field, 'AP') : undefined;
  });
}
