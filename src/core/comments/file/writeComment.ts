import { parseJson } from '../../../shared/json';
import { IDENTITY } from '../../geometry/geometry';
import { type LiteralDict, numberAt, setEntries, setEntry, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { hexText, ownText, textString } from '../../pdf/textString';
import type { FontsFor } from '../../systemFonts/fontsFor';
import type { Annotation, NoteAttachment } from '../annotation';
import { changedKeys, keptLook, type TakenComment } from '../takenComment';
import { writeAppearance } from './appearance';
import { binaryOf } from './binariesOf';
import { changedTextEntries, lookEntries, textEntries } from './commentEntries';
import type { CommentStreams } from './commentStreams';
import { moveEntries } from './moveEntries';
import { DATA_KEY, IMAGE_KEY, storedComment } from './storedComment';

/** What comments are written with. */
export interface CommentTools {
  out: PDFDocument;
  fontsFor: FontsFor;
  streams: CommentStreams;
  /** A picture or a file is missing or damaged, and its comment was written without it. */
  onLost(): void;
  /** A comment that was in the file says something else now. */
  onReworded?(annotation: PDFRef): void;
  /** Leaves it to the readers to draw a comment. */
  withoutLook?(comment: Annotation): boolean;
}

const PRINT = 4;
const LOCKED = 128;

export async function writeNewComment(page: PDFPage, comment: Annotation, tools: CommentTools): Promise<PDFRef> {
  const { context } = tools.out;
  const { entries, copy } = await newAnnotation(comment, tools);
  return context.register(context.obj({ ...entries, P: page.ref, [DATA_KEY]: ownText(copy) }));
}

/** The annotation for a new comment, but for its page, and the private copy that goes with it. */
export async function newAnnotation(comment: Annotation, tools: CommentTools) {
  const { streams, written } = await streamsOf(comment, tools);
  return { entries: Object.assign(plainEntries(written), streams), copy: storedComment(written) };
}

/** All that it says without a stream. */
function plainEntries(comment: Annotation): LiteralDict {
  const entries = { Type: 'Annot', F: PRINT | (comment.locked ? LOCKED : 0), NM: hexText(comment.id) };
  return Object.assign(entries, textEntries(comment), lookEntries(comment));
}

/** Writes what was changed into the annotation that the comment was read from. All else there stays. */
export async function rewriteComment(
  annotation: PDFDict,
  comment: Annotation,
  taken: TakenComment,
  tools: CommentTools,
) {
  const copy = parseJson(textAt(annotation, DATA_KEY));
  const changed = changedKeys(comment, taken.read).filter(key => key !== 'replies' && key !== 'review');
  const isAnswer = changed.every(key => key === 'modified' || key === 'history') && sameEdits(comment, taken.read);
  // The notes themselves tell who has answered a colleague, and his comment needs no private copy for it.
  if (changed.length === 0 || (isAnswer && !copy)) return;

  // Where it tells of one date only, that is when it was written.
  const isFirstChange = textAt(annotation, 'M') && !textAt(annotation, 'CreationDate');
  setEntries(annotation, changedTextEntries(comment, isFirstChange ? ['created', ...changed] : changed));
  if (changed.includes('locked')) {
    const flags = numberAt(annotation, 'F') ?? 0;
    setEntry(annotation, 'F', comment.locked ? flags | LOCKED : flags & ~LOCKED);
  }
  // A comment that leaves its look to the readers does so until it is to be another.
  const placing = keptLook(comment, { ...taken, hasLook: true });
  if (placing && placing !== IDENTITY) moveEntries(annotation, placing);
  const { streams, written } = placing ? { written: comment } : await streamsOf(comment, tools);
  if (streams) setEntries(annotation, { ...lookEntries(written), ...streams });
  const isGuest = placing !== undefined && taken.isGuest === true;
  setEntry(annotation, DATA_KEY, ownText(storedComment(written, isGuest)));
}

/** The histories tell of the same changes to the comment itself. */
function sameEdits(a: Annotation, b: Annotation) {
  const edits = ({ history = [] }: Annotation) =>
    JSON.stringify(history.filter(({ action }) => action !== 'reply' && action !== 'state'));
  return edits(a) === edits(b);
}

/** Our own look with its picture or file, and the comment without what it has lost. */
async function streamsOf(comment: Annotation, tools: CommentTools) {
  const { out, fontsFor, streams, onLost, withoutLook } = tools;
  const picture = comment.kind === 'stamp' && comment.image ? await streams.picture(comment.image.binary) : undefined;
  const attachment = comment.kind === 'note' ? comment.attachment : undefined;
  const file = attachment && (await streams.file(attachment, comment.modified));
  const isWhole = !binaryOf(comment) || picture || file;
  if (!isWhole) onLost();
  const written = isWhole ? comment : { ...comment, image: undefined, attachment: undefined };
  const entries: LiteralDict = {
    FS: attachment && file && fileSpecification(attachment, file),
    AP: withoutLook?.(written) ? undefined : { N: writeAppearance(out, fontsFor, written, picture) },
    AS: undefined,
    [IMAGE_KEY]: picture,
  };
  return { streams: entries, written };
}

const fileSpecification = ({ name, description }: NoteAttachment, file: PDFRef): LiteralDict => ({
  Type: 'Filespec',
  F: textString(name.replace(/[^ -~]/g, '_')),
  UF: hexText(name),
  Desc: description ? hexText(description) : undefined,
  EF: { F: file },
});
