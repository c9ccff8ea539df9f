import { t } from '../../i18n';
import {
  asDict,
  asRef,
  dictAt,
  ensureDict,
  entryAt,
  itemsAt,
  type LiteralDict,
  nameAt,
  setEntry,
  setList,
} from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { structureRoot } from '../../structure/mergeStructure';
import { standardRole } from '../../structure/standardRole';
import { isElement } from '../../structure/walkTags';
import type { TagPath } from './tagTree';

/** An element, or the root. */
export interface Tag {
  ref: PDFRef;
  dict: PDFDict;
  /** On which its content lies, unless that says otherwise. */
  page?: PDFObject | undefined;
}

/** A tag after all that it lies in, the root first. */
export type TagWithParents = readonly [...above: Tag[], tag: Tag];

/** The elements among the kids of an element or the root, with their places in its /K. */
export function elementRefs({ dict, page }: Pick<Tag, 'dict' | 'page'>): (Tag & { slot: number })[] {
  const items = itemsAt(dict, 'K');
  let isChanged = false;
  const found = items.flatMap((entry, slot) => {
    const element = dict.context.lookup(entry);
    if (!isElement(element)) return [];
    const ref = asRef(entry) ?? dict.context.register(element);
    isChanged ||= ref !== entry;
    items[slot] = ref;
    return { ref, dict: element, page: entryAt(element, 'Pg') ?? page, slot };
  });
  if (isChanged) setEntry(dict, 'K', items);
  return found;
}

/** The root, made when there is none; with an element for all others, if that is wanted. */
export function ensureRoot({ catalog, context }: PDFDocument, withDocument = true): Tag {
  const known = structureRoot({ catalog });
  const dict = known ?? context.obj({ Type: 'StructTreeRoot' });
  const ref = asRef(entryAt(catalog, 'StructTreeRoot')) ?? context.register(dict);
  setEntry(catalog, 'StructTreeRoot', ref);
  if (!known) setEntry(ensureDict(catalog, 'MarkInfo'), 'Marked', true);
  if (!known && withDocument) insertElement({ ref, dict }, newElement(context, 'Document'));
  return { ref, dict };
}

export function newElement(context: PDFContext, role: string, entries: LiteralDict = {}): Tag {
  const dict = context.obj({ Type: 'StructElem', S: role, ...entries });
  return { ref: context.register(dict), dict };
}

/** The only element at the top, if it stands for the whole document. */
export function onlyDocument(doc: PDFDocument): Tag | undefined {
  const root = ensureRoot(doc);
  const [top, ...more] = elementRefs(root);
  const role = standardRole(nameAt(top?.dict, 'S') ?? '', dictAt(structureRoot(doc), 'RoleMap'));
  return role === 'Document' && !more.length ? top : undefined;
}

/** An empty path leads to the root, which is made when there is none. */
export function containerAt(doc: PDFDocument, path: TagPath): TagWithParents {
  return path.length ? locate(doc, path) : [ensureRoot(doc, false)];
}

export function locate(doc: PDFDocument, path: TagPath): TagWithParents {
  const line: Tag[] = structureRoot(doc) ? [ensureRoot(doc)] : [];
  for (const rank of path) {
    const holder = line.at(-1);
    const element = holder && elementRefs(holder)[rank];
    if (!element) throw notFound();
    line.push(element);
  }
  if (line.length < 2) throw notFound();
  return line as unknown as TagWithParents;
}

const notFound = () => new Error(t('balise introuvable'));

export const lastOf = (line: TagWithParents) => line.at(-1) as Tag;

/** Where a tag is now. */
export const pathOf = (line: TagWithParents): TagPath =>
  line.slice(1).map((tag, above) => elementRefs(line[above] as Tag).findIndex(({ ref }) => ref === tag.ref));

/** Among the elements of `parent`; without `at`, after all that it has. */
export function insertElement(parent: Tag, element: Tag, at = Number.POSITIVE_INFINITY) {
  const before = elementRefs(parent)[Math.max(at, 0)];
  const items = itemsAt(parent.dict, 'K');
  setEntry(element.dict, 'P', parent.ref);
  setEntry(parent.dict, 'K', items.toSpliced(before?.slot ?? items.length, 0, element.ref));
}

/** The elements stay in the document, without a place. */
export function detach(parent: PDFDict, elements: readonly Tag[]) {
  const refs = new Set<PDFObject>(elements.map(({ ref }) => ref));
  setList(
    parent,
    'K',
    itemsAt(parent, 'K').filter(item => !refs.has(item)),
  );
}

/** What a kid of an element has inherited stays its own under another one. */
export function keepPage(kid: PDFObject | undefined, from: PDFObject | undefined, to: PDFObject | undefined) {
  const dict = asDict(kid);
  if (dict && from && from !== to && !entryAt(dict, 'Pg')) setEntry(dict, 'Pg', from);
}
