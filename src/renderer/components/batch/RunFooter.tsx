import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchChoices, batchCounts, batchRun, removeDone, reviseBatch } from '../../state/batch/batch';
import { loadOpenMode, tabsState } from '../../state/frame/tabs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/Button';
import { MenuButton } from '../kit/MenuButton';

/** How far the run is, and what can be done meanwhile. */
export function RunningFooter() {
  const count = useSlice(batchRun, ({ count }) => count);
  const stop = useSlice(batchRun, ({ stop }) => stop);
  const { ended } = useSlice(batchCounts);
  return (
    <>
      <div className="dialog-aside">
        <progress aria-label={t('Fichiers traités')} max={count} value={ended} />
        <p className="hint">
          {stop ? t('{n} fichier(s) traité(s) sur {count}…', { n: ended, count }) : t('Arrêt après l’étape en cours…')}
        </p>
      </div>
      <OtherTabs />
      <Button disabled={!stop} onClick={() => stop?.()}>
        {t('Arrêter')}
      </Button>
    </>
  );
}

/** The dialog covers the tab strip, and the user has other things to do. */
function OtherTabs() {
  const { platform, set } = useAppWindow();
  const { tabs } = useSlice(tabsState);
  async function open() {
    try {
      const files = await platform.batch.pickFiles(t('Ouvrir'), [{ name: 'PDF', extensions: ['pdf'] }]);
      if (files.length)
        await platform.tabs.openPaths(
          files.map(({ location }) => location),
          loadOpenMode(),
        );
    } catch (error) {
      set(batchRun, { message: describeLoadError(error) });
    }
  }
  return (
    <MenuButton
      above
      label={t('Travailler dans un autre onglet')}
      title={t('Le traitement continue pendant ce temps.')}
      items={[
        ...tabs
          .filter(({ active }) => !active)
          .map(({ id, title }) => ({ label: title, onClick: () => platform.tabs.activate(id) })),
        { label: t('Ouvrir un PDF…'), onClick: open },
      ]}
    />
  );
}

interface FinishedFooterProps {
  onJournal(): void;
  onClose(): void;
}

export function FinishedFooter({ onJournal, onClose }: FinishedFooterProps) {
  const app = useAppWindow();
  const { done, failed, isWhole } = useSlice(batchCounts);
  const { mail, askEach, sameFolder, folder } = useSlice(batchChoices, ({ settings }) => settings);
  const showFolder = (folder: string) =>
    app.platform.batch.showFolder(folder).catch(error => app.set(batchRun, { message: describeLoadError(error) }));
  const isCombined = useSlice(batchRun, ({ combined }) => !!combined);
  function saved() {
    if (isCombined) return t('{done} fichier(s) réuni(s)', { done });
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
          {!isWhole && t(' — traitement arrêté')}
        </p>
      </div>
      <Button onClick={onJournal}>{t('Journal…')}</Button>
      <Button title={t('Garder la liste et revenir aux réglages, pour relancer')} onClick={() => reviseBatch(app)}>
        {t('Revoir les réglages')}
      </Button>
      {done > 0 && (
        <Button
          title={t('Retirer de la liste les fichiers traités sans erreur, pour relancer sur les autres')}
          onClick={() => removeDone(app)}
        >
          {t('Retirer les fichiers traités')}
        </Button>
      )}
      {done > 0 && folder && !mail && !askEach && !sameFolder && (
        <Button icon="open" onClick={() => showFolder(folder)}>
          {t('Ouvrir le dossier')}
        </Button>
      )}
      <Button autoFocus kind="primary" onClick={onClose}>
        {t('Fermer')}
      </Button>
    </>
  );
}
