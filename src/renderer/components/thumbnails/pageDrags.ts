// What the drags of thumbnails do to the document. Between windows pages travel as a PDF, through the core.
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { allRemoved } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { copySelectionTo, moveSelectionTo } from '../pages/arrangePages';
import type { PageDragListeners } from './usePageDrag';

export function pageDragListeners(app: AppWindow): PageDragListeners {
  let building: AbortController | undefined;

  return {
    onDragOut(token, pageIds) {
      building = new AbortController();
      const title = app.get(baseName);
      const { pages: all, extras } = app.get(documentState);
      // Who may do all with them is not asked for a certificate, which may be others' only.
      const plain = !!extras.certificates && !app.get(authorRights).restricted;
      const ids = new Set(pageIds);
      const pages = all.filter(({ id }) => ids.has(id));
      const { recognitionZones: zones = {} } = extras;
      app.doc
        .build(pages, { title, isJoined: true, plain, signal: building.signal })
        .then(({ bytes, removedTexts }) => app.platform.batch.pageClipPut(token, bytes, allRemoved(app, removedTexts)))
        .catch(() => {}); // the other window says that they did not come
      return pages.some(({ id }) => zones[id]?.length) ? JSON.stringify(pages.map(({ id }) => zones[id] ?? [])) : '';
    },

    onMove(position) {
      building?.abort();
      moveSelectionTo(app, position);
    },
    onCopy(position) {
      building?.abort();
      copySelectionTo(app, position);
    },

    onDropForeign: (token, position, move, notes) =>
      void app.run(t('pages d’un autre document'), async app =>
        (await import('./foreignPages')).receivePages(app, token, position, move, notes),
      ),

    onDragDone: (token, pageIds) =>
      void app.platform.batch.pageClipOutcome(token).then(
        async outcome => outcome === 'move' && (await import('./foreignPages')).giveUpPages(app, pageIds),
        () => undefined, // the pages stay
      ),
  };
}
