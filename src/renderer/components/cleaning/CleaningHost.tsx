import { useEffect, useState } from 'react';
import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import type { TraceKind } from '../../../core/redaction/traces/trace';
import { t } from '../../i18n';
import { cleaningUi } from '../../state/cleaning';
import { redactionNote } from '../../state/redaction/redaction';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow } from '../../window/hooks';
import { SanitizeDialog } from './SanitizeDialog';
import { saveCleaned, sendCleaned } from './saveCleaned';

/** What the questions name: whoever comes from there finds it ticked. */
const NAMED: SanitizeOptions = {
  metadata: true,
  javascript: true,
  attachments: true,
  comments: true,
  hiddenLayers: true,
};

function proposal(app: AppWindow, wasAsked: boolean) {
  const { traces } = app.get(redactionTraces);
  const isRead = (kind: TraceKind) => traces.some(trace => trace.kind === kind);
  if (app.get(redactionNote).redactedUncleaned || traces.length)
    return { ...NAMED, bookmarks: true, links: isRead('link'), destinations: isRead('destination') };
  return wasAsked ? NAMED : undefined;
}

interface CleaningHostProps {
  sends: boolean;
  wasAsked: boolean;
}

/** The user already chooses while the document is looked through. */
export default function CleaningHost({ sends, wasAsked }: CleaningHostProps) {
  const app = useAppWindow();
  const [inventory, setInventory] = useState<SanitizeInventory>();
  useEffect(() => {
    const looking = new AbortController();
    const show = (found: SanitizeInventory) => looking.signal.aborted || setInventory(found);
    // Without it, the dialog only says less.
    app.doc.takeInventory(looking.signal).then(show, () => {});
    return () => looking.abort();
  }, [app]);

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
