import type { ReactNode } from 'react';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { FieldGroup } from '../../kit/controls/fields';

interface FolderFieldProps {
  label: string;
  /** For screen readers. */
  name?: string;
  placeholder: string;
  folder: string;
  onPick(): unknown;
  children?: ReactNode;
}

/** The folder is chosen, never typed: so the user agrees to what is written there. */
export const FolderField = ({ label, name = label, placeholder, folder, onPick, children }: FolderFieldProps) => (
  <FieldGroup label={label}>
    <input
      className="review-folder"
      readOnly
      aria-label={name}
      placeholder={placeholder}
      value={folder}
      title={folder}
    />
    <Button onClick={onPick}>{t('Choisir…')}</Button>
    {children}
  </FieldGroup>
);
