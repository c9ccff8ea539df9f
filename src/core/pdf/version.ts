import { latin1 } from './strings';

/** A digit, a point and a digit, so that versions compare as texts. */
export const isPdfVersion = (text: string | undefined): text is string => /^\d\.\d$/.test(text ?? '');

export const DEFAULT_PDF_VERSION = '1.7';

/** Before it, each object stands by itself: a file of many small ones takes twice the room. */
export const FIRST_WITH_OBJECT_STREAMS = '1.5';

/** Other bytes may stand before the header. */
const HEADER_WITHIN = 1024;

export const hasPdfHeader = (bytes: Uint8Array) => latin1(bytes.subarray(0, HEADER_WITHIN)).includes('%PDF-');

/** The version that a file names within its first bytes. */
export const headerVersion = (bytes: Uint8Array, within = 8) =>
  /%PDF-(\d\.\d)/.exec(latin1(bytes.subarray(0, within)))?.[1];
