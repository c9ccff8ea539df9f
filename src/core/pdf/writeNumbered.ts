import type { Pause } from './file/readFile';
import { numberedObject } from './file/serialise';
import type { PDFObject, PDFRef } from './pdflib';
import { latin1Bytes } from './strings';

/** A file that has been begun. */
export interface Begun {
  length: number;
  /** Where its objects stand, by their number and generation: "12 0". */
  places: ReadonlyMap<string, number>;
}

export const HEADER = latin1Bytes('%PDF-1.7\n%\xe2\xe3\xcf\xd3\n');
export const ONLY_HEADER: Begun = { length: HEADER.length, places: new Map() };

const numberOf = ({ objectNumber, generationNumber }: PDFRef) => `${objectNumber} ${generationNumber}`;

/**
 * Goes on with a file, under the numbers that the objects have: `savePdf` gives new ones. References are kept to what
 * stands there already and to `all`. The parts share the data of the streams.
 */
export async function writeObjects(
  objects: ReadonlyMap<PDFRef, PDFObject>,
  begun: Begun,
  { all = objects, pause = () => undefined }: { all?: ReadonlyMap<PDFRef, PDFObject>; pause?: Pause } = {},
) {
  const parts: Uint8Array[] = [];
  const places = new Map(begun.places);
  let { length } = begun;
  function add(...more: (string | Uint8Array)[]) {
    for (const part of more) {
      const bytes = typeof part === 'string' ? latin1Bytes(part) : part;
      parts.push(bytes);
      length += bytes.length;
    }
  }
  const reference = (ref: PDFRef) => (all.has(ref) || places.has(numberOf(ref)) ? `${numberOf(ref)} R` : undefined);

  for (const [ref, object] of objects) {
    const wait = pause();
    if (wait) await wait;
    const number = numberOf(ref);
    if (places.has(number)) continue;
    places.set(number, length);
    add(...numberedObject(number, object, reference));
  }
  return { parts, begun: { length, places } satisfies Begun };
}

/** What comes after the last object. */
export function endOfFile({ length, places }: Begun, root: PDFRef): Uint8Array {
  const rows = Array.from(places, ([number, offset]) => [...number.split(' ').map(Number), offset]);
  rows.sort(([a = 0], [b = 0]) => a - b);
  const table = rows.map(
    ([number, generation, offset]) =>
      `${number} 1\n${String(offset).padStart(10, '0')} ${String(generation).padStart(5, '0')} n \n`,
  );
  const size = (rows.at(-1)?.[0] ?? 0) + 1;
  return latin1Bytes(
    `xref\n0 1\n0000000000 65535 f \n${table.join('')}trailer\n<</Size ${size}/Root ${numberOf(root)} R>>\nstartxref\n${length}\n%%EOF\n`,
  );
}
