import type { Annotation } from '../../../core/comments/annotation';
import { binaryOf } from '../../../core/comments/file/binariesOf';
import type { BinaryId } from '../../../core/document/binaries';
import { allOff } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, watch } from '../../window/slices';
import { binaries } from './comments';

/** Copied comments stay when they were pasted, and when another document is opened. */
export const commentClipboard = defineSlice({ comments: [] as readonly Annotation[] });

/**
 * Makes one clipboard for all tabs. Nothing is stored: their pages tell each other, and a page that starts asks the
 * others. Pictures and files wait in the core until they are pasted.
 */
export function shareClipboard(app: AppWindow) {
  const channel = new BroadcastChannel('ostrel-pdf.copied-comments');
  let heard = app.get(commentClipboard).comments;
  let keepsFiles = false;

  function tell(comments: readonly Annotation[]) {
    channel.postMessage(comments);
    const files = binaries.bytesOf(filesOf(comments));
    // Files copied before are given up, whichever tab they came from. Another tab that lacks them says so when it
    // pastes.
    if (files.size || keepsFiles) app.platform.batch.keepCopied(files).catch(() => {});
    keepsFiles = files.size > 0;
  }

  channel.onmessage = ({ data }: MessageEvent<readonly Annotation[] | 'ask'>) => {
    const { comments } = app.get(commentClipboard);
    if (data === 'ask') return comments.length && channel.postMessage(comments);
    heard = data;
    keepsFiles = filesOf(heard).length > 0;
    app.set(commentClipboard, { comments: heard });
  };
  channel.postMessage('ask');
  return allOff(
    watch(
      app,
      commentClipboard,
      ({ comments }) => comments,
      // An empty clipboard is news, too: something else was copied.
      comments => comments !== heard && tell(comments),
    ),
    () => channel.close(),
  );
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
