/*
 * Turns files dropped on the window into files that can be converted, then decides where they go.
 * Those that are refused are told and the rest go on: PDF files alone are opened, while other
 * files wait for an answer in `creationUi` or, if there is one file and no open document, are
 * converted directly. The order of these cases matters, as PDF files must open even when a
 * document is open already.
 */
import { kindOfType } from '../../../core/creation/fileKinds';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { hasDoc } from '../../state/document/document';
import { shownEditor } from '../../state/frame/frame';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { FileToConvert } from '../files/incoming/convertFiles';
import { openDocuments, tellNotOpened } from '../files/opening/openDocuments';
import { isModal } from '../kit/keys/focus';
import { creationUi } from './creationUi';
import { openAnyPaths } from './openAnyPaths';

/** Fails with a sentence about a file that the program doesn't take. */
async function takeDropped(app: AppWindow, dropped: File): Promise<FileToConvert> {
  const { platform } = app;
  const { name, size } = dropped;
  const location = platform.pathOfDropped(dropped);
  const kind = kindOfType(extensionOf(name));
  // A PDF needs no more than its location to be opened from there; other kinds also keep the
  // dropped file itself.
  if (kind && location) return kind === 'pdf' ? { name, location } : { name, location, dropped };
  // A mail program hands over files that lie on no disk.
  const [known] = kind ? await platform.filesFromDrop([dropped]) : [];
  // Nothing is known if the extension has no kind or the platform yields no file; the content then
  // has to decide.
  if (known) return known;
  const { takeUnknown } = await import('./takeUnknown');
  // Read only on demand. A failure becomes undefined, so the caller gets a value and not a
  // rejection.
  const read = () =>
    dropped.arrayBuffer().then(
      content => new Uint8Array(content),
      () => undefined,
    );
  return takeUnknown(app, { name, location, size, read });
}

async function openDropped(app: AppWindow, dropped: readonly File[]) {
  const files: FileToConvert[] = [];
  const refused: unknown[] = [];
  // One after the other, so that `files` keeps the order of the drop. A refusal is collected and
  // doesn't stop the files behind it.
  for (const file of dropped) {
    await takeDropped(app, file).then(
      taken => files.push(taken),
      error => refused.push(error),
    );
  }
  if (refused.length) tellNotOpened(app, ...refused);
  if (files.length === 0)
    setNotice(app, t('Fichier non pris en charge : PDF, images, documents Office, e-mails ou pages web.'));
  else if (files.every(isNamedPdf)) {
    // Files with a location are opened by path, and those that came as bytes afterwards, one
    // document each.
    await openAnyPaths(
      app,
      files.flatMap(({ location }) => location || []),
    );
    await openDocuments(
      app,
      files.flatMap(file => ('bytes' in file ? [[file]] : [])),
    );
  } else if (app.get(shownEditor))
    setNotice(app, t('Fermez d’abord l’éditeur avancé : il travaille sur le document ouvert.'));
  else if (app.get(hasDoc)) app.set(creationUi, { dropChoice: files });
  else if (files.length > 1) app.set(creationUi, { importChoice: files });
  else await (await import('./importFiles')).importFiles(app, files);
}

/** Files that are dropped where nothing else takes them. */
export function followDroppedFiles(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    const isOurs = !drag.defaultPrevented && drag.dataTransfer?.types.includes('Files') && !isModal();
    // Without this on 'dragover', the browser would not deliver the drop at all.
    if (isOurs) drag.preventDefault();
    return isOurs;
  }
  addEventListener('dragover', accept, { signal });
  // The files are copied into an array during the event, because the browser empties the transfer
  // once it is over.
  addEventListener('drop', drop => accept(drop) && openDropped(app, [...(drop.dataTransfer?.files ?? [])]), { signal });
  return () => listening.abort();
}
