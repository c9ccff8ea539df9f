import type { Desktop } from '../../bridge/contract';
import type { ScannedPage, ScanResult } from '../../bridge/scanning';
import type { ScannerSettings } from '../../core/scanning/scannerSettings';

/** What happens to a page. The next one comes when it is done with: many together would not fit in memory. */
export interface Taking {
  onPage(page: ScannedPage): Promise<void> | void;
  /** Stops the scanner. What it has scanned until then still comes. */
  signal?: AbortSignal;
}

/** All of them fail with a sentence for the user, after the last good page. */
export function scannerServices(desktop: Desktop) {
  async function takeAll(beginning: Promise<string>, { onPage, signal }: Taking): Promise<ScanResult> {
    const token = await beginning;
    const stop = () => desktop.stopScan(token);
    signal?.addEventListener('abort', stop);
    try {
      for (;;) {
        if (signal?.aborted) stop();
        const next = await desktop.nextScanned(token);
        if ('status' in next) return next;
        await onPage(next);
      }
    } catch (error) {
      stop();
      throw error;
    } finally {
      signal?.removeEventListener('abort', stop);
    }
  }

  return {
    devices: () => desktop.scanDevices(),
    /** Scans one page through the system's dialog. The page gets this number. */
    scan: (number: number, taking: Taking) => takeAll(desktop.scanPage(number), taking),
    /** All that is in the feeder, without any dialog. No name stands for the first scanner, here and below. */
    feeder: (device: string, taking: Taking) => takeAll(desktop.scanFeeder(device), taking),
    withSettings: (device: string, settings: ScannerSettings, taking: Taking) =>
      takeAll(desktop.scanWithSettings(device, settings), taking),
    /** Through the window of a TWAIN source. */
    twain: (source: string, taking: Taking) => takeAll(desktop.scanTwain(source), taking),
  };
}
