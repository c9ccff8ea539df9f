import type { CreationProfile } from '../../../core/creationProfiles/profile';
import type { Platform } from '../../platform/platform';
import type { FileWatch } from './fileInWork';

/** Finishes a PDF that has just been made. « Standard » gives the same bytes at once. */
export async function applyProfile(
  _platform: Platform,
  _bytes: Uint8Array,
  _profile: CreationProfile,
  _name: string,
  _watch: FileWatch,
): Promise<Uint8Array> {
  throw new Error('not there yet');
}
