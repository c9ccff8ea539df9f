import { joinBytes } from '../../../shared/joinBytes';
import type { Rect } from '../../geometry/geometry';
import { imageInfo } from '../../officePackages/imageInfo';
import { toEmu, twips } from '../../officePackages/officeUnits';
import { latin1Bytes } from '../../pdf/strings';
import type { DocxImage, HexColor } from '../pages/exportPage';
import type { ImagePlace, TextBox } from '../structure/exportStructure';
import { placeRtf } from './paragraphRtf';
import { rtfEscape } from './rtfText';

interface ImageRoom {
  /** In points: no picture is larger. */
  room: { width: number; height: number };
  startsPage: boolean;
  place: ImagePlace;
  /** Others that have their place beside it. */
  pictures: readonly Uint8Array[];
}

/** A line with a picture at its size, or as large as there is room for it. */
export function imageRtf(image: DocxImage, { room, startsPage, place, pictures }: ImageRoom): Uint8Array {
  const [x1, y1, x2, y2] = image.rect;
  const scale = Math.min(1, room.width / (x2 - x1), room.height / (y2 - y1));
  const start = `\r\n\\pard\\plain${startsPage ? '\\pagebb' : ''}${placeRtf(place)}`;
  const description = image.text ? `{\\*\\picprop${property('wzDescription', rtfEscape(image.text))}}` : '';
  return joinBytes([
    latin1Bytes(`${start} `),
    ...pictures,
    pictureRtf(image, scale, description),
    latin1Bytes('\\par'),
  ]);
}

/** A picture beside the text or behind it: it belongs to the paragraph that follows. */
export function floatingImageRtf(image: DocxImage, pageHeight: number, place: ImagePlace): Uint8Array {
  const description = image.text ? property('wzDescription', rtfEscape(image.text)) : '';
  // 75 is a picture.
  const start = `${shapeStart(image.rect, pageHeight, place)}${properties({ shapeType: 75, fLine: 0 })}${description}`;
  return joinBytes([latin1Bytes(`${start}{\\sp{\\sn pib}{\\sv `), pictureRtf(image, 1), latin1Bytes('}}}}')]);
}

/** A framed text, as a shape of its own. `paragraphs` are written already. */
export function textBoxRtf(
  { rect, padding, shade, border }: TextBox,
  paragraphs: string,
  { pageHeight, place }: { pageHeight: number; place: ImagePlace },
): Uint8Array {
  const looks = {
    // 202 is a text box.
    shapeType: 202,
    dxTextLeft: toEmu(padding),
    dxTextRight: toEmu(padding),
    dyTextTop: 0,
    dyTextBottom: 0,
    fFilled: shade ? 1 : 0,
    ...(shade && { fillColor: shapeColor(shade) }),
    fLine: border ? 1 : 0,
    ...(border && { lineColor: shapeColor(border) }),
  };
  return latin1Bytes(`${shapeStart(rect, pageHeight, place)}${properties(looks)}{\\shptxt ${paragraphs}}}}`);
}

/** Blue comes first there. */
const shapeColor = (color: HexColor) => Number.parseInt(color.replace(/(..)(..)(..)/, '$3$2$1'), 16);

const properties = (values: Record<string, number>) =>
  Object.entries(values)
    .map(([name, value]) => property(name, String(value)))
    .join('');

/** Its place is measured from the page, or from the paragraph that follows. */
function shapeStart([x1, y1, x2, y2]: Rect, pageHeight: number, { text, below, gap = 0 }: ImagePlace): string {
  const upper = below ?? pageHeight - y2;
  const [left, top, right, bottom] = [x1, upper, x2, upper + y2 - y1].map(twips);
  const isBehind = text === 'over' ? 1 : 0;
  const wrap = text === 'around' ? '\\shpwr2\\shpwrk0' : '\\shpwr3';
  const places = {
    posrelh: 1,
    posrelv: below === undefined ? 1 : 2,
    fBehindDocument: isBehind,
    dxWrapDistLeft: toEmu(gap),
    dxWrapDistRight: toEmu(gap),
  };
  return (
    `\r\n{\\shp{\\*\\shpinst\\shpleft${left}\\shptop${top}\\shpright${right}\\shpbottom${bottom}` +
    `\\shpfhdr0\\shpbxpage\\shpby${below === undefined ? 'page' : 'para'}${wrap}\\shpfblwtxt${isBehind}${properties(places)}`
  );
}

const property = (name: string, value: string) => `{\\sp{\\sn ${name}}{\\sv ${value}}}`;

function pictureRtf({ rect: [x1, y1, x2, y2], file }: DocxImage, scale: number, description = ''): Uint8Array {
  const [wide, high] = [x2 - x1, y2 - y1].map(side => Math.max(1, twips(side * scale)));
  const { type, width: columns, height: rows } = imageInfo(file);
  const start = `{\\pict${description}\\${type}blip\\picw${columns}\\pich${rows}\\picwgoal${wide}\\pichgoal${high}`;
  return joinBytes([latin1Bytes(start), hexLines(file), latin1Bytes('}')]);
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
