import { stemOf } from '../../../core/batch/outputs';
import type { BatchSequence } from '../../../core/batch/sequence';
import { sequenceBatchOptions } from '../../../core/batch/sequenceBatchOptions';
import type { CreationProfile } from '../../../core/creationProfiles/profile';
import { watchBatchOptions } from '../../../core/watchFolder/watchBatchOptions';
import type { WatchSettings } from '../../../core/watchFolder/watchSettings';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { asPdf } from '../asPdf';
import type { FileWatch } from '../batch/fileInWork';
import { processPdf } from '../batch/processPdf';

export interface WatchContext extends FileWatch {
  /** Of the files that are converted. */
  profile: CreationProfile;
  /** Those among which a sequence names its own. */
  profiles: readonly CreationProfile[];
  /** The one that the settings name; null when it is gone. */
  sequence: BatchSequence | null;
}

/** Makes of a file that has arrived what the settings say, and writes it into their output folder. */
export async function convertWatched(
  platform: Platform,
  { location }: { name: string; location: string },
  settings: WatchSettings,
  { profile, profiles, sequence, ...watch }: WatchContext,
): Promise<{ written: string[]; notes: string[] }> {
  if (settings.sequenceId && !sequence)
    throw new Error(t('la séquence choisie n’existe plus : choisissez-en une autre'));
  watch.onStep(t('Lecture…'));
  const file = await platform.readFile(location);
  const pdf = await asPdf(platform, file, watch.signal);
  const options = sequence ? sequenceBatchOptions(sequence.settings, profiles) : watchBatchOptions(settings);
  const { files, notes } = await processPdf(platform, pdf, { ...options, profile }, watch);
  const written: string[] = [];
  for (const bytes of files)
    written.push(await platform.batch.writeNewFile(settings.output, `${stemOf(file.name)}.pdf`, bytes));
  return { written, notes };
}
