import { compact } from '../../../shared/compact';
import { type Binaries, createBinaries } from '../../document/binaries';
import { centerOf } from '../../document/geometry';
import { rectOf } from '../../pages/pageBoxes';
import { annotations } from '../../pdf/annotations';
import { deleteEntries, entryAt, nameAt, objectAt, setEntry, setList, textAt } from '../../pdf/objects';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { checkPicture } from '../../pictures/checkPicture';
import { type Annotation, newAnnotationId, newReplyId } from '../annotation';
import { isOfComment } from '../file/lookForPrint';
import { isHidden, readPageComments } from '../file/readComments';
import { DATA_KEY } from '../file/storedComment';

interface ImportedPage {
  comments: Annotation[];
  /** The kinds of those that can't be had here, as PDF names them. */
  ignored: string[];
}

/**
 * The comments on a page of another file, as new ones for the document. The objects of that file are changed for it:
 * nobody writes them.
 */
export async function importedPage(page: PDFPage, binaries: Pick<Binaries, 'keep'>): Promise<ImportedPage> {
  makeReadable(page);
  const inFile = createBinaries();
  const { comments, taken } = readPageComments(page, inFile);
  const read = new Set(taken.flatMap(({ index, thread }) => [index, ...thread]));
  const ignored = annotations(page).flatMap(({ index, dict }) => {
    const kind = nameAt(dict, 'Subtype') ?? '';
    return read.has(index) || isHidden(dict) || kind === 'Popup' || !isOfComment(dict) ? [] : kind;
  });

  const imported: Annotation[] = [];
  for (const comment of comments) {
    const fresh = asNew(comment);
    if (fresh.kind === 'note' && fresh.attachment) {
      const file = inFile.get(fresh.attachment.binary);
      fresh.attachment = file && { ...fresh.attachment, binary: binaries.keep(file) };
    }
    if (fresh.kind === 'stamp' && fresh.image) {
      const picture = await soundPicture(inFile.get(fresh.image.binary));
      if (!picture) {
        ignored.push('Stamp');
        continue;
      }
      fresh.image = { ...fresh.image, binary: binaries.keep(picture) };
    }
    imported.push(compact(fresh));
  }
  return { comments: imported, ignored };
}

const asNew = ({ origin: _, ...comment }: Annotation): Annotation => ({
  ...comment,
  id: newAnnotationId(),
  replies: comment.replies?.map(({ origin: _, ...reply }) => ({ ...reply, id: newReplyId() })),
});

/** No document that bears a damaged one can be saved. */
const soundPicture = async (bytes: Uint8Array | undefined) =>
  bytes &&
  checkPicture(bytes).then(
    () => bytes,
    () => undefined,
  );

/**
 * A document leaves to its file what has no comment of its own. Here that would be lost: proposed insertions become ours,
 * and of a group, such as a word that is to be replaced, each part is a comment.
 */
function makeReadable(page: PDFPage) {
  const { context } = page.doc;
  const list = annotations(page).map(({ ref, dict }) => ({ ref: ref ?? context.register(dict), dict }));
  setList(
    page.node,
    'Annots',
    list.map(({ ref }) => ref),
  );
  const byName = new Map(list.map(({ ref, dict }) => [textAt(dict, 'NM'), ref]));
  for (const { dict } of list) {
    // In FDF files, an answer names what it answers.
    const answered = textAt(dict, 'IRT');
    if (answered !== undefined) setEntry(dict, 'IRT', byName.get(answered));
    if (nameAt(dict, 'RT') === 'Group') deleteEntries(dict, 'IRT', 'RT');
    if (nameAt(dict, 'Subtype') === 'Caret' && !entryAt(dict, DATA_KEY)) giveCopy(dict);
  }
}

/** The private copy that makes a caret one of ours. */
function giveCopy(caret: PDFDict) {
  const frame = rectOf(objectAt(caret, 'Rect'));
  if (!frame) return;
  const size = (frame[3] - frame[1]) / 0.6;
  const copy = { id: newAnnotationId(), kind: 'caret', at: centerOf(frame), size };
  setEntry(caret, DATA_KEY, hexText(JSON.stringify(copy)));
  // The name of the tool.
  deleteEntries(caret, 'Subj');
}
