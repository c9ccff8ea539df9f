import { fullName } from '../../forms/file/fieldTree';
import { formFields } from '../../forms/signatureFields';
import { asDict, dictAt, dictsAt, nameAt, numbersAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { seenRect } from './hidesInk';
import type { Revision } from './revision';

/** The signatures that a revision has and the signed one had not. */
export interface LaterSignatures {
  signatures: number;
  timestamps: number;
  /** The fields of these signatures, and the places where they are seen. */
  parts: ReadonlySet<PDFObject | undefined>;
  /** One of the signatures shows something. */
  isSeen: boolean;
  /** Whether it is a signature field, or a group in which there is nothing else. */
  isField: Test;
}

type Test = (object: PDFObject | undefined) => boolean;

/** For what leads to its like: in a forged file, in countless ways to the same one, or back to itself. */
export function askedOnce(test: Test): Test {
  const answers = new Map<PDFObject | undefined, boolean>();
  return object => {
    const known = answers.get(object);
    if (known !== undefined) return known;
    answers.set(object, false);
    const answer = test(object);
    answers.set(object, answer);
    return answer;
  };
}

export function findLaterSignatures(
  revision: Revision,
  signedLength: number,
  touched: Iterable<PDFRef>,
  unproved: readonly string[] = [],
): LaterSignatures {
  const parts = new Set<PDFObject | undefined>();
  const values = new Set<PDFDict>();
  for (const field of signatureFields(revision, touched)) {
    const value = dictAt(field, 'V');
    // A copy of an earlier one, put elsewhere, has its room among the signed bytes.
    const [start = 0, length = 0] = numbersAt(value, 'ByteRange') ?? [];
    if (!value || start + length < signedLength || unproved.includes(fullName(field))) continue;
    values.add(value);
    // A field that does something when it is touched is more than a signature.
    for (const dict of [field, ...dictsAt(field, 'Kids')])
      if (!objectAt(dict, 'A') && !objectAt(dict, 'AA')) parts.add(dict);
  }
  const timestamps = [...values].filter(value => nameAt(value, 'SubFilter') === 'ETSI.RFC3161').length;

  const isField = askedOnce(object => {
    const kids = dictsAt(asDict(object), 'Kids');
    return parts.has(object) || (kids.length > 0 && kids.every(isField));
  });
  return {
    signatures: values.size - timestamps,
    timestamps,
    parts,
    isSeen: [...parts].some(part => seenRect(asDict(part))),
    isField,
  };
}

/** Some programs put a new signature field on its page, and leave it out of the form. */
function signatureFields(revision: Revision, touched: Iterable<PDFRef>): Set<PDFDict> {
  const listed = formFields(revision).filter(({ type }) => type === 'Sig');
  const fields = new Set(listed.map(({ part }) => part.dict));
  for (const ref of touched) {
    const dict = asDict(revision.at(ref));
    if (dict && nameAt(dict, 'FT') === 'Sig') fields.add(dict);
  }
  return fields;
}
