import { nextZoomStep } from '../../../core/viewer/zoom';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import {
  goTo,
  shownPages,
  type ViewSettings,
  viewDialogs,
  viewer,
  viewPosition,
  viewScale,
  viewSettings,
  zoomTo,
} from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { Commands } from '../../window/feature';
import { zoomToVisible } from './zoomToVisible';

export const viewerCommands: Commands = {
  zoomIn: app => zoomBy(app, 1),
  zoomOut: app => zoomBy(app, -1),
  zoomToDialog: app => app.set(viewDialogs, { zoomTo: true }),
  zoom100: app => zoomTo(app, 1),
  zoomWidth: app => app.set(viewSettings, { zoom: { mode: 'width' } }),
  zoomPage: app => fit(app, 'page'),
  zoomVisible: zoomToVisible,
  zoomHeight: app => fit(app, 'height'),

  twoPages: app => app.set(viewSettings, { twoPages: !app.get(viewSettings).twoPages }),
  coverPage: app => app.set(viewSettings, { coverPage: !app.get(viewSettings).coverPage }),
  layoutSingle: app => app.set(viewSettings, { twoPages: false, continuous: false }),
  layoutContinuous: app => app.set(viewSettings, { twoPages: false, continuous: true }),
  layoutTwo: app => app.set(viewSettings, { twoPages: true, continuous: false }),
  layoutTwoContinuous: app => app.set(viewSettings, { twoPages: true, continuous: true }),
  pageAtATime: app => app.set(viewSettings, { twoPages: false, continuous: false, zoom: { mode: 'page' } }),
  widthContinuous: app => app.set(viewSettings, { twoPages: false, continuous: true, zoom: { mode: 'width' } }),

  splitNone: app => split(app, 'none'),
  splitH: app => split(app, 'h'),
  splitV: app => split(app, 'v'),
  splitQuad: app => split(app, 'quad'),

  rotateViewLeft: app => rotateView(app, 270),
  rotateViewRight: app => rotateView(app, 90),

  firstPage: app => goTo(app, 0),
  previousPage: app => goTo(app, Math.max(Math.min(...inView(app)) - 1, 0)),
  nextPage(app) {
    const next = Math.max(...inView(app)) + 1;
    if (next <= lastIndex(app)) goTo(app, next);
  },
  lastPage: app => goTo(app, lastIndex(app)),
  viewBack: app => viewer(app)?.viewBack() || setStatus(app, t('Pas de vue précédente.')),
  viewForward: app => viewer(app)?.viewForward() || setStatus(app, t('Pas de vue suivante.')),
};

const lastIndex = (app: AppWindow) => app.get(documentState).pages.length - 1;

/** Page by page, a pair is turned as one. */
const inView = (app: AppWindow) => app.get(shownPages) ?? [app.get(viewPosition).current];

function zoomBy(app: AppWindow, direction: 1 | -1) {
  const step = nextZoomStep(app.get(viewScale), direction);
  if (step) zoomTo(app, step);
}

const fit = (app: AppWindow, mode: 'page' | 'height') =>
  app.set(viewSettings, { zoom: { mode }, fitRequest: app.get(viewSettings).fitRequest + 1 });

/** Asked for again, a split ends. */
const split = (app: AppWindow, split: ViewSettings['split']) =>
  app.set(viewSettings, { split: split === app.get(viewSettings).split ? 'none' : split });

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
