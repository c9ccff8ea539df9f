import type { ReviewInvitation } from '../../../../core/sharedReview/reviewFiles';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { loadCollabPrefs } from '../../../state/sharedReview/collabPrefs';
import { keepReview } from '../../../state/sharedReview/keptReviews';
import type { AppWindow } from '../../../window/appWindow';
import { openDocuments } from '../../files/opening/openDocuments';
import { forgetInvitation, postponeInvitation } from './followNetwork';

/** The copy names its review: its window takes part by itself. */
export const acceptInvitation = (app: AppWindow, invitation: ReviewInvitation) =>
  app.run(t('relecture partagée'), async () => {
    postponeInvitation(app, invitation);
    const { folder } = loadCollabPrefs();
    const bytes = await app.platform.reviewFiles.readBytes(folder, invitation.document);
    // OneDrive and the like may bring it later than the invitation, which stays until then.
    if (!bytes) throw new Error(t('Document de la relecture introuvable dans le dossier commun.'));
    keepReview(invitation.reviewId, { folder });
    await forgetInvitation(app, invitation);
    await openDocuments(app, [[{ name: fileName(invitation.document), bytes }]]);
  });
