import { join } from 'node:path';
import type { ScannerSettings } from '../../../../core/scanning/scannerSettings';
import type { Automation, Create } from '../calls/automation';
import { codeOf, explained, NO_DEVICE, NO_PAPER, whenReady } from './failures';
import { DEVICE, numberOf, SCAN, setNumber, setShare } from './properties';
import { BMP, JPEG, PNG, savePicture } from './savePicture';
import { scannersOf } from './scanners';

export interface ScanOrder extends Pick<ScannerSettings, 'dpi' | 'source' | 'paper' | 'brightness' | 'contrast'> {
  /** Of the scanner; empty for the first one. */
  name: string;
  intent: number;
  /** In thousandths of an inch, 0 for all that the scanner reaches. */
  width: number;
  height: number;
}

interface Result {
  status: 'ok' | 'nodevice' | 'nofeeder' | 'empty';
  simplex?: boolean;
}

export interface Scanning {
  create: Create;
  /** Where pages go. */
  folder: string;
  /** Called when one is complete. */
  tell(): Promise<void>;
}

const CAN = { feed: 1, flat: 2, bothSides: 4 };
const FROM = { feeder: 1, flatbed: 2, bothSides: 4 };
const BLACK_AND_WHITE = 4;
const PAGE_SIZES: Readonly<Partial<Record<ScannerSettings['paper'], number>>> = { a4: 0, letter: 1 };

/** One page from the glass, or all sheets of the feeder. */
export async function scanWithSettings(order: ScanOrder, scanning: Scanning): Promise<Result> {
  const device = await connect(order.name, scanning.create);
  if (!device) return { status: 'nodevice' };
  const can = numberOf(device, DEVICE.capabilities);
  const isFed = order.source !== 'flatbed';
  if (isFed && !(can & CAN.feed)) return { status: 'nofeeder' };

  const bothSides =
    order.source === 'duplex' &&
    (can & CAN.bothSides) !== 0 &&
    setNumber(device, DEVICE.source, FROM.feeder | FROM.bothSides);
  // One that has no glass takes its single page from the feeder.
  const usesFeeder = isFed || (can & (CAN.feed | CAN.flat)) === CAN.feed;
  if (!bothSides) setNumber(device, DEVICE.source, usesFeeder ? FROM.feeder : FROM.flatbed);
  const pageSize = PAGE_SIZES[order.paper];
  if (usesFeeder && pageSize !== undefined) setNumber(device, DEVICE.pageSize, pageSize);

  const item = device.get('Items').get('Item', 1);
  applySettings(item, order, numberOf(device, usesFeeder ? DEVICE.feederRegistration : DEVICE.bedRegistration));
  const format = order.intent === BLACK_AND_WHITE ? PNG : JPEG;
  const status = await takePages(device, item, format, isFed, scanning);
  return { status, simplex: order.source === 'duplex' && !bothSides };
}

/** All sheets of the feeder, with the settings that its driver has. Without a name, of the first scanner. */
export async function scanFeeder(name: string, scanning: Scanning): Promise<Result> {
  const device = await connect(name, scanning.create);
  if (!device) return { status: 'nodevice' };
  if (!(numberOf(device, DEVICE.capabilities) & CAN.feed)) return { status: 'nofeeder' };
  setNumber(device, DEVICE.source, FROM.feeder);
  return { status: await takePages(device, device.get('Items').get('Item', 1), JPEG, true, scanning) };
}

/** Without a name, the first one that answers: those of the network are listed while they are off too. */
async function connect(name: string, create: Create) {
  let failure: unknown;
  for (const { info } of scannersOf(create).filter(each => !name || each.name.trim() === name)) {
    try {
      return await whenReady(() => info.get('Connect'));
    } catch (error) {
      if (codeOf(error) !== NO_DEVICE) failure ??= error;
    }
  }
  if (failure) throw failure;
  return undefined;
}

const [CENTRED, AT_RIGHT] = [1, 2];

/** The intent comes first, since it resets the others, and the resolution before what is counted in pixels. */
function applySettings(item: Automation, order: ScanOrder, registration: number) {
  const { intent, dpi, width, height, brightness, contrast } = order;
  setNumber(item, SCAN.intent, intent);
  setNumber(item, SCAN.across, dpi);
  setNumber(item, SCAN.down, numberOf(item, SCAN.across) || dpi);
  setShare(item, SCAN.brightness, brightness);
  setShare(item, SCAN.contrast, contrast);

  setNumber(item, SCAN.left, 0);
  setNumber(item, SCAN.top, 0);
  setNumber(item, SCAN.width, Number.POSITIVE_INFINITY);
  const reach = numberOf(item, SCAN.width);
  const pixels = (size: number, id: number) =>
    size ? Math.round((size / 1000) * (numberOf(item, id) || dpi)) : Number.POSITIVE_INFINITY;
  setNumber(item, SCAN.width, pixels(width, SCAN.across));
  setNumber(item, SCAN.height, pixels(height, SCAN.down));
  // Many feeders hold their sheets in the middle.
  const free = reach - numberOf(item, SCAN.width);
  if (free > 0 && registration === CENTRED) setNumber(item, SCAN.left, Math.round(free / 2));
  if (free > 0 && registration === AT_RIGHT) setNumber(item, SCAN.left, free);
}

async function takePages(
  device: Automation,
  item: Automation,
  format: typeof JPEG,
  isFed: boolean,
  { create, folder, tell }: Scanning,
): Promise<Result['status']> {
  // Some refuse their feeder while it is empty: they would scan the glass without end.
  if (isFed && numberOf(device, DEVICE.source) === FROM.flatbed) return 'empty';
  // A transfer gives one picture: further pages would be lost.
  setNumber(device, DEVICE.pages, 1);
  const formats = item.get('Formats');
  const offers = Array.from({ length: formats.get<number>('Count') }, (_, at) => formats.get<string>('Item', at + 1));
  const asked = offers.some(id => id.toUpperCase() === format.id) ? format.id : BMP;
  const dpi = numberOf(item, SCAN.across);
  for (let count = 1; ; count++) {
    const image = await whenReady(() => item.get('Transfer', asked)).catch(error => {
      if (codeOf(error) === NO_PAPER) return undefined;
      throw error;
    });
    if (!image) return count > 1 ? 'ok' : 'empty';
    savePicture(create, image, format, join(folder, `page${String(count).padStart(4, '0')}.${format.extension}`), dpi);
    await tell();
    if (!isFed) return 'ok';
  }
}

const [ANY_INTENT, BEST_QUALITY, SCANNER] = [0, 0x20000, 1];

/** One page through the dialog of Windows. */
export function scanByDialog(create: Create, path: string): { status: 'ok' | 'nodevice' | 'cancel' } {
  if (!scannersOf(create).length) return { status: 'nodevice' };
  const [choosesScanner, isCommon, failsOnCancel] = [false, true, false];
  const given = [SCANNER, ANY_INTENT, BEST_QUALITY, JPEG.id, choosesScanner, isCommon, failsOnCancel];
  try {
    const image = create('WIA.CommonDialog').get<Automation | undefined>('ShowAcquireImage', ...given);
    if (!image) return { status: 'cancel' };
    savePicture(create, image, JPEG, path);
    return { status: 'ok' };
  } catch (error) {
    if (codeOf(error) === NO_DEVICE) return { status: 'nodevice' };
    throw explained(error);
  }
}
