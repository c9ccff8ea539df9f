/*
 * Lets the user keep the current choices as a named plan. The name and description are typed here,
 * but the parent's onSave does the saving and says whether a plan was replaced or added. A success
 * is shown as a note, a failure as the trouble that useAttempt holds.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Field, Row, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { onEnter } from '../../kit/keys/onEnter';

interface PlanBoxProps {
  /** Fails with a sentence when the plan can't be kept. False when the user thinks better of it. */
  onSave(name: string, description: string): Promise<'replaced' | 'added' | false>;
}

export function PlanBox({ onSave }: PlanBoxProps) {
  // Both fields share one state object, so each change must spread the other field along or lose
  // it.
  const [typed, setTyped] = useState({ name: '', description: '' });
  const [note, setNote] = useState('');
  const { trouble, attempt } = useAttempt();
  // The trimmed name decides whether saving is possible and is also the one that is saved: "
  // Conseil " becomes "Conseil", and blanks alone count as no name.
  const name = typed.name.trim();

  const save = () =>
    attempt(async () => {
      // The note of an earlier save goes first, or it would stand beside a new failure or a
      // cancelled save.
      setNote('');
      // The button is disabled without a name, but Enter in either field still gets here.
      if (!name) return;
      const saved = await onSave(name, typed.description.trim());
      // False means that the user changed his mind: no note, no trouble, and the typed text stays
      // for another try.
      if (!saved) return;
      setNote(
        saved === 'replaced' ? t('Plan « {name} » remplacé.', { name }) : t('Plan « {name} » enregistré.', { name }),
      );
    });

  return (
    <Section icon="save" title={t('Enregistrer comme plan de protection')}>
      <p className="hint">
        {t(
          'Le plan garde les destinataires, leurs droits, les parties chiffrées et l’algorithme : appliquez-le ensuite d’un clic, ou glissez-le sur une page depuis le volet Protection.',
        )}
      </p>
      <Row className="plan-fields">
        <Field label={t('Nom du plan')}>
          <input
            type="text"
            value={typed.name}
            onChange={({ target }) => setTyped({ ...typed, name: target.value })}
            onKeyDown={onEnter(save)}
          />
        </Field>
        <Field label={t('Description (facultative)')}>
          <input
            type="text"
            aria-label={t('Description')}
            value={typed.description}
            onChange={({ target }) => setTyped({ ...typed, description: target.value })}
            onKeyDown={onEnter(save)}
          />
        </Field>
        <Button disabled={!name} onClick={save}>
          {t('Enregistrer le plan')}
        </Button>
      </Row>
      {note && <p role="status">{note}</p>}
      <Trouble>{trouble}</Trouble>
    </Section>
  );
}
