import type { FileVersion } from '../../../core/saving/fileVersion';
import { t } from '../../i18n';
import { documentState, documentTitle } from '../../state/document/document';
import { busy, setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { isOutdated } from '../files/saving/target';

/** Of each state of a file, once. */
const told = new WeakSet<FileVersion>();

/** Who comes back to his window learns that others have written its file meanwhile: he would send or sign the former text. */
export async function tellNewer(app: AppWindow) {
  const { location, version } = app.get(documentState).file ?? {};
  if (location === undefined || !version || told.has(version) || app.get(busy)) return;
  // A server that doesn't answer is told of when something is saved there, and so is a file that is gone.
  const isNewer = async () => (await isOutdated(app)) && (await app.platform.fileVersion(location)).size !== null;
  if (!(await isNewer().catch(() => false))) return;
  // It may have been saved here since.
  if (app.get(busy) || app.get(documentState).file?.version !== version) return;
  told.add(version);
  setNotice(
    app,
    t(
      '« {name} » a changé sur le disque depuis que vous l’avez ouvert : vous voyez la version d’avant. Ouvrez-le de nouveau pour voir l’autre.',
      { name: app.get(documentTitle) },
    ),
  );
}
