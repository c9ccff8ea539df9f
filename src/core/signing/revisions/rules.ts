import { asDict, asNumber, asRef, entryAt, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import type { ChangeKind } from './changesAfter';
import type { Comparison, Rule, Rules } from './comparison';
import { isVast, type Placed } from './hidesInk';
import type { LaterSignatures } from './laterSignatures';

/** What stands there neither shows nor does anything. */
export const anything: Rule = () => true;

/**
 * What may change in a signed document, by the object in which it stands. `tell` hears of what should not have changed where
 * the place says more than the object, and `place` of each new signature that a page has.
 */
export function createRules(
  { before, after, same, entries, moreEntries, moreItems }: Comparison,
  { isField, isTag, parts }: LaterSignatures,
  tell: (kind: ChangeKind) => void,
  place: (signature: Placed) => void,
) {
  const told =
    (kind: ChangeKind, rule: Rule): Rule =>
    (was, is) => {
      if (!rule(was, is)) tell(kind);
      return true;
    };

  const ofForm: Rules = {
    Fields: moreItems(isField),
    SigFlags: anything,
    DA: (was, is) => !was || same(was, is),
    DR: moreEntries(moreEntries(same)),
  };
  const ofCatalog: Rules = {
    AcroForm: told('form', entries(ofForm)),
    Pages: told('pages', same),
    DSS: anything,
    Metadata: anything,
    Extensions: anything,
    Version: anything,
    LastModified: anything,
  };
  const ofPage = (page: PDFDict): Rules => ({
    Annots: told(
      'comments',
      moreItems(item => {
        const widget = nameAt(asDict(item), 'Subtype') === 'Widget' && asDict(item);
        if (widget && !isField(widget)) tell('form');
        else if (widget) place({ page, widget });
        return !!widget;
      }),
    ),
    LastModified: anything,
  });

  const withoutLock = (flags: PDFObject | undefined) => (asNumber(flags) ?? 0) | 1;
  const ofField: Rules = {
    // A signature may lock the answers.
    Ff: (was, is) => withoutLock(before.at(was)) === withoutLock(after.at(is)),
    Kids: moreItems(isField),
  };
  const ofSignedField: Rules = { V: anything, AP: anything, F: anything, MK: anything, DA: anything };

  const ofTag: Rules = { K: moreItems(isTag) };
  const ofTagNumbers: Rules = { Nums: moreItems(isTag, 2), Limits: anything };
  const ofTagRoot: Rules = { ...ofTag, ParentTree: entries(ofTagNumbers), ParentTreeNextKey: anything };

  const form = asRef(entryAt(before.catalog, 'AcroForm'));
  return function rulesOf(ref: PDFRef, dict: PDFDict): Rules {
    const type = nameAt(dict, 'Type');
    if (ref === before.root) return ofCatalog;
    if (ref === form) return ofForm;
    if (type === 'Page') return ofPage(dict);
    if (type === 'StructTreeRoot') return ofTagRoot;
    if (type === 'StructElem' || (nameAt(dict, 'S') && objectAt(dict, 'P'))) return ofTag;
    if (parts.has(after.at(ref)) && isWaiting(dict)) {
      // It was meant to be there, but not to become the whole page.
      if (isVast(dict)) tell('covered');
      return ofSignedField;
    }
    if (objectAt(dict, 'Nums')) return ofTagNumbers;
    return inheritedAt(dict, 'FT') || objectAt(dict, 'T') ? ofField : {};
  };
}

/** A field that has no value yet. */
export const isWaiting = (field: PDFDict) => !inheritedAt(field, 'V');
