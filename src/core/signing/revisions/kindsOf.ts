import { fullName, isSignature } from '../../forms/file/fieldTree';
import { asDict, asRef, asText, dictOf, entryAt, inheritedAt, nameAt, nameText, objectAt } from '../../pdf/objects';
import { type PDFDict, type PDFRef, PDFStream } from '../../pdf/pdflib';
import type { ChangedFields } from './changedFields';
import type { ChangeKind } from './changesAfter';
import { itemsOf } from './comparison';
import { findHolders, refsIn } from './findHolders';
import type { Revision } from './revision';

/** What a page has that doesn't change how it looks. */
export const UNSEEN_OF_PAGE = [
  'AA',
  'AF',
  'ArtBox',
  'B',
  'BleedBox',
  'BoxColorInfo',
  'Dur',
  'ID',
  'Metadata',
  'PieceInfo',
  'PresSteps',
  'SeparationInfo',
  'StructParents',
  'Tabs',
  'Thumb',
  'Trans',
  'TrimBox',
];
/** The entries of the catalogue that are seen on the pages. */
const SEEN_OF_CATALOG: Readonly<Record<string, ChangeKind>> = {
  Pages: 'pages',
  OCProperties: 'pages',
  AcroForm: 'form',
};

/** From a colour to the page that is painted with it. */
const MOST_STEPS = 12;

/** What has changed for a reader, by what the signed revision has these objects for. */
export function kindsOf(before: Revision, after: Revision, wrong: readonly PDFRef[], fields: ChangedFields) {
  const kinds = new Set<ChangeKind>();
  const form = asRef(entryAt(before.catalog, 'AcroForm'));

  /** `parts` are those of its objects that have changed, if it hasn't changed itself. Undefined where others must tell. */
  function kindOf(ref: PDFRef, parts?: ReadonlySet<PDFRef>): ChangeKind | undefined {
    const object = before.at(ref) ?? after.at(ref);
    const dict = dictOf(object);
    if (!dict) return undefined;
    const type = nameAt(dict, 'Type');
    const holds = (key: string) => [...refsIn(entryAt(dict, key))].some(inner => parts?.has(inner));
    if (ref === before.root) return Object.entries(SEEN_OF_CATALOG).find(([key]) => holds(key))?.[1] ?? 'other';
    if (ref === form) return 'form';
    if (type === 'Page' && parts) {
      const keys = dict.keys().map(nameText).filter(holds);
      if (keys.every(key => key === 'Annots')) return 'comments';
      return keys.every(key => UNSEEN_OF_PAGE.includes(key)) ? 'other' : 'pages';
    }
    if (['Page', 'Pages', 'OCG', 'OCMD'].includes(type ?? '')) return 'pages';
    if (type === 'StructTreeRoot' || type === 'StructElem' || type === 'Outlines') return 'other';
    if (object instanceof PDFStream) return undefined;
    if (inheritedAt(dict, 'FT') || nameAt(dict, 'Subtype') === 'Widget') return ofField(dict);
    return objectAt(dict, 'Rect') ? 'comments' : undefined;
  }

  function ofField(field: PDFDict): ChangeKind {
    const name = fullName(field);
    if (isSignature(field)) return fields.signatures.has(name) ? 'signatures' : 'fields';
    return fields.answers.has(name) ? 'form' : 'fields';
  }

  // What an XFA form shows in the place of the pages. The rest of it is about its answers.
  const packets = itemsOf(before, entryAt(asDict(before.at(form)), 'XFA'));
  const isTemplate = (ref: PDFRef) => asText(before.at(packets[packets.indexOf(ref) - 1])) === 'template';
  if (wrong.some(isTemplate)) kinds.add('pages');
  const seen = new Set(wrong);
  let open = new Set<PDFRef>();
  for (const ref of wrong) {
    const kind = kindOf(ref);
    if (kind) kinds.add(kind);
    else open.add(ref);
  }
  // A picture, a font or a colour is seen where it is used. What only cuts the data of others has no user here.
  let isFound = !open.size;
  for (let step = 0; open.size && step < MOST_STEPS && !kinds.has('pages'); step++) {
    const above = new Set<PDFRef>();
    for (const ref of findHolders(before, open).holders) {
      const kind = kindOf(ref, open);
      if (kind) kinds.add(kind);
      else if (!seen.has(ref)) above.add(ref);
      isFound ||= !!kind;
      seen.add(ref);
    }
    open = above;
  }
  if (!isFound) kinds.add('pages');
  return kinds;
}
