import type { CreationProfile } from '../../../core/creationProfiles/profile';
import type { Platform } from '../../platform/platform';
import { describeLoadError } from '../opening/describeLoadError';
import { applyProfile, type CreatedPdf } from './applyProfile';
import type { FileWatch } from './fileInWork';

export interface FinishedPdf {
  bytes: Uint8Array;
  /** Why the profile could not be applied, as the end of a sentence: the bytes are then those that were given. */
  failure?: string;
}

/**
 * Whatever the program creates for the user goes through here. The given bytes stay as they are. It fails after a stop,
 * with the signal's reason, and where the profile protects and can't: such a document must not be there without.
 */
export async function finishCreatedPdf(
  platform: Platform,
  created: CreatedPdf,
  profile: CreationProfile,
  watch: FileWatch,
): Promise<FinishedPdf> {
  try {
    const { bytes } = await applyProfile(platform, created, profile, watch);
    return { bytes };
  } catch (error) {
    if (watch.signal.aborted || profile.security) throw error;
    return { bytes: created.bytes, failure: describeLoadError(error) };
  }
}
