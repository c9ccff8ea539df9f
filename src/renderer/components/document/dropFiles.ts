import { t } from '../../i18n';
import { setStatus } from '../../state/status';
import type { AppWindow } from '../../window/appWindow';
import { notRead } from '../../window/pick';
import { isModal } from '../kit/focus';
import { openDocuments } from './openDocuments';

async function openDropped(app: AppWindow, dropped: readonly File[]) {
  const pdfs = dropped.filter(({ name }) => /\.pdf$/i.test(name));
  // One that can't be read takes no other with it.
  const read = await Promise.allSettled(pdfs.map(file => app.platform.filesFromDrop([file])));
  await openDocuments(
    app,
    read.flatMap(result => (result.status === 'fulfilled' ? [result.value] : [])),
  );
  for (const result of read) if (result.status === 'rejected') notRead(app, result.reason);
  const other = dropped.find(file => !pdfs.includes(file));
  if (other)
    setStatus(app, t('« {name} » n’est pas ouvert : cette version n’ouvre que les PDF.', { name: other.name }));
}

/** Files that are dropped where nothing else takes them open, each as a document of its own. */
export function followDroppedFiles(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    const isOurs = !drag.defaultPrevented && drag.dataTransfer?.types.includes('Files') && !isModal();
    if (isOurs) drag.preventDefault();
    return isOurs;
  }
  addEventListener('dragover', accept, { signal });
  addEventListener('drop', drop => accept(drop) && openDropped(app, [...(drop.dataTransfer?.files ?? [])]), { signal });
  return () => listening.abort();
}
