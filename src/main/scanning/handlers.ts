import { randomUUID } from 'node:crypto';
import type { ScannedPage, ScanResult, scanningMembers } from '../../bridge/scanning';
import type { Off } from '../../shared/signal';
import { onPageLost } from '../shell/onPageLost';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import type { RunTool } from '../tools/runTool';
import { hasHelper } from '../tools/toolPath';
import { dialogScan, feederScan, type ScanCommand, scanWithSettings, twainScan } from './scanCommands';
import { listScanners } from './scannerLists';
import { scanPages } from './scanPages';

interface Scan {
  owner: View;
  pages: AsyncGenerator<ScannedPage, ScanResult>;
  stop(): void;
  release: Off;
}

/** Pages take what a scanner gives page by page: a hundred sheets would not fit in memory. */
export function createScanning(runTool: RunTool, hasTool = hasHelper): PageHandlers<typeof scanningMembers> {
  const scans = new Map<string, Scan>();

  function begin(owner: View, command: ScanCommand) {
    const token = randomUUID();
    const ending = new AbortController();
    const pages = scanPages(runTool, command, ending.signal);
    const stop = () => ending.abort(new Error('arrêté'));
    const lose = () => {
      stop();
      forget(token);
      // With this the folder of the scan goes.
      pages.return({ status: 'cancel' }).catch(() => {});
    };
    scans.set(token, { owner, pages, stop, release: onPageLost(owner, lose) });
    return token;
  }
  function forget(token: string) {
    scans.get(token)?.release();
    scans.delete(token);
  }
  function scanOf(owner: View, token: string) {
    const scan = scans.get(token);
    return scan?.owner === owner ? scan : undefined;
  }

  return {
    scanPage: ({ view }, number) => begin(view, dialogScan(number)),
    scanFeeder: ({ view }, device) => begin(view, feederScan(device)),
    scanWithSettings: ({ view }, device, settings) => begin(view, scanWithSettings(device, settings)),
    scanTwain: ({ view }, source) => begin(view, twainScan(source, view.window?.handle() ?? '')),

    async nextScanned({ view }, token) {
      const scan = scanOf(view, token);
      if (!scan) return { status: 'cancel' };
      try {
        const { value, done } = await scan.pages.next();
        if (done) forget(token);
        return value;
      } catch (error) {
        scan.stop();
        forget(token);
        throw error;
      }
    },
    stopScan: ({ view }, token) => scanOf(view, token)?.stop(),

    scanDevices: () => listScanners(runTool, hasTool),
  };
}
