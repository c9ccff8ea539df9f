/*
 * Edits what holds for the recipients together: the common permissions, the encrypted parts and
 * the algorithm. The parent owns the settings, and each control sends it just the part that
 * changed. A warning appears when the common permissions restrict something and nobody has all
 * rights of his own, since then nobody could lift the limits later.
 */
import type { Permissions } from '../../../../core/pdf/encryption/permissions';
import { ALGORITHM_LABELS } from '../../../../core/protection/plans/labels';
import type { Scope } from '../../../../core/protection/security';
import { t } from '../../../i18n';
import { Field, optionsOf, Select } from '../../kit/controls/fields';
import { PermissionChecks } from '../PermissionChecks';
import { restricts, SCOPE_LABELS } from './describe';

export interface PeopleSettings {
  /** Of those who have none of their own. */
  permissions: Permissions;
  algorithm: 'AES-256' | 'AES-128';
  scope: Scope;
}

interface SettingsStepProps {
  settings: PeopleSettings;
  /** Nobody has all rights by his own. */
  bindsAll: boolean;
  /**
   * Gets a partial object, such as { scope } alone, which the parent must merge into the settings;
   * taken as the whole, it would lose the others.
   */
  onChange(change: Partial<PeopleSettings>): void;
}

/**
 * The const assertion keeps the two values as literal types, so that a choice fits the algorithm
 * of PeopleSettings. The labels are translated once, when the module loads.
 */
const ALGORITHMS = (['AES-256', 'AES-128'] as const).map(value => ({ value, label: t(ALGORITHM_LABELS[value]) }));

export function SettingsStep({ settings, bindsAll, onChange }: SettingsStepProps) {
  const { permissions, algorithm, scope } = settings;
  return (
    <>
      <p className="hint">{t('Droits des destinataires qui n’ont pas de droits propres :')}</p>
      <PermissionChecks value={permissions} onChange={permissions => onChange({ permissions })} />
      {bindsAll && restricts(permissions) && (
        <p className="trouble" role="status">
          {t(
            'Ces limites vaudront aussi pour vous : une fois le document fermé, personne ne pourra plus les lever ni retirer la protection. Pour garder tous les droits, ajoutez votre certificat à l’étape 1.',
          )}
        </p>
      )}
      <Field label={t('Parties chiffrées')}>
        <Select value={scope} options={optionsOf(SCOPE_LABELS)} onChange={scope => onChange({ scope })} />
      </Field>
      <Field label={t('Algorithme')}>
        <Select value={algorithm} options={ALGORITHMS} onChange={algorithm => onChange({ algorithm })} />
      </Field>
    </>
  );
}
