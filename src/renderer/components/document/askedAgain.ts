import type { ViewRequest } from '../../../bridge/documents';
import { t } from '../../i18n';
import { documentState, documentTitle, type FileName, hasDoc } from '../../state/document/document';
import { shownEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { hasUnsaved } from '../../state/typing/typing';
import { goTo, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { openHere, tellNotOpened } from '../files/opening/openDocuments';

/** The file of this document was to be opened again: whoever asks for it wants to see what is in it now. */
export async function askedAgain(app: AppWindow, { startPage, print }: ViewRequest) {
  if (!app.get(hasDoc)) return;
  const name = app.get(documentTitle);
  const { file } = app.get(documentState);
  // He may begin to work on it while the file is read.
  const mayReplace = () => !app.get(hasUnsaved);
  const { location, version }: Partial<FileName> = file ?? {};
  const hasChanged = location && version && (await app.platform.hasChanged(location, version).catch(() => false));
  if (hasChanged && mayReplace()) {
    const page = startPage ?? app.get(viewPosition).current + 1;
    const read = await app.platform.readFile(location).catch(error => void tellNotOpened(app, error));
    if (read) await openHere(app, [{ ...read, startPage: page, print }], mayReplace);
    if (mayReplace()) return;
  }
  setStatus(
    app,
    hasChanged
      ? t('« {name} » est déjà ouvert, avec vos modifications. Le fichier, lui, a changé entre-temps sur le disque.', {
          name,
        })
      : t('Déjà ouvert : {name}', { name }),
  );
  const { goTo: goInEditor = (index: number) => goTo(app, index) } = app.get(shownEditor) ?? {};
  if (startPage) goInEditor(startPage - 1);
  if (print) app.command('print');
}
