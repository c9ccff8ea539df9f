/*
 * Ties links and bookmarks to the window: their tool, commands, dialogs, layers, panels, deletion
 * and clipboard. The entries mostly hold functions that import their module when they are called,
 * so a window that uses no links need not load the editing code. Conditions that need only the
 * state are checked before such an import.
 */
import { createElement, lazy } from 'react';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { togglePanel } from '../../state/frame/panels';
import { bookmarksUi, linksUi } from '../../state/links';
import { selection } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import { viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { ClipboardAction, Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { bookmarkFromSelection, openBookmarkProperties } from './newBookmarks';

/** What arranges links is loaded at its first use. */
const edits = () => import('./editing/editLinks');

/**
 * This module exports its panel by name, while a `default` is expected, so the result is wrapped;
 * the two hosts below are passed on as they are.
 */
const BookmarksPanel = lateDialog(async () => ({ default: (await import('./BookmarksPanel')).BookmarksPanel }));
const LinkTargetHost = lateDialog(() => import('./dialog/LinkTargetHost'));
const BookmarkPropertiesHost = lateDialog(() => import('./dialog/BookmarkPropertiesHost'));

/** Links have a clipboard of their own, while their tool is in hand. */
function useClipboard(app: AppWindow, action: ClipboardAction) {
  const { links } = app.get(selection);
  if (action === 'paste') {
    // Links go to the page of the links that are selected, else to the current one. A refusal is a
    // plain false, given before anything loads, and a paste that goes ahead gives a promise.
    const page = app.get(documentState).pages[app.get(viewPosition).current];
    if (app.get(toolSettings).tool !== 'link' || !app.get(linksUi).clipboard.length || !page) return false;
    return edits().then(({ pasteLinks }) => pasteLinks(app, links?.pageId ?? page.id));
  }
  if (!links) return false;
  // The function is chosen after loading, but the selection was checked before it; both functions
  // read it again.
  return edits().then(({ cutSelected, copySelected }) => (action === 'cut' ? cutSelected : copySelected)(app));
}

export const linksFeature: Feature = {
  tools: ['link'],
  commands: {
    toggleBookmarks: app => togglePanel(app, 'bookmarks'),
    bookmarkFromSelection,
    bookmarkProperties: openBookmarkProperties,
  },
  dialogs: {
    // `useSlice` is a hook, so these two run during rendering. The host is created only while the
    // state names something to edit.
    linkTarget: () => useSlice(linksUi).dialog && createElement(LinkTargetHost),
    bookmarkProperties: () => useSlice(bookmarksUi).propertiesId && createElement(BookmarkPropertiesHost),
  },
  layers: {
    link: lazy(() => import('./LinkLayer')),
    newLink: lazy(() => import('./editing/NewLinkLayer')),
  },
  panels: {
    bookmarks: BookmarksPanel,
    destinations: lazy(() => import('./DestinationsPanel')),
  },
  deletions: {
    links: {
      description: t('Supprimer les liens sélectionnés.'),
      run: async app => (await edits()).removeSelected(app),
    },
  },
  clipboards: { links: useClipboard },
  areaActions: { bookmark: async (app, area) => (await import('./bookmarkArea')).bookmarkArea(app, area) },
};
