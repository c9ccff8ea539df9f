/*
 * Opens the PDF files dropped on the window and names the other files in a notice. One test
 * decides for dragover and drop alike whether the window takes the drag, and an accepted drop
 * hands its files to the opening step. Files with a path open together first, then the others one
 * after another.
 */
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { isModal } from '../kit/focus';
import { openDocuments, openPaths, tellNotOpened } from './openDocuments';

async function openDropped(app: AppWindow, dropped: readonly File[]) {
  const isPdf = ({ name }: File) => /\.pdf$/i.test(name);
  // `pathOfDropped` may give nothing for a file. The pair keeps the file itself, so that its
  // content can still be asked for below.
  const pdfs = dropped.filter(isPdf).map(file => ({ file, path: app.platform.pathOfDropped(file) }));
  await openPaths(
    app,
    pdfs.flatMap(({ path }) => path || []),
  );
  // Such as those that a mail program hands over.
  for (const { file, path } of pdfs) {
    // Each is awaited, so the first may take a free tab and the next then finds it taken. A
    // failure is told, and the loop goes on.
    if (!path)
      await app.platform.filesFromDrop([file]).then(
        files => openDocuments(app, [files]),
        error => tellNotOpened(app, error),
      );
  }
  const others = dropped.filter(file => !isPdf(file));
  tellNotOpened(
    app,
    ...others.map(({ name }) => t('« {name} » n’est pas ouvert : cette version n’ouvre que les PDF.', { name })),
  );
}

/** Files that are dropped where nothing else takes them open, each as a document of its own. */
export function followDroppedFiles(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    // A target further in that has already called `preventDefault` keeps its drag, and dragged
    // text has no 'Files' among its types.
    const isOurs = !drag.defaultPrevented && drag.dataTransfer?.types.includes('Files') && !isModal();
    // Without this on dragover, the browser would send no drop here.
    if (isOurs) drag.preventDefault();
    return isOurs;
  }
  addEventListener('dragover', accept, { signal });
  addEventListener('drop', drop => accept(drop) && openDropped(app, [...(drop.dataTransfer?.files ?? [])]), { signal });
  return () => listening.abort();
}
