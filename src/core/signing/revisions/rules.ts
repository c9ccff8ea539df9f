import { formFields } from '../../forms/signatureFields';
import {
  asDict,
  asNumber,
  asRef,
  asText,
  dictAt,
  dictsAt,
  entriesOf,
  entryAt,
  flagAt,
  holderOf,
  inheritedAt,
  nameAt,
  objectAt,
  textAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { borrows, type Lent } from './borrows';
import type { ChangeKind } from './changesAfter';
import { type Comparison, itemsOf, type Rule, type Rules } from './comparison';
import { isVast, LEAVES_ITS_PLACE, type Placed } from './hidesInk';
import { UNSEEN_OF_PAGE } from './kindsOf';
import { askedOnce, type LaterSignatures } from './laterSignatures';
import type { Revision } from './revision';
import { createTagRules } from './signatureTags';

/** Of /Ff. */
const READ_ONLY = 1;

/** What stands there neither shows nor does anything. */
export const anything: Rule = () => true;

/**
 * What may change in a signed document, by the object in which it stands. `tell` hears of what should not have changed where
 * the place says more than the object, and `place` of each new signature that a page has.
 */
export function createRules(
  comparison: Comparison,
  later: LaterSignatures,
  tell: (kind: ChangeKind) => void,
  place: (signature: Placed) => void,
) {
  const { before, after, same, entries, moreEntries, moreItems } = comparison;
  const { isField, parts } = later;
  const ofTags = createTagRules(comparison, later);
  const told =
    (kind: ChangeKind, rule: Rule): Rule =>
    (was, is) => {
      if (!rule(was, is)) tell(kind);
      return true;
    };

  /** By which the resources of the form may now mean something else. */
  function renewedNames(was: PDFDict | undefined, is: PDFDict | undefined): Lent[] {
    const areDrawingsNew = !same(objectAt(was, 'XObject'), objectAt(is, 'XObject'));
    const isNew = (kind: string, name: string) =>
      kind === 'XObject' ? areDrawingsNew : !objectAt(dictAt(was, kind), name);
    return [was, is].flatMap(resources =>
      entriesOf(resources).flatMap(([kind]) =>
        entriesOf(dictAt(resources, kind)).flatMap(([name]): Lent[] => (isNew(kind, name) ? [[kind, name]] : [])),
      ),
    );
  }

  const drawn = () => [...leftToDraw(before), ...leftToDraw(after)];
  const ofForm: Rules = {
    Fields(was, is) {
      if (!moreItems(isField)(was, is)) tell('form');
      return true;
    },
    SigFlags: anything,
    // Readers show such a form in the place of the pages.
    XFA(was, is) {
      if (!was && is) tell('pages');
      return !was || same(was, is);
    },
    DA: (was, is) => (!was && !drawn().length) || same(was, is),
    DR(was, is) {
      const lent = renewedNames(asDict(before.at(was)), asDict(after.at(is)));
      // A style without a font, or with a name in disguise, may mean any.
      const mayUse = (style: string) => !style || style.includes('#') || lent.some(([, name]) => style.includes(name));
      return (
        moreEntries(moreEntries(same), { XObject: anything, ProcSet: anything })(was, is) &&
        (!lent.length || !(drawn().some(mayUse) || borrows(before, lent)))
      );
    },
  };
  /** A date or a mark, and nothing that could be shown. */
  const anyText: Rule = (was, is) =>
    [before.at(was), after.at(is)].every(value => !value || asText(value) !== undefined);
  /** To begin at another page is no action that matters. */
  const action: Rule = (was, is) => {
    if (same(was, is)) return true;
    const next = asDict(after.at(is));
    tell(next && nameAt(next, 'S') !== 'GoTo' ? 'actions' : 'other');
    return true;
  };
  const scripts: Rule = (was, is) => {
    const [old, now] = [asDict(before.at(was)), asDict(after.at(is))];
    if (!same(entryAt(old, 'JavaScript'), entryAt(now, 'JavaScript'))) tell('actions');
    return same(was, is);
  };
  const ofCatalog: Rules = {
    AcroForm: told('form', entries(ofForm)),
    Pages: told('pages', same),
    OpenAction: action,
    AA: action,
    Names: scripts,
    // Which layers are seen.
    OCProperties: told('pages', same),
    DSS: anything,
    // Besides, programs grant rights to themselves there.
    Perms: (was, is) =>
      same(
        ...([before.at(was), after.at(is)].map(rights => entryAt(asDict(rights), 'DocMDP')) as [PDFObject, PDFObject]),
      ),
    Metadata: anything,
    Extensions: anything,
    Version: anything,
    LastModified: anything,
  };
  /** Some programs give a page what it had from those above it. */
  const own = (page: PDFRef, key: string): Rule => {
    const inherited = () => entryAt(holderOf(before.at(page) as PDFDict, key), key);
    return (was, is) => same(was ?? inherited(), is);
  };
  /** What a page has lost, or shows in another order. */
  function lostKinds(was: PDFObject | undefined, is: PDFObject | undefined): Set<ChangeKind> {
    const left = new Set(itemsOf(after, is));
    const lost = itemsOf(before, was).filter(item => !left.has(item));
    const kindOf = (item: PDFObject) => (nameAt(asDict(before.at(item)), 'Subtype') === 'Widget' ? 'form' : 'comments');
    return new Set(lost.length ? lost.map(kindOf) : ['comments' as const]);
  }
  const ofPage = (page: PDFRef): Rules => ({
    ...Object.fromEntries(['MediaBox', 'CropBox', 'Rotate', 'Resources'].map(key => [key, own(page, key)])),
    Annots(was, is) {
      const isLeft = moreItems(item => {
        const annotation = asDict(item);
        if (!annotation || nameAt(annotation, 'Subtype') !== 'Widget') tell('comments');
        else if (!isField(annotation)) tell('form');
        else if (isVast(annotation)) tell('covered');
        else place({ page, widget: annotation });
        return true;
      });
      if (!isLeft(was, is)) for (const kind of lostKinds(was, is)) tell(kind);
      return true;
    },
    LastModified: anyText,
    ...Object.fromEntries(UNSEEN_OF_PAGE.map(key => [key, told('other', Reflect.get(ofTags.ofPage, key) ?? same)])),
  });
  // An old library leaves its version there.
  const ofPages: Rules = { ITXT: anyText };

  const flags = (object: PDFObject | undefined) => asNumber(object) ?? 0;
  const ofField: Rules = {
    // A signature may lock the answers.
    Ff: (was, is) => [flags(before.at(was)), flags(before.at(was)) | READ_ONLY].includes(flags(after.at(is))),
    Kids: moreItems(isField),
  };
  const ofSignedField: Rules = {
    V: anything,
    AP: anything,
    // It may be locked or printed, but not begin to grow over what lies around it.
    F: (was, is) => (flags(after.at(is)) & ~flags(before.at(was)) & LEAVES_ITS_PLACE) === 0,
    MK: anything,
    DA: anything,
  };

  const form = asRef(entryAt(before.catalog, 'AcroForm'));
  const pages = asRef(entryAt(before.catalog, 'Pages'));
  const tags = asRef(entryAt(before.catalog, 'StructTreeRoot'));
  return function rulesOf(ref: PDFRef, dict: PDFDict): Rules {
    const type = nameAt(dict, 'Type');
    if (ref === before.root) return ofCatalog;
    if (ref === form) return ofForm;
    if (ref === pages) return ofPages;
    if (type === 'Page') return ofPage(ref);
    if (ref === tags || type === 'StructTreeRoot') return ofTags.ofRoot;
    if (type === 'StructElem' || (nameAt(dict, 'S') && objectAt(dict, 'P'))) return ofTags.ofTag;
    if (parts.has(after.at(ref)) && isWaiting(dict)) {
      // This signature was meant to be there, but not to become the whole page.
      if (isVast(dict)) tell('covered');
      return ofSignedField;
    }
    if (objectAt(dict, 'Nums')) return ofTags.ofNumbers(ref);
    return inheritedAt(dict, 'FT') || objectAt(dict, 'T') ? ofField : {};
  };
}

/** How readers write the answers that they draw themselves: one more font could turn a 1 into a 9. */
function leftToDraw(revision: Revision): string[] {
  const form = dictAt(revision.catalog, 'AcroForm');
  const isDrawn = askedOnce(widget => !!dictAt(asDict(widget), 'AP') || dictsAt(asDict(widget), 'Kids').some(isDrawn));
  const areAllLeft = flagAt(form, 'NeedAppearances') === true;
  const styleOf = (dict: PDFDict) => asText(inheritedAt(dict, 'DA')) ?? textAt(form, 'DA') ?? '';
  return formFields(revision)
    .filter(({ type, part: { dict } }) => type !== 'Sig' && (areAllLeft || (inheritedAt(dict, 'V') && !isDrawn(dict))))
    .flatMap(({ part: { dict } }) => [dict, ...dictsAt(dict, 'Kids')].map(styleOf));
}

/** A field that has no value yet. */
export const isWaiting = (field: PDFDict) => !inheritedAt(field, 'V');
