/*
 * Offers to open the system's settings for default programs, and remembers if the user wants no
 * more such checks at start. Both ways out go through the same close, so the checkbox counts
 * whichever button is used.
 */
import { useState } from 'react';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { saveCheckDefault } from '../../state/defaultApp';
import { Checkbox } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';

interface DefaultAppDialogProps {
  platform: Pick<Platform, 'defaultApp'>;
  onClose(): void;
}

/** The system lets only the user choose the program for PDF files: this leads him there. */
export default function DefaultAppDialog({ platform, onClose }: DefaultAppDialogProps) {
  // Kept here only until the dialog closes: ticking and unticking it saves nothing by itself.
  const [isLast, setLast] = useState(false);
  function close() {
    if (isLast) saveCheckDefault(false);
    onClose();
  }
  function choose() {
    // Not awaited, so the dialog closes at once. On a platform without defaultApp the whole chain
    // is skipped and it just closes.
    platform.defaultApp?.openSettings().catch(() => {}); // the next start offers it again
    close();
  }
  return (
    <Dialog
      title={t('Logiciel PDF par défaut')}
      onClose={close}
      closeLabel={t('Plus tard')}
      answer={{ label: t('Choisir Ostrel PDF'), give: choose, autoFocus: true }}
    >
      <p>{t('Ostrel PDF n’est pas le logiciel qui ouvre vos fichiers PDF.')}</p>
      <p className="hint">
        {t(
          'Windows va afficher ses paramètres d’applications par défaut : choisissez Ostrel PDF pour les fichiers .pdf (« Définir par défaut »).',
        )}
      </p>
      <Checkbox label={t('Ne plus vérifier au démarrage')} checked={isLast} onChange={setLast} />
    </Dialog>
  );
}
