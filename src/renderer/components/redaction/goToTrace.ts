import { flattenBookmarks } from '../../../core/document/bookmarks';
import type { Trace } from '../../../core/redaction/traces/trace';
import type { CommandId } from '../../commands';
import type { PanelId } from '../../panels';
import { documentState } from '../../state/document/document';
import { loadBookmarks } from '../../state/document/sourceLists';
import { panelState } from '../../state/frame/panels';
import { bookmarksUi } from '../../state/links';
import { pageDialogs } from '../../state/pages/pageDialogs';
import type { ToldCopy } from '../../state/redaction/redactionTraces';
import { searchFor } from '../../state/search/search';
import { goTo } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

const PANEL_OF: { readonly [Kind in Trace['kind']]?: PanelId } = {
  bookmark: 'bookmarks',
  comment: 'comments',
  attachment: 'attachments',
  destination: 'destinations',
  layer: 'layers',
  pageLabel: 'pages',
};

const PROPERTIES: readonly Trace['kind'][] = ['title', 'subject', 'author', 'keywords', 'property', 'metadata'];

const COMMANDS: { readonly [Kind in Trace['kind']]?: CommandId } = { fileName: 'saveAs', tag: 'altText' };

/** Whether anything here shows the place. */
export const canGoTo = ({ kind, pages }: Trace) =>
  pages.length > 0 || kind in PANEL_OF || kind in COMMANDS || PROPERTIES.includes(kind);

/** Whether the open document has what a copy tells there: that one may have other pages, and a title of its own. */
export function isHere(app: AppWindow, { kind, text }: Trace, { isWhole }: ToldCopy) {
  const { info } = app.get(documentState).extras;
  if (kind === 'title' || kind === 'subject' || kind === 'author' || kind === 'keywords') return info[kind] === text;
  return isWhole && kind !== 'fileName';
}

/** Opens what shows the place, or changes it. */
export async function goToTrace(app: AppWindow, { word, kind, text, pages }: Trace) {
  const panel = PANEL_OF[kind];
  if (panel) app.set(panelState, { open: panel });
  if (pages[0] !== undefined) goTo(app, pages[0]);
  if (kind === 'page') searchFor(app, word, true);
  else if (COMMANDS[kind]) app.command(COMMANDS[kind]);
  else if (kind === 'bookmark') {
    const bookmark = flattenBookmarks(await loadBookmarks(app)).find(({ title }) => title === text);
    app.set(bookmarksUi, { selectedId: bookmark?.id });
  } else if (PROPERTIES.includes(kind))
    app.set(pageDialogs, { open: 'properties', propertiesTab: kind === 'property' ? 'custom' : 'description' });
}
