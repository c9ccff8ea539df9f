import { t } from '../../i18n';
import { setStatus } from '../../state/status';
import { placedGuides, viewAids } from '../../state/viewAids';
import { viewSettings } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { Commands } from '../../window/feature';

export const viewerCommands: Commands = {
  zoom100: app => app.set(viewSettings, { zoom: { mode: 'scale', scale: 1 } }),
  zoomWidth: app => app.set(viewSettings, { zoom: { mode: 'width' } }),
  zoomPage: app => fit(app, 'page'),
  zoomHeight: app => fit(app, 'height'),

  twoPages: app => app.set(viewSettings, { twoPages: !app.get(viewSettings).twoPages }),
  coverPage: app => app.set(viewSettings, { coverPage: !app.get(viewSettings).coverPage }),
  layoutSingle: app => app.set(viewSettings, { twoPages: false, continuous: false }),
  layoutContinuous: app => app.set(viewSettings, { twoPages: false, continuous: true }),
  layoutTwo: app => app.set(viewSettings, { twoPages: true, continuous: false }),
  layoutTwoContinuous: app => app.set(viewSettings, { twoPages: true, continuous: true }),
  pageAtATime: app => app.set(viewSettings, { twoPages: false, continuous: false, zoom: { mode: 'page' } }),
  widthContinuous: app => app.set(viewSettings, { twoPages: false, continuous: true, zoom: { mode: 'width' } }),

  rotateViewLeft: app => rotateView(app, 270),
  rotateViewRight: app => rotateView(app, 90),

  toggleRulers: app => toggleAid(app, 'rulers'),
  toggleGrid: app => toggleAid(app, 'grid'),
  toggleGuides: app => toggleAid(app, 'guides'),
  clearGuides: app => app.set(placedGuides, { guides: [] }),
  snapToGrid(app) {
    const { snap, grid } = app.get(viewAids);
    if (!snap && !grid && app.get(placedGuides).guides.length === 0)
      setStatus(app, t('Aligner : affichez la grille ou posez des repères (glisser depuis une règle).'));
    toggleAid(app, 'snap');
  },
};

const fit = (app: AppWindow, mode: 'page' | 'height') =>
  app.set(viewSettings, { zoom: { mode }, fitRequest: app.get(viewSettings).fitRequest + 1 });

function rotateView(app: AppWindow, clockwise: number) {
  const next = (app.get(viewSettings).viewRotation + clockwise) % 360;
  app.set(viewSettings, { viewRotation: next });
  setStatus(
    app,
    next
      ? t('Affichage pivoté de {next}° (le document n’est pas modifié).', { next })
      : t('Affichage remis à l’endroit.'),
  );
}

const toggleAid = (app: AppWindow, aid: 'rulers' | 'grid' | 'guides' | 'snap') =>
  app.set(viewAids, { [aid]: !app.get(viewAids)[aid] });
