/*
 * Draws the controls for a portfolio's layout and turns each use of them into a whole new layout.
 * The columns, the form for a new column and the sort levels compute the next layout from the one
 * in their props and pass it to the same `onChange`, so the caller must hand the result back for
 * the controls to move. The only state kept here is the kind and title of a column that is not
 * added yet.
 */
import './PortfolioLayoutEditor.css';
import { useState } from 'react';
import {
  addField,
  missingFields,
  showFirst,
  sortAt,
  swapFields,
  withFields,
} from '../../../../core/attachments/editLayout';
import {
  type FieldKind,
  type PortfolioField,
  type PortfolioLayout,
  standardLabel,
} from '../../../../core/attachments/portfolio';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';

/** A file that can be shown first. */
export interface FileChoice {
  /** Its `attachmentId`. */
  id: string;
  label: string;
}

export interface PortfolioLayoutEditorProps {
  layout: PortfolioLayout;
  files: readonly FileChoice[];
  /** Each change, at once. */
  onChange(layout: PortfolioLayout): void;
}

/**
 * A layout may have no view. The select then shows `details`, and nothing is written to the layout
 * until the user picks.
 */
const VIEWS = optionsOf<NonNullable<PortfolioLayout['view']>>({
  details: t('liste des fichiers (détails)'),
  tile: t('vignettes des fichiers'),
  hidden: t('document seul (liste masquée)'),
});

const CUSTOM_KINDS = { text: t('texte'), date: t('date'), number: t('nombre') };
/**
 * `null` is the kind while nothing is chosen to add. A kind that passes can be used as an index
 * into `CUSTOM_KINDS`.
 */
const isCustom = (kind: FieldKind | null): kind is keyof typeof CUSTOM_KINDS => !!kind && kind in CUSTOM_KINDS;

const DIRECTIONS = [
  { value: true, label: t('croissant') },
  { value: false, label: t('décroissant') },
];

export function PortfolioLayoutEditor({ layout, files, onChange }: PortfolioLayoutEditorProps) {
  const { fields, sort } = layout;
  // Two files may be at one place.
  const places = new Map(files.map(({ id, label }) => [id, label]));
  // `undefined` stands for no initial file. The map above holds one entry for each id, so two
  // files at one place give one option, with the label of the later file.
  const firstFiles = [
    { value: undefined, label: t('la page de couverture') },
    ...Array.from(places, ([value, label]) => ({ value, label })),
  ];
  return (
    <>
      <Field label={t('À l’ouverture')}>
        <Select value={layout.view ?? 'details'} options={VIEWS} onChange={view => onChange({ ...layout, view })} />
      </Field>
      <Field label={t('Document montré en premier')}>
        <Select
          value={layout.initial}
          options={firstFiles}
          onChange={initial => onChange(showFirst(layout, initial))}
        />
      </Field>
      <Heading icon="layout">{t('Colonnes')}</Heading>
      {fields.length ? (
        <ul className="portfolio-columns">
          {fields.map((field, at) => (
            <Column key={field.key} layout={layout} field={field} at={at} onChange={onChange} />
          ))}
        </ul>
      ) : (
        <p className="hint">{t('Ce porte-documents ne précise pas ses colonnes : ajoutez-en pour les choisir.')}</p>
      )}
      <NewColumn layout={layout} onChange={onChange} />
      <Row>
        {t('Trier par')}
        <SortLevel
          layout={layout}
          level={0}
          label={t('Trier par')}
          none={t('(ordre du fichier)')}
          onChange={onChange}
        />
        {sort.length > 0 && (
          <>
            {t('puis par')}
            <SortLevel layout={layout} level={1} label={t('Puis par')} none={t('(rien)')} onChange={onChange} />
          </>
        )}
      </Row>
    </>
  );
}

type PartProps = Omit<PortfolioLayoutEditorProps, 'files'>;

/**
 * `at` is the index of `field` in `layout.fields`. The edits go by that index, so both must come
 * from the same layout.
 */
