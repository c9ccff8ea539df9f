import type { HandwrittenSignature } from '../../core/signing/looks';
import { readHandwritten } from '../../core/signing/looks';
import type { Off } from '../../shared/signal';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, type Slice } from '../window/slices';
import { storedList } from './storedList';

const KEY = 'quorvin-pdf.signatures';
const stored = storedList(KEY, readHandwritten);
const load = () => ({ signatures: stored.load() });

/** The pictures of the user's handwritten signatures, in the order in which he made them. */
export const handwritten: Slice<{ signatures: readonly HandwrittenSignature[] }> = { load };

/** The dialog « Mes signatures ». */
export const handwrittenDialog = defineSlice({ open: false });

/** Takes over what other tabs change. */
export function followHandwritten(app: AppWindow): Off {
  const follow = ({ key }: StorageEvent) => key === KEY && app.set(handwritten, load());
  addEventListener('storage', follow);
  return () => removeEventListener('storage', follow);
}

/** Fails with a sentence when they can't be kept. */
export function changeHandwritten(
  app: AppWindow,
  change: (signatures: HandwrittenSignature[]) => readonly HandwrittenSignature[],
) {
  stored.change(change);
  app.set(handwritten, load());
}
