import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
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
  if (profileId === STANDARD) return { file, trouble: '' };
  const { profileById } = await import('../../../state/creationProfiles/profiles');
  const profile = await profileById(profileId);
  if (profile.id === STANDARD) return { file, trouble: '' };

  const { name } = profile;
  const withTrouble = (file: DocumentFile, trouble: string) => ({ file: { ...file, notice: trouble }, trouble });
  if (file.isFinished && !profile.security) return { file, trouble: '' };
  const reason = await reasonToKeep(platform, file);
  if (reason)
    return withTrouble(
      file,
      t('« {file} » reste sans le profil « {name} » : {reason}', { file: file.name, name, reason }),
    );
  const onStep = (text: string) => track(() => text)(0, 1);
  onStep(t('Profil de création « {name} »…', { name }));
  const { finishCreatedPdf } = await import('../../../pdf/batch/finishCreatedPdf');
  const finishing = finishCreatedPdf(platform, file, profile, { signal, onStep });
  const { failure, missing, bytes, password } = await finishing.catch(cause => {
    signal.throwIfAborted();
    const error = describeLoadError(cause);
    throw new Error(
      t('« {file} » n’est pas créé : le profil « {name} » n’a pas pu le protéger. {error}', {
        file: file.name,
        name,
        error,
      }),
      { cause },
    );
  });
  if (failure)
    return withTrouble(
      file,
      t('« {file} » est créé sans le profil « {name} » : {failure}', { file: file.name, name, failure }),
    );
  const finished = { ...file, bytes, password, unsaved: true };
  if (!missing.length) return { file: finished, trouble: '' };
  const list = missing.join(' ; ');
  return withTrouble(finished, t('« {file} », profil « {name} » : {list}.', { file: file.name, name, list }));
}

/** Why the profile would take more than it gives. A file that isn't unsaved was a PDF before, such as one of the scan inbox. */
async function reasonToKeep(platform: Action['platform'], { isFinished, unsaved, bytes }: DocumentFile) {
  if (isFinished) return t('c’est une archive PDF/A, qui ne peut pas être protégée.');
  if (unsaved) return undefined;
  const { signatures, encrypted } = await platform.signing.signatureTargets(bytes);
  if (encrypted) return t('il a déjà sa propre protection.');
  return signatures ? t('il est signé, et ses signatures ne vaudraient plus.') : undefined;
}

/** Finishes a file, unless it was a PDF before: such a one stays as it is. */
export const finishIfCreated = async (action: Action, file: DocumentFile): Promise<Finished> =>
  file.unsaved ? finishCreated(action, file) : { file, trouble: '' };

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
