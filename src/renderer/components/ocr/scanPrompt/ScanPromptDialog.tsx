/*
 * Asks what to do with a scanned document and reports the answer once, through `onChoose`. The
 * three buttons come from `CHOICES`, and closing the dialog answers `none`. The dialog neither
 * starts the chosen work nor closes itself: both are left to its owner.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { setScanPrompt } from '../../../state/ocr/scanPrompt';
import { Button } from '../../kit/controls/Button';
import { Checkbox } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

export type ScanChoice = 'editable' | 'ocr' | 'form';

/**
 * The order matters: the first entry is the primary button and gets the focus, so Enter chooses
 * it.
 */
const CHOICES: readonly { id: ScanChoice; title: string; hint: string }[] = [
  {
    id: 'editable',
    title: t('Texte modifiable'),
    hint: t('Reconnaître le texte pour pouvoir le corriger et le modifier dans l’éditeur.'),
  },
  {
    id: 'ocr',
    title: t('PDF avec recherches'),
    hint: t(
      'Reconnaître le texte sans rien modifier : l’image reste telle quelle, le texte devient cherchable et copiable.',
    ),
  },
  {
    id: 'form',
    title: t('Formulaire'),
    hint: t('Détecter les zones à remplir et en faire des champs.'),
  },
];

interface ScanPromptDialogProps {
  onChoose(choice: ScanChoice | 'none'): void;
}

export function ScanPromptDialog({ onChoose }: ScanPromptDialogProps) {
  const [never, setNever] = useState(false);
  // Buttons and closing both pass through here, so the checkbox counts for each of them. Ticking
  // it stores nothing by itself, and unticking it before an answer leaves the setting as it was.
  function choose(choice: ScanChoice | 'none') {
    if (never) setScanPrompt(false);
    onChoose(choice);
  }
  return (
    <Dialog
      title={t('Document numérisé')}
      size="small"
      closeLabel={t('Laisser tel quel')}
      aside={<Checkbox label={t('Ne plus proposer')} checked={never} onChange={setNever} />}
      onClose={() => choose('none')}
    >
      <p>{t('Ce document semble numérisé : son texte ne peut être ni cherché ni copié. Que voulez-vous en faire ?')}</p>
      {CHOICES.map(({ id, title, hint }, index) => (
        <Button
          key={id}
          className="dialog-choice"
          kind={index === 0 ? 'primary' : undefined}
          autoFocus={index === 0}
          onClick={() => choose(id)}
        >
          <span>
            <strong>{title}</strong>
            <br />
            {hint}
          </span>
        </Button>
      ))}
    </Dialog>
  );
}
