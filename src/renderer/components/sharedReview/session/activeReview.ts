import { maySave, type ReviewRef } from '../../../../core/sharedReview/reviewFiles';
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { documentState } from '../../../state/document/document';
import { reviewSession } from '../../../state/sharedReview/session';
import { derive } from '../../../window/slices';

export interface ActiveReview {
  /** On this workstation; empty until it is found. */
  folder: string;
  id: string;
  /** Of this window's user, as his comments have it. */
  author: string;
}

/** The review of the document, with the common folder as this workstation has it. */
export const reviewHere = derive(
  ({ get }) => [get(documentState).extras.review, get(reviewSession).folder],
  (review, folder): ReviewRef | null => (review ? { id: review.id, folder: folder || review.folder } : null),
);

/** The one in which this window takes part, or is about to. It is another object once any of this is another. */
export const activeReview = derive(
  ({ get }) => {
    const { extras, following, edition } = get(documentState);
    const { folder, absence } = get(reviewSession);
    return [folder, extras.review?.id, get(authorState).author, !!following || !!absence, edition];
  },
  (folder, id, author, isAbsent, _edition): ActiveReview | null => (id && !isAbsent ? { folder, id, author } : null),
);

/** Whoever has begun the review here keeps his rights under another name. */
export const isInitiator = derive(
  ({ get }) => [get(reviewSession), get(authorState).author],
  ({ settings, isOwn }, author) => !!settings && (isOwn || settings.initiator === author),
);

export const forbidsSaving = derive(
  ({ get }) => [get(activeReview), get(reviewSession)],
  (review, { settings, isOwn }) => !!review && !isOwn && !maySave(settings, review.author),
);

/** What becomes of comments while the common folder is away. */
export const fateOfUnsent = derive(
  ({ get }) => [get(forbidsSaving)],
  forbidsSaving =>
    forbidsSaving
      ? t(
          'Gardez ce document ouvert : vos commentaires partiront dès que le dossier commun sera accessible. Pour l’enregistrer avant, quittez la session.',
        )
      : t(
          'Rien n’est perdu : vos commentaires restent dans ce document, et partiront dès que le dossier commun sera accessible.',
        ),
);
