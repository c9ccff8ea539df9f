import type { CertificationLevel } from '../request';

export interface LaterChanges {
  /** Nothing but what leaves the document as it was signed: further signatures, what proves them, metadata. */
  harmless: boolean;
}

/**
 * What was done to a file since so many of its bytes were signed. The two revisions are compared object by object and by
 * meaning: programs write the same thing in many ways.
 */
export async function changesAfter(
  _file: Uint8Array,
  _signedLength: number,
  _certification?: CertificationLevel,
): Promise<LaterChanges> {
  throw new Error('not built yet');
}