function Column({ layout, field, at, onChange }: PartProps & { field: PortfolioField; at: number }) {
  const { fields } = layout;
  const { kind, label, shown } = field;
  // Replaces one entry in a copy of the array: with `at` 1 of three columns, the first and third
  // stay the same objects. The field's `key` is kept, which is also the React key of the row, so
  // the title's input keeps its focus while it is typed in.
  const change = (changed: Partial<PortfolioField>) =>
    onChange(withFields(layout, fields.with(at, { ...field, ...changed })));
  // A column that is the only one shown can't be unticked, while hidden ones can still be ticked.
  // The column of kind `name` can be hidden or moved but not removed. The arrows are disabled at
  // the two ends, so `at - 1` and `at + 1` are indexes of real columns.
  return (
    <li>
      <input
        type="checkbox"
        aria-label={t('Afficher la colonne {label}', { label })}
        title={t('Afficher la colonne {label}', { label })}
        checked={shown}
        disabled={shown && fields.filter(({ shown }) => shown).length === 1}
        onChange={event => change({ shown: event.target.checked })}
      />
      <input
        aria-label={t('Titre de la colonne')}
        value={label}
        onChange={event => change({ label: event.target.value })}
      />
      <span className="hint">{isCustom(kind) ? CUSTOM_KINDS[kind] : standardLabel(kind)}</span>
      <IconButton
        icon="chevronUp"
        label={t('Monter')}
        disabled={at === 0}
        onClick={() => onChange(swapFields(layout, at, at - 1))}
      />
      <IconButton
        icon="chevronDown"
        label={t('Descendre')}
        disabled={at === fields.length - 1}
        onClick={() => onChange(swapFields(layout, at, at + 1))}
      />
      <IconButton
        icon="delete"
        label={t('Retirer la colonne')}
        disabled={kind === 'name'}
        onClick={() => onChange(withFields(layout, fields.toSpliced(at, 1)))}
      />
    </li>
  );
}

function NewColumn({ layout, onChange }: PartProps) {
  const [kind, setKind] = useState<FieldKind | null>(null);
  const [title, setTitle] = useState('');
  // A standard kind is offered while `missingFields` lists it. The custom kinds are offered each
  // time, so a layout can get several columns of text, date or number.
  const kinds = [
    { value: null, label: t('Ajouter une colonne…') },
    ...missingFields(layout).map(value => ({ value, label: standardLabel(value) })),
    ...optionsOf(CUSTOM_KINDS).map(({ value, label }) => ({
      value,
      label: t('Colonne personnalisée ({x})', { x: label }),
    })),
  ];
  // A standard kind needs no title, a custom one needs more than spaces: `text` with two blanks as
  // its title can't be added.
  const canAdd = !!kind && (!isCustom(kind) || !!title.trim());
  function add() {
    // Enter in the title's input calls this without going through the button, so the button's
    // `disabled` is not enough.
    if (!canAdd) return;
    onChange(addField(layout, kind, title));
    // With no kind chosen the title's input goes away, and the form is ready for another column.
    setKind(null);
    setTitle('');
  }
  return (
    <Row>
      <Select<FieldKind | null> aria-label={t('Colonne à ajouter')} value={kind} options={kinds} onChange={setKind} />
      {isCustom(kind) && (
        <input
          aria-label={t('Titre de la nouvelle colonne')}
          placeholder={t('Titre (ex. Service)')}
          value={title}
          onChange={event => setTitle(event.target.value)}
          onKeyDown={onEnter(add)}
        />
      )}
      <Button disabled={!canAdd} onClick={add}>
        {t('Ajouter')}
      </Button>
    </Row>
  );
}

interface SortLevelProps extends PartProps {
  /** From 0. */
  level: number;
  label: string;
  none: string;
}

function SortLevel({ layout, level, label, none, onChange }: SortLevelProps) {
  const { fields, sort } = layout;
  // `undefined` is normal here: with one entry in `sort`, level 1 reads `sort[1]`, and its select
  // shows `none`.
  const entry = sort[level];
  const columns = [{ value: null, label: none }, ...fields.map(({ key, label }) => ({ value: key, label }))];
  // The direction is drawn only when there is an entry, which also keeps `sort.with` in range: it
  // throws for an index past the end. A change of column goes through `sortAt` instead, with
  // `null` for no column.
  return (
    <>
      <Select<string | null>
        aria-label={label}
        value={entry?.key ?? null}
        options={columns}
        onChange={key => onChange(sortAt(layout, level, key))}
      />
      {entry && (
        <Select
          aria-label={t('Ordre')}
          value={entry.ascending}
          options={DIRECTIONS}
          onChange={ascending => onChange({ ...layout, sort: sort.with(level, { ...entry, ascending }) })}
        />
      )}
    </>
  );
}
