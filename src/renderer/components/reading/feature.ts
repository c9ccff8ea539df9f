import {
  nextAutoPage,
  PRESENTATION_KEY,
  type Presentation,
  parsePresentation,
} from '../../../core/viewer/presentation';
import { allOff } from '../../../shared/signal';
import { documentState, hasDoc } from '../../state/document/document';
import { reading } from '../../state/frame/frame';
import { deselectEverything } from '../../state/selection';
import { readStored } from '../../state/storage/storage';
import { chooseTool, makesSomething, toolSettings } from '../../state/tools';
import { goTo, viewer, viewPosition, viewSettings } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { derive, during, watch } from '../../window/slices';
import { focusViewer } from '../kit/keys/viewerKeys';
import { FullScreenBar, ReadingTools } from './ReadingTools';

const CURSOR_MS = 2000;

/** Another for each page that is to give way by itself. */
const timedPage = derive(
  ({ get }) => [get(reading).presentation?.prefs, get(viewPosition).current, get(documentState).pages.length],
  (prefs, current, count) => (prefs?.seconds ? { ...prefs, next: nextAutoPage(current, count, prefs.loop) } : null),
);

export const readingFeature: Feature = {
  commands: {
    readingMode: app => app.set(reading, { readingMode: !app.get(reading).readingMode }),
    fullScreen: app => (app.get(reading).presentation ? stopReading(app) : startPresentation(app)),
  },
  dialogs: { fullScreenBar: FullScreenBar, readingTools: ReadingTools },

  start: app =>
    allOff(
      during(
        app,
        reading,
        ({ readingMode }) => readingMode,
        (_, signal) => takeScreen(app, signal),
      ),
      during(
        app,
        reading,
        ({ presentation }) => presentation,
        ({ prefs }, signal) => followPointer(app, prefs, signal),
      ),
      during(
        app,
        timedPage,
        page => page,
        ({ seconds, next }, signal) => {
          const timer = setTimeout(() => next !== null && goTo(app, next), seconds * 1000);
          signal.addEventListener('abort', () => clearTimeout(timer));
        },
      ),
      // Without a document there would be nothing to see, nor a button to leave.
      watch(
        app,
        hasDoc,
        shown => shown,
        shown => shown || stopReading(app),
      ),
    ),
};

const stopReading = (app: AppWindow) => app.set(reading, { readingMode: false });

function startPresentation(app: AppWindow) {
  const { twoPages, continuous, zoom, split } = app.get(viewSettings);
  const prefs = parsePresentation(readStored(PRESENTATION_KEY));
  app.set(viewSettings, { twoPages: false, continuous: false, zoom: { mode: 'page' }, split: 'none' });
  // The others would see frames around all that can be changed.
  if (makesSomething(app.get(toolSettings))) chooseTool(app, 'select');
  deselectEverything(app);
  app.set(reading, { readingMode: true, presentation: { prefs, before: { twoPages, continuous, zoom, split } } });
}

/** The view has to be laid out again before it can return to the page. */
const RETURN_MS = 120;

function endPresentation(app: AppWindow) {
  const { presentation } = app.get(reading);
  const { current } = app.get(viewPosition);
  if (!presentation) return;
  app.set(reading, { presentation: null });
  app.set(viewSettings, presentation.before);
  setTimeout(() => viewer(app)?.showPage(current, null, true), RETURN_MS);
}

function takeScreen(app: AppWindow, signal: AbortSignal) {
  function giveBack() {
    if (signal.aborted && document.fullscreenElement) document.exitFullscreen().catch(() => {});
  }
  // Where the system refuses it, the bars are hidden all the same.
  document.documentElement.requestFullscreen?.().then(giveBack, () => {});
  focusViewer();
  let hasScreen = false;
  document.addEventListener(
    'fullscreenchange',
    () => {
      // Whoever is quick comes back before the former full screen has ended.
      if (hasScreen && !document.fullscreenElement) stopReading(app);
      hasScreen = !!document.fullscreenElement;
    },
    { signal },
  );
  signal.addEventListener('abort', () => {
    giveBack();
    endPresentation(app);
  });
}

function followPointer(app: AppWindow, { clickNav, cursorVisible }: Presentation, signal: AbortSignal) {
  const { classList } = document.body;
  let idle: ReturnType<typeof setTimeout> | undefined;
  function wake() {
    classList.remove('presentation-idle');
    clearTimeout(idle);
    if (!cursorVisible && !signal.aborted) idle = setTimeout(() => classList.add('presentation-idle'), CURSOR_MS);
  }
  wake();
  addEventListener('pointermove', wake, { signal });
  signal.addEventListener('abort', wake);
  if (!clickNav) return;

  // The pages get none of it: they would select their text, or show its menu.
  function turnPage(event: MouseEvent) {
    const target = event.target as Element;
    if (!target.closest('.viewer') || target.closest('a, button, input, select, textarea, [role="link"]')) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.type === 'pointerdown' && event.button === 0) app.command('nextPage');
    if (event.type === 'pointerdown' && event.button === 2) app.command('previousPage');
  }
  for (const type of ['pointerdown', 'click', 'contextmenu'] as const)
    addEventListener(type, turnPage, { capture: true, signal });
}
