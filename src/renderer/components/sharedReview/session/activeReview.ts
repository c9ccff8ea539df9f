import { maySave } from '../../../../core/sharedReview/reviewFiles';
import { authorState } from '../../../state/comments/author';
import { documentState } from '../../../state/document/document';
import { reviewSession } from '../../../state/sharedReview/session';
import { derive } from '../../../window/slices';

export interface ActiveReview {
  folder: string;
  id: string;
  /** Of this window's user, as his comments have it. */
  author: string;
}

/** The one in which this window takes part, or is about to. It is another object once any of this is another. */
export const activeReview = derive(
  ({ get }) => {
    const { extras, following, edition } = get(documentState);
    const { folder, id } = extras.review ?? {};
    return [folder, id, get(authorState).author, !!following || !!get(reviewSession).absence, edition];
  },
  (folder, id, author, isAbsent, _edition): ActiveReview | null =>
    folder && id && !isAbsent ? { folder, id, author } : null,
);

export const forbidsSaving = derive(
  ({ get }) => [get(activeReview), get(reviewSession).settings],
  (review, settings) => !!review && !maySave(settings, review.author),
);
