/*
 * Shows the options that depend on the kind of a field. `OptionFields` picks the parts for the
 * kind and passes its own props on to them unchanged; text fields and lists share the one for the
 * text size. None of the parts holds state: they read `field` and send up patches. The typed lines
 * of a list are the exception, as they travel beside the field through `choices` and `onChoices`.
 */
import { isListKind } from '../../../../core/forms/fieldKinds';
import { choiceLines, readChoices } from '../../../../core/forms/fields/choiceLines';
import type { KeptParts } from '../../../../core/forms/fields/fieldDetails';
import type { CheckStyle, FieldFeatures, FormField } from '../../../../core/forms/fields/formField';
import type { PropertyChanges } from '../../../../core/forms/fields/withProperties';
import { t } from '../../../i18n';
import { Checkbox, Field, type Option, optionsOf, Row, Select } from '../../kit/controls/fields';
import { pointOptions } from '../../kit/controls/listOptions';
import { NumberField } from '../../kit/controls/NumberField';
import { Section } from '../../kit/dialogs/Section';

const CHECK_STYLES = optionsOf<CheckStyle>({
  check: t('Coche'),
  cross: t('Croix'),
  circle: t('Rond'),
  star: t('Étoile'),
  diamond: t('Losange'),
  square: t('Carré'),
});

const ALIGNMENTS = optionsOf<NonNullable<FieldFeatures['align']>>({
  left: t('à gauche'),
  center: t('centré'),
  right: t('à droite'),
});

const SIZES = [8, 9, 10, 11, 12, 14, 16];
/**
 * The highest limit offered, unless the file itself has a higher one: a field read with 800 may go
 * up to 800.
 */
const MOST_LETTERS = 500;

export interface OptionFieldsProps {
  field: FormField;
  /**
   * What the file has and the editor keeps as it is. Here it matters for the look of the check
   * mark.
   */
  kept: KeptParts;
  onChange(changes: PropertyChanges): void;
  /** The lines of the list's choices, as they are typed. */
  choices: string | undefined;
  /**
   * Gets the raw text at each keystroke, just before `onChange` gets the choices read from it.
   */
  onChoices(lines: string): void;
}

/** What belongs to the kind of a field. */
export function OptionFields(props: OptionFieldsProps) {
  const { kind } = props.field;
  // Kinds that show text, and so have a text size.
  const isTyped = kind === 'text' || isListKind(kind);
  return (
    <Section icon="gear" title={t('Options')}>
      {kind === 'radio' && <RadioOptions {...props} />}
      {kind === 'checkbox' && <BoxOptions {...props} />}
      {isListKind(kind) && <ListOptions {...props} />}
      {kind === 'text' && <TextOptions {...props} />}
      {isTyped && <TextSize {...props} />}
    </Section>
  );
}

/**
 * Buttons of one group share their name, so this value is what tells them apart.
 */
const RadioOptions = ({ field: { exportValue = '' }, onChange }: OptionFieldsProps) => (
  <Field label={t('Valeur de ce bouton')}>
    <input value={exportValue} onChange={event => onChange({ exportValue: event.target.value })} />
  </Field>
);

function BoxOptions({ field, kept, onChange }: OptionFieldsProps) {
  const { defaultValue, checkStyle, exportValue } = field;
  // When the file brings its own mark, undefined stands for keeping it and gets an entry of its
  // own. The select then shows that entry until a style is chosen. Without such a mark, undefined
  // shows as "check", and there is nothing to go back to.
  const styles: Option<CheckStyle | undefined>[] = kept.checkStyle
    ? [{ value: undefined, label: t('Celle du fichier (gardée)') }, ...CHECK_STYLES]
    : CHECK_STYLES;
  return (
    <>
      <Checkbox
        label={t('Cochée par défaut')}
        checked={!!defaultValue}
        onChange={on => onChange({ defaultValue: on ? 'checked' : undefined })}
      />
      <Select
        label={t('Coche')}
        value={checkStyle ?? (kept.checkStyle ? undefined : 'check')}
        options={styles}
        onChange={checkStyle => onChange({ checkStyle })}
      />
      <Field label={t('Valeur d’exportation')}>
        <input
          title={t('Valeur enregistrée dans les données du formulaire quand la case est cochée.')}
          placeholder="Yes"
          value={exportValue ?? 'Yes'}
          onChange={event => onChange({ exportValue: event.target.value })}
        />
      </Field>
    </>
  );
}

