import { folderSearchUi, searchInFiles } from '../../../state/search/folderSearch';
import { searchRequest } from '../../../state/search/search';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { hasPageText, oneLine, selectionText } from '../../kit/pageText/selectedText';

const FolderSearchHost = lateDialog(() => import('./FolderSearchHost'));

/** More is a passage that the user has selected for something else. */
const MOST_LETTERS = 100;

/** What the user looks for already: selected on a page, or typed in the search panel. */
function wordsInHand(app: AppWindow) {
  const { typed, forRedaction } = app.get(searchRequest);
  const selected = hasPageText() ? oneLine(selectionText()) : '';
  if (selected && selected.length <= MOST_LETTERS) return selected;
  // The searched texts are remembered there.
  return forRedaction ? '' : typed.trim();
}

export const folderSearchFeature: Feature = {
  commands: {
    folderSearch(app) {
      const words = wordsInHand(app);
      if (words) app.set(folderSearchUi, { words });
      searchInFiles(app);
    },
  },
  dialogs: { folderSearch: () => useSlice(folderSearchUi).isOpen !== null && <FolderSearchHost /> },
};
