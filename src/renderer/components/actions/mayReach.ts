import { serverOf } from '../../../shared/serverOf';
import { t } from '../../i18n';
import { onWindows } from '../../platform/onWindows';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { askConfirm } from '../kit/dialogs/prompts';

const reached = defineSlice({
  /** The servers to which the user has let this tab go. */
  servers: [] as readonly string[],
});

/**
 * Whether a file that a document names may be looked for. Windows tells its server who asks, with a proof of the password:
 * so the user decides, unless it is the server of the document itself. Elsewhere such a path is one of this computer.
 */
export async function mayReach(app: AppWindow, location: string): Promise<boolean> {
  const server = onWindows && serverOf(location);
  const own = serverOf(app.get(documentState).file?.location ?? '');
  if (!server || server === own || app.get(reached).servers.includes(server)) return true;
  const agrees = await askConfirm({
    title: t('Fichier d’un autre serveur'),
    message: [
      t('Ce lien ouvre un fichier du serveur « {server} » :', { server }),
      location,
      t(
        'Ce serveur apprendra votre nom d’utilisateur et pourra chercher à deviner votre mot de passe. N’ouvrez ce fichier que si vous connaissez ce serveur.',
      ),
    ].join('\n\n'),
    confirm: t('Ouvrir'),
    loses: true,
  });
  if (agrees) app.set(reached, { servers: [...app.get(reached).servers, server] });
  return agrees;
}
