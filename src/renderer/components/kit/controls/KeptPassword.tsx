import { t } from '../../../i18n';
import { Button } from './Button';

interface KeptPasswordProps {
  label: string;
  onReplace(): void;
}

/** Stands for a password that the page may not know. It can only be replaced as a whole. */
export const KeptPassword = ({ label, onReplace }: KeptPasswordProps) => (
  <>
    <input type="password" autoComplete="off" aria-label={label} readOnly value="········" />
    <Button onClick={onReplace}>{t('Changer le mot de passe…')}</Button>
  </>
);
