import './reading.css';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { reading } from '../../state/frame/frame';
import { panelState } from '../../state/frame/panels';
import { viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useCommand, useSlice } from '../../window/hooks';
import { IconButton } from '../kit/controls/Button';
import { buttonBar, pressable } from '../kit/controls/buttonBar';
import { CommandButton } from '../kit/controls/CommandButton';

export function FullScreenBar() {
  const app = useAppWindow();
  const prefs = useSlice(reading, ({ presentation }) => presentation?.prefs);
  if (!prefs || prefs.bar === 'none') return null;
  return (
    <div
      className={`presentation-bar ${prefs.bar}`}
      role="toolbar"
      aria-label={t('Plein écran')}
      style={{ opacity: prefs.barOpacity }}
      {...buttonBar('horizontal')}
    >
      <CommandButton compact command="previousPage" />
      <PageIndicator />
      <CommandButton compact command="nextPage" />
      <IconButton
        icon="dismiss"
        label={t('Quitter le plein écran')}
        title={t('Quitter le plein écran (Échap)')}
        onClick={() => app.set(reading, { readingMode: false })}
      />
    </div>
  );
}

const PageIndicator = () => (
  <span>
    {useSlice(viewPosition).current + 1} / {useSlice(documentState).pages.length}
  </span>
);

export function ReadingTools() {
  const app = useAppWindow();
  const find = useCommand('find');
  const searching = useSlice(panelState, ({ open }) => open === 'search');
  if (!useSlice(reading, ({ readingMode, presentation }) => readingMode && !presentation)) return null;
  return (
    <div className="reading-tools" {...buttonBar('vertical')}>
      <IconButton
        icon="dismiss"
        label={t('Quitter le mode lecture')}
        title={t('Quitter le mode lecture (Échap)')}
        onClick={() => app.set(reading, { readingMode: false })}
      />
      <IconButton
        icon="find"
        label={t('Rechercher dans le document')}
        title={find.title}
        aria-pressed={searching}
        {...pressable(find.enabled, () => (searching ? app.set(panelState, { open: null }) : find.run()))}
      />
    </div>
  );
}
