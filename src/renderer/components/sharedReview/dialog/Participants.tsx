/*
 * Lists the others in the session with their tool and page, and lets the user choose whom to
 * follow and how each cursor is shown. These choices go straight into the session state of this
 * window. Removing somebody goes through removeParticipant and is offered to the initiator alone.
 * Rows, colours and choices all go by `author`, while the nickname is only for display.
 */
import { authorColor } from '../../../../core/comments/authorColor';
import { hexOf } from '../../../../core/geometry/color';
import { t } from '../../../i18n';
import { type ParticipantLook, type ReviewParticipant, reviewSession } from '../../../state/sharedReview/session';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Select } from '../../kit/controls/fields';
import { askConfirm } from '../../kit/dialogs/prompts';
import { removeParticipant } from '../actions';
import { toolLabel } from '../toolLabels';
import type { Attempt } from './SessionFace';

/**
 * The ways to show another participant's cursor. 'tool' also applies to those for whom nothing has
 * been chosen.
 */
const LOOKS: readonly { value: ParticipantLook; label: string }[] = [
  { value: 'tool', label: t('outil actuel et surnom') },
  { value: 'laser', label: t('pointeur laser et surnom') },
  { value: 'none', label: t('ne pas afficher') },
];

export function Participants({ isInitiator, attempt }: { isInitiator: boolean; attempt: Attempt }) {
  const { participants } = useSlice(reviewSession);
  // An empty table would show nothing but its headings.
  if (participants.length === 0) return <p className="hint">{t('Personne d’autre pour l’instant.')}</p>;
  return (
    <table className="review-participants">
      <thead>
        <tr>
          <th>{t('Participant')}</th>
          <th>{t('Outil')}</th>
          <th>{t('Page')}</th>
          <th>{t('Suivre')}</th>
          <th>{t('Afficher comme')}</th>
          {isInitiator && <td />}
        </tr>
      </thead>
      <tbody>
        {participants.map(participant => (
          <ParticipantRow
            key={participant.author}
            participant={participant}
            onRemove={isInitiator ? attempt : undefined}
          />
        ))}
      </tbody>
    </table>
  );
}

interface ParticipantRowProps {
  participant: ReviewParticipant;
  /**
   * Undefined for those who aren't the initiator, which leaves the last cell out of the row, just
   * as the heading leaves out its own.
   */
  onRemove: Attempt | undefined;
}

function ParticipantRow({ participant, onRemove }: ParticipantRowProps) {
  const app = useAppWindow();
  // `followed` is a single author, so ticking one participant unticks the one before; unticking
  // sets it to null. `looks` maps authors to their chosen look.
  const { followed, looks } = useSlice(reviewSession);
  const { author, nickname: name, tool, view, initiator } = participant;
  const remove = async () => {
    const message = t('Retirer {name} de la session ? Ses commentaires et ses modifications ne seront plus repris.', {
      name,
    });
    // Only a confirmed question leads on. The removal then runs inside the attempt, so a failed
    // write is shown in the dialog.
    const agrees = await askConfirm({ title: t('Retirer de la session'), message, confirm: t('Retirer') });
    if (agrees) onRemove?.(() => removeParticipant(app, author));
  };
  // `view.page` counts from zero, so page 0 is shown as 1; without a view there is a dash. A
  // nickname that differs from the author name is followed by the latter in brackets. A new look
  // is merged into the `looks` read at that moment, which keeps the choices for the others.
  return (
    <tr>
      <td>
        <span className="participant-color" style={{ background: hexOf(authorColor(author)) }} />
        {name}
        {name !== author && ` (${author})`}
        {initiator && ` — ${t('initiateur')}`}
      </td>
      <td>{toolLabel(tool)}</td>
      <td>{view ? view.page + 1 : '—'}</td>
      <td>
        <input
          type="checkbox"
          aria-label={t('Suivre {name}', { name })}
          checked={followed === author}
          onChange={({ target }) => app.set(reviewSession, { followed: target.checked ? author : null })}
        />
      </td>
      <td>
        <Select
          aria-label={t('Afficher {name} comme', { name })}
          value={looks[author] ?? 'tool'}
          options={LOOKS}
          onChange={look => app.set(reviewSession, { looks: { ...app.get(reviewSession).looks, [author]: look } })}
        />
      </td>
      {onRemove && (
        <td>
          <Button kind="plain" onClick={remove}>
            {t('Retirer')}
          </Button>
        </td>
      )}
    </tr>
  );
}
