import { exportCommentsFdf } from '../../../../core/comments/exchange/exportCommentsFdf';
import { exportCommentsText } from '../../../../core/comments/exchange/exportCommentsText';
import { exportCommentsXfdf } from '../../../../core/comments/exchange/exportCommentsXfdf';
import { importCommentsFdf } from '../../../../core/comments/exchange/importCommentsFdf';
import { importCommentsPdf } from '../../../../core/comments/exchange/importCommentsPdf';
import { importCommentsXfdf } from '../../../../core/comments/exchange/importCommentsXfdf';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { heldBinaries } from '../../../../core/comments/file/heldBinaries';
import type { CommentedPage } from '../../../../core/comments/summary/summaryItems';
import { type BinaryId, createBinaries } from '../../../../core/document/binaries';
import type { TurnedPage } from '../../../../core/placed/placeOnSheet';
import type { CommentFileFormat } from './formats';

type Commented = CommentedPage & { sheet?: TurnedPage | undefined };

/** The pictures and files of comments, which records only name. */
export type Held = ReadonlyMap<BinaryId, Uint8Array>;

export interface CommentFile {
  /** `pdf` is another version of the document. */
  kind: 'xfdf' | 'fdf' | 'pdf';
  bytes: Uint8Array;
  password?: string | undefined;
}

/** Writes and reads files of comments: long work when there are thousands, or a large PDF to go through. */
export const commentFiles = {
  /** `title` is that of the document. Also tells how many pictures and files the comments lack in the new one. */
  async write(format: CommentFileFormat, pages: readonly Commented[], title: string, held: Held) {
    if (format === 'txt') return { bytes: new TextEncoder().encode(exportCommentsText(pages, title)), lost: 0 };
    let lost = 0;
    // XML is the same under a name that more programs take.
    const write = format === 'fdf' ? exportCommentsFdf : exportCommentsXfdf;
    const bytes = await write(pages, title, held, () => void lost++);
    return { bytes, lost };
  },

  async read({ kind, bytes, password }: CommentFile, pageCount: number) {
    const binaries = createBinaries();
    const found: ImportedComments = await (kind === 'pdf'
      ? importCommentsPdf(bytes, password, pageCount, binaries)
      : (kind === 'fdf' ? importCommentsFdf : importCommentsXfdf)(bytes, pageCount, binaries));
    const pages = Array.from(found.byPage.values(), annotations => ({ annotations }));
    return { found, held: heldBinaries(pages, binaries) };
  },
};
