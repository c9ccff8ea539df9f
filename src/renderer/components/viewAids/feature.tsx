import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { View } from '../../state/viewer/view';
import { onMeasureUnit, placedGuides, showsRulers, viewAids } from '../../state/viewer/viewAids';
import { viewDialogs } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { defineSlice, derive, watch } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

const ViewAidsHost = lateDialog(() => import('./ViewAidsDialog'));

/** Null until there is one to see: most people have neither rulers nor a grid. */
const loaded = defineSlice({
  OverView: null as typeof import('./OverView').OverView | null,
  Layer: null as typeof import('./ViewAidsLayer').ViewAidsLayer | null,
});

const isSeen = derive(
  ({ get }) => [get(showsRulers), get(viewAids).grid, get(placedGuides).guides],
  (rulers, grid, guides) => rulers || grid || guides.length > 0,
);

/** Together: a guide that is pulled from a ruler is seen at once where it was dropped. */
async function load(app: AppWindow) {
  const [{ OverView }, { ViewAidsLayer }] = await Promise.all([import('./OverView'), import('./ViewAidsLayer')]);
  app.set(loaded, { OverView, Layer: ViewAidsLayer });
}

function OverViewHost({ view }: { view: View }) {
  const { OverView } = useSlice(loaded);
  return OverView && <OverView view={view} />;
}

function LayerHost(layer: LayerProps) {
  const { Layer } = useSlice(loaded);
  return Layer && <Layer {...layer} />;
}

const toggleAid = (app: AppWindow, aid: 'rulers' | 'grid' | 'guides' | 'snap') =>
  app.set(viewAids, { [aid]: !app.get(viewAids)[aid] });

const clearGuides = (app: AppWindow) => app.set(placedGuides, { guides: [] });

export const viewAidsFeature: Feature = {
  commands: {
    toggleRulers: app => toggleAid(app, 'rulers'),
    toggleGrid: app => toggleAid(app, 'grid'),
    toggleGuides: app => toggleAid(app, 'guides'),
    clearGuides,
    viewAidsSettings: app => app.set(viewDialogs, { viewAids: true }),
    snapToGrid(app) {
      const { snap, grid } = app.get(viewAids);
      if (!snap && !grid && app.get(placedGuides).guides.length === 0)
        setStatus(app, t('Aligner : affichez la grille ou posez des repères (glisser depuis une règle).'));
      toggleAid(app, 'snap');
    },
  },
  dialogs: { viewAids: () => useSlice(viewDialogs, open => open.viewAids) && <ViewAidsHost /> },
  overView: { viewAids: OverViewHost },
  layers: { viewAids: LayerHost },

  start: app =>
    allOff(
      watch(app, isSeen, Boolean, seen => void (seen && load(app))),
      onMeasureUnit(unit => app.set(viewAids, { unit })),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => clearGuides(app),
      ),
    ),
};
