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
  inheritedAt,
  nameAt,
  objectAt,
  textAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { formFields } from '../signatureFields';
import type { ChangeKind } from './changesAfter';
import type { Comparison, Rule, Rules } from './comparison';
import { isVast, type Placed } from './hidesInk';
import { askedOnce, type LaterSignatures } from './laterSignatures';
import type { Revision } from './revision';

/** Of /Ff. */
const READ_ONLY = 1;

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

  const drawn = () => [...leftToDraw(before), ...leftToDraw(after)];
  const ofForm: Rules = {
    Fields: moreItems(isField),
    SigFlags: anything,
    DA: (was, is) => (!was && !drawn().length) || same(was, is),
    DR(was, is) {
      const added = addedNames(asDict(before.at(was)), asDict(after.at(is)));
      // A style without a font, or with a name in disguise, may mean any.
      const mayUse = (style: string) => !style || style.includes('#') || added.some(name => style.includes(name));
      return moreEntries(moreEntries(same))(was, is) && (!added.length || !drawn().some(mayUse));
    },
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
  const ofPage = (page: PDFRef): Rules => ({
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

  const flags = (object: PDFObject | undefined) => asNumber(object) ?? 0;
  const ofField: Rules = {
    // A signature may lock the answers.
    Ff: (was, is) => [flags(before.at(was)), flags(before.at(was)) | READ_ONLY].includes(flags(after.at(is))),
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
    if (type === 'Page') return ofPage(ref);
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

/** By which a field may use what the resources of the form have got. */
const addedNames = (was: PDFDict | undefined, is: PDFDict | undefined) =>
  entriesOf(is).flatMap(([kind]) =>
    entriesOf(dictAt(is, kind)).flatMap(([name]) => (objectAt(dictAt(was, kind), name) ? [] : name)),
  );

/** A field that has no value yet. */
export const isWaiting = (field: PDFDict) => !inheritedAt(field, 'V');
