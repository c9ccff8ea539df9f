import { event, flag, given, request } from './member';

export const workstationMembers = {
  /** → wanted, automatic cut-off date or null, active, safe mode */
  graphicsState: request().answers<unknown>(),
  /** on → nothing */
  setGraphics: request(flag).answers<void>(),
  /** → flag */
  splashEnabled: request().answers<unknown>(),
  /** on → nothing */
  setSplashEnabled: request(given()).answers<void>(),
  screenReaderActive: request().answers<boolean>(),
  onScreenReaderChange: event(flag),
  /** → flag */
  isDefaultPdfApp: request().answers<unknown>(),
  /** → nothing */
  openDefaultAppsSettings: request().answers<void>(),
};
