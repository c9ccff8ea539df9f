import type { BinaryId } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import type { Annotation } from '../annotation';

/** The picture of a stamp, or the file of a note. */
export function binaryOf(comment: Annotation): BinaryId | undefined {
  if (comment.kind === 'stamp') return comment.image?.binary;
  return comment.kind === 'note' ? comment.attachment?.binary : undefined;
}

/** What a build of these pages needs beside their files. */
export function binariesOf(pages: readonly Pick<PageRef, 'annotations' | 'takenComments'>[]): Set<BinaryId> {
  const named = (comments: readonly Annotation[] = []) => comments.flatMap(comment => binaryOf(comment) ?? []);
  const inFiles = new Set(pages.flatMap(page => named(page.takenComments?.map(taken => taken.read))));
  return new Set(pages.flatMap(page => named(page.annotations)).filter(id => !inFiles.has(id)));
}
