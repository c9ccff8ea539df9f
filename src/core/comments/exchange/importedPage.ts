import { compact } from '../../../shared/compact';
import { type Binaries, createBinaries } from '../../document/binaries';
import { annotations } from '../../pdf/annotations';
import { itemsAt, nameAt } from '../../pdf/objects';
import type { PDFPage } from '../../pdf/pdflib';
import { checkPicture } from '../../pictures/checkPicture';
import { type Annotation, newAnnotationId } from '../annotation';
import { adoptComment, withoutOrigin } from '../copyComment';
import { isOfComment } from '../file/lookForPrint';
import { isHidden, readPageComments } from '../file/readComments';
import { makeReadable } from './makeReadable';

interface ImportedPage {
  comments: Annotation[];
  /** The kinds of those that can't be had here, as PDF names them. */
  ignored: string[];
  /** See `ImportedComments`. */
  drawings: [id: string, page: Uint8Array][];
  /** A comment came without its file, which can't be read. */
  hasLostFile: boolean;
}

/**
 * The comments on a page of another file, as new ones for the document. The objects of that file are changed for it:
 * nobody writes them. Those in `ready` are new ones already, by the ranks of their annotations.
 */
export async function importedPage(
  page: PDFPage,
  binaries: Pick<Binaries, 'keep'>,
  ready: ReadonlyMap<number, Annotation> = new Map(),
): Promise<ImportedPage> {
  if (ready.size && ready.size === itemsAt(page.node, 'Annots').length) {
    return { comments: [...ready.values()], ignored: [], drawings: [], hasLostFile: false };
  }
  const toDraw = await makeReadable(page);
  const inFile = createBinaries();
  const { comments: found, taken } = readPageComments(page, inFile);
  const read = new Set(taken.flatMap(({ index, thread }) => [index, ...thread]));
  const ignored = annotations(page).flatMap(({ index, dict }) => {
    const kind = nameAt(dict, 'Subtype') ?? '';
    return read.has(index) || isHidden(dict) || kind === 'Popup' || !isOfComment(dict) ? [] : kind;
  });

  const proposals = new Map(taken.flatMap(({ partOf }) => (partOf === undefined ? [] : [[partOf, newAnnotationId()]])));
  const leaders = new Map(taken.map(({ index, partOf = index }) => [index, partOf]));
  const imported = [...ready];
  const drawings: ImportedPage['drawings'] = [];
  let hasLostFile = false;
  for (const comment of found) {
    const proposal = proposals.get(leaders.get(comment.origin ?? -1) ?? -1);
    const fresh = adoptComment({ ...withoutOrigin(comment), ...(proposal && { proposal }) });
    if (fresh.kind === 'note' && fresh.attachment) {
      const file = inFile.get(fresh.attachment.binary);
      fresh.attachment = file && { ...fresh.attachment, binary: binaries.keep(file) };
      hasLostFile ||= !file;
    }
    if (fresh.kind === 'stamp' && fresh.image) {
      const picture = await soundPicture(inFile.get(fresh.image.binary));
      if (!picture) {
        ignored.push('Stamp');
        continue;
      }
      fresh.image = { ...fresh.image, binary: binaries.keep(picture) };
    }
    const drawing = toDraw.get(comment.origin ?? -1);
    if (drawing) drawings.push([fresh.id, drawing]);
    imported.push([comment.origin ?? 0, compact(fresh)]);
  }
  const comments = imported.sort(([a], [b]) => a - b).map(([, comment]) => comment);
  return { comments, ignored, drawings, hasLostFile };
}

/** A damaged picture would keep the whole document from being saved. */
const soundPicture = async (bytes: Uint8Array | undefined) =>
  bytes &&
  checkPicture(bytes).then(
    () => bytes,
    () => undefined,
  );
