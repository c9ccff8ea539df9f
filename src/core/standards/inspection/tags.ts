import { append } from '../../../shared/append';
import { asDict, asNumber, dictAt, dictOf, itemsAt, nameAt, numberAt, objectAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { structureRoot } from '../../structure/mergeStructure';
import { standardRole } from '../../structure/standardRole';
import { isElement } from '../../structure/walkTags';
import type { Inspection } from './inspection';

export interface Tag {
  readonly element: PDFDict;
  /** As it is written. */
  readonly role: string;
  /** What that stands for. */
  readonly type: string;
  readonly parent: Tag | undefined;
  readonly kids: Tag[];
  /** From 0: where its own content stands. */
  page: number | undefined;
  /** Whether it says in which language its texts are, or one above it does. */
  readonly hasLanguage: boolean;
}

export interface Tags {
  readonly root: PDFDict | undefined;
  /** All tags, each before those in it. */
  readonly all: Tag[];
  /** By the page or form that holds the content, and its number there. */
  readonly ofContent: ReadonlyMap<PDFDict, ReadonlyMap<number, Tag>>;
  /** By the annotation or drawing. */
  readonly ofObject: ReadonlyMap<PDFObject, Tag>;
}

/** The structure tree, for rules: with parents, and with what its tags hold. */
export function tagsOf({ doc }: Inspection): Tags {
  const root = structureRoot(doc);
  const roles = dictAt(root, 'RoleMap');
  const pages = new Map<PDFObject | undefined, number>(doc.getPages().map(({ node }, index) => [node, index]));
  const all: Tag[] = [];
  const ofContent = new Map<PDFDict, Map<number, Tag>>();
  const ofObject = new Map<PDFObject, Tag>();
  const seen = new Set<PDFDict>();

  function hold(tag: Tag, holder: PDFDict | undefined, mcid: number | undefined) {
    if (!holder || mcid === undefined) return;
    const known = ofContent.get(holder) ?? new Map<number, Tag>();
    ofContent.set(holder, known.set(mcid, tag));
  }

  type Waiting = { element: PDFDict; parent: Tag | undefined; page: PDFObject | undefined };
  const elementsIn = (holder: PDFDict | undefined, parent: Tag | undefined, page: PDFObject | undefined) =>
    itemsAt(holder, 'K').flatMap((item): Waiting[] => {
      const kid = doc.context.lookup(item);
      if (isElement(kid)) return [{ element: kid, parent, page }];
      const part = asDict(kid);
      const ownPage = objectAt(part, 'Pg') ?? page;
      if (!parent) return [];
      parent.page ??= pages.get(ownPage);
      const object = objectAt(part, 'Obj');
      if (object) ofObject.set(object, parent);
      else hold(parent, dictOf(objectAt(part, 'Stm') ?? ownPage), asNumber(kid) ?? numberAt(part, 'MCID'));
      return [];
    });

  const waiting = elementsIn(root, undefined, undefined).reverse();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { element, parent } = next;
    if (seen.has(element)) continue;
    seen.add(element);
    const role = nameAt(element, 'S') ?? '';
    const hasLanguage = !!textAt(element, 'Lang') || !!parent?.hasLanguage;
    const type = standardRole(role, roles);
    const page = pages.get(objectAt(element, 'Pg'));
    const tag: Tag = { element, role, type, parent, kids: [], page, hasLanguage };
    parent?.kids.push(tag);
    all.push(tag);
    append(waiting, elementsIn(element, tag, objectAt(element, 'Pg') ?? next.page).reverse());
  }
  return { root, all, ofContent, ofObject };
}

/** The page of a tag, or the first below it. */
export function pageOf(tag: Tag): number | undefined {
  const waiting = [tag];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    if (next.page !== undefined) return next.page;
    append(waiting, next.kids.toReversed());
  }
  return undefined;
}

/** Whether it says one of these texts of itself. */
export const saysAny = ({ element }: Tag, ...keys: readonly string[]) =>
  keys.some(key => !!textAt(element, key)?.trim());
