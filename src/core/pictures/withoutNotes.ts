import { joinBytes } from '../../shared/joinBytes';
import { bytesToNumber, standsAt } from '../pdf/strings';

const [START, FILL, SCAN] = [0xd8, 0xff, 0xda];
const [FIRST_NOTE, LAST_NOTE, COMMENT] = [0xe0, 0xef, 0xfe];
/** Readers need them to know the colours. */
const KEPT = ['JFIF\0', 'ICC_PROFILE\0', 'Adobe'];

/** Where in a JPEG cameras and programs have noted something, such as who took it. */
export function notesIn(jpeg: Uint8Array, kept = KEPT): [start: number, end: number][] {
  const notes: [number, number][] = [];
  if (jpeg[0] !== FILL || jpeg[1] !== START) return notes;
  for (let at = 2; at + 4 < jpeg.length && jpeg[at] === FILL; ) {
    const marker = jpeg[at + 1] as number;
    if (marker === SCAN) break;
    if (marker === FILL) {
      at++;
      continue;
    }
    const end = at + 2 + Math.max(2, bytesToNumber(jpeg, at + 2, at + 4));
    const isNote = marker === COMMENT || (marker >= FIRST_NOTE && marker <= LAST_NOTE);
    if (isNote && !kept.some(name => standsAt(jpeg, name, at + 4))) notes.push([at, end]);
    at = end;
  }
  return notes;
}

/** A JPEG without these notes. Nothing when there is nothing to take out. */
export function withoutNotes(jpeg: Uint8Array, kept = KEPT): Uint8Array<ArrayBuffer> | undefined {
  const notes = notesIn(jpeg, kept);
  if (notes.length === 0) return undefined;
  return joinBytes([0, ...notes.map(([, end]) => end)].map((from, index) => jpeg.subarray(from, notes[index]?.[0])));
}
