import { type Desktop, desktopMembers } from '../bridge/contract';
import { type Line, VIEW_KEY } from '../bridge/line';
import { pageSide } from '../bridge/pageSide';
import { shellPageMembers } from '../bridge/shellPage';
import { afterPage } from './shell/afterPage';
import { withholdFromBrowser } from './shell/browserKeys';
import { acceptQuickDrops, followDrops } from './shell/droppedFiles';
import { takeScreenAtAnyTime } from './shell/fullScreen';
import { openPageLine } from './shell/pageLine';
import { answerRightClicks } from './shell/rightClicks';
import { relaySpelling } from './shell/spellingRelay';
import { typeAhead } from './shell/typeAhead';

declare global {
  interface Window {
    /** The page's only road to the core. Absent in a page opened outside the program. */
    readonly desktop?: Desktop;
  }
}

const viewKey = new URLSearchParams(location.search).get(VIEW_KEY);

/** Outside the program nobody listens and nobody answers. */
const deadLine: Line = {
  request: () => new Promise(() => {}),
  message() {},
  synchronous: () => null,
  on: () => () => {},
};

/** For the members that our own pages have beside `desktop`: `pageSide(members, line)`. */
export const line = viewKey ? openPageLine(viewKey) : deadLine;

if (viewKey) {
  const painted = new Promise(seen => new PerformanceObserver(seen).observe({ type: 'paint', buffered: true }));
  const shell = pageSide(shellPageMembers, line);
  const desktop = pageSide(desktopMembers, typeAhead(line), {
    pathForFile: followDrops(shell),
    setSpellMenu: relaySpelling(line),
  });
  Object.defineProperty(window, 'desktop', { value: desktop });

  // The core alone closes a page.
  Object.defineProperty(window, 'close', { value() {} });

  acceptQuickDrops();
  takeScreenAtAnyTime(shell);
  answerRightClicks(shell);
  afterPage('keydown', withholdFromBrowser);
  // The browser would zoom every page of the program, and remember it.
  addEventListener('wheel', turn => turn.ctrlKey && turn.preventDefault(), { passive: false });
  shell.titleColors(async (background, text) => {
    // The browser hears of a colour with the page's first picture, and misses one that the page before had last. So a
    // shade of it comes first.
    const color = document.querySelector('meta[name=theme-color]');
    color?.setAttribute('content', `color-mix(in srgb, ${background} 99%, ${text})`);
    await painted;
    color?.setAttribute('content', background);
  });
}
