import type { HandwrittenSignature } from '../../core/signing/looks';
import { readHandwritten } from '../../core/signing/looks';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, type Slice } from '../window/slices';
import { storedList } from './storedList';

const stored = storedList('quorvin-pdf.signatures', readHandwritten);
const load = () => ({ signatures: stored.load() });

/** The pictures of the user's handwritten signatures, in the order in which he made them. */
export const handwritten: Slice<{ signatures: readonly HandwrittenSignature[] }> = { load };

/** The dialog « Mes signatures ». */
export const handwrittenDialog = defineSlice({ open: false });

export function openHandwritten(app: AppWindow) {
  // Another tab may have changed them.
  app.set(handwritten, load());
  app.set(handwrittenDialog, { open: true });
}

/** Fails with a sentence when they can't be kept. */
export function changeHandwritten(
  app: AppWindow,
  change: (signatures: HandwrittenSignature[]) => readonly HandwrittenSignature[],
) {
  stored.change(change);
  app.set(handwritten, load());
}
