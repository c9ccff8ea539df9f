import type { CreationProfile } from '../creationProfiles/profile';
import type { BatchOptions } from './options';
import type { SequenceSettings } from './sequence';

/** What the settings ask of a run. A choice that the output doesn't allow is left out, and keeps its value in the settings. */
export function sequenceBatchOptions(_settings: SequenceSettings, _profiles: readonly CreationProfile[]): BatchOptions {
  throw new Error('not there yet');
}
