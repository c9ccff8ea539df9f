import { readLook, type SignatureLook } from '../../../core/signing/looks';
import { shelf } from '../storage/shelf';

export const {
  load: loadLooks,
  useEntries: useLooks,
  change: changeLooks,
} = shelf('ostrel.signature.apparences', readLook);

/** What the user has made of the looks that he saw: one that another tab has added meanwhile stays. */
export function keepLooks(seen: readonly SignatureLook[], edited: readonly SignatureLook[]) {
  const known = new Set([...seen, ...edited].map(({ id }) => id));
  changeLooks(stored => [...edited, ...stored.filter(({ id }) => !known.has(id))]);
}
