import type { Annotation } from '../../../core/comments/annotation';
import { binaryOf } from '../../../core/comments/file/binariesOf';
import type { BinaryId } from '../../../core/document/binaries';
import { allOff } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, watch } from '../../window/slices';
import { binaries } from './comments';

/** They stay when they were pasted, and when another document is opened. */
export const commentClipboard = defineSlice({ comments: [] as readonly Annotation[] });

interface Copied {
  comments: readonly Annotation[];
  /** Their pictures and files. */
  binaries: (readonly [BinaryId, Uint8Array])[];
}

/** One for all tabs. Nothing is stored: their pages tell each other, and a page that starts asks the others. */
export function shareClipboard(app: AppWindow) {
  const channel = new BroadcastChannel('ostrel-pdf.copied-comments');
  let heard = app.get(commentClipboard).comments;
  const tell = (comments: readonly Annotation[]) =>
    channel.postMessage({ comments, binaries: comments.flatMap(comment => named(comment)) } satisfies Copied);

  channel.onmessage = ({ data }: MessageEvent<Copied | 'ask'>) => {
    const { comments } = app.get(commentClipboard);
    if (data === 'ask') return comments.length && tell(comments);
    for (const [id, bytes] of data.binaries) binaries.put(id, bytes);
    heard = data.comments;
    app.set(commentClipboard, { comments: heard });
  };
  channel.postMessage('ask');
  return allOff(
    watch(
      app,
      commentClipboard,
      ({ comments }) => comments,
      // None is news, too: something else was copied.
      comments => comments !== heard && tell(comments),
    ),
    () => channel.close(),
  );
}

/** What it takes along. */
function named(comment: Annotation): Copied['binaries'] {
  const id = binaryOf(comment);
  const bytes = id && binaries.get(id);
  return bytes ? [[id, bytes]] : [];
}
