import { lazy } from 'react';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { togglePanel } from '../../state/frame/panels';
import { linksUi } from '../../state/links';
import { selection } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import { viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { ClipboardAction, Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { BookmarksPanel } from './BookmarksPanel';
import { BookmarkPropertiesHost } from './dialog/BookmarkPropertiesHost';
import { LinkTargetHost } from './dialog/LinkTargetHost';
import { copySelected, cutSelected, pasteLinks, removeSelected } from './editing/editLinks';
import { bookmarkFromSelection, openBookmarkProperties } from './newBookmarks';

/** Links have a clipboard of their own, while their tool is in hand. */
function useClipboard(app: AppWindow, action: ClipboardAction) {
  const { links } = app.get(selection);
  if (action === 'paste') {
    const page = app.get(documentState).pages[app.get(viewPosition).current];
    if (app.get(toolSettings).tool !== 'link' || !app.get(linksUi).clipboard.length || !page) return false;
    pasteLinks(app, links?.pageId ?? page.id);
    return true;
  }
  if (!links) return false;
  if (action === 'cut') cutSelected(app);
  else copySelected(app);
  return true;
}

export const linksFeature: Feature = {
  tools: ['link'],
  commands: {
    toggleBookmarks: app => togglePanel(app, 'bookmarks'),
    bookmarkFromSelection,
    bookmarkProperties: openBookmarkProperties,
  },
  dialogs: { linkTarget: LinkTargetHost, bookmarkProperties: BookmarkPropertiesHost },
  layers: {
    link: lazy(() => import('./LinkLayer')),
    newLink: lazy(() => import('./editing/NewLinkLayer')),
  },
  panels: {
    // Not loaded on demand: the name that is typed right after Ctrl+B would be lost.
    bookmarks: BookmarksPanel,
    destinations: lazy(() => import('./DestinationsPanel')),
  },
  deletions: { links: { description: t('Supprimer les liens sélectionnés.'), run: removeSelected } },
  clipboards: { links: useClipboard },
  areaActions: { bookmark: async (app, area) => (await import('./bookmarkArea')).bookmarkArea(app, area) },
  start: app =>
    // With another tool in hand they are not seen.
    watch(
      app,
      toolSettings,
      ({ tool }) => tool,
      tool => tool !== 'link' && app.set(selection, { links: null }),
    ),
};
