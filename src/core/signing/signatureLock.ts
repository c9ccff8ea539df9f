import type { NamedField, Part } from '../forms/signatureFields';
import { asText, nameAt, numberAt, oneOrManyAt, setEntry } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** The fields that can't be changed any more once a certain one is signed. */
export interface SignatureLock {
  action: 'All' | 'Include' | 'Exclude';
  fields: string[];
}

/** Locks what the author of a field wants locked when it is signed. `changed` hears of each field. */
export function applySignatureLock(
  lock: PDFDict | undefined,
  fields: readonly NamedField[],
  changed: (part: Part) => void,
): SignatureLock | null {
  if (!lock) return null;
  const action = nameAt(lock, 'Action') ?? 'All';
  if (action !== 'All' && action !== 'Include' && action !== 'Exclude') return null;
  const names = oneOrManyAt(lock, 'Fields').flatMap(name => asText(name) || []);
  for (const { name, type, part } of fields) {
    // Who names a group means all that is in it.
    const isNamed = names.some(listed => name === listed || name.startsWith(`${listed}.`));
    if (type === 'Sig' || (action !== 'All' && isNamed !== (action === 'Include'))) continue;
    setEntry(part.dict, 'Ff', (numberAt(part.dict, 'Ff') ?? 0) | 1);
    changed(part);
  }
  return { action, fields: names };
}
