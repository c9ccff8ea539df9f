import { joinBytes } from '../../../shared/joinBytes';
import { imageInfo } from '../../officePackages/imageInfo';
import { twips } from '../../officePackages/officeUnits';
import { latin1Bytes } from '../../pdf/strings';
import type { DocxImage } from '../pages/exportPage';
import { rtfEscape } from './rtfText';

/** A line with a picture at its size, or as large as there is room for it, in points. */
export function imageRtf(
  { rect: [x1, y1, x2, y2], file, text }: DocxImage,
  room: { width: number; height: number },
  startsPage: boolean,
): Uint8Array {
  const scale = Math.min(1, room.width / (x2 - x1), room.height / (y2 - y1));
  const [wide, high] = [x2 - x1, y2 - y1].map(side => Math.max(1, twips(side * scale)));
  const { type, width: columns, height: rows } = imageInfo(file);
  const start = `\r\n\\pard\\plain${startsPage ? '\\pagebb' : ''}\\qc`;
  const description = text ? `{\\*\\picprop{\\sp{\\sn wzDescription}{\\sv ${rtfEscape(text)}}}}` : '';
  const picture = `{\\pict${description}\\${type}blip\\picw${columns}\\pich${rows}\\picwgoal${wide}\\pichgoal${high}`;
  return joinBytes([latin1Bytes(start + picture), hexLines(file), latin1Bytes('}\\par')]);
}

const DIGITS = latin1Bytes('0123456789abcdef');
const BYTES_PER_LINE = 64;

/** Written as bytes: the text of a large picture would be longer than a string can be. */
function hexLines(bytes: Uint8Array): Uint8Array {
  const lines = new Uint8Array(2 * (bytes.length + Math.ceil(bytes.length / BYTES_PER_LINE)));
  let at = 0;
  for (let index = 0; index < bytes.length; index++) {
    if (index % BYTES_PER_LINE === 0) {
      lines[at++] = 0x0d;
      lines[at++] = 0x0a;
    }
    const byte = bytes[index] as number;
    lines[at++] = DIGITS[byte >> 4] as number;
    lines[at++] = DIGITS[byte & 15] as number;
  }
  return lines;
}
