import type { Change } from '../../../../core/advancedEditor/changes/followedChanges';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { goBox, goPage, goParagraph } from '../goTo';

/** To where it is seen. */
export async function goChange(app: AppWindow, change: Change) {
  const { pageId } = change;
  if (change.kind === 'box' && change.after) return goBox(app, change.after);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const blocks = change.kind === 'paragraph' && source ? await pageTextBlocks(source, page.pageIndex) : [];
  const block = change.kind === 'paragraph' && blocks.find(({ key }) => key === change.id);
  return block ? goParagraph(app, pageId, block) : goPage(app, pageId);
}
