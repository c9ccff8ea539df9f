import { documentState } from '../../../state/document/document';
import { keptReview } from '../../../state/sharedReview/keptReviews';
import { reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';

/**
 * The document names the common folder as whoever began the review has it, and each workstation may have it elsewhere. Nothing
 * of a folder is touched before the user has agreed to it.
 */
export async function findFolder(app: AppWindow, id: string, signal: AbortSignal) {
  const { reviewFiles: files } = app.platform;
  const likely = keptReview(id).folder || (app.get(documentState).extras.review?.folder ?? '');
  const find = () => files.find(likely, id).catch(() => null);
  let folder = await find();
  if (!folder) {
    const agreed = await files.agree(likely).catch(() => null);
    folder = agreed && ((await find()) ?? agreed);
  }
  if (!signal.aborted) app.set(reviewSession, folder ? { folder } : { absence: 'refused' });
}
