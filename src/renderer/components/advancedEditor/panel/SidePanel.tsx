import type { ComponentType } from 'react';
import { t } from '../../../i18n';
import { editorUi, type Pane } from '../../../state/advancedEditor/editorUi';
import { useSlice } from '../../../window/hooks';
import { TrackPane } from '../changes/TrackPane';

/** Each in the folder of what it is about. */
const PANE_VIEWS: { readonly [Name in Pane]?: ComponentType } = { track: TrackPane };

/** One pane at a time, beside the pages. */
export function SidePanel() {
  const pane = useSlice(editorUi, ui => ui.pane);
  const View = pane && PANE_VIEWS[pane];
  return (
    View && (
      <aside className="advanced-panel" aria-label={t('Volets de l’éditeur avancé')}>
        <View />
      </aside>
    )
  );
}
