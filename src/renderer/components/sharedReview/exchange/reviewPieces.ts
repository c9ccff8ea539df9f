// Pictures and files of comments, and the files of live pages: in the common folder they go by the digest of their bytes.
import type { Annotation } from '../../../../core/comments/annotation';
import { binaryOf } from '../../../../core/comments/file/binariesOf';
import type { BinaryId } from '../../../../core/document/binaries';
import { toHex } from '../../../../core/pdf/strings';
import { isDigest } from '../../../../core/sharedReview/publication';
import { type ReviewRef, reviewDir } from '../../../../core/sharedReview/reviewFiles';
import type { Platform } from '../../../platform/platform';
import { binaries } from '../../../state/comments/comments';

export const digestOf = async (bytes: Uint8Array): Promise<string> =>
  toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes as Uint8Array<ArrayBuffer>)));

export type ReviewPieces = ReturnType<typeof createReviewPieces>;

export function createReviewPieces({ reviewFiles }: Pick<Platform, 'reviewFiles'>, { folder, id }: ReviewRef) {
  const digests = new Map<BinaryId, string>();
  const ids = new Map<string, BinaryId>();
  const written = new Set<string>();
  const pathOf = (digest: string) => `${reviewDir(id)}/pieces/${digest}.bin`;

  const digestFor = (binary: BinaryId) => digests.get(binary);

  /** From now on these are known by their digests. */
  async function learn(wanted: Iterable<BinaryId>) {
    for (const binary of wanted) {
      const bytes = digests.has(binary) ? undefined : binaries.get(binary);
      if (!bytes) continue;
      const digest = await digestOf(bytes);
      digests.set(binary, digest);
      if (!ids.has(digest)) ids.set(digest, binary);
    }
  }

  return {
    learn,
    digestFor,
    /** What a digest is called here, once `fetch` has it. */
    idOf: (digest: string) => ids.get(digest),

    /** Puts them into the common folder, if this window hasn't yet. */
    async send(wanted: Iterable<BinaryId>) {
      await learn(wanted);
      for (const binary of wanted) {
        const digest = digests.get(binary);
        const bytes = digest && !written.has(digest) ? binaries.get(binary) : undefined;
        if (!digest || !bytes) continue;
        await reviewFiles.write(folder, pathOf(digest), bytes);
        written.add(digest);
      }
    },

    /** A file that isn't there yet, or is damaged, may be at the next exchange. */
    async fetch(wanted: Iterable<string>) {
      for (const digest of wanted) {
        if (ids.has(digest) || !isDigest(digest)) continue;
        const bytes = await reviewFiles.readBytes(folder, pathOf(digest));
        if (!bytes || (await digestOf(bytes)) !== digest) continue;
        const binary = binaries.keep(bytes);
        ids.set(digest, binary);
        digests.set(binary, digest);
        written.add(digest);
      }
    },

    /** The comment as it leaves this window. */
    shared: (comment: Annotation) => withBinary(comment, digestFor),
    /** A comment that has come, as it stands here: once `fetch` has its file. */
    received: (comment: Annotation) => withBinary(comment, digest => ids.get(digest)),
  };
}

/** A comment with its picture or file under another name. One that has lost it goes on without it. */
function withBinary(comment: Annotation, nameOf: (binary: BinaryId) => BinaryId | undefined): Annotation {
  const before = binaryOf(comment);
  if (!before) return comment;
  const binary = nameOf(before);
  if (comment.kind === 'stamp') {
    const { image, ...rest } = comment;
    return binary && image ? { ...comment, image: { ...image, binary } } : rest;
  }
  if (comment.kind !== 'note') return comment;
  const { attachment, ...rest } = comment;
  return binary && attachment ? { ...comment, attachment: { ...attachment, binary } } : rest;
}
