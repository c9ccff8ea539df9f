import type { FileOptions } from '../batch/options';
import type { CreationProfile } from './profile';

/** What a profile asks of a file, but for its protection, whose passwords only the core can read. */
export function profileOptions(_profile: CreationProfile): FileOptions {
  throw new Error('not there yet');
}
