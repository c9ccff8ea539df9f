import type { SettingsCheck } from '../../../core/protectionSettings/format';
import { t } from '../../i18n';

/** Who vouches for a settings file. */
export function signatureText({ signature }: SettingsCheck): string {
  if (!signature) return t('fichier non signé');
  const { name, valid, approved } = signature;
  if (!valid) return t('signature NON VALABLE (fichier modifié ou signature abîmée) — {name}', { name });
  return approved
    ? t('signé par {name} (identité approuvée)', { name })
    : t('signé par {name}, identité NON approuvée sur ce poste', { name });
}
