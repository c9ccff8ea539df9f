import { normalizeScannerSettings, type ScannerSettings } from '../core/scanning/scannerSettings';
import { type Argument, message, number, request, text } from './member';

/** A picture file as the scanner's driver wrote it: JPEG, PNG, BMP or TIFF. */
export interface ScannedPage {
  name: string;
  bytes: Uint8Array;
}

/** How a scan has ended. Whatever it says, the pages that came before are good. */
export interface ScanResult {
  /**
   * "nodriver": no driver has this name; "nofeeder": the scanner has none; "empty": there was no sheet in it; "cancel": the
   * user has closed its window.
   */
  status: 'ok' | 'nodevice' | 'nodriver' | 'nofeeder' | 'empty' | 'cancel';
  /** Both sides were asked for, and only the front ones came. */
  simplex?: boolean;
}

/** By their names. */
export interface ScannerLists {
  wia: string[];
  twain: string[];
}

const settings: Argument<ScannerSettings> = normalizeScannerSettings;

export const scanningMembers = {
  // Each begins a scan and gives its token.
  /** number of the page, for its name. The system's dialog scans one. */
  scanPage: request(number).answers<string>(),
  /** All that is in the feeder of a WIA scanner, or of the first one */
  scanFeeder: request(text()).answers<string>(),
  /** WIA scanner, or nothing for the first one; settings */
  scanWithSettings: request(text(), settings).answers<string>(),
  /** TWAIN source, whose own window leads the scan */
  scanTwain: request(text()).answers<string>(),

  /** token → the next page as soon as it is there, then how the scan has ended. A failure comes after the last page. */
  nextScanned: request(text()).answers<ScannedPage | ScanResult>(),
  /** token. What has been scanned until then still comes. */
  stopScan: message(text()),

  scanDevices: request().answers<ScannerLists>(),
};