function ListOptions({ field, onChange, choices, onChoices }: OptionFieldsProps) {
  // `defaultValue` gets no default, since undefined is the value of the entry for no choice.
  const { kind, options = [], editable = false, multiSelect = false, defaultValue } = field;
  return (
    <>
      <Field
        label={t('Choix proposés (un par ligne ; « texte affiché = valeur » pour une valeur d’exportation différente)')}
      >
        <textarea
          rows={5}
          value={choices ?? choiceLines(field)}
          onChange={event => {
            // The text is kept as typed, beside the choices read from it. If the box were filled
            // from the parsed choices again at each key, a line that is only half written could
            // change under the cursor. `choiceLines` serves only until there is typed text.
            onChoices(event.target.value);
            onChange(readChoices(event.target.value));
          }}
        />
      </Field>
      {kind === 'dropdown' ? (
        <Checkbox
          label={t('Saisie libre permise')}
          title={t("L'utilisateur peut aussi écrire une réponse absente de la liste.")}
          checked={editable}
          onChange={editable => onChange({ editable })}
        />
      ) : (
        <Checkbox
          label={t('Plusieurs choix possibles')}
          checked={multiSelect}
          onChange={multiSelect => onChange({ multiSelect })}
        />
      )}
      <Select
        label={t('Choix par défaut')}
        value={defaultValue}
        options={[{ value: undefined, label: t('(aucun)') }, ...options.map(text => ({ value: text, label: text }))]}
        onChange={defaultValue => onChange({ defaultValue })}
      />
    </>
  );
}

function TextOptions({ field, onChange }: OptionFieldsProps) {
  // A limit of 0 stands for none, and left for an absent alignment; choosing left therefore sends
  // undefined.
  const { defaultValue = '', multiline = false, password = false, align = 'left', maxLength = 0 } = field;
  const { comb = false, doNotScroll = false, richText = false } = field;
  // Cells need a limit to be counted by, a single line and readable text. With a limit of 6 on a
  // plain line the box can be ticked; with 0 it is shown unticked and disabled, whatever `comb`
  // says. Ticking several lines or password clears `comb` in the same patch, so the cells do not
  // come back by themselves when that box is unticked.
  const inCells = maxLength > 0 && !multiline && !password;
  return (
    <>
      <Field label={t('Valeur par défaut (rétablie par « Réinitialiser le formulaire »)')}>
        <input value={defaultValue} onChange={event => onChange({ defaultValue: event.target.value })} />
      </Field>
      <Row>
        <Checkbox
          label={t('Plusieurs lignes')}
          checked={multiline}
          onChange={multiline => onChange({ multiline, ...(multiline && { comb: undefined }) })}
        />
        <Checkbox
          label={t('Mot de passe (saisie masquée)')}
          checked={password}
          onChange={password => onChange({ password, ...(password && { comb: undefined }) })}
        />
      </Row>
      <Select
        label={t('Alignement')}
        value={align}
        options={ALIGNMENTS}
        onChange={align => onChange({ align: align === 'left' ? undefined : align })}
      />
      <Row>
        <label>
          {t('Limite de caractères')}
          <NumberField
            size={4}
            min={0}
            max={Math.max(MOST_LETTERS, field.read?.maxLength ?? 0)}
            value={maxLength}
            onChange={maxLength => onChange({ maxLength })}
          />
        </label>
        <Checkbox
          label={t('Cases séparées')}
          title={t('Un caractère par case, autant de cases que la limite (code, numéro de dossier…).')}
          checked={comb && inCells}
          disabled={!inCells}
          onChange={comb => onChange({ comb })}
        />
      </Row>
      <Checkbox
        label={t('Ne pas faire défiler (le texte ne dépasse pas le cadre)')}
        checked={doNotScroll}
        onChange={doNotScroll => onChange({ doNotScroll })}
      />
      <Checkbox label={t('Texte enrichi permis')} checked={richText} onChange={richText => onChange({ richText })} />
    </>
  );
}

/**
 * Undefined is the automatic size. `pointOptions` also gets the present size, and 8, which is in
 * the list anyway, when there is none.
 */
const TextSize = ({ field: { fontSize }, onChange }: OptionFieldsProps) => (
  <Select
    label={t('Taille du texte')}
    value={fontSize}
    options={[{ value: undefined, label: t('automatique') }, ...pointOptions(SIZES, fontSize ?? 8)]}
    onChange={fontSize => onChange({ fontSize })}
  />
);
