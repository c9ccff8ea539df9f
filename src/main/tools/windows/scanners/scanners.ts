import type { Automation, Create } from '../calls/automation';
import { codeOf } from './failures';
import { DEVICE, propertyOf } from './properties';

const SCANNER = 1;
/** Some editions of Windows come without WIA. */
const NOT_INSTALLED = [0x800401f3, 0x80040154];

/** Those that Windows knows, whether they are on or not. */
export function scannersOf(create: Create): { name: string; info: Automation }[] {
  let manager: Automation;
  try {
    manager = create('WIA.DeviceManager');
  } catch (error) {
    if (NOT_INSTALLED.includes(codeOf(error))) return [];
    throw error;
  }
  const devices = manager.get('DeviceInfos');
  return Array.from({ length: devices.get<number>('Count') }, (_, at) => devices.get('Item', at + 1))
    .filter(info => info.get<number>('Type') === SCANNER)
    .map(info => ({ name: propertyOf(info, DEVICE.name)?.get<string>('Value') ?? '', info }));
}
