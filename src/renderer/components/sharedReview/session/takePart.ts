import { allOff } from '../../../../shared/signal';
import { documentState } from '../../../state/document/document';
import { reviewState } from '../../../state/document/review';
import { NOTHING_EXCHANGED, OUT_OF_REVIEW, reviewExchange, reviewSession } from '../../../state/sharedReview/session';
import type { AppWindow } from '../../../window/appWindow';
import { during, watch } from '../../../window/slices';
import { noteSaved } from '../exchange/syncComments';
import { activeReview, forbidsSaving } from './activeReview';
import { runReview } from './runReview';

const placeOf = ({ edition, extras }: ReturnType<typeof documentState.load>) => `${edition} ${extras.review?.id ?? ''}`;

/** Takes part in the review of whatever document is open here, for as long as its user does. */
export const takePart = (app: AppWindow) =>
  allOff(
    watch(app, documentState, placeOf, () => {
      app.set(reviewSession, OUT_OF_REVIEW);
      app.set(reviewExchange, NOTHING_EXCHANGED);
    }),
    watch(
      app,
      documentState,
      ({ saved }) => saved,
      () => noteSaved(app),
    ),
    watch(app, forbidsSaving, Boolean, forbidsSaving => app.set(reviewState, { forbidsSaving })),
    during(
      app,
      activeReview,
      review => review,
      (review, signal) => void runReview(app, review, signal),
    ),
  );
