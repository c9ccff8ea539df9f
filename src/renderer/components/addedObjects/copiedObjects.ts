// Added objects on the clipboard of the system, by which they come to the other tabs.
import { checkedObject } from '../../../core/addedObjects/checkObject';
import type { BinaryId } from '../../../core/document/binaries';
import { type Fields, listOf, numberOr, quarterTurn, rect, text } from '../../../core/document/soundValues';
import { pageSize } from '../../../core/geometry/pageSize';
import { isRecord, parseJson } from '../../../shared/json';
import type { CopiedObjects } from '../../state/addedObjects';
import { binaries } from '../../state/comments/comments';

/** One line of JSON, then the pictures. Browsers want such a name to begin so. */
const OBJECTS_TYPE = 'web application/x-ostrel-objects';
/**
 * The line feed in UTF-8. JSON.stringify escapes those within strings, so the first such byte ends
 * the header.
 */
const LINE_END = 10;

export async function writeObjects({ objects, from }: CopiedObjects) {
  // Objects that are not images add nothing to the list. The header and the parts below both
  // follow the order of this one array, which is what lets the reader cut the pictures apart by
  // length alone.
  const pictures = [...binaries.bytesOf(objects.flatMap(object => (object.kind === 'image' ? object.binary : [])))];
  const told = { objects, from, pictures: pictures.map(([id, { length }]) => ({ id, length })) };
  const parts = [`${JSON.stringify(told)}\n`, ...pictures.map(([, bytes]) => new Uint8Array(bytes))];
  await navigator.clipboard.write([new ClipboardItem({ [OBJECTS_TYPE]: new Blob(parts, { type: OBJECTS_TYPE }) })]);
}

/** Any program can have written them. */
export async function readObjects(): Promise<CopiedObjects | undefined> {
  // A refused read counts as an empty clipboard.
  const items = await navigator.clipboard.read().catch((): ClipboardItem[] => []);
  const content = await items.find(({ types }) => types.includes(OBJECTS_TYPE))?.getType(OBJECTS_TYPE);
  if (!content) return undefined;
  const bytes = new Uint8Array(await content.arrayBuffer());
  // The first byte after the header. A header of 300 bytes with its line feed gives 299 + 1 = 300.
  let at = bytes.indexOf(LINE_END) + 1;
  const told = fieldsOf(parseJson(new TextDecoder().decode(bytes.subarray(0, at))));
  const pictures = new Map<string, BinaryId>();
  for (const { id, length } of listOf(told.pictures, fieldsOf)) {
    // Pictures follow each other without a gap: from 300, lengths of 100 and 50 give 300 to 400
    // and 400 to 450. slice copies, so a kept picture does not hold on to the whole clipboard
    // content.
    const end = at + numberOr(length, 0);
    pictures.set(text(id), binaries.keep(bytes.slice(at, end)));
    at = end;
  }
  // The pictures must be kept first: the ids in the text are those of the writer, and each is
  // looked up here for the id it got in this tab.
  const objects = listOf(told.objects, object => checkedObject(object, ({ binary }) => pictures.get(text(binary))));
  const { size, rotation } = fieldsOf(told.from);
  const { view, rotate } = fieldsOf(size);
  const box = rect(view);
  if (!box || objects.length === 0) return undefined;
  return { objects, from: { size: pageSize(box, quarterTurn(rotate)), rotation: quarterTurn(rotation) } };
}

/**
 * Anything but a record becomes an empty one, so that its fields can be read without a check.
 */
const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});
