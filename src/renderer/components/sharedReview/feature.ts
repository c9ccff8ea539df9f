/*
 * Offers shared review as a command and as options, and begins it unasked once a document's extras
 * hold a review or collaboration settings are stored. Its code is loaded on first need.
 */
import { documentState } from '../../state/document/document';
import { readStored } from '../../state/storage/storage';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';

const load = () => import('./begin');

export const sharedReviewFeature: Feature = {
  commands: { sharedReview: async app => (await load()).begin(app, true) },
  options: { review: async () => (await load()).ReviewOptions },
  start(app) {
    // Read once per start: settings stored later don't count here.
    const mayBeInvited = !!readStored('ostrel.collaboration');
    return watch(
      app,
      documentState,
      ({ extras }) => !!extras.review || mayBeInvited,
      async isWanted => isWanted && (await load()).begin(app),
    );
  },
};
