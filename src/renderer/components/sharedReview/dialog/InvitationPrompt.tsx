/*
 * Shows one waiting invitation at a time and hands the answer on: joining goes to
 * acceptInvitation, refusing to forgetInvitation, and closing to postponeInvitation.
 */
import { withoutTurns } from '../../../../shared/plainName';
import { t } from '../../../i18n';
import { reviewUi } from '../../../state/sharedReview/reviewUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { acceptInvitation } from '../network/acceptInvitation';
import { forgetInvitation, postponeInvitation } from '../network/followNetwork';

/** The question comes by itself, perhaps while one types: neither a key nor a click beside it refuses or accepts it. */
export function InvitationPrompt() {
  const app = useAppWindow();
  const { open, invitations, postponed } = useSlice(reviewUi);
  // The first one not postponed: with A and B waiting and A postponed, B is shown.
  const invitation = invitations.find(({ reviewId }) => !postponed.has(reviewId));
  // While the review dialog is open the invitation waits, so the two don't stand over each other.
  if (open || !invitation) return null;
  const [from, title] = [withoutTurns(invitation.from), withoutTurns(invitation.title)];
  // Keyed by the review, so that the next invitation gets a fresh dialog and not the state of the
  // one before.
  return (
    <Dialog
      key={invitation.reviewId}
      title={t('Invitation à une relecture partagée')}
      size="small"
      stays
      closeLabel={t('Plus tard')}
      onClose={() => postponeInvitation(app, invitation)}
      answer={{ label: t('Rejoindre'), give: () => acceptInvitation(app, invitation), byButton: true }}
      aside={<Button onClick={() => forgetInvitation(app, invitation)}>{t('Refuser')}</Button>}
    >
      <p>{t('{from} vous invite à relire « {title} ».', { from, title })}</p>
      {invitation.coded && <p className="hint">{t('Un code d’accès vous sera demandé.')}</p>}
    </Dialog>
  );
}
