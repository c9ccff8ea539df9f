import { readHandwritten } from '../../core/signing/looks';
import { storedList } from './storedList';

/** The pictures of the user's handwritten signatures, in the order in which he made them. */
export const { useEntries: useHandwritten, change: changeHandwritten } = storedList(
  'quorvin-pdf.signatures',
  readHandwritten,
);
