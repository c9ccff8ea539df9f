import { flag, given, message, request } from './member';

export interface TitleColors {
  background: string;
  text: string;
}

export const windowMembers = {
  /** on */
  setAlwaysOnTop: message(flag),
  /** change of width and of height, in pixels */
  fitWindow: message(given<number>(), given<number>()),
  centerWindow: message(),
  /** Settles when the window is visible or closed. */
  windowShown: request().answers<void>(),
  /** theme, title-bar colours */
  setTheme: message(given<string>(), given<TitleColors>()),
  /** The user's name in the system; empty when it can't be had. */
  userName: request().answers<string>(),
  /** After the page's own print: settles when the system has the sheets, with false when the user has cancelled. */
  printEnded: request().answers<boolean>(),
  /** The page's quit command: every window is asked to close. */
  closeWindow: message(),
};
