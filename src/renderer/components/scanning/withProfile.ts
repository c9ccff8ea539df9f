import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import type { ActionWindow } from '../../window/appWindow';
import { finishCreated, lasting } from '../files/incoming/finishCreated';
import { askConfirm } from '../kit/dialogs/prompts';

/**
 * A scan as the creation profile wants it. The paper may be out of reach by now, so it is never given up: where it can't be
 * protected, the user says whether it opens without that.
 */
export async function withProfile(app: ActionWindow, scan: DocumentFile, troubles: string[]): Promise<DocumentFile> {
  let action: Parameters<typeof finishCreated>[0] = app;
  while (true) {
    try {
      const { file, trouble } = await finishCreated(action, scan);
      if (trouble) troubles.push(trouble);
      return file;
    } catch (failure) {
      const isStopped = action === app && app.signal.aborted;
      if (isStopped && !(await (await import('../../state/creationProfiles/profiles')).chosenProfile()).security) {
        troubles.push(t('Numérisation ouverte sans le profil de création, que vous avez arrêté.'));
        return scan;
      }
      if (
        await opensWithoutProfile(
          isStopped ? t('vous l’avez arrêté.') : describeLoadError(Object(failure).cause ?? failure),
        )
      ) {
        troubles.push(t('Numérisation ouverte sans le profil de création, donc sans sa protection.'));
        return scan;
      }
      // The signal of the action may have been aborted.
      action = lasting(app);
    }
  }
}

const opensWithoutProfile = (error: string) =>
  askConfirm({
    title: t('Numérisation non protégée'),
    message: t(
      'Le profil de création n’a pas pu être appliqué : {error}\n\nSans lui, le document s’ouvre sans mot de passe et sera enregistré ainsi, à moins que vous ne le protégiez vous-même.',
      { error },
    ),
    confirm: t('Ouvrir sans protection'),
    cancel: t('Réessayer'),
    loses: true,
  });
