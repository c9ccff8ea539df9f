import { t } from '../../../i18n';
import { Button } from '../controls/Button';
import { Dialog } from './Dialog';

interface ChoiceDialogProps<Id> {
  title: string;
  text: string;
  /** The first choice is the one proposed. */
  choices: readonly (readonly [id: Id, label: string])[];
  /** The caller removes the dialog. */
  onChoose(id: NoInfer<Id>): void;
  onClose(): void;
}

/** A few ways of doing something. */
export function ChoiceDialog<Id extends string>({ title, text, choices, onChoose, onClose }: ChoiceDialogProps<Id>) {
  return (
    <Dialog title={title} onClose={onClose} closeLabel={t('Annuler')}>
      <p>{text}</p>
      {choices.map(([id, label], index) => (
        <Button
          key={id}
          className="dialog-choice"
          kind={index === 0 ? 'primary' : undefined}
          autoFocus={index === 0}
          onClick={() => onChoose(id)}
        >
          {label}
        </Button>
      ))}
    </Dialog>
  );
}
