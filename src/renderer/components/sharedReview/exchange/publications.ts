import { parsePublication, type ReviewPublication } from '../../../../core/sharedReview/publication';
import type { ReviewRef } from '../../../../core/sharedReview/reviewFiles';
import { nextTask } from '../../../pdf/workers/nextTask';
import type { Platform } from '../../../platform/platform';

interface ReadFile {
  stamp: string;
  updated: string;
  /** Pictures and files go by their digests. Nothing for a file that is none. */
  publication: ReviewPublication | undefined;
}

/** The files of a review, each of which is read once, until it is another. */
export function createPublications({ reviewSync }: Pick<Platform, 'reviewSync'>, { folder, id }: ReviewRef) {
  let known = new Map<string, ReadFile>();

  return async (author: string) => {
    for (;;) {
      const files = await reviewSync(folder, id, author, [...known.keys()]);
      const read = new Map<string, ReadFile>();
      for (const { stamp, updated, json } of files) {
        const before = known.get(stamp);
        if (before) read.set(stamp, before);
        if (before || json === null) continue;
        await nextTask();
        read.set(stamp, { stamp, updated, publication: parsePublication(json) });
      }
      known = read;
      if (files.every(({ stamp }) => read.has(stamp)))
        return [...read.values()].flatMap(({ publication, ...file }) => (publication ? { ...file, publication } : []));
    }
  };
}
