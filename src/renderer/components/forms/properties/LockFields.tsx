/*
 * Edits which fields a signature locks once it is given. The select sets the action and the ticks
 * set the names, and both together go up as one `FieldLock`, or as null when nothing is to be
 * locked. The ticks show only for the two actions that need names.
 */
import type { FieldLock } from '../../../../core/forms/fields/formField';
import { t } from '../../../i18n';
import { optionsOf, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { FieldTicks } from './FieldTicks';

/**
 * The null of the first entry is itself what `onChange` hands up, so "no field" needs no
 * translation.
 */
const LOCKS = [
  { value: null, label: t('aucun champ') },
  ...optionsOf<FieldLock['action']>({
    All: t('tous les champs du formulaire'),
    Include: t('seulement ces champs'),
    Exclude: t('tous les champs sauf ceux-ci'),
  }),
];

interface LockFieldsProps {
  lock: FieldLock | null | undefined;
  fieldNames: readonly string[];
  onChange(lock: FieldLock | null): void;
}

/** What a signature locks. */
export function LockFields({ lock, fieldNames, onChange }: LockFieldsProps) {
  // The names are carried along when the action changes: from Include over All to Exclude, the
  // same ones are still ticked. Choosing null drops them with the lock.
  const { action = null, fields = [] } = lock ?? {};
  return (
    <Section icon="lock" title={t('Une fois signé')}>
      <Select
        label={t('Verrouiller')}
        value={action}
        options={LOCKS}
        onChange={action => onChange(action && { action, fields })}
      />
      {action && action !== 'All' && (
        <FieldTicks
          label={t('Verrouiller')}
          names={fieldNames}
          chosen={fields}
          onChange={fields => onChange({ action, fields })}
        />
      )}
      <p className="hint">
        {t(
          'Les champs verrouillés passent en lecture seule dès la signature ; les modifier ensuite rendrait la signature invalide.',
        )}
      </p>
    </Section>
  );
}
