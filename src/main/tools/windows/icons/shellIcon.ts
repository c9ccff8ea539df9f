import koffi from 'koffi';
import { library } from '../calls/library';

const text = (length: number) => koffi.array('char16', length, 'String');
const LONGEST = { tip: 127, title: 63, text: 255 };
const DATA = koffi.struct({
  size: 'uint32',
  window: 'intptr_t',
  id: 'uint32',
  flags: 'uint32',
  message: 'uint32',
  icon: 'intptr_t',
  tip: text(LONGEST.tip + 1),
  state: 'uint32',
  stateMask: 'uint32',
  text: text(LONGEST.text + 1),
  version: 'uint32',
  title: text(LONGEST.title + 1),
  kind: 'uint32',
  guid: koffi.array('uint8', 16),
  noticeIcon: 'intptr_t',
});
const notify: (what: number, data: object) => boolean = library('shell32.dll').func('Shell_NotifyIconW', 'bool', [
  'uint32',
  koffi.pointer(DATA),
]);
const ADD = 0;
const CHANGE = 1;
const REMOVE = 2;
const SET_VERSION = 4;

/** Message, icon and tip, which Windows is to show by itself. */
const LOOK = 0x1 | 0x2 | 0x4 | 0x80;
const NOTICE = 0x10;
const INFORMATION = 1;
/** Windows tells clicks and keys as one event, and where the menu belongs. */
const VERSION = 4;

export interface ShellIcon {
  window: number;
  /** By which Windows tells it from others of this window, and remembers whether its user wants to see it. */
  id: number;
  /** Of which the window is told. */
  message: number;
  icon: number;
  tip: string;
  notice?: { title: string; text: string } | undefined;
}

const data = ({ window, id, message = 0, icon = 0, tip = '', notice }: Partial<ShellIcon>) => ({
  size: koffi.sizeof(DATA),
  window,
  id,
  flags: LOOK | (notice ? NOTICE : 0),
  message,
  icon,
  tip: shorten(tip, LONGEST.tip),
  state: 0,
  stateMask: 0,
  // Without a text nothing would be shown.
  text: shorten(notice?.text || notice?.title || '', LONGEST.text),
  version: VERSION,
  title: shorten((notice?.text && notice.title) || '', LONGEST.title),
  kind: INFORMATION,
  guid: Array(16).fill(0),
  noticeIcon: 0,
});

/** Adds the icon, or changes it when it is there. False when the taskbar did not take it. */
export function showIcon(icon: ShellIcon) {
  const shown = data(icon);
  return (notify(CHANGE, shown) || notify(ADD, shown)) && notify(SET_VERSION, shown);
}

export const removeIcon = (icon: Pick<ShellIcon, 'window' | 'id'>) => void notify(REMOVE, data(icon));

/** Never between the halves of a sign. */
const shorten = (text: string, length: number) =>
  text.length > length ? `${text.slice(0, length - 1).replace(/[\ud800-\udbff]$/, '')}…` : text;
