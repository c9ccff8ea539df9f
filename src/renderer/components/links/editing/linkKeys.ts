import type { KeyboardEvent } from 'react';
import { linksUi } from '../../../state/links';
import type { AppWindow } from '../../../window/appWindow';
import { pasteLinks } from './editLinks';
import { selectAllLinks } from './linkMenu';

/** Those of the window would take all pages, and paste on the one that is in the middle of the view. */
export function takeLinkKey(app: AppWindow, pageId: string, { key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  const letter = (ctrlKey || metaKey) && key.toLowerCase();
  if (letter === 'a') return selectAllLinks(app, pageId);
  if (letter !== 'v' || !app.get(linksUi).clipboard.length) return false;
  pasteLinks(app, pageId);
  return true;
}
