import type { Annotation } from '../../../core/comments/annotation';
import { binaryOf } from '../../../core/comments/file/binariesOf';
import type { BinaryId } from '../../../core/document/binaries';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { shareCopies } from '../storage/shareCopies';
import { binaries } from './comments';

/** Copied comments stay when they were pasted, and when another document is opened. */
export const commentClipboard = defineSlice({ comments: [] as readonly Annotation[] });

/** Makes one clipboard for all tabs. Pictures and files wait in the core until they are pasted. */
export function shareClipboard(app: AppWindow) {
  let keepsFiles = false;
  return shareCopies(app, {
    channel: 'ostrel-pdf.copied-comments',
    state: commentClipboard,
    copiesIn: ({ comments }) => comments,
    isEmpty: comments => !comments.length,
    tell: comments => comments,
    hear(comments: readonly Annotation[]) {
      keepsFiles = filesOf(comments).length > 0;
      return { comments };
    },
    onCopied(comments) {
      const files = binaries.bytesOf(filesOf(comments));
      // Files copied before are given up, whichever tab they came from. Another tab that lacks them says so when it
      // pastes.
      if (files.size || keepsFiles) app.platform.batch.keepCopied(files).catch(() => {});
      keepsFiles = files.size > 0;
    },
  });
}

/** Of stamps their pictures, of notes their files. */
const filesOf = (comments: readonly Annotation[]) => comments.flatMap(comment => binaryOf(comment) ?? []);

/** The files of these comments that this tab has not yet had. */
export const missingFiles = (comments: readonly Annotation[]) => filesOf(comments).filter(id => !binaries.get(id));

/** False when one of them is nowhere any more. */
export async function fetchFiles(app: AppWindow, ids: readonly BinaryId[]) {
  for (const id of ids) {
    const bytes = await app.platform.batch.copiedFile(id);
    if (!bytes) return false;
    binaries.put(id, bytes);
  }
  return true;
}
