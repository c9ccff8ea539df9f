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
  const isDirty = app.get(hasUnsaved);
  const { location, version }: Partial<FileName> = file ?? {};
  const hasChanged = location && version && (await app.platform.hasChanged(location, version).catch(() => false));
  if (hasChanged && !isDirty) {
    const page = startPage ?? app.get(viewPosition).current + 1;
    return app.platform.readFile(location).then(
      // Unless he has begun to work on it meanwhile.
      file => (app.get(hasUnsaved) ? undefined : openHere(app, [{ ...file, startPage: page, print }])),
      error => tellNotOpened(app, error),
    );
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
