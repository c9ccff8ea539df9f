import { useState } from 'react';
import type { BookmarkEntry } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { authorRights } from '../../../state/document/protection';
import { selection } from '../../../state/selection';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { FactsLoader } from '../../kit/dialogs/FactsLoader';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { numbersOf } from '../arrangePages';
import { bookmarkEntries } from '../bookmarkEntries';
import { pagesWithText } from '../pagesWithText';
import { ExtractDialog } from './ExtractDialog';
import { extractPages } from './extractPages';

export default function ExtractHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const [bookmarks, setBookmarks] = useState<readonly BookmarkEntry[] | null>(null);
  const work = useDialogWork(t('extraction'), onClose);
  return (
    <>
      <FactsLoader load={() => bookmarkEntries(app)} onFacts={setBookmarks} />
      <ExtractDialog
        pageCount={pages.length}
        current={app.get(viewPosition).current + 1}
        selected={numbersOf(app, app.get(selection).pages)}
        bookmarks={bookmarks ?? []}
        findText={(...question) => pagesWithText(app, ...question)}
        mayRemove={!app.get(authorRights).assemblyDenied}
        work={work}
        onExtract={choice => work.start(app => extractPages(app, choice))}
        onClose={onClose}
      />
    </>
  );
}
