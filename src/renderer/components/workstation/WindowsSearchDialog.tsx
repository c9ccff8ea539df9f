/*
 * Asks the platform once, when the dialog opens, which PDF filter the system's search uses, and
 * shows one of four things: that it is still reading, a failure, that there is no filter, or the
 * filter's name. The hint about scanned pages stays in view beside them, with a button that leads
 * to batch processing.
 */
import { useEffect, useState } from 'react';
import type { SearchFilter } from '../../../bridge/workstation';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';

/** Tells whether the system's search finds PDF files by their text. */
export default function WindowsSearchDialog({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const { windowsSearchStatus } = app.platform;
  // Undefined until the answer comes, null when no filter is installed, otherwise the filter. The
  // tests below must keep the first two apart, or the dialog would report a missing filter while
  // it is still reading.
  const [filter, setFilter] = useState<SearchFilter | null>();
  // After a failure the filter stays undefined, so this sentence is also what hides the line about
  // reading.
  const [trouble, setTrouble] = useState('');
  useEffect(
    () => void windowsSearchStatus?.().then(setFilter, error => setTrouble(describeLoadError(error))),
    [windowsSearchStatus],
  );

  // Closes before the command, so that this dialog is not left open over what the command shows.
  function openBatch() {
    onClose();
    app.command('batch');
  }
  return (
    <Dialog
      title={t('PDF dans la recherche Windows')}
      onClose={onClose}
      aside={<Button onClick={openBatch}>{t('Traitement par lots (OCR)…')}</Button>}
    >
      <Trouble>{trouble}</Trouble>
      {!trouble && filter === undefined && <p role="status">{t('Lecture de la configuration de Windows…')}</p>}
      {filter === null && (
        <Trouble>
          {t(
            'Aucun filtre PDF n’est installé : la recherche de Windows ne lit pas le texte des PDF. Installez un filtre PDF (IFilter), par exemple celui fourni gratuitement par un éditeur de lecteur PDF.',
          )}
        </Trouble>
      )}
      {filter && (
        <p role="status">
          {t('Un filtre PDF est installé : « {name} ». La recherche de Windows trouve les PDF par leur texte.', {
            name: filter.name,
          })}
        </p>
      )}
      <p className="hint">
        {t(
          'Les pages numérisées n’ont pas de texte : passez-les par l’OCR (Conversion › Reconnaître le texte, ou Traitement par lots › OCR pour tout un dossier) et enregistrez-les ; Windows les trouvera alors par leur contenu. Pour chercher vite dans Ostrel PDF, utilisez aussi l’index plein texte (Rechercher dans des PDF › Indexer un dossier).',
        )}
      </p>
    </Dialog>
  );
}
