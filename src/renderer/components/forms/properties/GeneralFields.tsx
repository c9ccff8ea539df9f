/*
 * Draws the properties that a field has whatever its kind, such as its name, tooltip and
 * visibility. It keeps no state: the values come from `field`, and each edit goes up through
 * `onChange` as a patch with the one property that changed. Judging the name and finding a free
 * one is left to the parent, which hands both results in beside the field.
 */
import type { FormField, Visibility } from '../../../../core/forms/fields/formField';
import type { PropertyChanges } from '../../../../core/forms/fields/withProperties';
import { t, ts } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { selectOnEntry } from '../../kit/keys/focus';

const VISIBILITY_LABELS = optionsOf<Visibility>({
  visible: t('Visible et imprimé'),
  noPrint: t('Visible, non imprimé'),
  printOnly: t('Imprimé seulement (caché à l’écran)'),
  hidden: t('Masqué'),
});

interface GeneralFieldsProps {
  field: FormField;
  /**
   * Gets just the changed keys, not a whole field.
   */
  onChange(changes: PropertyChanges): void;
  /** What speaks against the name, and one that is free. */
  nameTrouble: string | undefined;
  /**
   * Clicking its button sends this name up just like a typed one. Without it there is no button.
   */
  freeName: string | undefined;
  /**
   * Undefined where copying is not offered: the button is then left out.
   */
  onCopy: (() => void) | undefined;
}

export function GeneralFields({ field, onChange, nameTrouble, freeName, onCopy }: GeneralFieldsProps) {
  // Properties may be absent, and the defaults keep the inputs controlled: React would take an
  // undefined `value` for an uncontrolled input. An absent visibility means visible, which is why
  // choosing "visible" below sends undefined rather than the word.
  const { kind, name, tooltip = '', required = false, readOnly = false, visibility = 'visible' } = field;
  return (
    <Section icon="form" title={t('Général')}>
      <Field
        label={kind === 'radio' ? t('Nom du groupe (les boutons d’un même groupe s’excluent)') : t('Nom du champ')}
        error={nameTrouble}
      >
        <input
          // biome-ignore lint/a11y/noAutofocus: a new field mostly needs nothing but its name
          autoFocus
          aria-invalid={!!nameTrouble}
          value={name}
          onFocus={selectOnEntry}
          onChange={event => onChange({ name: event.target.value })}
        />
      </Field>
      {freeName && (
        <Button onClick={() => onChange({ name: freeName })}>{t('Utiliser « {name} »', { name: freeName })}</Button>
      )}
      <Field label={t('Info-bulle (texte au survol, lu par les lecteurs d’écran)')}>
        <input
          placeholder={t('ex. Nom de famille du demandeur')}
          value={tooltip}
          onChange={event => onChange({ tooltip: event.target.value })}
        />
      </Field>
      <Row>
        <Checkbox label={t('Obligatoire')} checked={required} onChange={required => onChange({ required })} />
        {kind !== 'signature' && (
          <Checkbox label={t('Lecture seule')} checked={readOnly} onChange={readOnly => onChange({ readOnly })} />
        )}
      </Row>
      <Select
        label={ts('Affichage', 'Affichage (d’un champ)')}
        value={visibility}
        options={VISIBILITY_LABELS}
        onChange={chosen => onChange({ visibility: chosen === 'visible' ? undefined : chosen })}
      />
      {onCopy && (
        <Button
          title={t('Le même champ (même nom, même valeur) sur toutes les autres pages, au même endroit')}
          onClick={onCopy}
        >
          {t('Copier sur chaque page')}
        </Button>
      )}
    </Section>
  );
}
