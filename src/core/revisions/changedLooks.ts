import { fieldNodes, formOf, fullName, isSignature } from '../forms/file/fieldTree';
import { t } from '../i18n';
import { annotations } from '../pdf/annotations';
import { asDict, entryAt, inheritedAt, itemsAt, nameAt, numbersAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import type { IsSame } from '../signing/revisions/sameness';
import type { RevisionChange } from './changesSince';
import type { ComparedPage, PagePair } from './pairPages';

/** What a field shows, and where. */
const LOOKS = ['AP', 'Rect', 'F', 'MK'];
/** What stands in a signature itself. Its references lead to the whole document. */
const SIGNED = ['Contents', 'ByteRange', 'Name', 'Reason', 'Location', 'ContactInfo', 'M'];

interface Widget {
  name: string;
  dict: PDFDict;
}

/** By their names. A field may show itself several times on a page. */
function widgetsOn({ page }: ComparedPage) {
  const widgets = new Map<string, Widget>();
  for (const { dict } of annotations(page)) {
    // A signature may look anyhow before it is made.
    if (nameAt(dict, 'Subtype') !== 'Widget' || (isSignature(dict) && !inheritedAt(dict, 'V'))) continue;
    const name = fullName(dict);
    if (!name) continue;
    let rank = 0;
    while (widgets.has(`${rank} ${name}`)) rank++;
    widgets.set(`${rank} ${name}`, { name, dict });
  }
  return widgets;
}

/**
 * Fields that came, went, or show something else though their answers are the same: so a signed form can be made to say
 * what nobody has signed. `answered` are those whose answers have changed, which is told of already.
 */
export function changedLooks(
  { before, after }: PagePair,
  isSame: IsSame,
  answered: ReadonlySet<string>,
): RevisionChange[] {
  const [old, now] = [widgetsOn(before), widgetsOn(after)];
  const changes = new Set<string>();
  for (const [key, { name, dict }] of now) {
    const was = old.get(key)?.dict;
    if (answered.has(name) || (!was && isSignature(dict))) continue;
    if (!was) changes.add(t('Champ « {name} » ajouté.', { name }));
    else if (!LOOKS.every(entry => isSame(entryAt(was, entry), entryAt(dict, entry))))
      changes.add(t('Champ « {name} » : il se présente autrement, sans que sa réponse ait changé.', { name }));
  }
  for (const [key, { name, dict }] of old)
    if (!now.has(key) && !answered.has(name) && !isSignature(dict))
      changes.add(t('Champ « {name} » retiré.', { name }));
  return Array.from(changes, text => ({ page: after.index + 1, text }));
}

const signaturesOf = (doc: PDFDocument) =>
  new Map(
    fieldNodes(doc.context, itemsAt(formOf(doc), 'Fields')).flatMap(({ dict }) =>
      isSignature(dict) && fullName(dict) ? [[fullName(dict), asDict(inheritedAt(dict, 'V'))] as const] : [],
    ),
  );

/** The signatures that were there before, whether they are seen or not. */
export function changedSignatures(before: PDFDocument, after: PDFDocument, isSame: IsSame): RevisionChange[] {
  const [old, now] = [signaturesOf(before), signaturesOf(after)];
  return Array.from(old).flatMap(([name, was]) => {
    if (!was) return [];
    const is = now.get(name);
    if (!is) return [{ text: t('Signature « {name} » retirée.', { name }) }];
    const isKept = SIGNED.every(entry => isSame(entryAt(was, entry), entryAt(is, entry)));
    return isKept ? [] : [{ text: t('Signature « {name} » modifiée.', { name }) }];
  });
}

/** Places to sign that came after so many bytes, and hold nothing, a signature that was made before or a forged one. */
export function addedWithoutSignature(
  before: PDFDocument,
  after: PDFDocument,
  length: number,
  unproved: readonly string[] = [],
): RevisionChange[] {
  const old = signaturesOf(before);
  return Array.from(signaturesOf(after)).flatMap(([name, signature]) => {
    const [start = 0, first = 0] = numbersAt(signature, 'ByteRange') ?? [];
    if (old.has(name) || (signature && start + first >= length && !unproved.includes(name))) return [];
    return [
      {
        text: signature
          ? t('Champ « {name} » ajouté : la signature qu’il montre ne vaut pas pour ce document.', { name })
          : t('Champ « {name} » ajouté.', { name }),
      },
    ];
  });
}
