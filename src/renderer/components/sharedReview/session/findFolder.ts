import type { ReviewRef } from '../../../../core/sharedReview/reviewFiles';
import { documentState } from '../../../state/document/document';
import { keepReview, keptReview } from '../../../state/sharedReview/keptReviews';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';

/** Where the review was found before, or else where whoever began it has it. */
export const likelyFolder = ({ folder, id }: ReviewRef) => keptReview(id).folder || folder;

/**
 * The document names the common folder as whoever began the review has it, and each workstation may have it elsewhere. Nothing
 * of a folder is touched before the user has agreed to it.
 */
export async function findFolder(app: AppWindow, signal: AbortSignal) {
  const { reviewFiles: files } = app.platform;
  const { review } = app.get(documentState).extras;
  if (!review) return;
  const { id } = review;
  const find = (folder: string) => files.find(folder, id).catch(() => null);
  // While it is away, another that has the review is an old copy, and what is written there reaches nobody.
  const { folder: known } = keptReview(id);
  let sought = likelyFolder(review);
  let found = known ? null : await find(sought);
  if (!found) {
    sought = (await files.agree(sought).catch(() => null)) ?? '';
    if (sought && sought !== known) found = await find(sought);
  }
  if (signal.aborted) return;
  if (found && found === sought) keepReview(id, { folder: found });
  const folder = found || sought;
  app.set(reviewSession, folder ? { folder } : { absence: 'refused' });
}
