import { type ReactNode, useRef, useState } from 'react';
import type { Pages } from '../../../core/document/pageList';
import {
  ACTION_LABELS,
  type FormAction,
  isFormAction,
  NAMED_LABELS,
  type SubmitFormat,
} from '../../../core/forms/actions/formAction';
import { t } from '../../i18n';
import { Checkbox, Field, optionsOf, RadioGroup, Row, Select } from '../kit/controls/fields';
import { translated } from '../kit/controls/listOptions';
import { NumberField } from '../kit/controls/NumberField';
import { Proposals } from '../kit/controls/Proposals';
import { PROPOSING } from '../kit/keys/focus';

const blankAction = (kind: FormAction['kind'], pages: Pages): FormAction =>
  (
    ({
      none: { kind: 'none' },
      reset: { kind: 'reset', fields: [] },
      submit: { kind: 'submit', url: 'mailto:', format: 'pdf', fields: [], includeEmpty: true },
      import: { kind: 'import', file: '' },
      showHide: { kind: 'showHide', fields: [], hide: true },
      goto: { kind: 'goto', pageId: pages[0]?.id ?? null },
      url: { kind: 'url', url: 'https://' },
      named: { kind: 'named', name: 'Print' },
    }) as const
  )[kind];

const KINDS = translated(ACTION_LABELS);
const FORM_KINDS = KINDS.filter(({ value }) => isFormAction({ kind: value }));
const COMMANDS = translated(NAMED_LABELS);

const FORMATS = optionsOf<SubmitFormat>({
  xfdf: t('Données XFDF'),
  fdf: t('Données FDF'),
  html: t('Formulaire web (HTML)'),
  pdf: t('Le PDF rempli'),
});

interface ButtonActionFieldsProps {
  label?: string;
  /** Undefined while there is one that can't be shown: the list is then empty, and a choice replaces it. */
  action: FormAction | undefined;
  onAction(action: FormAction): void;
  /** Proposed where fields are to be named. */
  fieldNames: readonly string[];
  /** Of the document: all kinds of actions can then be chosen, and not only those that act on the form. */
  pages?: Pages;
  disabled?: boolean;
  /** What is wrong with its address. */
  trouble?: string | undefined;
}

/** What a click does, or the opening of a page. */
export function ButtonActionFields(props: ButtonActionFieldsProps) {
  const { label = t('Action'), action, onAction, fieldNames, pages, disabled, trouble } = props;
  return (
    <fieldset className="unframed" disabled={disabled}>
      <Select
        label={label}
        value={action?.kind}
        options={pages ? KINDS : FORM_KINDS}
        onChange={kind => kind && onAction(blankAction(kind, pages ?? []))}
      />
      {action && fieldsOf(action, onAction, fieldNames, pages ?? [], trouble)}
    </fieldset>
  );
}

function fieldsOf(
  action: FormAction,
  onAction: (action: FormAction) => void,
  names: readonly string[],
  pages: Pages,
  trouble: string | undefined,
): ReactNode {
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
          <Field label={t('Adresse d’envoi (mailto:adresse e-mail ou https://…)')} error={trouble}>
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
    case 'goto': {
      const rank = pages.findIndex(({ id }) => id === action.pageId) + 1;
      return (
        <Row>
          <label>
            {t('Page')}
            <NumberField
              value={rank || (action.pageNumber ?? 1)}
              min={1}
              max={pages.length}
              onChange={number => onAction({ kind: 'goto', pageId: pages[number - 1]?.id ?? null })}
            />
          </label>
          {t('sur {n}', { n: pages.length })}
        </Row>
      );
    }
    case 'url':
      return (
        <Field label={t('Adresse web')} error={trouble}>
          <input value={action.url} onChange={event => onAction({ ...action, url: event.target.value })} />
        </Field>
      );
    case 'named':
      return (
        <Select
          label={t('Commande')}
          value={action.name}
          options={COMMANDS}
          onChange={name => onAction({ kind: 'named', name })}
        />
      );
    case 'none':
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
  const field = useRef<HTMLInputElement>(null);
  function write(typed: string) {
    setText(typed);
    onChange(
      typed
        .split(/[,;\n]/)
        .map(name => name.trim())
        .filter(Boolean),
    );
  }
  function find(typed: string, all: boolean) {
    const before = /^.*[,;]\s*/.exec(typed)?.[0] ?? '';
    const wanted = all ? '' : typed.slice(before.length).toLowerCase();
    return names.filter(name => name.toLowerCase().includes(wanted)).map(name => before + name);
  }
  return (
    <Field label={label}>
      <input
        {...PROPOSING}
        ref={field}
        placeholder={t('nom, ville, …')}
        value={text}
        onChange={event => write(event.target.value)}
      />
      <Proposals field={field} text={text} write={write} entries={find} />
    </Field>
  );
}
