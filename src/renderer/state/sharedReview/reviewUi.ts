import type { ReviewInvitation } from '../../../core/sharedReview/reviewFiles';
import { defineSlice } from '../../window/slices';

export const reviewUi = defineSlice({
  /** The dialog. */
  open: false,
  /** The invitations for this user that he has not answered. */
  invitations: [] as readonly ReviewInvitation[],
  /** The ids of reviews whose invitation he has left for later, in this window. */
  postponed: new Set() as ReadonlySet<string>,
});
