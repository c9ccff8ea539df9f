/*
 * Edits the label, icon and click action of one button field. The values shown come from `field`,
 * and each edit goes out through onChange as just the property concerned, so the owner has to pass
 * the changed field back for it to be seen. Choosing an image runs through useAttempt, whose
 * trouble appears below the row, while trouble with the action comes from the owner and is shown
 * beside the action's own fields.
 */
import type { Pages } from '../../../../core/document/pageList';
import type { FormField } from '../../../../core/forms/fields/formField';
import type { PropertyChanges } from '../../../../core/forms/fields/withProperties';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { ButtonActionFields } from '../../actions/ButtonActionFields';
import { binaryUrl } from '../../kit/binaryUrl';
import { Button } from '../../kit/controls/Button';
import { Field, FieldGroup, Row, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { chooseIcon } from './buttonIcon';

interface ButtonFieldsProps {
  field: FormField;
  fieldNames: readonly string[];
  pages: Pages;
  /**
   * Removing the icon sends the key `icon` with undefined, while a new label sends no such key:
   * whoever applies the changes must tell the two apart.
   */
  onChange(changes: PropertyChanges): void;
  actionTrouble: string | undefined;
}

/** What a button shows, and what it does. */
export function ButtonFields({ field, fieldNames, pages, onChange, actionTrouble }: ButtonFieldsProps) {
  const { platform } = useAppWindow();
  const { trouble, attempt } = useAttempt();
  // The empty label keeps the input controlled by React when the field has none. The icon gets no
  // default, since its absence hides the preview and the button that removes it.
  const { label = '', icon, action = { kind: 'none' } } = field;
  const choose = async () => {
    const chosen = await chooseIcon(platform);
    // When no icon comes back, the present one stays.
    if (chosen) onChange({ icon: chosen });
  };
  return (
    <Section icon="bolt" title={t('Bouton')}>
      <Row>
        <Field label={t('Libellé')}>
          <input placeholder={t('Envoyer')} value={label} onChange={event => onChange({ label: event.target.value })} />
        </Field>
        <FieldGroup label={t('Icône')}>
          {icon && <img className="button-icon" alt={t('Icône')} src={binaryUrl(icon, 'image/png')} />}
          <Button onClick={() => void attempt(choose)}>{icon ? t('Changer l’image…') : t('Choisir une image…')}</Button>
          {icon && <Button onClick={() => onChange({ icon: undefined })}>{t('Retirer')}</Button>}
        </FieldGroup>
      </Row>
      <Trouble>{trouble}</Trouble>
      <p className="hint">{t('L’image remplace le libellé sur le bouton.')}</p>
      <ButtonActionFields
        label={t('Action au clic')}
        action={action}
        onAction={action => onChange({ action })}
        fieldNames={fieldNames}
        pages={pages}
        trouble={actionTrouble}
      />
    </Section>
  );
}
