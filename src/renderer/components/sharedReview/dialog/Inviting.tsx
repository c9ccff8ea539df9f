/*
 * Lets the user invite colleagues to the running review, by ticking those seen in the common
 * folder or by typing author names. The list is read when the component appears, when the review
 * changes, on request and on a timer. Ticked and typed names are merged and passed to
 * inviteToReview through the dialog's `work`.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import type { DialogWork } from '../../kit/dialogs/useDialogWork';
import { onEnter } from '../../kit/keys/onEnter';
import { inviteToReview } from '../actions';
import { type NetworkPresence, networkUsers } from '../network/networkFiles';
import { reviewHere } from '../session/activeReview';

/**
 * Milliseconds between two looks into the folder.
 */
const LOOK_MS = 5000;

/**
 * Commas and semicolons both separate, and blank parts are dropped: 'Anna, ;Ben ' gives ['Anna',
 * 'Ben'].
 */
const namesIn = (typed: string) =>
  typed
    .split(/[,;]/)
    .map(name => name.trim())
    .filter(Boolean);

export function Inviting({ work }: { work: DialogWork }) {
  const app = useAppWindow();
  const review = useSlice(reviewHere);
  // Undefined until the first look is done, which keeps the hint about nobody being visible from
  // showing too early; an empty list brings it up.
  const [users, setUsers] = useState<readonly NetworkPresence[]>();
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [typed, setTyped] = useState('');

  // An effect event sees the current review and author at each call, so the timer needn't be set
  // up again when they change.
  const look = useEffectEvent(async () => {
    const found = review && networkUsers(app.platform.reviewFiles, review.folder, app.get(authorState).author);
    // No review and a failed look both count as nobody visible, so a folder briefly out of reach
    // raises no error every few seconds.
    setUsers((await found?.catch(() => [])) ?? []);
  });
  // Just a counter: raising it runs the effect below again.
  const [looks, setLooks] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each look finds others
  useEffect(() => void look(), [looks, review?.id]);
  // Colleagues show themselves while the dialog is open.
  useEffect(() => {
    const timer = setInterval(look, LOOK_MS);
    return () => clearInterval(timer);
  }, []);

  // Somebody both ticked and typed is invited once. A ticked name stays in even if that user has
  // since vanished from the list.
  const names = [...new Set([...ticked, ...namesIn(typed)])];
  async function invite() {
    // Checked here too, since Enter in the field gets past the disabled button. If the work
    // doesn't succeed, the ticks and the text stay for another try.
    if (names.length === 0 || !(await work.start(app => inviteToReview(app, names)))) return;
    setTicked([]);
    setTyped('');
  }
  return (
    <>
      <Heading icon="mail">{t('Inviter')}</Heading>
      <Row>
        <span className="hint">{t('Utilisateurs visibles sur le réseau local (même dossier commun) :')}</span>
        <Button kind="plain" onClick={() => setLooks(looks + 1)}>
          {t('Actualiser')}
        </Button>
      </Row>
      {users?.map(({ author, nickname }) => (
        <Checkbox
          key={author}
          label={nickname === author ? nickname : `${nickname} (${author})`}
          checked={ticked.includes(author)}
          onChange={isTicked => setTicked(isTicked ? [...ticked, author] : ticked.filter(other => other !== author))}
        />
      ))}
      {users?.length === 0 && (
        <p className="hint">
          {t(
            'Aucun utilisateur visible : chacun coche « Être visible sur le réseau local » dans Fichier › Options › Commentaires et formulaires › Relecture partagée, avec ce même dossier commun.',
          )}
        </p>
      )}
      <Row>
        <input
          className="review-folder"
          aria-label={t('Noms des utilisateurs à inviter')}
          placeholder={t('ou noms d’auteur, séparés par des virgules')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={onEnter(invite)}
        />
        <Button disabled={names.length === 0} onClick={invite}>
          {t('Inviter')}
        </Button>
      </Row>
    </>
  );
}
