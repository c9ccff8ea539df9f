import type { LeanFile } from '../../../../bridge/leanFile';
import { MAX_WHOLE_BYTES } from '../../opening/engine';
import { nextTask } from '../../workers/nextTask';
import { shareBytes } from '../../workers/shareBytes';
import type { SharedFile } from './textReader';

/** Smaller pictures stay. */
const LEAST_PICTURE = 64 * 1024;
/** Searched at a time, and more than the dictionary before a picture's data, with the colours that may be in it. */
const [WINDOW, LONGEST_HEAD] = [64 * 1024, 4096];
/** Between two pauses. */
const LONGEST_WORK_MS = 8;

const [CR, LF] = [13, 10];
const latin1 = new TextDecoder('latin1');

/** The file for who looks for text: most of a large one is pictures, which are not copied. */
export async function shareTextOf(bytes: Uint8Array): Promise<SharedFile> {
  if (bytes.length <= MAX_WHOLE_BYTES) return { blob: await shareBytes(bytes), gaps: [] };
  const gaps: LeanFile['gaps'] = [];
  const parts: Blob[] = [];
  let [from, pausedAt] = [0, performance.now()];
  for (let at = 0; at < bytes.length; ) {
    if (performance.now() - pausedAt > LONGEST_WORK_MS) {
      await nextTask();
      pausedAt = performance.now();
    }
    const picture = findPicture(bytes, at);
    if (picture) {
      gaps.push(picture);
      parts.push(await shareBytes(bytes.subarray(from, picture[0])));
      from = picture[0] + picture[1];
    }
    // A dictionary may begin at the end of this window.
    at = picture ? from : at + WINDOW - LONGEST_HEAD;
  }
  return { blob: new Blob([...parts, await shareBytes(bytes.subarray(from))]), gaps };
}

/** The data of the first large picture whose dictionary is in the window at this place. */
function findPicture(bytes: Uint8Array, at: number): LeanFile['gaps'][number] | undefined {
  const text = latin1.decode(bytes.subarray(at, at + WINDOW));
  for (let word = text.indexOf('stream'); word >= 0; word = text.indexOf('stream', word + 1)) {
    const before = text.slice(Math.max(0, word - LONGEST_HEAD), word);
    const head = before.slice(before.lastIndexOf('obj'));
    const length = Number(/\/Length\s+(\d+)(?!\d*\s+\d+\s+R)/.exec(head)?.[1]);
    if (!(length >= LEAST_PICTURE) || !/\/Subtype\s*\/Image\b/.test(head)) continue;
    const lineEnd = at + word + 'stream'.length;
    const start = lineEnd + (bytes[lineEnd] === CR && bytes[lineEnd + 1] === LF ? 2 : 1);
    const end = start + length;
    // Anything else is a damaged file, or no picture at all.
    if (/^\s*endstream/.test(latin1.decode(bytes.subarray(end, end + 16)))) return [start, length];
  }
  return undefined;
}
