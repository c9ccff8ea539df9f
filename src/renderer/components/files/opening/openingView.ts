import type { PlatformFile } from '../../../../bridge/documents';
import {
  type DocumentUi,
  documentUiOf,
  hidesBars,
  initialView,
  layoutToPdf,
  type OpenView,
} from '../../../../core/viewer/openingView';
import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import type { SuitsOpening } from '../../../pdf/opening/openSource';
import { documentState } from '../../../state/document/document';
import {
  currentView,
  loadLastView,
  loadOpenPrefs,
  saveLastView,
  setLayoutAndZoom,
} from '../../../state/files/openingView';
import { docBars } from '../../../state/frame/frame';
import { panelState } from '../../../state/frame/panels';
import { setStatus } from '../../../state/frame/status';
import {
  displaySizes,
  mainViewer,
  viewer,
  viewPosition,
  viewRoom,
  viewScale,
  viewSettings,
} from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { provided } from '../../../window/feature';
import { derive, watch } from '../../../window/slices';

/** For so long the window may still find its size. */
export const OPENING_SETTLE_MS = 10_000;
const WINDOW_REQUESTS_AFTER_MS = 600;
const REMEMBER_AFTER_MS = 800;

/** After a failure the user is back where he was, whatever he prefers. */
const openPrefs = ({ interrupted }: Partial<PlatformFile>) => ({
  ...loadOpenPrefs(),
  ...(interrupted && { source: 'last' as const }),
});

/**
 * Whether a file can be shown before it is read, and then stays as it is. What the engine tells of its zoom counts only
 * in some files, and what it asks of the window comes too late.
 */
export function suitsEarlyView(file: PlatformFile): SuitsOpening {
  const { location, startPage = 1 } = file;
  const prefs = openPrefs(file);
  const last = location ? loadLastView(location) : undefined;
  const viewFor = (info: Parameters<SuitsOpening>[0]) => initialView(prefs, info, last, Infinity);
  return info => {
    const { page, zoom } = viewFor(info);
    return (
      !prefs.documentUi && Math.max(page, startPage) === 1 && zoom === viewFor({ ...info, openZoom: undefined }).zoom
    );
  };
}

/** Larger pages may turn up while the rest of a document is coming. What is seen already keeps its size. */
export function keepScale(app: AppWindow) {
  const now = () => ({ sizes: app.get(displaySizes), zoom: app.get(viewSettings).zoom, scale: app.get(viewScale) });
  let last = now();
  return app.subscribe(() => {
    const { sizes, zoom, scale } = last;
    last = now();
    if (last.sizes !== sizes && last.zoom === zoom && last.scale !== scale)
      app.set(viewSettings, { zoom: { mode: 'scale', scale } });
  });
}

/** Of the document that has just been opened. `startPage` is that of a link or of the command line. */
export function applyOpeningView(app: AppWindow, opened: Partial<PlatformFile> = {}) {
  const { file, extras, pages } = app.get(documentState);
  const prefs = openPrefs(opened);
  const last = file?.location ? loadLastView(file.location) : undefined;
  const view = initialView(prefs, extras.info, last, pages.length);
  showView(app, { ...view, page: Math.min(opened.startPage ?? view.page, pages.length) });
  app.set(docBars, { hidden: null });
  if (prefs.documentUi) void obey(app, documentUiOf(extras.info));
}

/** Of a document whose viewer may not be there yet. */
export function showView(app: AppWindow, view: OpenView) {
  setLayoutAndZoom(app, view);
  app.set(viewPosition, { current: Math.max(view.page - 1, 0) });
  if (view.page > 1) holdOpeningPage(app, view.page - 1);
}

const viewShape = derive(
  ({ get }) => [get(mainViewer).handle, get(viewScale), get(viewRoom).available],
  (...shape) => shape,
);

/** The page stays at the top while the view settles, until the user does anything. */
function holdOpeningPage(app: AppWindow, index: number) {
  const { edition } = app.get(documentState);
  const held = new AbortController();
  const { signal } = held;
  const show = () =>
    !signal.aborted && app.get(documentState).edition === edition && viewer(app)?.showPage(index, null, true);
  const stop = watch(
    app,
    viewShape,
    shape => shape,
    () => {
      // Once for the first picture, and once more when the pages have their new places.
      show();
      requestAnimationFrame(show);
    },
  );
  signal.addEventListener('abort', stop);
  for (const type of ['wheel', 'keydown', 'pointerdown'])
    addEventListener(type, () => held.abort(), { capture: true, passive: true, signal });
  void whenShown(app).then(() => setTimeout(() => held.abort(), OPENING_SETTLE_MS));
}

const whenShown = (app: AppWindow) => app.platform.windowView.shown().catch(() => {});

async function obey(app: AppWindow, ui: DocumentUi) {
  const { panel, fitWindow, centerWindow, fullScreen } = ui;
  const { edition } = app.get(documentState);
  if (hidesBars(ui)) app.set(docBars, { hidden: ui.hide });
  if (panel === 'none') app.set(panelState, { open: null });
  else if (panel && app.get(provided).panels[panel]) app.set(panelState, { open: panel });
  if (!fitWindow && !centerWindow && !fullScreen) return;

  await whenShown(app);
  await new Promise(end => setTimeout(end, WINDOW_REQUESTS_AFTER_MS));
  if (app.get(documentState).edition !== edition) return;
  const { windowView } = app.platform;
  const [size, scale] = [app.get(displaySizes)[app.get(viewPosition).current], app.get(viewScale)];
  const { width, height } = app.get(viewRoom).available;
  if (fitWindow && size)
    windowView.fit(Math.round(size.width * scale - width), Math.round(size.height * scale - height));
  if (centerWindow) windowView.center();
  if (fullScreen) app.command('fullScreen');
}

const viewOfFile = derive(
  ({ get }) => [get(documentState).file?.location, get(documentState).edition, get(currentView)],
  (location, edition, view) => ({ location, edition, view }),
);

/** Keeps where each file was left: once the view stands still, and when its document goes. */
export function rememberViews(app: AppWindow) {
  let last = app.get(viewOfFile);
  let timer: ReturnType<typeof setTimeout> | undefined;
  let kept: string | undefined;
  function keep() {
    const { location, view } = last;
    // A view that is kept no more has been forgotten by the user.
    if (timer && location && (location !== kept || loadLastView(location))) {
      saveLastView(location, view);
      kept = location;
    }
    clearTimeout(timer);
    timer = undefined;
  }
  const stop = watch(
    app,
    viewOfFile,
    shown => shown,
    shown => {
      if (shown.edition !== last.edition) {
        keep();
        kept = undefined;
      }
      clearTimeout(timer);
      timer = setTimeout(keep, REMEMBER_AFTER_MS);
      last = shown;
    },
  );
  addEventListener('pagehide', keep);
  return allOff(
    stop,
    () => clearTimeout(timer),
    () => removeEventListener('pagehide', keep),
  );
}

export function saveInitialView(app: AppWindow) {
  const { layout, cover, zoom, page } = app.get(currentView);
  app.doc.updateExtras(extras => ({
    ...extras,
    info: { ...extras.info, pageLayout: layoutToPdf(layout, cover), openZoom: zoom, openPage: page },
  }));
  setStatus(app, t('Le document s’ouvrira dans cette vue, à la page {page}, une fois enregistré.', { page }));
}
