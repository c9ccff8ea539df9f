import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { noteParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { sourceLookup } from '../../../state/document/document';
import { othersTyped } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { during } from '../../../window/slices';

/** Pages out of view are read where a list may go on on them in which items come or go. */
export const readOnward = (app: AppWindow) =>
  during(
    app,
    othersTyped,
    ({ unread }) => unread ?? null,
    async page => {
      const source = app.get(sourceLookup)(page.sourceId);
      noteParagraphs(app, page, source ? await pageTextBlocks(source, page.pageIndex) : []);
    },
  );
