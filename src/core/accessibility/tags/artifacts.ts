// Content that is not to be read aloud, such as a page number.
import { joinBytes } from '../../../shared/joinBytes';
import { isName } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { formatName } from '../../content/writeContent';
import {
  asDict,
  asNumber,
  asRef,
  asStream,
  dictAt,
  entryAt,
  inheritedAt,
  itemsAt,
  numberAt,
  setEntry,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { packedAnew } from '../../pdf/streams/packedAnew';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { mcidOf } from '../../structure/tagChanges';
import { walkTags } from '../../structure/walkTags';
import { removeTag } from './editTree';
import { lastOf, locate, type Tag } from './locateTag';
import type { ArtifactKind, TagPath } from './tagTree';

const LINE_FEED = Uint8Array.of(10);

/** What of a page or a form an element holds: its marked content by numbers, and what it draws by name. */
interface Held {
  mcids: Set<number>;
  drawings: Set<PDFObject>;
}

export function artifactMark({ type, attached = [] }: ArtifactKind): string {
  if (!type) return '/Artifact BMC';
  const sides = type === 'Pagination' ? [...new Set(attached)].map(formatName) : [];
  return `/Artifact <</Type ${formatName(type)}${sides.length ? ` /Attached [${sides.join(' ')}]` : ''}>> BDC`;
}

/** Takes an element and all in it out of the tree, and its content out of what is read. Says of how many pieces. */
export async function tagToArtifact(doc: PDFDocument, path: TagPath, kind: ArtifactKind): Promise<number> {
  const line = locate(doc, path);
  /** By the page or the form whose content shows it. */
  const content = new Map<PDFObject, Held>();
  for (const { element, page } of walkTags(lastOf(line).dict, (line.at(-2) as Tag).page)) {
    for (const kid of itemsAt(element, 'K').map(entry => doc.context.lookup(entry))) {
      const mcid = asNumber(kid) ?? numberAt(asDict(kid), 'MCID');
      const drawing = entryAt(asDict(kid), 'Obj');
      const holder = entryAt(asDict(kid), 'Stm') ?? entryAt(asDict(kid), 'Pg') ?? page;
      if (!holder) continue;
      const held = content.get(holder) ?? { mcids: new Set(), drawings: new Set() };
      content.set(holder, held);
      if (drawing) held.drawings.add(drawing);
      else if (mcid !== undefined) held.mcids.add(mcid);
    }
  }

  let count = 0;
  const pages = new Map<PDFObject, PDFPage>(doc.getPages().map(page => [page.ref, page]));
  for (const [holder, held] of content) {
    const page = pages.get(holder);
    count += page ? await markAsArtifact(page, held, kind) : await markForm(doc, asRef(holder), held, kind);
  }
  removeTag(doc, path);
  return count;
}

/** Says how many pieces of the page’s own content these are. Streams without them stay as they are. */
async function markAsArtifact(page: PDFPage, held: Held, kind: ArtifactKind): Promise<number> {
  const { context } = page.doc;
  const entries = itemsAt(page.node, 'Contents');
  const streams = entries.map(entry => asStream(context.lookup(entry)));
  const { count, rewritten } = await remark(streams, asDict(inheritedAt(page.node, 'Resources')), held, kind);
  // Other pages may draw the same stream.
  const now = entries.map((entry, index) => (rewritten[index] ? context.register(rewritten[index]) : entry));
  if (count) setEntry(page.node, 'Contents', now);
  return count;
}

async function markForm({ context }: PDFDocument, form: PDFRef | undefined, held: Held, kind: ArtifactKind) {
  const stream = asStream(context.lookup(form));
  const { count, rewritten } = await remark([stream], dictAt(stream?.dict, 'Resources'), held, kind);
  if (form && rewritten[0]) context.assign(form, rewritten[0]);
  return count;
}

/** The streams of one content, as they are to be: a mark may begin in one and end in the next. */
async function remark(
  streams: readonly (PDFStream | undefined)[],
  resources: PDFDict | undefined,
  held: Held,
  kind: ArtifactKind,
) {
  const parts = streams.map(stream => (stream ? streamBytes(stream) : new Uint8Array()));
  const marks = marksIn(joinBytes(parts.flatMap(part => [part, LINE_FEED])), resources, held, artifactMark(kind));
  const rewritten: (PDFStream | undefined)[] = [];
  let from = 0;
  for (const [index, part] of parts.entries()) {
    const stream = streams[index];
    const own = marks.filter(({ start, end }) => start < from + part.length && end > from);
    rewritten.push(stream && own.length ? await packedAnew(stream, withMarks(part, from, own)) : undefined);
    from += part.length + 1;
  }
  return { count: marks.length, rewritten };
}

interface Mark {
  start: number;
  end: number;
  /** What is to stand there. */
  text: Uint8Array;
}

function marksIn(content: Uint8Array, resources: PDFDict | undefined, { mcids, drawings }: Held, mark: string): Mark[] {
  const [properties, drawn] = [dictAt(resources, 'Properties'), dictAt(resources, 'XObject')];
  /** Of each mark that is open, whether it says how its content is read. */
  const open: boolean[] = [];
  return parseContent(content).flatMap(operation => {
    const { op, start, end } = operation;
    const [operand] = operation.args;
    const name = isName(operand) ? operand.v : '';
    const mcid = mcidOf(operation, properties);
    if (op === 'BDC' || op === 'BMC') open.push(mcid !== undefined || name === 'Artifact');
    if (op === 'EMC') open.pop();
    if (mcid !== undefined && mcids.has(mcid)) return { start, end, text: latin1Bytes(mark) };
    const isHeld = op === 'Do' && drawings.has(entryAt(drawn, name) as PDFObject);
    if (!isHeld || open.includes(true)) return [];
    return { start, end, text: latin1Bytes(`${mark} ${latin1(content.subarray(start, end))} EMC`) };
  });
}

/** `from` is where the part begins in the content that has the marks. */
function withMarks(part: Uint8Array, from: number, marks: readonly Mark[]) {
  const pieces: Uint8Array[] = [];
  let copied = 0;
  for (const { start, end, text } of marks) {
    pieces.push(part.subarray(copied, Math.max(start - from, 0)));
    if (start >= from) pieces.push(text);
    copied = Math.min(end - from, part.length);
  }
  return joinBytes([...pieces, part.subarray(copied)]);
}
