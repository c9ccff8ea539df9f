import { joinBytes } from '../../../shared/joinBytes';
import { uint32 } from '../../pdf/joinPng';
import { latin1Bytes } from '../../pdf/strings';

const ENUMERATED = { 3: 16, 1: 17 };

/** The JP2 file of a JPEG 2000 codestream: with 3 components in sRGB, with 1 in grey. */
export const wrapJp2 = (codestream: Uint8Array, width: number, height: number, components: 1 | 3) =>
  joinBytes([jp2Head(codestream.length, width, height, components), codestream]);

/** All that stands before the codestream (ISO 15444-1, annex I). */
export const jp2Head = (length: number, width: number, height: number, components: 1 | 3) =>
  joinBytes([
    box('jP  ', new Uint8Array([0x0d, 0x0a, 0x87, 0x0a])),
    box('ftyp', latin1Bytes('jp2 '), uint32(0), latin1Bytes('jp2 ')),
    box(
      'jp2h',
      // 8 bits, the one compression that there is, and its colours are told.
      box('ihdr', uint32(height, width), new Uint8Array([0, components, 7, 7, 0, 0])),
      box('colr', new Uint8Array([1, 0, 0]), uint32(ENUMERATED[components])),
    ),
    uint32(8 + length),
    latin1Bytes('jp2c'),
  ]);

const box = (type: string, ...content: Uint8Array[]) => {
  const data = joinBytes(content);
  return joinBytes([uint32(8 + data.length), latin1Bytes(type), data]);
};
