import { asDict, dictAt, dictsAt, nameAt, numbersAt, objectAt, oneOrManyAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { formFields } from '../signatureFields';
import { seenRect } from './hidesInk';
import type { Revision } from './revision';

/** The signatures that a revision has and the signed one had not. */
export interface LaterSignatures {
  signatures: number;
  timestamps: number;
  /** Their fields, and the places where they are seen. */
  parts: ReadonlySet<PDFObject | undefined>;
  /** One of them shows something. */
  isSeen: boolean;
  /** Also a group in which there is nothing else. */
  isField: Test;
  /** A part of the document's structure that only says where they are. */
  isTag: Test;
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

export function findLaterSignatures(revision: Revision, signedLength: number): LaterSignatures {
  const parts = new Set<PDFObject | undefined>();
  const values = new Set<PDFDict>();
  for (const { type, part } of formFields(revision)) {
    const value = dictAt(part.dict, 'V');
    // A copy of an earlier one, put elsewhere, has its room among the signed bytes.
    const [start = 0, length = 0] = numbersAt(value, 'ByteRange') ?? [];
    if (type !== 'Sig' || !value || start + length < signedLength) continue;
    values.add(value);
    // One that does something when it is touched is more than a signature.
    for (const dict of [part.dict, ...dictsAt(part.dict, 'Kids')])
      if (!objectAt(dict, 'A') && !objectAt(dict, 'AA')) parts.add(dict);
  }
  const timestamps = [...values].filter(value => nameAt(value, 'SubFilter') === 'ETSI.RFC3161').length;

  const isField = askedOnce(object => {
    const kids = dictsAt(asDict(object), 'Kids');
    return parts.has(object) || (kids.length > 0 && kids.every(isField));
  });
  const isTag = askedOnce(object => {
    const tag = asDict(object);
    if (dictAt(tag, 'Obj')) return parts.has(dictAt(tag, 'Obj'));
    const kids = oneOrManyAt(tag, 'K');
    return kids.length > 0 && kids.every(isTag);
  });
  return {
    signatures: values.size - timestamps,
    timestamps,
    parts,
    isSeen: [...parts].some(part => seenRect(asDict(part))),
    isField,
    isTag,
  };
}
