import { numberAt } from '../objects';
import type { PDFDict } from '../pdflib';

/** Turns differences back into values (ISO 32000-1, 7.4.4.4); the library passes over this step of a filter. */
export function undoPredictor(data: Uint8Array, parameters: PDFDict | undefined): Uint8Array {
  const predictor = numberAt(parameters, 'Predictor') ?? 1;
  if (predictor <= 1) return data;

  const bits = numberAt(parameters, 'BitsPerComponent') ?? 8;
  const colors = numberAt(parameters, 'Colors') ?? 1;
  const rowBytes = Math.ceil(((numberAt(parameters, 'Columns') ?? 1) * colors * bits) / 8);
  const pixelBytes = Math.ceil((colors * bits) / 8);
  if (!(rowBytes > 0 && pixelBytes > 0)) throw new Error('a predictor without rows');
  if (predictor >= 10) return undoPng(data, rowBytes, pixelBytes);
  if (bits !== 8) throw new Error(`the TIFF predictor with ${bits} bits`);

  const values = data.slice();
  for (let at = 0; at < values.length; at++) {
    if (at % rowBytes >= pixelBytes) values[at] = (values[at] as number) + (values[at - pixelBytes] as number);
  }
  return values;
}

/** Each row begins with a byte that names its own way to predict. */
function undoPng(data: Uint8Array, rowBytes: number, pixelBytes: number) {
  const values = new Uint8Array(data.length - Math.ceil(data.length / (rowBytes + 1)));
  for (let at = 0; at < values.length; at++) {
    const column = at % rowBytes;
    const rowStart = ((at - column) / rowBytes) * (rowBytes + 1);
    const left = column < pixelBytes ? 0 : (values[at - pixelBytes] as number);
    const above = values[at - rowBytes] ?? 0;
    const corner = column < pixelBytes ? 0 : (values[at - rowBytes - pixelBytes] ?? 0);
    values[at] = (data[rowStart + 1 + column] as number) + predict(data[rowStart], left, above, corner);
  }
  return values;
}

function predict(way: number | undefined, left: number, above: number, corner: number) {
  if (way === 1) return left;
  if (way === 2) return above;
  if (way === 3) return (left + above) >> 1;
  if (way !== 4) return 0;
  const distance = (value: number) => Math.abs(left + above - corner - value);
  if (distance(left) <= distance(above) && distance(left) <= distance(corner)) return left;
  return distance(above) <= distance(corner) ? above : corner;
}
