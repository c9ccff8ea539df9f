import { useEffect, useState } from 'react';
import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { t } from '../../i18n';
import { cleaningUi } from '../../state/cleaning';
import { redactionNote } from '../../state/redaction/redaction';
import { useAppWindow } from '../../window/hooks';
import { SanitizeDialog } from './SanitizeDialog';
import { saveCleaned, sendCleaned } from './saveCleaned';

/** What the offer after a redaction names. */
const TELLING: SanitizeOptions = {
  metadata: true,
  javascript: true,
  attachments: true,
  comments: true,
  bookmarks: true,
  hiddenLayers: true,
};

/** The user already chooses while the document is looked through. */
export default function CleaningHost({ sends }: { sends: boolean }) {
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
      {...(app.get(redactionNote).redactedUncleaned && { value: TELLING })}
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
