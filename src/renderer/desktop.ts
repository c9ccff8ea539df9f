import { type Desktop, desktopMembers } from '../bridge/contract';
import { type Line, VIEW_KEY } from '../bridge/line';
import { pageSide } from '../bridge/pageSide';
import { shellPageMembers } from '../bridge/shellPage';
import { followDrops } from './droppedFiles';
import { openPageLine } from './pageLine';
import { answerRightClicks } from './rightClicks';
import { relaySpelling } from './spellingRelay';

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
  const shell = pageSide(shellPageMembers, line);
  const desktop = pageSide(desktopMembers, line, {
    pathForFile: followDrops(shell),
    setSpellMenu: relaySpelling(line),
  });
  Object.defineProperty(window, 'desktop', { value: desktop });

  // The core alone closes a page: the shell asks it when this question would be shown.
  addEventListener('beforeunload', leaving => leaving.preventDefault());
  Object.defineProperty(window, 'close', { value() {} });

  answerRightClicks(shell);
  // A page loaded again gets coloured caption buttons only if its colour differs from the one before: here by its
  // transparency, which the browser does not show.
  const transparency = Math.floor(128 + 128 * Math.random()).toString(16);
  shell.titleColors((background, text) => {
    const color = background.length === '#rrggbb'.length ? background + transparency : background;
    document.querySelector('meta[name=theme-color]')?.setAttribute('content', color);
    document.documentElement.style.setProperty('--title-background', background);
    document.documentElement.style.setProperty('--title-text', text);
  });
}
