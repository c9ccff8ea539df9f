import { formFields } from '../../forms/signatureFields';
import { asDict, dictAt, dictsAt, inheritedAt, nameAt, numbersAt } from '../../pdf/objects';
import type { CertificationLevel } from '../request';
import { isLocked, readLock } from '../signatureLock';
import type { ChangedFields } from './changedFields';
import type { ChangeKind } from './changesAfter';
import type { Revision } from './revision';

/** The signature after which something has changed. */
export interface Signed {
  certification: CertificationLevel | null | undefined;
  signedLength: number;
}

/** What the author allows by each level (ISO 32000-1, 12.8.2.2), besides signatures and what proves them. */
const ALLOWED: Readonly<Record<CertificationLevel, ReadonlySet<ChangeKind>>> = {
  1: new Set(),
  2: new Set(['form']),
  3: new Set(['form', 'comments']),
};

/** Readers draw answers anew in their own way, and keep some notes of their own: that is part of filling in. */
const INCIDENTAL: ReadonlySet<ChangeKind> = new Set(['damaged', 'fields', 'other']);

const exceeds = (level: CertificationLevel, changes: ReadonlySet<ChangeKind>, { others }: ChangedFields) =>
  others.size > 0 || [...changes].some(kind => !ALLOWED[level].has(kind) && (level === 1 || !INCIDENTAL.has(kind)));

/** Whether an answer has changed that was locked by this very signature. */
function breaksLock(before: Revision, signedLength: number, { answers, others }: ChangedFields): boolean {
  const own = formFields(before).find(({ type, part }) => {
    const [, , start = 0, length = 0] = numbersAt(asDict(inheritedAt(part.dict, 'V')), 'ByteRange') ?? [];
    return type === 'Sig' && start + length === signedLength;
  });
  const signature = asDict(own && inheritedAt(own.part.dict, 'V'));
  const reference = dictsAt(signature, 'Reference').find(one => nameAt(one, 'TransformMethod') === 'FieldMDP');
  const lock = readLock(dictAt(reference, 'TransformParams') ?? dictAt(own?.part.dict, 'Lock'));
  return !!lock && [...answers, ...others].some(name => isLocked(lock, name));
}

/** Whether who signed has forbidden what was changed. */
export const isForbidden = (
  before: Revision,
  changes: ReadonlySet<ChangeKind>,
  fields: ChangedFields,
  { certification, signedLength }: Signed,
) => (!!certification && exceeds(certification, changes, fields)) || breaksLock(before, signedLength, fields);
