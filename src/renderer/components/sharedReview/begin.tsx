import { useEffect } from 'react';
import { reviewUi } from '../../state/sharedReview/reviewUi';
import type { AppWindow } from '../../window/appWindow';
import { type Feature, provided } from '../../window/feature';
import { useAppWindow } from '../../window/hooks';
import { CollabOptions } from './CollabOptions';
import { CursorLayer } from './CursorLayer';
import { AccessCodePrompt } from './dialog/AccessCodePrompt';
import { InvitationPrompt } from './dialog/InvitationPrompt';
import { ReviewSessionHost } from './dialog/ReviewSessionHost';
import { followNetwork } from './network/followNetwork';
import { takePart } from './session/takePart';

/** The feature's places in the tables, which it takes so late. */
export const reviewParts = {
  dialogs: { reviewSession: ReviewSessionHost, accessCode: AccessCodePrompt, invitation: InvitationPrompt },
  layers: { reviewCursors: CursorLayer },
} satisfies Feature;

const begun = new WeakSet<AppWindow>();

/** All of the feature that a window needs once it has to do with a shared review, which few ever have. */
export function begin(app: AppWindow, opens = false) {
  if (!begun.has(app)) {
    begun.add(app);
    const { dialogs, layers } = app.get(provided);
    app.set(provided, {
      dialogs: { ...dialogs, ...reviewParts.dialogs },
      layers: { ...layers, ...reviewParts.layers },
    });
    takePart(app);
    if (!app.platform.follow.isFollower) followNetwork(app);
  }
  if (opens) app.set(reviewUi, { open: true });
}

/** Who makes himself visible is so at once. */
export function ReviewOptions() {
  const app = useAppWindow();
  useEffect(() => begin(app), [app]);
  return <CollabOptions />;
}
