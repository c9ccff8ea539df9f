/*
 * Asks for a label and saves the document as a revision that bears it. The text lives in this
 * component until the answer is given; closing without an answer drops it and saves nothing.
 */
import { useState } from 'react';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { save } from '../files/saving/save';
import { Field } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { closeVersions } from './versionActions';

/**
 * Enforced by the input through `maxLength`, not checked again in `give`.
 */
const MOST_LETTERS = 120;

export function LabelDialog() {
  const app = useAppWindow();
  const [label, setLabel] = useState('');
  // The dialog closes first and does not wait for the save, so it shows nothing of its outcome. A
  // label of spaces alone is passed on as an empty string.
  function give() {
    closeVersions(app);
    void save(app, 'save', { revision: label.trim() });
  }
  return (
    <Dialog
      title={t('Enregistrer une révision')}
      size="small"
      onClose={() => closeVersions(app)}
      answer={{ label: t('Enregistrer'), give }}
    >
      <p className="hint">
        {t(
          'L’état actuel est ajouté à la fin du fichier ; les versions précédentes y restent (Traitement avancé › Versions, pour les rouvrir ou les comparer).',
        )}
      </p>
      <Field label={t('Libellé de la révision')}>
        <input
          autoFocus
          autoComplete="off"
          maxLength={MOST_LETTERS}
          placeholder={t('ex. Relu par le service juridique')}
          value={label}
          onChange={event => setLabel(event.target.value)}
        />
      </Field>
    </Dialog>
  );
}
