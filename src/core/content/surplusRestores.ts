import { isRegular } from '../pdf/file/byteClasses';
import { parseContent } from './parseContent';

const [SAVE, RESTORE, SPACE] = Array.from('qQ ', character => character.charCodeAt(0)) as [number, number, number];

/**
 * Content without the Q that no q precedes, if it has any. On a page nothing comes of them; in a drawing, the rendering
 * engine forgets where the drawing lies.
 */
export function withoutSurplusRestores(data: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  if (!restoresTooMuch(data)) return undefined;
  const mended = data.slice();
  let depth = 0;
  for (const { op, end } of parseContent(data)) {
    if (op === 'q') depth++;
    else if (op === 'Q' && depth > 0) depth--;
    else if (op === 'Q') mended[end - 1] = SPACE;
  }
  return mended;
}

/** Counts the letters that stand alone: a glance, as the content of a thousand pages can't be parsed each time. */
function restoresTooMuch(data: Uint8Array) {
  let depth = 0;
  for (let at = 0; at < data.length && depth >= 0; at++) {
    const byte = data[at];
    if (byte !== SAVE && byte !== RESTORE) continue;
    if (isRegular(data[at - 1] ?? SPACE) || isRegular(data[at + 1] ?? SPACE)) continue;
    depth += byte === SAVE ? 1 : -1;
  }
  return depth < 0;
}
