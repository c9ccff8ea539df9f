/*
 * Tells how a batch run ended and offers the ways on from it: read the journal, go back to the
 * settings, take finished files off the list, open the output folder or close. Counts, choices and
 * the run itself are read from window state through slices, while the journal and closing are left
 * to the parent's callbacks.
 */
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchChoices, batchCounts, batchRun, removeDone, reviseBatch } from '../../state/batch/batch';
import { useAppWindow, useSlice } from '../../window/hooks';
import { RemoveDoneButton } from '../files/list/RemoveDoneButton';
import { Button } from '../kit/controls/Button';

interface FinishedFooterProps {
  onJournal(): void;
  onClose(): void;
}

export function FinishedFooter({ onJournal, onClose }: FinishedFooterProps) {
  const app = useAppWindow();
  const { done, failed, toCheck, isWhole } = useSlice(batchCounts);
  const { mail, askEach, sameFolder, folder } = useSlice(batchChoices, ({ settings }) => settings);
  // A failure ends as the run's message instead of an unhandled rejection. The button that calls
  // this needs at least one done file and a folder, and `mail`, `askEach` and `sameFolder` each
  // hide it.
  const showFolder = (folder: string) =>
    app.platform.batch.showFolder(folder).catch(error => app.set(batchRun, { message: describeLoadError(error) }));
  const isCombined = useSlice(batchRun, ({ combined }) => !!combined);
  // Combined is tested before `mail`, so a joined result meant for e-mail is still announced as
  // joined.
  function saved() {
    if (isCombined) return t('{done} {done|fichier réuni|fichiers réunis}', { done });
    return mail
      ? t('{done} fichier(s) produit(s) pour l’e-mail', { done })
      : t('{done} fichier(s) enregistré(s)', { done });
  }
  return (
    <>
      <div className="dialog-aside">
        <p role="status">
          {saved()}
          {failed > 0 && `, ${t('{count} en erreur', { count: failed })}`}
          {toCheck > 0 && `, ${t('{count} à vérifier', { count: toCheck })}`}
          {!isWhole && t(' — traitement arrêté')}
        </p>
      </div>
      <Button onClick={onJournal}>{t('Journal…')}</Button>
      <Button title={t('Garder la liste et revenir aux réglages, pour relancer')} onClick={() => reviseBatch(app)}>
        {t('Revoir les réglages')}
      </Button>
      {done > 0 && <RemoveDoneButton onClick={() => removeDone(app)} />}
      {done > 0 && folder && !mail && !askEach && !sameFolder && (
        <Button icon="open" onClick={() => showFolder(folder)}>
          {t('Ouvrir le dossier')}
        </Button>
      )}
      <Button autoFocus onClick={onClose}>
        {t('Fermer')}
      </Button>
    </>
  );
}
