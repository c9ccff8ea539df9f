import { t } from '../../i18n';
import { attachmentPrefs } from '../../state/attachments/attachmentPrefs';
import { loadAttachments } from '../../state/attachments/attachments';
import { documentState } from '../../state/document/document';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { lastOpening } from '../files/opening/openDocuments';

/** A document that brings files along is opened with their panel. */
export const showForAttachments = (app: AppWindow) =>
  watch(
    app,
    lastOpening,
    ({ edition }) => edition,
    edition => void show(app, edition),
  );

async function show(app: AppWindow, edition: number) {
  const { sources, extras, pages } = app.get(documentState);
  if (pages.length === 0) return;
  if (extras.portfolio) {
    setStatus(
      app,
      t('Porte-documents PDF : ses fichiers sont listés dans le volet de gauche (enregistrer, ou combiner les PDF).'),
    );
    return app.set(panelState, { open: 'attachments' });
  }
  if (!app.get(attachmentPrefs).opensPanel) return;
  const isOfFirst = ({ content }: { content: unknown }) => Object(content).sourceId === sources[0]?.id;
  const hasSome = (await loadAttachments(app)).some(isOfFirst);
  // Reading them can take long: the panel that the user has opened meanwhile stays.
  const isFree = ['pages', null].includes(app.get(panelState).open);
  if (hasSome && isFree && app.get(documentState).edition === edition) app.set(panelState, { open: 'attachments' });
}
