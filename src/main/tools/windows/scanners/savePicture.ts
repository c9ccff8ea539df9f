import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { pngChunk, uint32 } from '../../../../core/pdf/joinPng';
import { latin1Bytes, standsAt } from '../../../../core/pdf/strings';
import { pixelsPerInch } from '../../../../core/pictures/pixelsPerInch';
import { joinBytes } from '../../../../shared/joinBytes';
import type { Automation, Create } from '../calls/automation';

interface Format {
  id: string;
  extension: string;
}
export const JPEG: Format = { id: '{B96B3CAE-0728-11D3-9D7B-0000F81EF32E}', extension: 'jpg' };
export const PNG: Format = { id: '{B96B3CAF-0728-11D3-9D7B-0000F81EF32E}', extension: 'png' };
export const BMP = '{B96B3CAB-0728-11D3-9D7B-0000F81EF32E}';
/** In per cent: letters keep their edges. */
const QUALITY = 90;

/** Writes what a scanner has given. The file gets its name when it is complete, with its resolution inside. */
export function savePicture(create: Create, image: Automation, { id }: Format, path: string, dpi = 0) {
  const begun = `${path}.part`;
  const picture = image.get<string>('FormatID').toUpperCase() === id ? image : convert(create, image, id);
  const told = dpi || Math.round(image.get<number>('HorizontalResolution'));
  picture.get('SaveFile', begun);
  // Each has up to a hundred megabytes.
  picture.free();
  image.free();
  const bytes = readFileSync(begun);
  if (told && pixelsPerInch(bytes) !== told) writeFileSync(begun, withResolution(bytes, told));
  renameSync(begun, path);
}

/** Drivers don't all give the format that they were asked for. */
function convert(create: Create, image: Automation, id: string) {
  const process = create('WIA.ImageProcess');
  process.get('Filters').get('Add', process.get('FilterInfos').get('Item', 'Convert').get<string>('FilterID'));
  const settings = process.get('Filters').get('Item', 1).get('Properties');
  settings.get('Item', 'FormatID').put('Value', id);
  if (id === JPEG.id) settings.get('Item', 'Quality').put('Value', QUALITY);
  return process.get('Apply', image);
}

const PNG_HEAD = 33;
const METRES_PER_INCH = 0.0254;
const JFIF = { start: 2, mark: 6, unit: 13 };

function withResolution(bytes: Uint8Array, dpi: number): Uint8Array {
  if (standsAt(bytes, 'PNG', 1)) {
    const perMetre = Math.round(dpi / METRES_PER_INCH);
    const size = pngChunk('pHYs', joinBytes([uint32(perMetre, perMetre), Uint8Array.of(1)]));
    return joinBytes([bytes.subarray(0, PNG_HEAD), size, bytes.subarray(PNG_HEAD)]);
  }
  if (!standsAt(bytes, '\xff\xd8', 0)) return bytes;
  const density = Uint8Array.of(1, dpi >> 8, dpi & 255, dpi >> 8, dpi & 255);
  if (standsAt(bytes, 'JFIF\0', JFIF.mark)) {
    return joinBytes([bytes.subarray(0, JFIF.unit), density, bytes.subarray(JFIF.unit + density.length)]);
  }
  const head = joinBytes([latin1Bytes('\xff\xe0\0\x10JFIF\0\x01\x01'), density, new Uint8Array(2)]);
  return joinBytes([bytes.subarray(0, JFIF.start), head, bytes.subarray(JFIF.start)]);
}
