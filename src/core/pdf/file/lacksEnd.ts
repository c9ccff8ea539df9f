import { findWord } from '../strings';

/** Where readers look for the last "startxref". */
const END = 1024;

/** Whether a file has been cut short, as by a copy that was broken off: fonts and pictures of its pages may be gone. */
export const lacksEnd = (bytes: Uint8Array) => findWord(bytes.subarray(-END), 'startxref') < 0;

/** The same of a file that some scanners and servers have filled up with zeros: nothing of it is gone for that. */
export function isCutShort(bytes: Uint8Array): boolean {
  const end = bytes.findLastIndex(byte => byte !== 0) + 1;
  return lacksEnd(bytes.subarray(0, end));
}
