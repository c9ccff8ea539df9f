import { lazy, Suspense } from 'react';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { View } from '../../state/viewer/view';
import { guideDrag, onMeasureUnit, placedGuides, showsRulers, viewAids } from '../../state/viewer/viewAids';
import { viewDialogs } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { watch } from '../../window/slices';

const ViewAidsHost = lazy(() => import('./ViewAidsDialog'));

// Most people see neither rulers nor a grid.
const OverView = lazy(() => import('./OverView'));
const Layer = lazy(async () => ({ default: (await import('./ViewAidsLayer')).ViewAidsLayer }));

function OverViewHost({ view }: { view: View }) {
  const isDragged = useSlice(guideDrag, ({ drag }) => !!drag);
  const isNeeded = useSlice(showsRulers) || isDragged;
  return <Suspense>{isNeeded && <OverView view={view} />}</Suspense>;
}

function LayerHost(layer: LayerProps) {
  const hasGuides = useSlice(placedGuides, ({ guides }) => guides.length > 0);
  const isNeeded = useSlice(viewAids, ({ grid }) => grid) || hasGuides;
  return isNeeded && <Layer {...layer} />;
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
      onMeasureUnit(unit => app.set(viewAids, { unit })),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => clearGuides(app),
      ),
    ),
};
