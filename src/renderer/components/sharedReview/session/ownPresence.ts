import type { ReviewPoint, ReviewPresence } from '../../../../core/sharedReview/reviewFiles';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { loadCollabPrefs } from '../../../state/sharedReview/collabPrefs';
import { toolSettings } from '../../../state/tools';
import { viewArea, viewScale, viewSettings } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import type { ActiveReview } from './activeReview';
import { turned } from './shownPoint';

/** How often a participant says that he is still there. */
const ALIVE_MS = 5000;

const rounded = (value: number) => Math.round(value * 1000) / 1000;

function pointOf(app: AppWindow, page: number, x: number, y: number): ReviewPoint {
  const point = turned([clamp(x, 0, 1), clamp(y, 0, 1)], -app.get(viewSettings).viewRotation);
  return { page, x: rounded(point[0]), y: rounded(point[1]) };
}

function viewOf(app: AppWindow): ReviewPresence['view'] {
  const { area } = app.get(viewArea);
  if (!area) return null;
  const [left, top] = area.area;
  return { ...pointOf(app, area.index, left, top), scale: rounded(app.get(viewScale)) };
}

/** Tells where the pointer is over the pages. Measured when that is asked, and not at each move. */
function trackPointer(app: AppWindow, signal: AbortSignal) {
  let last: { clientX: number; clientY: number } | undefined;
  const follow = (move: PointerEvent) => {
    last = move;
  };
  const forget = () => {
    last = undefined;
  };
  addEventListener('pointermove', follow, { passive: true, signal });
  document.documentElement.addEventListener('pointerleave', forget, { signal });
  return () => {
    const under = last && document.elementFromPoint(last.clientX, last.clientY);
    const page = under?.closest<HTMLElement>('.viewer-page');
    const box = page?.getBoundingClientRect();
    if (!last || !page || !box?.width || !box.height) return null;
    const [x, y] = [(last.clientX - box.left) / box.width, (last.clientY - box.top) / box.height];
    return pointOf(app, Number(page.dataset.index), x, y);
  };
}

/** Tells the others who is here, and where. Of several windows of one user, the one that he uses does. */
export function ownPresence(app: AppWindow, { folder, id, author }: ActiveReview, path: string, signal: AbortSignal) {
  const { reviewFiles: files } = app.platform;
  const cursorOf = trackPointer(app, signal);
  let written = '';
  let at = 0;
  let isUsed = true;

  const windows = new BroadcastChannel(`ostrel.relecture.${id}`);
  windows.onmessage = ({ data }) => {
    if (data !== author) return;
    [at, isUsed] = [Date.now(), false];
  };
  signal.addEventListener('abort', () => {
    windows.close();
    if (written) files.remove(folder, path).catch(() => {});
  });

  return {
    async write() {
      const nickname = loadCollabPrefs().nickname.trim() || author || t('anonyme');
      const { tool } = app.get(toolSettings);
      const record = { author, nickname, tool, view: viewOf(app), cursor: cursorOf() };
      const now = Date.now();
      const text = JSON.stringify(record);
      const isNew = text !== written && (isUsed || document.hasFocus());
      if (!isNew && now - at < (isUsed ? ALIVE_MS : 2 * ALIVE_MS)) return;
      await files.write(folder, path, JSON.stringify({ ...record, updated: new Date(now).toISOString() }));
      if (signal.aborted) return void files.remove(folder, path).catch(() => {});
      [written, at, isUsed] = [text, now, true];
      windows.postMessage(author);
    },
  };
}
