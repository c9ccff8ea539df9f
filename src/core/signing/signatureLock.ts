import type { NamedField, Part } from '../forms/signatureFields';
import { asText, nameAt, numberAt, oneOrManyAt, setEntry } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** The fields that can't be changed any more once a certain one is signed. */
export interface SignatureLock {
  action: 'All' | 'Include' | 'Exclude';
  fields: string[];
}

/** What a field or its signature says of it. Null when nothing is locked. */
export function readLock(lock: PDFDict | undefined): SignatureLock | null {
  if (!lock) return null;
  const action = nameAt(lock, 'Action') ?? 'All';
  if (action !== 'All' && action !== 'Include' && action !== 'Exclude') return null;
  return { action, fields: oneOrManyAt(lock, 'Fields').flatMap(name => asText(name) || []) };
}

/** Who names a group means all that is in it. */
export const isLocked = ({ action, fields }: SignatureLock, name: string) =>
  action === 'All' ||
  fields.some(listed => name === listed || name.startsWith(`${listed}.`)) === (action === 'Include');

/** Locks what the author of a field wants locked when it is signed. `changed` hears of each field. */
export function applySignatureLock(
  dict: PDFDict | undefined,
  fields: readonly NamedField[],
  changed: (part: Part) => void,
): SignatureLock | null {
  const lock = readLock(dict);
  if (!lock) return null;
  for (const { name, type, part } of fields) {
    if (type === 'Sig' || !isLocked(lock, name)) continue;
    setEntry(part.dict, 'Ff', (numberAt(part.dict, 'Ff') ?? 0) | 1);
    changed(part);
  }
  return lock;
}
