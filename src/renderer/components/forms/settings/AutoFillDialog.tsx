/*
 * Lists the answers kept for filling in forms, lets the user remove them, and holds the switches
 * for keeping them. The state comes from `useAutoFill` and goes back whole through `saveAutoFill`
 * at each click, so closing the dialog has nothing to save or undo. Only the filter is local, and
 * it is gone when the dialog closes.
 */
import './AutoFillDialog.css';
import { useState } from 'react';
import { t } from '../../../i18n';
import { saveAutoFill, useAutoFill } from '../../../state/forms/autoFill';
import { Button } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';

/** Each change holds at once. */
export function AutoFillDialog({ onClose }: { onClose(): void }) {
  const state = useAutoFill();
  const [filter, setFilter] = useState('');
  // Case and outer blanks do not count: " PAR " finds "Paris". An empty filter finds everything,
  // since each string includes the empty one.
  const wanted = filter.trim().toLowerCase();
  const shown = state.answers.filter(answer => answer.toLowerCase().includes(wanted));
  // Replaces the list and leaves the switches alone. Callers must start from `state.answers`, not
  // from `shown`, or removing one answer under a filter would also lose those it hides.
  const keep = (answers: readonly string[]) => saveAutoFill({ ...state, answers });

  return (
    <Dialog
      title={t('Remplissage automatique')}
      onClose={onClose}
      aside={
        <Button disabled={!state.answers.length} onClick={() => keep([])}>
          {t('Tout effacer')}
        </Button>
      }
    >
      <AutoFillSwitches remember={t('Retenir les réponses saisies et les proposer dans les zones de texte')} />
      <p className="hint">
        {t(
          'Les réponses restent sur ce poste. Les mots de passe et les zones de plusieurs lignes ne sont jamais retenus.',
        )}{' '}
        {t('Les numéros de sécurité sociale, de carte et de compte non plus.')}
      </p>
      <Section icon="form" title={t('Réponses retenues')}>
        <input
          type="search"
          placeholder={t('Filtrer')}
          aria-label={t('Filtrer les réponses')}
          value={filter}
          onChange={event => setFilter(event.target.value)}
        />
        <div className="remembered-answers">
          {shown.length > 0 && (
            <ul aria-label={t('Réponses retenues')}>
              {shown.map(answer => (
                <li key={answer}>
                  <span>{answer}</span>
                  <Button
                    title={t('Retirer cette réponse')}
                    onClick={() => keep(state.answers.filter(other => other !== answer))}
                  >
                    {t('Retirer')}
                  </Button>
                </li>
              ))}
            </ul>
          )}
          {!shown.length && <p className="hint">{t('Aucune réponse retenue.')}</p>}
        </div>
      </Section>
    </Dialog>
  );
}

/** These switches are also among the options. */
export function AutoFillSwitches({ remember }: { remember: string }) {
  // Reads the state itself, so it can stand anywhere with just a label. Switching off keeps the
  // answers and the choice for numbers; the second box is merely disabled until the first is on
  // again.
  const state = useAutoFill();
  return (
    <>
      <Checkbox label={remember} checked={state.enabled} onChange={enabled => saveAutoFill({ ...state, enabled })} />
      <Checkbox
        label={t('Retenir aussi les nombres (à partir de trois chiffres)')}
        checked={state.numbers}
        disabled={!state.enabled}
        onChange={numbers => saveAutoFill({ ...state, numbers })}
      />
    </>
  );
}
