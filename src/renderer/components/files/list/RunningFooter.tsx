import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { countStatuses, type FileWork } from '../../../state/batch/fileWork';
import { loadOpenMode, tabsState } from '../../../state/frame/tabs';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { MenuButton } from '../../kit/menus/MenuButton';

interface RunningFooterProps {
  work: FileWork;
  /** What is being done, where the dialog doesn't say it. */
  doing?: string;
}

/** How far the run is, and what can be done meanwhile. */
export function RunningFooter({ work, doing }: RunningFooterProps) {
  const { statuses, count, stop } = useSlice(work.run);
  const { ended } = countStatuses(statuses, count);
  return (
    <>
      <div className="dialog-aside">
        <progress aria-label={t('Fichiers traités')} max={count} value={ended} />
        {doing && stop && <p className="hint">{doing}</p>}
        <p className="hint">
          {stop
            ? t('{n} {n|fichier traité|fichiers traités} sur {count}…', { n: ended, count })
            : t('Arrêt après l’étape en cours…')}
        </p>
      </div>
      <OtherTabs work={work} />
      <Button disabled={!stop} onClick={() => stop?.()}>
        {t('Arrêter')}
      </Button>
    </>
  );
}

/** The dialog covers the tab strip, and the user has other things to do. */
function OtherTabs({ work }: { work: FileWork }) {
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
      set(work.run, { message: describeLoadError(error) });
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
