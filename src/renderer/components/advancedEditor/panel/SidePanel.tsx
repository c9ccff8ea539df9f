/*
 * Shows the pane that editorUi names, with tabs to change it and a button to close it. The choice
 * is kept in editorUi alone: a tab writes another id there, closing writes null, and the panel
 * redraws from that.
 */
import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { IconButton } from '../../kit/controls/Button';
import { TabList } from '../../kit/dialogs/Tabs';
import { usePanes } from './panes';

/** One pane at a time, beside the pages. */
export function SidePanel() {
  const app = useAppWindow();
  const pane = useSlice(editorUi, ui => ui.pane);
  const panes = usePanes();
  const shown = panes.find(({ id }) => id === pane);
  // Also the case when the chosen pane isn't offered in this window.
  if (!shown) return null;
  return (
    <aside className="advanced-panel" aria-label={t('Volets de l’éditeur avancé')}>
      <header>
        <TabList
          label={t('Volets de l’éditeur avancé')}
          current={shown.id}
          tabs={panes.map(({ id, label }) => [id, label] as const)}
          onChange={pane => app.set(editorUi, { pane })}
        />
        <IconButton icon="dismiss" label={t('Fermer le volet')} onClick={() => app.set(editorUi, { pane: null })} />
      </header>
      <div role="tabpanel" aria-label={shown.label}>
        <shown.View />
      </div>
    </aside>
  );
}
