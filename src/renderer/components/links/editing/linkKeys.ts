import type { KeyboardEvent } from 'react';
import { linksUi } from '../../../state/links';
import { selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { copySelected, cutSelected, pasteLinks } from './editLinks';
import { selectAllLinks } from './linkMenu';

/**
 * The keys of the window would select all pages, and paste on another one. They also load first what is here already.
 */
export function takeLinkKey(app: AppWindow, pageId: string, { key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  const letter = (ctrlKey || metaKey) && key.toLowerCase();
  if (letter === 'a') return selectAllLinks(app, pageId);
  if (letter === 'v' && app.get(linksUi).clipboard.length) pasteLinks(app, pageId);
  else if (!app.get(selection).links) return false;
  else if (letter === 'c') copySelected(app);
  else if (letter === 'x') cutSelected(app);
  else return false;
  return true;
}
