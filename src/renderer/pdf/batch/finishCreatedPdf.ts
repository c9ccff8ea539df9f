import type { CreationProfile } from '../../../core/creationProfiles/profile';
import type { Platform } from '../../platform/platform';
import type { FileWatch } from './fileInWork';

export interface CreatedPdf {
  name: string;
  bytes: Uint8Array;
}

export interface FinishedPdf {
  bytes: Uint8Array;
  /** Why the profile could not be applied, for the user: the bytes are then those that were given. */
  failure?: string;
}

/**
 * Whatever the program creates for the user goes through here. The given bytes stay as they are. It fails after a stop,
 * with the signal's reason, and where the profile protects and can't: such a document must not be there without.
 */
export async function finishCreatedPdf(
  _platform: Platform,
  _created: CreatedPdf,
  _profile: CreationProfile,
  _watch: FileWatch,
): Promise<FinishedPdf> {
  throw new Error('not there yet');
}
