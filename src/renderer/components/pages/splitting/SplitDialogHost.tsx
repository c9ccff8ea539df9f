/*
 * Supplies the split dialog with either the open document or another file picked for the purpose.
 * `from` decides between them: the pages, name, bookmarks and the functions that read pages all
 * follow from it. The user's choice lives in a window slice rather than in the component, so it
 * outlasts the dialog. Picking a file and splitting share one `work`.
 */
import { useEffect, useState } from 'react';
import type { BookmarkEntry } from '../../../../core/pages/splitting/splitPart';
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import type { OpenedSource } from '../../../pdf/opening/openSource';
import { blankPages } from '../../../pdf/reading/blankPages';
import { baseName, documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { FactsLoader } from '../../kit/dialogs/FactsLoader';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { bookmarkEntries } from '../bookmarkEntries';
import { pagesWithText } from '../pagesWithText';
import { pageBytes } from './pageBytes';
import { SplitDialog } from './SplitDialog';
import { firstChoice, type SplitChoice } from './splitChoice';
import { pickOther, splitDocument } from './splitDocument';

/** For the same document the dialog opens with them again, whether it was closed by mistake or split already. */
const lastChoice = defineSlice({ of: '', choice: null as SplitChoice | null });

export default function SplitDialogHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages, edition } = useSlice(documentState);
  const title = useSlice(baseName);
  const last = useSlice(lastChoice);
  // Null stands for the open document.
  const [from, setFrom] = useState<OpenedSource | null>(null);
  const [bookmarks, setBookmarks] = useState<readonly BookmarkEntry[] | null>(null);
  const work = useDialogWork(t('division'), onClose);
  // A picked file is held by this dialog alone and is destroyed when another takes its place, on
  // return to the open document, or when the dialog goes away.
  useEffect(() => () => void from?.source.destroy(), [from]);

  const name = from ? withoutPdf(from.source.name) : title;
  const split = from?.pages ?? pages;
  // Identifies what is being split: name and size in bytes for a picked file, as in "x.pdf 5120",
  // and the edition for the open document. It tells whether the remembered choice applies. As a
  // key it also makes the loader and the dialog start afresh when the document changes.
  const of = from ? `${from.source.name} ${from.source.bytes.length}` : `${edition}`;
  // Only the latest document's choice is remembered; any other starts with firstChoice.
  const choice = (last.of === of && last.choice) || firstChoice(split.length, name);
  // The reading functions below take undefined, not null, for the open document.
  const other = from ?? undefined;
  // Pages of a picked file refer to its own source, so that one is tried before the document's.
  const sourceOf = (id: string) => (from?.source.id === id ? from.source : app.doc.source(id));

  return (
    <>
      <FactsLoader
        key={`bookmarks ${of}`}
        // Bookmarks that can't be read count as none: null would say that they still come.
        load={() => bookmarkEntries(app, other).catch(() => [])}
        onFacts={setBookmarks}
      />
      <SplitDialog
        key={of}
        pageCount={split.length}
        baseName={name}
        bookmarks={bookmarks}
        sourceName={from?.source.name ?? null}
        losesPassword={!!from?.source.encryption && !isForPeople(from.source.encryption)}
        choice={choice}
        onChange={choice => app.set(lastChoice, { of, choice })}
        looks={{
          // Each look gets a signal, so that a search that is no longer wanted can be stopped.
          blanks: signal => blankPages(split, sourceOf, signal),
          size: signal => pageBytes(app, { from: other, signal }),
          text: (text, caseSensitive, signal) => pagesWithText(app, text, caseSensitive, signal, other),
        }}
        work={work}
        onBrowse={() =>
          work.start(async (app, signal) => {
            const opened = await pickOther(app, signal);
            // If nothing was picked, the dialog stays with the document it had.
            if (opened) setFrom(opened);
            // The work ends here without a split, so the dialog must not close as if it were done.
            return false;
          })
        }
        onCurrent={() => setFrom(null)}
        onSplit={parts => work.start(app => splitDocument(app, parts, from))}
        onClose={onClose}
      />
    </>
  );
}
