// Where a shading shows that may be a picture (ISO 32000-1, 8.7.4.5).
import { innerSpace } from '../../content/spaces';
import { boundsOf, boundsUnder, type Matrix, normalizeRect, type Point, type Rect } from '../../geometry/geometry';
import { Bits } from '../../images/packing/bits';
import { asStream, dictOf, numberAt, numbersAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';

/** Around all that it could paint in this space, were it not clipped. Undefined when that can't be told. */
export function shadingBox(shading: PDFObject | undefined, space: Matrix): Rect | undefined {
  const dict = dictOf(shading);
  if (numberAt(dict, 'ShadingType') === 1) {
    const [left = 0, right = 1, bottom = 0, top = 1] = numbersAt(dict, 'Domain') ?? [];
    return boundsUnder(innerSpace(dict, space), normalizeRect(left, bottom, right, top));
  }
  const mesh = asStream(shading);
  const data = mesh && readableBytes(mesh);
  const box = data && meshBox(mesh.dict, data);
  return box && boundsUnder(space, box);
}

/** How many points and colours a record has, by its edge flag: those of a neighbour aren't repeated. */
const PATCH = { 6: [12, 8], 7: [16, 12] } as const;

/** Around the points of a mesh. What is told in the same numbers, and is no place, is skipped. */
function meshBox(dict: PDFDict, data: Uint8Array): Rect | undefined {
  const type = numberAt(dict, 'ShadingType') ?? 0;
  const [forPlace = 0, forColor = 0, forFlag = 0] = ['Coordinate', 'Component', 'Flag'].map(
    part => numberAt(dict, `BitsPer${part}`) ?? 0,
  );
  const [x1 = 0, x2 = 0, y1 = 0, y2 = 0, ...colors] = numbersAt(dict, 'Decode') ?? [];
  if (type < 4 || type > 7 || forPlace < 1 || forPlace > 32 || !colors.length) return undefined;

  const bits = new Bits(data);
  let at = 0;
  function read(length: number) {
    let value = 0;
    for (let left = length; left > 0; left -= 16) {
      const taken = Math.min(16, left);
      value = value * 2 ** taken + (bits.peek(at) >>> (16 - taken));
      at += taken;
    }
    return value;
  }
  const highest = 2 ** forPlace - 1;
  const place = (): Point => [x1 + (read(forPlace) * (x2 - x1)) / highest, y1 + (read(forPlace) * (y2 - y1)) / highest];

  let box: Rect | undefined;
  while (at < bits.length) {
    const isContinued = type !== 5 && (read(forFlag) & 3) !== 0;
    const [whole, continued] = type === 6 || type === 7 ? PATCH[type] : [1, 1];
    const points = Array.from({ length: isContinued ? continued : whole }, place);
    const colored = whole === 1 ? 1 : isContinued ? 2 : 4;
    at += (colored * colors.length * forColor) / 2;
    // Programs disagree on whether a record goes on within a byte.
    if (at % 8) return undefined;
    if (at <= bits.length) box = boundsOf(box ? [...points, [box[0], box[1]], [box[2], box[3]]] : points);
  }
  return box;
}
