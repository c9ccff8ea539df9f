import { given, request } from './member';

export const scanningMembers = {
  /** scanner index → status (no device, cancelled) or the scanned page */
  scanPage: request(given()).answers<unknown>(),
  /** → status (no device, empty feeder) or the scanned pages */
  scanFeeder: request().answers<unknown>(),
  /** device, settings → status or the scanned pages */
  scanWithSettings: request(given(), given()).answers<unknown>(),
  /** → WIA scanners and TWAIN sources */
  scanDevices: request().answers<unknown>(),
  /** source → status or the scanned pages */
  scanTwain: request(given()).answers<unknown>(),
};
