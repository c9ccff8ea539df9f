import type { CreationProfile } from '../../../core/creationProfiles/profile';
import type { Platform } from '../../platform/platform';
import { describeLoadError } from '../opening/describeLoadError';
import { applyProfile, type CreatedPdf, type FinishedPdf } from './applyProfile';
import type { FileWatch } from './fileInWork';

/**
 * Whatever the program creates for the user goes through here. When the profile can't be applied, it gives the bytes back
 * with the reason, as the end of a sentence. It fails after a stop, with the signal's reason, and where the profile was to
 * protect: such a document must not be there without.
 */
export async function finishCreatedPdf(
  platform: Platform,
  created: CreatedPdf,
  profile: CreationProfile,
  watch: FileWatch,
): Promise<FinishedPdf & { failure?: string }> {
  try {
    return await applyProfile(platform, created, profile, watch);
  } catch (error) {
    if (watch.signal.aborted || profile.security) throw error;
    return { bytes: created.bytes, missing: [], failure: describeLoadError(error) };
  }
}
