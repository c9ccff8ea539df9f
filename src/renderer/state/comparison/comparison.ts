import type { CompareOptions, CompareOutcome } from '../../../core/comparison/difference';
import type { DocumentFile } from '../../pdf/opening/source';
import { defineSlice } from '../../window/slices';

/** The comparison of the panel "compare". */
export const comparison = defineSlice({
  /** Another version, as a PDF. A further one begins another comparison. */
  reference: null as DocumentFile | null,
  options: {} as CompareOptions,
  /** Null while there is none: none has been asked for, it is being worked out, or it has failed. */
  outcome: null as CompareOutcome | null,
  /** The rank of the difference that was gone to last. */
  active: null as number | null,
  /** How far it is, or why it has failed. */
  note: '',
  running: false,
});
