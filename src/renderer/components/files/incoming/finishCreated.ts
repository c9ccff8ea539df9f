import { t } from '../../../i18n';
import type { DocumentFile } from '../../../pdf/opening/source';
import { nextProfileId, STANDARD } from '../../../state/creationProfiles/nextProfile';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';

type Action = Pick<ActionWindow, 'platform' | 'signal' | 'track'>;

interface Finished {
  file: DocumentFile;
  /** A sentence on what could not be done; or empty. */
  trouble: string;
}

/**
 * A PDF that was just made for the user, as the profile of the next creations wants it, or that of `profileId`. Fails where
 * the profile was to protect it and can't: nobody may take an open file for a protected one.
 */
export async function finishCreated(
  { platform, signal, track }: Action,
  file: DocumentFile,
  profileId = nextProfileId(),
): Promise<Finished> {
  if (profileId === STANDARD || file.isFinished) return { file, trouble: '' };
  const { profileById } = await import('../../../state/creationProfiles/profiles');
  const profile = await profileById(profileId);
  if (profile.id === STANDARD) return { file, trouble: '' };

  const { name } = profile;
  const onStep = (text: string) => track(() => text)(0, 1);
  onStep(t('Profil de création « {name} »…', { name }));
  const { finishCreatedPdf } = await import('../../../pdf/batch/finishCreatedPdf');
  const { failure, bytes, password } = await finishCreatedPdf(platform, file, profile, { signal, onStep });
  if (!failure) return { file: { ...file, bytes, password, unsaved: true }, trouble: '' };
  const trouble = t('« {file} » est créé sans le profil « {name} » : {failure}', { file: file.name, name, failure });
  return { file: { ...file, notice: trouble }, trouble };
}

/** For work that the user can't cancel. */
export const lasting = ({ platform }: Pick<AppWindow, 'platform'>): Action => ({
  platform,
  signal: new AbortController().signal,
  track: () => () => undefined,
});

/** What is missing comes first, and stays: a small window cuts the end off. */
export function tellCreated(app: AppWindow, done: string, ...troubles: readonly string[]) {
  const missing = troubles.filter(Boolean);
  if (missing.length) setNotice(app, [...missing, done].join(' — '));
  else setStatus(app, done);
}
