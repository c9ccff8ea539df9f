import { PLAIN_BATCH } from '../../../core/batch/options';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import type { Platform } from '../../platform/platform';
import type { FileWatch } from './fileInWork';
import { processPdf } from './processPdf';

export interface CreatedPdf {
  name: string;
  bytes: Uint8Array;
}

export interface FinishedPdf {
  bytes: Uint8Array;
  /** Opens it, where the profile protects it: the page that has made it needs no other. */
  password?: string | undefined;
  /** What the profile could not do, for the user. */
  missing: string[];
}

/** Finishes a PDF that has just been made, which stays as it is. « Standard » gives the same bytes at once. */
export async function applyProfile(
  platform: Platform,
  { name, bytes }: CreatedPdf,
  profile: CreationProfile,
  watch: FileWatch,
): Promise<FinishedPdf> {
  if (profile.id === 'standard') return { bytes, missing: [] };
  const {
    files,
    missing = [],
    password,
  } = await processPdf(platform, { name, bytes }, { ...PLAIN_BATCH, profile }, watch);
  return { bytes: files[0] as Uint8Array, missing, password };
}
