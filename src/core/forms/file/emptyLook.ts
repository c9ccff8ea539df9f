import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { asDict, asStream, dictAt, nameAt, objectAt, objectId, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { isBox } from './fieldType';

const operator = (names: string) => new RegExp(`(?:^|[\\s)\\]>])(?:${names})(?=\\s|$)`);
/** All that is drawn, but for filled grounds. */
const DRAWS = operator(`[bBsS]\\*?|T[jJ]|'|"|Do|EI`);
const FILLS = operator('[fF]\\*?');

/** The widgets of a page, by their `objectId`, that `showsThoughEmpty` means. */
export async function emptyLooks(page: PDFPage, ids: ReadonlySet<string>, pause: Pause): Promise<ReadonlySet<string>> {
  const found = new Set<string>();
  for (const { ref, dict } of annotations(page)) {
    const wait = pause();
    if (wait) await wait;
    if (ref && ids.has(objectId(ref)) && showsThoughEmpty(dict)) found.add(objectId(ref));
  }
  return found;
}

/**
 * Whether an empty field shows more than a ground, which its answers will cover: a frame, which would look bolder if it
 * were drawn twice, a hint, or the ring of a box.
 */
function showsThoughEmpty(widget: PDFDict): boolean {
  const look = objectAt(dictAt(widget, 'AP'), 'N');
  const drawn = asStream(look) ?? streamAt(asDict(look), nameAt(widget, 'AS') ?? 'Off');
  const content = latin1(readableBytes(drawn) ?? new Uint8Array()).replace(/\(\s*\)\s*Tj/g, '');
  return DRAWS.test(content) || (isBox(widget) && FILLS.test(content));
}
