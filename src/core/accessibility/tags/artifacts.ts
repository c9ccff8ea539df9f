// Content that is not to be read aloud, such as a page number.
import { joinBytes } from '../../../shared/joinBytes';
import type { ContentOp } from '../../content/operands';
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
import { packedAnew } from '../../pdf/packedAnew';
import type { PDFDict, PDFDocument, PDFObject, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streamBytes';
import { latin1Bytes } from '../../pdf/strings';
import { mcidOf } from '../structure/tagChanges';
import { removeTag } from './editTree';
import { lastOf, locate, type Tag } from './locateTag';
import type { ArtifactKind, TagPath } from './tagTree';
import { walkTags } from './walkTags';

const LINE_FEED = Uint8Array.of(10);

export function artifactMark({ type, attached = [] }: ArtifactKind): string {
  if (!type) return '/Artifact BMC';
  const sides = type === 'Pagination' ? [...new Set(attached)].map(formatName) : [];
  return `/Artifact <</Type ${formatName(type)}${sides.length ? ` /Attached [${sides.join(' ')}]` : ''}>> BDC`;
}

/** Takes an element and all in it out of the tree, and its content out of what is read. Says of how many pieces. */
export async function tagToArtifact(doc: PDFDocument, path: TagPath, kind: ArtifactKind): Promise<number> {
  const line = locate(doc, path);
  /** The numbers, by the page or the form whose content has them. */
  const content = new Map<PDFObject, Set<number>>();
  for (const { element, page } of walkTags(lastOf(line).dict, (line.at(-2) as Tag).page)) {
    for (const kid of itemsAt(element, 'K').map(entry => doc.context.lookup(entry))) {
      const mcid = asNumber(kid) ?? numberAt(asDict(kid), 'MCID');
      const holder = entryAt(asDict(kid), 'Stm') ?? entryAt(asDict(kid), 'Pg') ?? page;
      if (mcid !== undefined && holder) content.set(holder, (content.get(holder) ?? new Set()).add(mcid));
    }
  }

  let count = 0;
  const pages = new Map<PDFObject, PDFPage>(doc.getPages().map(page => [page.ref, page]));
  for (const [holder, mcids] of content) {
    const page = pages.get(holder);
    count += page ? await markAsArtifact(page, mcids, kind) : await markForm(doc, asRef(holder), mcids, kind);
  }
  removeTag(doc, path);
  return count;
}

/** Says how many pieces of the page’s own content have these numbers. Streams without them stay as they are. */
export async function markAsArtifact(page: PDFPage, mcids: ReadonlySet<number>, kind: ArtifactKind): Promise<number> {
  const { context } = page.doc;
  const entries = itemsAt(page.node, 'Contents');
  const streams = entries.map(entry => asStream(context.lookup(entry)));
  const { count, rewritten } = await remark(streams, asDict(inheritedAt(page.node, 'Resources')), mcids, kind);
  // Other pages may draw the same stream.
  const now = entries.map((entry, index) => (rewritten[index] ? context.register(rewritten[index]) : entry));
  if (count) setEntry(page.node, 'Contents', now);
  return count;
}

async function markForm({ context }: PDFDocument, form: PDFRef | undefined, mcids: Set<number>, kind: ArtifactKind) {
  const stream = asStream(context.lookup(form));
  const { count, rewritten } = await remark([stream], dictAt(stream?.dict, 'Resources'), mcids, kind);
  if (form && rewritten[0]) context.assign(form, rewritten[0]);
  return count;
}

/** The streams of one content, as they are to be: a mark may begin in one and end in the next. */
async function remark(
  streams: readonly (PDFStream | undefined)[],
  resources: PDFDict | undefined,
  mcids: ReadonlySet<number>,
  kind: ArtifactKind,
) {
  const parts = streams.map(stream => (stream ? streamBytes(stream) : new Uint8Array()));
  const properties = dictAt(resources, 'Properties');
  const marks = parseContent(joinBytes(parts.flatMap(part => [part, LINE_FEED]))).filter(operation =>
    mcids.has(mcidOf(operation, properties) ?? -1),
  );
  const mark = latin1Bytes(artifactMark(kind));
  const rewritten: (PDFStream | undefined)[] = [];
  let from = 0;
  for (const [index, part] of parts.entries()) {
    const stream = streams[index];
    const own = marks.filter(({ start, end }) => start < from + part.length && end > from);
    rewritten.push(stream && own.length ? await packedAnew(stream, withMark(part, from, own, mark)) : undefined);
    from += part.length + 1;
  }
  return { count: marks.length, rewritten };
}

/** `from` is where the part begins in the content that has the operations. */
function withMark(part: Uint8Array, from: number, marks: readonly ContentOp[], mark: Uint8Array) {
  const pieces: Uint8Array[] = [];
  let copied = 0;
  for (const { start, end } of marks) {
    pieces.push(part.subarray(copied, Math.max(start - from, 0)));
    if (start >= from) pieces.push(mark);
    copied = Math.min(end - from, part.length);
  }
  return joinBytes([...pieces, part.subarray(copied)]);
}
