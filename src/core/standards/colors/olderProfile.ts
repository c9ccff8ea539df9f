import { bytesToNumber, latin1 } from '../../pdf/strings';
import { curve, iccProfile, MOST, text, textDescription } from './iccProfile';
import { descriptionOf } from './readIcc';

const CURVES = ['rTRC', 'gTRC', 'bTRC', 'kTRC'];
const AS_THEY_ARE = ['wtpt', 'rXYZ', 'gXYZ', 'bXYZ'];

/** A profile of version 4 as one of version 2, which older standards ask for. Only possible for those without tables. */
export function olderProfile(bytes: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  const wordAt = (at: number) => latin1(bytes.subarray(at, at + 4));
  const numberAt = (at: number) => bytesToNumber(bytes, at, at + 4);
  const tags = Array.from({ length: Math.min(numberAt(128), 100) }, (_, index) => {
    const [name, start, size] = [wordAt(132 + 12 * index), numberAt(136 + 12 * index), numberAt(140 + 12 * index)];
    return { name, element: bytes.subarray(start, start + size) };
  });
  const curves = tags.flatMap(({ name, element }) => {
    const older = CURVES.includes(name) ? olderCurve(element) : undefined;
    return older ? [[name, older] as const] : [];
  });
  if (curves.length !== (wordAt(16) === 'GRAY' ? 1 : 3) || tags.some(({ name }) => name.startsWith('A2B')))
    return undefined;
  return iccProfile(wordAt(12), wordAt(16), wordAt(20), [
    ['desc', textDescription(descriptionOf(bytes))],
    ['cprt', text(descriptionOf(bytes, 'cprt'))],
    ...tags.flatMap(({ name, element }) => (AS_THEY_ARE.includes(name) ? [[name, element] as const] : [])),
    ...curves,
  ]);
}

/** A formula (ICC.1:2010, 10.16) becomes a list of its values. */
function olderCurve(element: Uint8Array): Uint8Array | undefined {
  const type = latin1(element.subarray(0, 4));
  if (type === 'curv') return element;
  const kind = bytesToNumber(element, 8, 10);
  const count = [1, 3, 4, 5, 7][kind];
  if (type !== 'para' || !count) return undefined;
  const view = new DataView(element.buffer, element.byteOffset, element.length);
  const [power = 1, a = 1, b = 0, c = 0, edge = -b / a, e = 0, f = 0] = Array.from(
    { length: count },
    (_, index) => view.getInt32(12 + 4 * index) / 65536,
  );
  // The third kind adds to both parts what the others multiply with.
  const [slope, above, below] = kind === 2 ? [0, c, c] : [c, e, f];
  const lightOf = (value: number) => (value >= edge ? (a * value + b) ** power + above : slope * value + below);
  const values = Array.from({ length: 1024 }, (_, index) => lightOf(index / 1023));
  return curve(values.map(value => Math.round(Math.min(Math.max(value, 0), 1) * MOST)));
}
