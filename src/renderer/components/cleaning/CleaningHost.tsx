/*
 * Opens the cleaning dialog for the current document with ticks that fit how the user got there,
 * and hands the answer to saving or sending. The ticks come from the application state at once,
 * while the inventory is gathered in the background and only adds counts when it arrives.
 */
import { useEffect, useState } from 'react';
import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import type { TraceKind } from '../../../core/redaction/traces/trace';
import { t } from '../../i18n';
import { cleaningUi } from '../../state/cleaning';
import { redactionNote } from '../../state/redaction/redaction';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { embeddedIndexState } from '../../state/search/textIndexes';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow } from '../../window/hooks';
import { PROPOSED, SanitizeDialog } from './SanitizeDialog';
import { saveCleaned, sendCleaned } from './saveCleaned';

/** What the questions name: whoever comes from there finds it ticked. */
const NAMED: SanitizeOptions = { ...PROPOSED, comments: true };

/** No save takes over the search index of another program. Whoever was told of one is to find it here. */
const hasOthersIndex = (app: AppWindow) => app.get(embeddedIndexState).others === 'other';

/**
 * Chooses the first ticks. After a redaction not yet cleaned, or with traces found, bookmarks and
 * comments are included, and links and destinations only if a trace of that kind exists. Otherwise
 * a user who comes from a question gets comments on top of the usual proposal. The search index is
 * ticked in either case when another program has left one.
 */
function proposal(app: AppWindow, wasAsked: boolean): SanitizeOptions {
  const { traces } = app.get(redactionTraces);
  const isRead = (kind: TraceKind) => traces.some(trace => trace.kind === kind);
  const searchIndex = hasOthersIndex(app);
  if (app.get(redactionNote).redactedUncleaned || traces.length)
    return { ...NAMED, bookmarks: true, links: isRead('link'), destinations: isRead('destination'), searchIndex };
  return { ...(wasAsked ? NAMED : PROPOSED), searchIndex };
}

interface CleaningHostProps {
  sends: boolean;
  wasAsked: boolean;
}

/** The user already chooses while the document is looked through. */
export default function CleaningHost({ sends, wasAsked }: CleaningHostProps) {
  const app = useAppWindow();
  const [inventory, setInventory] = useState<SanitizeInventory>();
  // Closing the dialog aborts the search, and the check in show drops a result that arrives after
  // that. The index of another program is merged in, so that the hint agrees with the tick
  // proposed for it.
  useEffect(() => {
    const looking = new AbortController();
    const show = (found: SanitizeInventory) =>
      looking.signal.aborted || setInventory({ ...found, searchIndex: found.searchIndex || hasOthersIndex(app) });
    // Without it, the dialog only says less.
    app.doc.takeInventory(looking.signal).then(show, () => {});
    return () => looking.abort();
  }, [app]);

  // The dialog takes value only as its initial state, so a proposal worked out anew at a later
  // render does not undo what the user has ticked.
  return (
    <SanitizeDialog
      value={proposal(app, wasAsked)}
      inventory={inventory}
      onSanitize={options => (sends ? sendCleaned : saveCleaned)(app, options)}
      onClose={() => app.set(cleaningUi, { choosing: null })}
      {...(sends && {
        note: t(
          'Le résultat est enregistré dans un nouveau fichier, puis joint à un nouveau message : le document ouvert ne change pas.',
        ),
      })}
    />
  );
}
