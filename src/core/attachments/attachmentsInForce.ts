import { type Attachment, storedId } from '../document/attachment';
import type { DocumentExtras } from '../document/extras';
import type { ListedFile } from './readAttachments';

export type EditedAttachments = Pick<DocumentExtras, 'attachments' | 'attachmentSources'>;

/** What each opened file of a document holds, in their order. */
export type FileLists = readonly { sourceId: string; items: readonly ListedFile[] }[];

/**
 * The attachments of a document: what its files hold, as the user has edited it. They come and go with the pages of their
 * file, also once the list was edited; what the user has added stays.
 */
export function attachmentsInForce(files: FileLists, edited: EditedAttachments): Attachment[] {
  const present = new Set(files.map(({ sourceId }) => sourceId));
  const { attachments = [], attachmentSources = edited.attachments ? [...present] : [] } = edited;
  return [
    ...attachments.filter(({ content }) => typeof content === 'string' || present.has(content.sourceId)),
    ...files
      .filter(({ sourceId }) => !attachmentSources.includes(sourceId))
      .flatMap(({ sourceId, items }) =>
        items.map(({ rank, ...facts }) => {
          const content = { sourceId, rank };
          return { ...facts, id: storedId(content), content };
        }),
      ),
  ];
}
