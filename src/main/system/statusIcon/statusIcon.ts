import type { MenuItem } from '../../shell/shell';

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
  /** It appears where the system has such a place. */
  addIcon(look: IconLook): StatusIcon;
  /** Tells the user something that goes by itself. */
  notify(notice: Notice): void;
  /** For the end of the program. */
  stop(): void;
}

export function createStatusArea(): StatusArea {
  return { addIcon: () => ({ change() {}, remove() {} }), notify() {}, stop() {} };
}
