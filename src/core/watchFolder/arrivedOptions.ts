import { activeInOrder } from '../batch/batchCommands';
import type { BatchOptions } from '../batch/options';
import type { BatchSequence } from '../batch/sequence';
import { sequenceBatchOptions } from '../batch/sequenceBatchOptions';
import type { CreationProfile } from '../creationProfiles/profile';
import { isPdfOutput } from '../document/outputs';
import { t } from '../i18n';
import type { PdfALevel } from '../metadata/standard';
import { watchBatchOptions } from './watchBatchOptions';
import type { WatchSettings } from './watchSettings';

export interface WatchChoices {
  /** Of the files that are converted; null when the one that the settings name is gone. */
  profile: CreationProfile | null;
  /** The profiles among which a sequence names its own. */
  profiles: readonly CreationProfile[];
  /** The one that the settings name; null when it is gone. */
  sequence: BatchSequence | null;
}

interface ArrivedPdf {
  /** Of another file: one that came as a PDF gets no profile of the folder. */
  isMade: boolean;
  /** What the user has chosen for mails. */
  archive?: PdfALevel | undefined;
}

/** Files would go out without what it does to them, such as a redaction. */
export function requireSequence(
  { sequenceId }: WatchSettings,
  { sequence, profiles }: Pick<WatchChoices, 'sequence' | 'profiles'>,
) {
  if (sequenceId && !sequence) throw new Error(t('la séquence choisie n’existe plus : choisissez-en une autre'));
  const { profileId } = sequence?.settings ?? {};
  if (profileId && !profiles.some(({ id }) => id === profileId))
    throw new Error(t('le profil de création de la séquence n’existe plus : choisissez-en un autre dans la séquence'));
  if (sequence?.settings.redact.on && !isPdfOutput(sequence.settings.output))
    throw new Error(
      t('la séquence demande un caviardage, que seul un PDF peut recevoir : choisissez-y un résultat en PDF'),
    );
}

/** Fails where the profile is gone: its protection would be missing. */
export function requireProfile(profile: WatchChoices['profile']) {
  if (!profile) throw new Error(t('le profil de création choisi n’existe plus : choisissez-en un autre'));
  return profile;
}

/** What is done to a file that has arrived, once it is a PDF. */
export function arrivedOptions(
  settings: WatchSettings,
  { profile, profiles, sequence }: WatchChoices,
  { isMade, archive }: ArrivedPdf,
): BatchOptions {
  const chosen = sequence ? sequenceBatchOptions(sequence.settings, profiles) : watchBatchOptions(settings);
  const options = { ...chosen, redact: safeRedaction(chosen), combine: false };
  if (!isPdfOutput(options.output)) return options;
  const own = isMade && !options.profile ? requireProfile(profile) : null;
  const isArchive = archive && !options.pdfa && !options.standard;
  return {
    ...options,
    // « Standard » would only build it once more.
    profile: options.profile ?? (own?.id === 'standard' ? null : own),
    ...(isArchive && { pdfa: archive, colorProfile: null }),
  };
}

/** Nobody reads the notes before the files go out. Where recognition finds nothing, there is no text to redact. */
function safeRedaction({ redact, ocr, order, sanitize }: BatchOptions) {
  const [first] = activeInOrder(order, new Set(['ocr', 'redact']));
  return redact && { ...redact, failsUnread: !ocr || first === 'redact', failsAttached: !sanitize?.attachments };
}

/** What a sequence can't do here, for the user. */
export function sequenceNotes(sequence: BatchSequence | null): string[] {
  const missing = [sequence?.protect && t('le mot de passe'), sequence?.sign && t('la signature')].filter(Boolean);
  if (!sequence || missing.length === 0) return [];
  return [
    t('séquence « {name} » : {missing} non appliqué(s) (jamais enregistrés)', {
      name: sequence.name,
      missing: missing.join(', '),
    }),
  ];
}
