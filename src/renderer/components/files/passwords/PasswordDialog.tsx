/*
 * Asks for one password and hands it to onSubmit without checking it. The callers test it and show
 * the dialog again with retry set if it was wrong, so the loop lies with them.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface PasswordDialogProps {
  fileName: string;
  /** The last password was wrong. */
  retry: boolean;
  /** The document is open: only its attachments need it. */
  forAttachments?: boolean;
  /**
   * May receive an empty string, as no refusal is set for an empty field. Giving up goes through
   * onCancel instead.
   */
  onSubmit(password: string): void;
  onCancel(): void;
}

export function PasswordDialog({ fileName: name, retry, forAttachments, onSubmit, onCancel }: PasswordDialogProps) {
  // Starts empty each time the dialog is mounted, so a wrong password is not offered again.
  const [password, setPassword] = useState('');
  return (
    <Dialog
      title={t('Document protégé')}
      size="small"
      stays
      onClose={onCancel}
      answer={{ label: forAttachments ? t('OK') : t('Ouvrir'), give: () => onSubmit(password) }}
    >
      <p className="copyable">
        {forAttachments
          ? t('Les pièces jointes de « {name} » sont protégées par un mot de passe.', { name })
          : t('« {name} » est protégé par un mot de passe.', { name })}
      </p>
      <Field label={t('Mot de passe')} error={retry ? t('Mot de passe incorrect.') : null}>
        <input
          autoFocus
          type="password"
          autoComplete="off"
          aria-invalid={retry}
          value={password}
          onChange={event => setPassword(event.target.value)}
        />
      </Field>
    </Dialog>
  );
}
