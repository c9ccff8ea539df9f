/*
 * Exchanges the PDF files behind a document's pages through the review's folder, where each is
 * named by the SHA-256 of its bytes. `learn` has to run before `sourceOf`, `digestOf` or `send`
 * can recognise a source, as they look only at digests noted so far; `fetch` notes the digest of
 * what it opens itself.
 */
import { type ReviewRef, reviewDir } from '../../../../core/sharedReview/reviewFiles';
import { isPasswordError } from '../../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { digestOf } from './reviewPieces';

export type LiveSources = ReturnType<typeof createLiveSources>;

/** The files that pages come from, by the digests of their bytes. */
export function createLiveSources(app: AppWindow, { folder, id }: ReviewRef) {
  const digests = new WeakMap<DocumentSource, string>();
  const sent = new Set<string>();
  const { reviewFiles } = app.platform;
  const folderOf = `${reviewDir(id)}/sources`;

  /** All that the document has open are known by their digests. */
  async function learn() {
    for (const source of app.doc.sources()) {
      if (!digests.has(source)) digests.set(source, await digestOf(source.bytes));
    }
  }
  const sourceOf = (digest: string) => app.doc.sources().find(source => digests.get(source) === digest);

  /** A protected one opens with a password that the document has already. */
  async function open(bytes: Uint8Array, name: string) {
    const passwords = new Set(app.doc.sources().flatMap(({ password, ownerPassword }) => [password, ownerPassword]));
    // The first try goes without a password, then each distinct one follows: from "a", "a" and
    // undefined come two tries, none and "a".
    for (const password of [undefined, ...[...passwords].filter(Boolean)]) {
      try {
        return await app.doc.load([{ name, bytes, password }]);
      } catch (error) {
        // Only a refused password leads to the next try. Any other error ends the search, and
        // `fetch` takes it as nothing opened.
        if (!isPasswordError(error)) throw error;
      }
    }
    return undefined;
  }

  return {
    learn,
    digestOf: (sourceId: string) => {
      const source = app.doc.source(sourceId);
      return source && digests.get(source);
    },
    sourceOf,

    /** Opens it beside the document, if it is there and whole. */
    async fetch(digest: string, name: string) {
      if (sourceOf(digest)) return;
      const bytes = await reviewFiles.readBytes(folder, `${folderOf}/${digest}.pdf`);
      // A file that is still being copied has another digest. It stays unknown, so a later call
      // can read it again.
      if (!bytes || (await digestOf(bytes)) !== digest) return;
      const { edition } = app.get(documentState);
      const opened = await open(bytes, name).catch(() => undefined);
      // Another document may have come while this one loaded; what was opened for the old one is
      // then let go, not noted.
      if (edition !== app.get(documentState).edition) return app.doc.releaseUnused();
      const source = app.doc.source(opened?.pages[0]?.sourceId ?? '');
      if (source) digests.set(source, digest);
    },

    async send(wanted: Iterable<string>) {
      const missing = [...new Set(wanted)].filter(digest => !sent.has(digest));
      if (!missing.length) return;
      // Sizes stand in for contents here: a file of the right length is not written again.
      const present = new Map((await reviewFiles.list(folder, folderOf)).map(({ name, size }) => [name, size]));
      for (const digest of missing) {
        const source = sourceOf(digest);
        // A damaged one is replaced.
        if (source && present.get(`${digest}.pdf`) !== source.bytes.length)
          await reviewFiles.write(folder, `${folderOf}/${digest}.pdf`, source.bytes);
        // A write that fails throws before this, so the next `send` tries that digest again.
        sent.add(digest);
      }
    },
  };
}
