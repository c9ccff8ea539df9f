import { formFields, type NamedField } from '../../forms/signatureFields';
import { dictsAt, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import type { Revision } from './revision';
import { sameMeaning } from './sameMeaning';

/** What a later revision has made of a form, by the full names of its fields. */
export interface ChangedFields {
  answers: Set<string>;
  /** The signatures of the signed revision that are gone, or say something else. */
  signatures: ReadonlySet<string>;
  /** Fields that came or went, but for those that hold a new signature. */
  others: Set<string>;
}

export function changedFields(
  before: Revision,
  after: Revision,
  touched: ReadonlySet<PDFRef>,
  isSigned: (field: PDFDict) => boolean,
): ChangedFields {
  /** What an answer leads to is mostly nothing, and never much. */
  function isSame(was: PDFObject | undefined, is: PDFObject | undefined): boolean {
    const relied: PDFRef[] = [];
    const rely = (ref: PDFRef) => relied.push(ref);
    return (
      sameMeaning([was, before.context], [is, after.context], rely) &&
      relied.every(
        ref =>
          !touched.has(ref) || sameMeaning([before.at(ref), before.context], [after.at(ref), after.context], () => {}),
      )
    );
  }
  const [old, now] = [byName(before), byName(after)];
  const found = { answers: new Set<string>(), signatures: new Set<string>(), others: new Set<string>() };
  for (const [key, field] of old) {
    const is = now.get(key);
    if (is && isSame(answerOf(field), answerOf(is)) && `${ticksOf(field)}` === `${ticksOf(is)}`) continue;
    const { name, type } = field;
    if (type !== 'Sig') (is ? found.answers : found.others).add(name);
    else if (answerOf(field)) found.signatures.add(name);
    else if (!is) found.others.add(name);
  }
  for (const [key, { name, part }] of now) if (!old.has(key) && !isSigned(part.dict)) found.others.add(name);
  return found;
}

/** Several may have one name, though they shouldn't. */
function byName(revision: Revision): Map<string, NamedField> {
  const fields = new Map<string, NamedField>();
  const counts = new Map<string, number>();
  for (const field of formFields(revision)) {
    const count = counts.get(field.name) ?? 0;
    counts.set(field.name, count + 1);
    fields.set(`${count} ${field.name}`, field);
  }
  return fields;
}

const answerOf = ({ part }: NamedField) => inheritedAt(part.dict, 'V');

/** Which of its boxes are ticked: some programs write it only there. */
const ticksOf = ({ type, part: { dict } }: NamedField) =>
  type === 'Btn'
    ? [dict, ...dictsAt(dict, 'Kids')].map(widget => (objectAt(widget, 'AS') ? nameAt(widget, 'AS') : ''))
    : [];
