import { event, given, message, number, request } from './member';

export interface MenuLine {
  /** Absent for a separator. */
  label?: string;
  enabled: boolean;
}

/** Between every page and the shell that shows it; no part of `desktop`. */
export const shellPageMembers = {
  /** The paths of the files just dropped, which the page keeps in `window.droppedFiles` meanwhile. */
  droppedPaths: request(number).answers<string[]>(),
  /** Settles once the page has the whole screen, or can't have it. */
  takeScreen: request().answers<void>(),
  /** A right-click in the page. */
  editMenuAsked: message(given()),
  /** Shows a menu at the point of the last right-click. */
  popUpMenu: event(given<MenuLine[]>()),
  /** The position chosen in the menu; -1 when it was closed. */
  menuChosen: message(number),
  /** background, text */
  titleColors: event(given<string>(), given<string>()),
};
