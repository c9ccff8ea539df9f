import type { KeyboardEvent } from 'react';
import { linksUi } from '../../../state/links';
import { selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { copySelected, cutSelected, nudgeSelected, pasteLinks, removeSelected, selectLinks } from './editLinks';
import { openProperties, selectAllLinks } from './linkMenu';

/** Along the page's own axes, also where it is shown turned. */
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

/** Answers whether the key was one for the links of the page: the window gets all others. */
export function takeLinkKey(app: AppWindow, pageId: string, press: KeyboardEvent): boolean {
  const { key, shiftKey, ctrlKey, metaKey, altKey } = press;
  if (altKey) return false;
  const { links } = app.get(selection);
  const chosen = links?.pageId === pageId ? links.linkIds : [];
  const letter = (ctrlKey || metaKey) && key.toLowerCase();
  if (letter === 'v' && app.get(linksUi).clipboard.length) pasteLinks(app, pageId);
  else if (letter === 'a') return selectAllLinks(app, pageId);
  else if (!chosen.length) return false;
  else if (ARROWS[key]) {
    const [x, y] = ARROWS[key].map(step => step * (shiftKey ? 10 : 1)) as [number, number];
    nudgeSelected(app, [x, y]);
  } else if (key === 'Delete' || key === 'Backspace') removeSelected(app);
  else if (key === 'Escape') selectLinks(app, pageId, []);
  else if (key === 'Enter' && chosen.length === 1) openProperties(app, pageId, chosen[0]);
  else if (letter === 'c') copySelected(app);
  else if (letter === 'x') cutSelected(app);
  else return false;
  return true;
}
