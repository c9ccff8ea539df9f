import { asList, dictAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';

/** Spaces whose colours are whatever the device makes of them. */
export const DEVICES = ['DeviceGray', 'DeviceRGB', 'DeviceCMYK'] as const;
export type Device = (typeof DEVICES)[number];

export const DEFAULT_SPACES: Readonly<Record<Device, string>> = {
  DeviceGray: 'DefaultGray',
  DeviceRGB: 'DefaultRGB',
  DeviceCMYK: 'DefaultCMYK',
};

/** What the resources tell about such colours (ISO 32000-1, 8.6.5.6). */
export function defaultSpace(device: Device, resources: PDFDict | undefined): PDFObject | undefined {
  const space = objectAt(dictAt(resources, 'ColorSpace'), DEFAULT_SPACES[device]);
  return asList(space) && space;
}
