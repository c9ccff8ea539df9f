import { join } from 'node:path';
import type { ScanResult } from '../../bridge/scanning';
import { SCAN_PAPERS, type ScannerSettings } from '../../core/scanning/scannerSettings';

/** A command of the helper program that scans into a folder. */
export interface ScanCommand {
  verb: string;
  args(folder: string): string[];
  env?: Record<string, string>;
  /** In ms. */
  timeout: number;
  /** In ms: it lets its scanner go by itself, and is ended only after this time. Others are ended at once. */
  timeToStop?: number;
  /** How the name of its folder begins. */
  folder: string;
  pages: RegExp;
  /** What its answer says, when it says that there is no page. */
  statusOf(text: string): ScanResult['status'] | undefined;
  /** When there is none, and it says nothing. */
  without: 'empty' | 'cancel';
  /** Of the first page, for its name. */
  number?: number;
}

const DIALOG_TIMEOUT = 600_000;
const BATCH_TIMEOUT = 1_200_000;
const SCAN_TIMEOUT = 1_800_000;
const TIME_TO_STOP = 10_000;

const oneOfThem =
  (...statuses: ScanResult['status'][]) =>
  (text: string) =>
    statuses.find(status => status === text);

export const dialogScan = (number: number): ScanCommand => ({
  verb: 'wia-boite',
  args: folder => ['--sortie', join(folder, 'page.jpg')],
  timeout: DIALOG_TIMEOUT,
  folder: 'quorvin-pdf-scan-',
  pages: /^page\.jpg$/,
  statusOf: oneOfThem('nodevice', 'cancel'),
  without: 'cancel',
  number,
});

export const feederScan = (device: string): ScanCommand => ({
  verb: 'wia-chargeur',
  args: folder => ['--dossier', folder, ...(device ? ['--nom', device] : [])],
  timeout: BATCH_TIMEOUT,
  folder: 'quorvin-pdf-chargeur-',
  pages: /^page\d+\.jpg$/,
  statusOf: oneOfThem('nodevice', 'nofeeder', 'empty'),
  without: 'empty',
});

export const scanWithSettings = (device: string, settings: ScannerSettings): ScanCommand => ({
  verb: 'wia-reglages',
  args: folder => ['--dossier', folder, ...wiaArguments(device, settings)],
  timeout: BATCH_TIMEOUT,
  folder: 'ostrel-numerisation-',
  pages: /^page\d+\.(jpg|png)$/,
  statusOf: oneOfThem('nodevice', 'nofeeder', 'empty'),
  without: 'empty',
});

/** The driver's window comes above `owner`, which is the handle of a window or nothing. */
export const twainScan = (source: string, owner: string): ScanCommand => ({
  verb: 'twain-numeriser',
  args: folder => ['--source', source, '--dossier', folder],
  env: { OSTREL_OWNER: owner },
  timeout: SCAN_TIMEOUT,
  timeToStop: TIME_TO_STOP,
  folder: 'ostrel-twain-pages-',
  pages: /^page\d+\.(jpg|png|bmp)$/,
  statusOf(text) {
    // There may be more around these words.
    if (/NODEVICE|NODSM/.test(text)) return 'nodriver';
    return /NOOPEN/.test(text) ? 'nodevice' : text === 'empty' ? text : undefined;
  },
  without: 'cancel',
});

/** What WIA calls them: `WIA_IPS_CUR_INTENT`. */
const WIA_INTENT: Readonly<Record<ScannerSettings['color'], number>> = { color: 1, gray: 2, bw: 4 };
const MM_PER_INCH = 25.4;

/** Without a device, the first scanner is taken. Sizes are in thousandths of an inch, 0 for all that it reaches. */
export function wiaArguments(device: string, settings: ScannerSettings): string[] {
  const { dpi, color, paper, source, brightness, contrast } = settings;
  const [width, height] = (SCAN_PAPERS[paper] ?? [0, 0]).map(mm => Math.round((mm / MM_PER_INCH) * 1000));
  const options = {
    ...(device && { nom: device }),
    dpi,
    intention: WIA_INTENT[color],
    largeur: width,
    hauteur: height,
    source,
    papier: paper,
    luminosite: brightness,
    contraste: contrast,
  };
  return Object.entries(options).flatMap(([name, value]) => [`--${name}`, String(value)]);
}
