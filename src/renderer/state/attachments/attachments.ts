import { attachmentsInForce, type FileLists } from '../../../core/attachments/attachmentsInForce';
import { followInitial } from '../../../core/attachments/followInitial';
import type { ListedFile, StoredAttachment } from '../../../core/attachments/readAttachments';
import type { Attachment } from '../../../core/document/attachment';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { createPauses } from '../../pdf/drawing/inTurn';
import { editableDoc } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { derive, until } from '../../window/slices';
import { binaries } from '../comments/comments';
import { type DocumentSnapshot, documentState } from '../document/document';
import { listInForce, useList } from '../document/sourceLists';

const loadReader = () => import('../../../core/attachments/readAttachments');

/** Where each opened file has them. */
const storedIn = new WeakMap<PDFDocument, readonly StoredAttachment[]>();

async function readStored(doc: PDFDocument) {
  const stored = storedIn.get(doc) ?? (await loadReader()).storedAttachments(doc);
  storedIn.set(doc, stored);
  return stored;
}

const filesOfSources = listInForce<ListedFile, FileLists>(
  () => undefined,
  async doc => (await loadReader()).listFiles(await readStored(doc)),
  files => files,
);

/** As the user has edited them, or else as the opened files have them. Null until these have been read. */
export const attachments = derive(
  ({ get }) => [get(filesOfSources.list), get(documentState).extras],
  (files, extras) => files && attachmentsInForce(files, extras),
);

export async function loadAttachments(app: AppWindow): Promise<readonly Attachment[]> {
  await filesOfSources.load(app);
  return app.get(attachments) ?? [];
}

export const useAttachments = () => useList({ list: attachments, load: loadAttachments });

/** Where a cover lists the files, the document opens on them. The list is among what the editor has added to its page. */
async function loadFileLists(app: AppWindow) {
  if (app.get(documentState).extras.info.pageMode !== 'UseAttachments') return undefined;
  const [lists] = await Promise.all([
    import('../../../core/envelopes/fileList'),
    until(app, documentState, ({ commentsRead }) => commentsRead),
  ]);
  return lists;
}

/** The pages for a copy that has none of the attachments: no cover lists them. */
export async function pagesWithoutFiles(app: AppWindow) {
  const lists = await loadFileLists(app);
  const { pages } = app.get(documentState);
  return lists?.withoutFileLists(pages) ?? pages;
}

/**
 * One step of undo, with what `follows` from it. The list is read first: else what the files hold would be lost. A
 * portfolio goes on showing the same file first, and its cover names those that are there.
 */
export async function changeAttachments(
  app: AppWindow,
  change: (list: readonly Attachment[]) => readonly Attachment[],
  follows = (document: DocumentSnapshot): DocumentSnapshot => document,
) {
  const files = await filesOfSources.load(app);
  const lists = await loadFileLists(app);
  app.doc.updateBoth(({ pages, extras }) => {
    const before = attachmentsInForce(files, extras);
    const attachments = change(before);
    const attachmentSources = files.map(({ sourceId }) => sourceId);
    const portfolio = extras.portfolio && followInitial(extras.portfolio, before, attachments);
    const listing = lists?.withFilesListed(pages, before, attachments) ?? pages;
    return follows({
      pages: listing,
      extras: { ...extras, attachments, attachmentSources, ...(portfolio && { portfolio }) },
    });
  });
}

/**
 * Nothing for damaged bytes. A file whose attachments alone are encrypted must be unlocked before. With a `length`,
 * only the beginning is read: a small document can hold a file of any size.
 */
export async function attachmentBytes(
  app: AppWindow,
  { content }: Attachment,
  length?: number,
): Promise<Uint8Array | undefined> {
  if (typeof content === 'string') return binaries.get(content)?.subarray(0, length);
  const source = app.doc.source(content.sourceId);
  if (!source) return undefined;
  const doc = await editableDoc(source);
  const stored = (await readStored(doc)).find(({ rank }) => rank === content.rank);
  if (!stored) return undefined;
  const { storedBytes, storedBeginning } = await loadReader();
  return length === undefined ? storedBytes(doc, stored) : storedBeginning(doc, stored, length, createPauses());
}
