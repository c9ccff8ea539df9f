/*
 * Shows the facts read from the document as a plain list, then fields to edit its texts, language,
 * reading direction and two reader settings. Values come in through `info`, and an edit leaves
 * through `onChange` as a partial change with just the edited key, which the caller merges into
 * its draft. The sole state held here is whether a language code is being typed. That state
 * decides between the list of languages and a free text field.
 */
import { useState } from 'react';
import type { DocumentInfo } from '../../../core/document/extras';
import { t } from '../../i18n';
import { Checkbox, Field, Row, Select } from '../kit/controls/fields';
import { Heading } from '../kit/dialogs/Section';
import { shownDate } from '../kit/shownDate';
import type { DocumentFacts } from './documentFacts';
import { LANGUAGES } from './documentLanguages';

interface DescriptionTabProps {
  info: DocumentInfo;
  facts: DocumentFacts | null;
  fileName: string;
  pageCount: number;
  onChange(change: Partial<DocumentInfo>): void;
}

/**
 * An inner array becomes one row. `key` is both the React key and the member of `info` that the
 * input edits, so `as const` has to keep it a literal. Whatever stands beside `key` and `label` is
 * spread onto the input as its props.
 */
const TEXT_FIELDS = [
  [
    { key: 'title', label: t('Titre'), placeholder: t('Par défaut : le nom du fichier'), spellCheck: true },
    { key: 'author', label: t('Auteur') },
  ],
  [
    { key: 'subject', label: t('Objet'), spellCheck: true },
    { key: 'keywords', label: t('Mots-clés'), placeholder: t('Séparés par des virgules'), spellCheck: true },
  ],
] as const;

/**
 * Left to right is held as undefined, so choosing it takes 'R2L' away instead of storing a second
 * value.
 */
const DIRECTIONS = [
  { value: undefined, label: t('De gauche à droite') },
  { value: 'R2L', label: t('De droite à gauche (arabe, hébreu)') },
] as const;

export function DescriptionTab({ info, facts, fileName, pageCount, onChange }: DescriptionTabProps) {
  // The rows stand from the first render, while `facts` is still null: a missing or empty fact
  // becomes a dash below, and the file name and page count are known without the facts. With 3
  // pages, the page row reads "3" at first, then "3 — " followed by the sizes.
  const rows = [
    [t('Fichier'), facts?.location ?? fileName],
    [t('Taille du fichier'), facts?.fileSize],
    [t('Pages'), facts?.pageSizes ? `${pageCount} — ${facts.pageSizes}` : pageCount],
    [t('Version PDF'), facts?.version],
    [t('Créé le'), shownDate(facts?.created, 'long')],
    [t('Modifié le'), shownDate(facts?.modified, 'long')],
    [t('Application'), facts?.creator],
    [t('Producteur'), facts?.producer],
  ];
  return (
    <>
      <dl className="facts">
        {rows.map(([term, fact]) => (
          <div key={term}>
            <dt>{term}</dt>
            <dd className="copyable">{fact || '—'}</dd>
          </div>
        ))}
      </dl>
      {TEXT_FIELDS.map(line => (
        <Row key={line[0].key}>
          {line.map(({ key, label, ...rest }) => (
            <Field key={key} label={label}>
              <input value={info[key]} onChange={({ target }) => onChange({ [key]: target.value })} {...rest} />
            </Field>
          ))}
        </Row>
      ))}
      <Heading icon="person">{t('Accessibilité')}</Heading>
      <Row>
        <LanguageFields language={info.language} onChange={language => onChange({ language })} />
        <Field label={t('Sens de lecture')}>
          <Select value={info.direction} options={DIRECTIONS} onChange={direction => onChange({ direction })} />
        </Field>
      </Row>
      <Checkbox
        label={t('Afficher le titre dans la barre de titre des lecteurs PDF (au lieu du nom du fichier)')}
        checked={!!info.displayTitle}
        onChange={on => onChange({ displayTitle: on || undefined })}
      />
      <Checkbox
        label={t('À l’impression, choisir le bac de papier selon le format des pages')}
        checked={!!info.pickTray}
        onChange={on => onChange({ pickTray: on || undefined })}
      />
    </>
  );
}

interface LanguageFieldsProps {
  language: string | undefined;
  onChange(language: string): void;
}

/**
 * Defined outside the component so that it stays the same function between renders: React would
 * call a new ref function after each render and take the focus again. React also calls it with
 * null when the field goes, hence the `?.`.
 */
const takeFocus = (field: HTMLElement | null) => field?.focus();

/** Codes in the list are the beginnings of others, as "br" is of "br-FR": the field stays as long as one types into it. */
function LanguageFields({ language = '', onChange }: LanguageFieldsProps) {
  // Set by choosing the "other" entry or by focus in the code field; cleared by leaving that field
  // or by choosing a listed language.
  const [isTyped, setTyped] = useState(false);
  // "fr-CA" is not listed, so its field shows even when nobody types. On the way to "br-FR" the
  // text is "br" for a moment, which is listed: without `isTyped` the field would vanish under the
  // cursor.
  const isOther = isTyped || !LANGUAGES.some(({ value }) => value === language);
  return (
    <>
      <Field label={t('Langue du document')}>
        <Select
          value={isOther ? null : language}
          options={[...LANGUAGES, { value: null, label: t('Autre (code de langue)') }]}
          onChange={chosen => {
            // Null is the "other" entry. Setting this state mounts the code field with `takeFocus`
            // as its ref, so typing can start at once.
            setTyped(chosen === null);
            // An empty string is a real choice here (no language), so `??` lets it through. Null
            // keeps the present code as a starting point: "de-DE" stays "de-DE", and no language
            // becomes "fr", which is not in the list and so keeps the field open after it is left.
            onChange(chosen ?? (language || 'fr'));
          }}
        />
      </Field>
      {isOther && (
        <Field label={t('Code de langue')}>
          <input
            ref={isTyped ? takeFocus : undefined}
            value={language}
            placeholder={t('ex. fr-FR, en-GB, de-DE')}
            onChange={({ target }) => onChange(target.value.trim())}
            onFocus={() => setTyped(true)}
            onBlur={() => setTyped(false)}
          />
        </Field>
      )}
    </>
  );
}
