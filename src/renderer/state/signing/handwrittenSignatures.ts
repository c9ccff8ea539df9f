import { readHandwritten } from '../../../core/signing/looks';
import { storedSlice } from '../../window/slices';
import { shelf } from '../storage/shelf';
import { readStored, removeStored, writeStored } from '../storage/storage';

/** The pictures of the user's handwritten signatures, in the order in which he made them. */
export const {
  load: loadHandwritten,
  useEntries: useHandwritten,
  change: changeHandwritten,
} = shelf('quorvin-pdf.signatures', readHandwritten);

const AS_COMMENT_KEY = 'ostrel.signature.commentaire';

/** How they come onto a page. */
export const signaturePlacing = storedSlice(
  () => ({ asComment: readStored(AS_COMMENT_KEY) === '1' }),
  ({ asComment }) => (asComment ? writeStored(AS_COMMENT_KEY, '1') : removeStored(AS_COMMENT_KEY)),
);
