import { event, flag, request } from './member';

export interface GraphicsState {
  /** The user has not turned hardware acceleration off. */
  wanted: boolean;
  /** When the program did so by itself, in ISO 8601. */
  autoOff: string | null;
  /** In this launch. */
  active: boolean;
  safeMode: boolean;
}

export interface SearchFilter {
  id: string;
  name: string;
}

export const workstationMembers = {
  graphicsState: request().answers<GraphicsState>(),
  /** on → nothing */
  setGraphics: request(flag).answers<void>(),
  splashEnabled: request().answers<boolean>(),
  /** on → nothing */
  setSplashEnabled: request(flag).answers<void>(),
  screenReaderActive: request().answers<boolean>(),
  onScreenReaderChange: event(flag),
  /** Null when it can't be known. */
  isDefaultPdfApp: request().answers<boolean | null>(),
  /** Opens the system's settings, where the user chooses the program for PDF files. */
  openDefaultAppsSettings: request().answers<void>(),
  /** The filter through which the search of the system reads PDF files; null when there is none. */
  windowsSearchStatus: request().answers<SearchFilter | null>(),
};
