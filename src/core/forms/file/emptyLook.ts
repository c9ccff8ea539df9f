import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { asDict, asStream, dictAt, nameAt, objectAt, objectId, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streamBytes';
import { latin1 } from '../../pdf/strings';
import { fieldType } from './fieldType';

const operator = (names: string) => new RegExp(`(?:^|[\\s)\\]>])(?:${names})(?=\\s|$)`);
const WRITES = operator(`T[jJ]|'|"|Do|EI`);
const PAINTS = operator(`[fFbBsS]\\*?|T[jJ]|'|"|Do|EI`);

/** Those of a page's widgets, by their `objectId`, that `showsThoughEmpty` means. */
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
 * Whether an empty field shows more than the ground and the frame that its answers will have too: a hint, say, or the
 * ring of a box, which one that is ticked may lack.
 */
function showsThoughEmpty(widget: PDFDict): boolean {
  const look = objectAt(dictAt(widget, 'AP'), 'N');
  const drawn = asStream(look) ?? streamAt(asDict(look), nameAt(widget, 'AS') ?? 'Off');
  const content = latin1(readableBytes(drawn) ?? new Uint8Array()).replace(/\(\s*\)\s*Tj/g, '');
  return (fieldType(widget) === 'text' || fieldType(widget) === 'choice' ? WRITES : PAINTS).test(content);
}
