import { joinBytes } from '../../shared/joinBytes';
import { asStream, oneOrManyAt } from '../pdf/objects';
import { PDFName, type PDFPage, type PDFStream } from '../pdf/pdflib';
import { MAX_STREAM_BYTES, readableBytes, streamBytes } from '../pdf/streams/streamBytes';

/** Which of a page's content streams are read. */
export type KeepStream = (stream: PDFStream) => boolean;

const LAYER_MARK = PDFName.of('OPdfLayer');
const LINE_FEED = Uint8Array.of(10);

/** Whether a content stream or a form belongs to the layer that the editor has added to the page. */
export const isLayerStream = (stream: PDFStream) => stream.dict.has(LAYER_MARK);

/** What the editor itself has added is not the page's own. */
export const isOwnStream: KeepStream = stream => !isLayerStream(stream);

/** In drawing order. */
export const pageContentStreams = (page: PDFPage, keep: KeepStream = () => true): PDFStream[] =>
  oneOrManyAt(page.node, 'Contents')
    .map(asStream)
    .filter((stream): stream is PDFStream => stream !== undefined && keep(stream));

/** The decoded content of a page. Throws when one of its streams can't be decoded, unless `onUnreadable` is told. */
export function pageContentBytes(
  page: PDFPage,
  keep?: KeepStream,
  onUnreadable?: () => void,
  maxBytes = MAX_STREAM_BYTES,
): Uint8Array {
  const parts: Uint8Array[] = [];
  let room = maxBytes;
  for (const stream of pageContentStreams(page, keep)) {
    const part = onUnreadable ? readableBytes(stream, room) : streamBytes(stream, room);
    // A stream may end in the middle of an operation, but not of a word.
    if (part) parts.push(part, LINE_FEED);
    else onUnreadable?.();
    room -= part?.length ?? 0;
  }
  return joinBytes(parts);
}
