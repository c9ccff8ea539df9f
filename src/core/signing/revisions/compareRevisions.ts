import { asDict, asNumber, asRef, dictOf, entryAt, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import { PDFDict, type PDFObject, type PDFRef, PDFStream } from '../../pdf/pdflib';
import { Belongings, refsBelow } from './belongings';
import type { ChangeKind } from './changesAfter';
import { Comparison, type Rule, type Rules } from './comparison';
import { findHolders } from './findHolders';
import { hidesInk } from './hidesInk';
import { findLaterSignatures } from './laterSignatures';
import { type Revision, touchedRefs } from './revision';

export interface Found {
  changes: Set<ChangeKind>;
  signatures: number;
  timestamps: number;
  validationData: boolean;
  metadata: boolean;
  /** The objects that have changed and should not have. */
  wrong: PDFRef[];
}

export function compareRevisions(before: Revision, after: Revision): Found {
  const { signatures, timestamps, parts, isField, isTag } = findLaterSignatures(after, before.bytes.length);
  const found: Found = {
    changes: new Set(),
    signatures,
    timestamps,
    validationData: false,
    metadata: false,
    wrong: [],
  };
  const touched = touchedRefs(before, after);
  /** Fields that waited for their signature. */
  const signed = new Set(
    [...touched].filter(ref => {
      const field = asDict(before.at(ref));
      return field && parts.has(after.at(ref)) && !inheritedAt(field, 'V');
    }),
  );
  const below = refsBelow(before, [
    entryAt(before.catalog, 'DSS'),
    ...Array.from(signed, ref => entryAt(asDict(before.at(ref)), 'AP')),
  ]);
  const comparison = new Comparison(before, after, new Set([...touched, ...below]));
  const { same, entries, moreEntries, moreItems } = comparison;

  const anything: Rule = () => true;
  const proof: Rule = () => {
    found.validationData = true;
    return true;
  };
  const description: Rule = () => {
    found.metadata = true;
    return true;
  };
  const free = new Set([anything, proof, description]);
  const belongings = new Belongings(comparison, below, rule => free.has(rule) && rule(undefined, undefined));

  const sameOrNew: Rule = (was, is) => !was || same(was, is);
  const formRules: Rules = {
    Fields: moreItems(isField),
    SigFlags: anything,
    DA: sameOrNew,
    DR: moreEntries(moreEntries(same)),
  };
  const tagRules: Rules = { K: moreItems(isTag) };
  const treeRules: Rules = { Nums: moreItems(isTag, 2), Limits: anything };
  const catalogRules: Rules = {
    AcroForm: entries(formRules),
    DSS: proof,
    Metadata: description,
    Extensions: anything,
    Version: anything,
    Perms: entries({ DocMDP: sameOrNew }),
  };
  const fieldRules: Rules = {
    // A signature may lock other fields.
    Ff: (was, is) => ((asNumber(before.at(was)) ?? 0) | 1) === ((asNumber(after.at(is)) ?? 0) | 1),
    Kids: moreItems(isField),
  };
  const signedRules: Rules = { V: anything, AP: anything, F: anything, MK: anything, DA: anything };
  const structureRules: Rules = { ...tagRules, ParentTree: entries(treeRules), ParentTreeNextKey: anything };
  const form = asRef(entryAt(before.catalog, 'AcroForm'));

  const pageRules = (page: PDFDict): Rules => ({
    Annots: moreItems(item => {
      if (!isField(item)) return false;
      if (hidesInk(before, page, item as PDFDict)) found.changes.add('covered');
      return true;
    }),
  });

  function rulesFor(ref: PDFRef, dict: PDFDict): Rules {
    const type = nameAt(dict, 'Type');
    if (ref === before.root) return catalogRules;
    if (ref === form) return formRules;
    if (type === 'Page') return pageRules(dict);
    if (type === 'StructTreeRoot') return structureRules;
    if (type === 'StructElem' || (nameAt(dict, 'S') && objectAt(dict, 'P'))) return tagRules;
    if (signed.has(ref)) return signedRules;
    if (objectAt(dict, 'Nums')) return treeRules;
    return inheritedAt(dict, 'FT') || objectAt(dict, 'T') ? fieldRules : {};
  }

  /** What an object may become where its place says nothing else. */
  function judge(ref: PDFRef): boolean {
    const [was, is] = [before.at(ref), after.at(ref)];
    return was instanceof PDFDict ? entries(rulesFor(ref, was))(was, is) : same(was, is);
  }

  for (const ref of findHolders(before, new Set(comparison.uses.keys())))
    if (!touched.has(ref) && !belongings.has(ref)) judge(ref);
  if (before.root === after.root) comparison.note(before.root, same);
  else if (!entries(catalogRules)(before.catalog, after.catalog)) found.changes.add('other');
  entries({ Info: description })(trailerOf(before), trailerOf(after));

  const ofOwners: [PDFRef, Rule][] = [];
  let next = 0;
  for (let foreign = 0; foreign >= 0; ) {
    for (; next < comparison.noted.length; next++) {
      const [ref, rule] = comparison.noted[next] as [PDFRef, Rule];
      if (!touched.has(ref)) continue;
      if (belongings.isRule(rule)) ofOwners.push([ref, rule]);
      else if (!(rule === same ? judge(ref) : rule(ref, ref))) {
        found.wrong.push(ref);
        found.changes.add(kindOf(before.at(ref) ?? after.at(ref)));
      }
    }
    foreign = ofOwners.findIndex(([, rule]) => !rule(undefined, undefined));
    // What something else refers to, too, is judged like all else.
    for (const [ref] of foreign >= 0 ? ofOwners.splice(foreign, 1) : []) comparison.note(ref, same);
  }
  return found;
}

const trailerOf = ({ context }: Revision) => context.obj({ Info: context.trailerInfo.Info });

function kindOf(object: PDFObject | undefined): ChangeKind {
  const dict = dictOf(object);
  if (!dict) return 'other';
  if (inheritedAt(dict, 'FT') || nameAt(dict, 'Subtype') === 'Widget') return 'form';
  if (objectAt(dict, 'Rect')) return 'comments';
  return object instanceof PDFStream || ['Page', 'Pages', 'Font'].includes(nameAt(dict, 'Type') ?? '')
    ? 'pages'
    : 'other';
}
