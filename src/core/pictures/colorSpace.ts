import type { Literal } from '../pdf/objects';
import { type PDFContext, PDFRawStream } from '../pdf/pdflib';
import { deflate } from '../pdf/streams/deflate';
import { bytesToNumber, findWord, latin1 } from '../pdf/strings';

const DEVICE: Readonly<Record<number, string>> = { 1: 'DeviceGray', 3: 'DeviceRGB', 4: 'DeviceCMYK' };
const SIGNATURES: Readonly<Record<number, string>> = { 1: 'GRAY', 3: 'RGB ', 4: 'CMYK' };

/** The colour space of a picture with so many colours. Its own profile tells what they are (ISO 32000, 8.6.5.5). */
export async function colorSpace(context: PDFContext, colors: number, profile?: Uint8Array): Promise<Literal> {
  const device = DEVICE[colors];
  const isWhole = !!profile && bytesToNumber(profile, 0, 4) <= profile.length;
  if (!isWhole || latin1(profile.subarray(16, 20)) !== SIGNATURES[colors]) return device;
  // Readers take that for granted, and are slower with a profile. Its name is in one of two encodings.
  if (['sRGB', 's\0R\0G\0B'].some(name => findWord(profile, name) >= 0)) return device;
  const entries = { N: colors, Alternate: device, Filter: 'FlateDecode' };
  return ['ICCBased', context.register(PDFRawStream.of(context.obj(entries), await deflate(new Uint8Array(profile))))];
}
