import { type ReactNode, useId, useState } from 'react';
import {
  ACTION_LABELS,
  type FormAction,
  isFormAction,
  type SubmitFormat,
} from '../../../../core/forms/actions/formAction';
import { t } from '../../../i18n';
import { Checkbox, Field, optionsOf, RadioGroup, Select } from '../../kit/fields';

/** Those that act on the form. */
const BLANK = {
  reset: { kind: 'reset', fields: [] },
  submit: { kind: 'submit', url: 'mailto:', format: 'pdf', fields: [], includeEmpty: true },
  import: { kind: 'import', file: '' },
  showHide: { kind: 'showHide', fields: [], hide: true },
} as const satisfies { readonly [Kind in FormAction['kind']]?: FormAction };

const KINDS = (Object.keys(BLANK) as (keyof typeof BLANK)[]).map(value => ({ value, label: t(ACTION_LABELS[value]) }));

const FORMATS = optionsOf<SubmitFormat>({
  xfdf: t('Données XFDF'),
  fdf: t('Données FDF'),
  html: t('Formulaire web (HTML)'),
  pdf: t('Le PDF rempli'),
});

interface ButtonActionFieldsProps {
  action: FormAction;
  onAction(action: FormAction): void;
  /** Proposed where fields are to be named. */
  fieldNames: readonly string[];
  disabled?: boolean;
}

/** What a click does to the form. */
export function ButtonActionFields({ action, onAction, fieldNames, disabled }: ButtonActionFieldsProps) {
  const kind = isFormAction(action) ? (action.kind as keyof typeof BLANK) : 'showHide';
  return (
    <fieldset className="unframed" disabled={disabled}>
      <Select label={t('Action')} value={kind} options={KINDS} onChange={next => onAction(BLANK[next])} />
      {fieldsOf(action, onAction, fieldNames)}
    </fieldset>
  );
}

function fieldsOf(action: FormAction, onAction: (action: FormAction) => void, names: readonly string[]): ReactNode {
  switch (action.kind) {
    case 'reset':
      return (
        <FieldList
          key={action.kind}
          label={t('Champs à réinitialiser (vide : tout le formulaire)')}
          value={action.fields}
          names={names}
          onChange={fields => onAction({ ...action, fields })}
        />
      );
    case 'submit':
      return (
        <>
          <Field label={t('Adresse d’envoi (mailto:adresse e-mail ou https://…)')}>
            <input value={action.url} onChange={event => onAction({ ...action, url: event.target.value })} />
          </Field>
          <Select
            label={t('Ce qui est envoyé')}
            value={action.format}
            options={FORMATS}
            onChange={format => onAction({ ...action, format })}
          />
          <FieldList
            label={t('Champs envoyés (vide : tous)')}
            value={action.fields}
            names={names}
            onChange={fields => onAction({ ...action, fields })}
          />
          <Checkbox
            label={t('Envoyer aussi les champs vides')}
            checked={action.includeEmpty}
            onChange={includeEmpty => onAction({ ...action, includeEmpty })}
          />
          <p className="hint">
            {t('Par e-mail, le formulaire rempli part en pièce jointe avec la messagerie du poste.')}
          </p>
        </>
      );
    case 'import':
      return (
        <Field label={t('Fichier de données proposé (FDF, XFDF ; vide : à choisir au clic)')}>
          <input value={action.file} onChange={event => onAction({ ...action, file: event.target.value })} />
        </Field>
      );
    case 'showHide':
      return (
        <>
          <FieldList
            key={action.kind}
            label={t('Champs concernés')}
            value={action.fields}
            names={names}
            onChange={fields => onAction({ ...action, fields })}
          />
          <RadioGroup
            label={t('Champs concernés')}
            value={action.hide}
            options={[
              { value: true, label: t('Masquer') },
              { value: false, label: t('Afficher') },
            ]}
            onChange={hide => onAction({ ...action, hide })}
          />
        </>
      );
    default:
      return null;
  }
}

interface FieldListProps {
  label: string;
  value: readonly string[];
  names: readonly string[];
  onChange(names: string[]): void;
}

/** Names with commas between them. What is typed stays as it is. */
function FieldList({ label, value, names, onChange }: FieldListProps) {
  const [text, setText] = useState(value.join(', '));
  const proposals = useId();
  const before = /^.*[,;]\s*/.exec(text)?.[0] ?? '';
  function type(typed: string) {
    setText(typed);
    onChange(
      typed
        .split(/[,;\n]/)
        .map(name => name.trim())
        .filter(Boolean),
    );
  }
  return (
    <Field label={label}>
      <input
        list={proposals}
        placeholder={t('nom, ville, …')}
        value={text}
        onChange={event => type(event.target.value)}
      />
      <datalist id={proposals}>
        {names.map(name => (
          <option key={name} value={before + name} />
        ))}
      </datalist>
    </Field>
  );
}
