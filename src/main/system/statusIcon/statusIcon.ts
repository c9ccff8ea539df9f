import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { note } from '../../journal/journal';
import type { MenuItem } from '../../shell/shell';
import { createNotifications } from './linux/notifications';
import { addPanelIcon } from './linux/panelIcon';
import { createToolStatusArea } from './windows/toolStatusArea';

/** What an icon near the clock shows and offers. */
export interface IconLook {
  tooltip: string;
  menu: readonly MenuItem[];
  onClick(): void;
}

export interface StatusIcon {
  change(look: IconLook): void;
  remove(): void;
}

export interface Notice {
  title: string;
  text: string;
  onClick?(): void;
}

/** The corner of the desktop where programs without a window are. */
export interface StatusArea {
  /** False where no icon can be seen, now or later: nobody could end a program that stays there without a window. */
  hasIcons(): boolean;
  /** The icon appears where the system has a place for it, and once that is there. */
  addIcon(look: IconLook): StatusIcon;
  /** Tells the user something that goes by itself, with or without an icon. */
  notify(notice: Notice): void;
  /** For the end of the program. */
  stop(): void | Promise<void>;
}

/** What Windows shows of a notification. */
const LONGEST_TITLE = 63;
const LONGEST_TEXT = 255;

/** `images` is the folder of the program's icons. */
export function createStatusArea(images: string): StatusArea {
  const area = process.platform === 'win32' ? createToolStatusArea(images) : createDesktopStatusArea(images);
  return {
    ...area,
    notify: ({ title, text, ...notice }) =>
      area.notify({ ...notice, title: cut(title, LONGEST_TITLE), text: cut(text, LONGEST_TEXT) }),
  };
}

/** Never between the halves of a sign. */
const cut = (text: string, length: number) => text.slice(0, length).replace(/[\ud800-\udbff]$/, '');

/** By the session bus, which desktops of Linux have. */
function createDesktopStatusArea(images: string): StatusArea {
  const notifications = createNotifications(pathToFileURL(join(images, 'icon-48.png')).href);
  const icons = new Set<StatusIcon>();
  return {
    // A panel may come after the program.
    hasIcons: () => true,
    addIcon(look) {
      const icon = addPanelIcon(look, images);
      icons.add(icon);
      return {
        change: icon.change,
        remove() {
          icons.delete(icon);
          icon.remove();
        },
      };
    },
    notify: notice =>
      void notifications
        .notify(notice)
        .catch(({ message }) => note('AVERT', 'notification', `non affichée : ${message}`)),
    stop() {
      for (const icon of icons) icon.remove();
      return notifications.stop();
    },
  };
}
