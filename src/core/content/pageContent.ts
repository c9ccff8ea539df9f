import { joinBytes } from '../../shared/joinBytes';
import { asStream, oneOrManyAt } from '../pdf/objects';
import { PDFName, type PDFPage, type PDFStream } from '../pdf/pdflib';
import { streamBytes } from '../pdf/streamBytes';

/** Which of a page's content streams are read. */
export type KeepStream = (stream: PDFStream) => boolean;

const LAYER_MARK = PDFName.of('OPdfLayer');
const LINE_FEED = Uint8Array.of(10);

/** Whether a content stream or a form belongs to the layer that the editor has added to the page. */
export const isLayerStream = (stream: PDFStream) => stream.dict.has(LAYER_MARK);

/** In drawing order. */
export const pageContentStreams = (page: PDFPage, keep: KeepStream = () => true): PDFStream[] =>
  oneOrManyAt(page.node, 'Contents')
    .map(asStream)
    .filter((stream): stream is PDFStream => stream !== undefined && keep(stream));

/** A stream may end in the middle of an operation, but not of a word: a line feed follows each. */
export const joinContent = (parts: readonly Uint8Array[]) => joinBytes(parts.flatMap(part => [part, LINE_FEED]));

/** The decoded content of a page. Throws when one of its streams can't be decoded. */
export const pageContentBytes = (page: PDFPage, keep?: KeepStream): Uint8Array =>
  joinContent(pageContentStreams(page, keep).map(stream => streamBytes(stream)));
