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

export const workstationMembers = {
  graphicsState: request().answers<GraphicsState>(),
  /** on → nothing */
  setGraphics: request(flag).answers<void>(),
  splashEnabled: request().answers<boolean>(),
  /** on → nothing */
  setSplashEnabled: request(flag).answers<void>(),
  screenReaderActive: request().answers<boolean>(),
  onScreenReaderChange: event(flag),
  /** → flag */
  isDefaultPdfApp: request().answers<unknown>(),
  /** → nothing */
  openDefaultAppsSettings: request().answers<void>(),
};
