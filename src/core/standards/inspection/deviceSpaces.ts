import { asList, dictAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';

/** Spaces whose colours are whatever the device makes of them. */
export const DEVICES = ['DeviceGray', 'DeviceRGB', 'DeviceCMYK'] as const;
export type Device = (typeof DEVICES)[number];

/** Under which resources tell what such colours are (ISO 32000-1, 8.6.5.6). */
export const defaultName = (device: Device) => device.replace('Device', 'Default');

export function defaultSpace(device: Device, resources: PDFDict | undefined): PDFObject | undefined {
  const space = objectAt(dictAt(resources, 'ColorSpace'), defaultName(device));
  return asList(space) && space;
}
