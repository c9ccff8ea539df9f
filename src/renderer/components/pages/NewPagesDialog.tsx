/*
 * Asks for the settings of blank pages, either to insert into the open document or to start a new
 * one. Both modes edit the same choice object, loaded from the last one saved, but show different
 * fields of it: a placement for inserting, and margins, font and writing for a new document. Each
 * input replaces its part of the choice, and applying saves the whole before handing it on.
 */
import { useState } from 'react';
import { UNIT_SHORT } from '../../../core/geometry/lengths';
import { LEAST_SIDE_MM, type Margins, PAGE_FORMAT_LABELS } from '../../../core/geometry/pageFormats';
import { t } from '../../i18n';
import {
  loadNewPagesChoice,
  MOST_MARGIN_MM,
  MOST_PAGES,
  MOST_SIDE_MM,
  type NewPagesChoice,
  saveNewPagesChoice,
  TEXT_SIZES,
} from '../../state/pages/pages';
import { Checkbox, Field, optionsOf, Row, Select } from '../kit/controls/fields';
import { LengthInput } from '../kit/controls/LengthInput';
import { NumberField } from '../kit/controls/NumberField';
import { Dialog } from '../kit/dialogs/Dialog';
import { Heading } from '../kit/dialogs/Section';
import { useMeasureUnit } from '../kit/useMeasureUnit';

/**
 * Order matters: a new document leaves out the first format, which has to be 'current', as there
 * is no page yet to take a size from.
 */
const FORMATS = optionsOf(PAGE_FORMAT_LABELS).map(({ value, label }) => ({ value, label: t(label) }));
const ORIENTATIONS = optionsOf({ portrait: t('portrait'), landscape: t('paysage') });
const PLACEMENTS = optionsOf({
  after: t('après la sélection (ou la page courante)'),
  before: t('avant la sélection (ou la page courante)'),
  start: t('au début du document'),
  end: t('à la fin du document'),
});
/**
 * The values are the keys of the margins, so that one loop can draw and update all four sides.
 */
const SIDES = optionsOf<keyof Margins>({ top: t('Haut'), bottom: t('Bas'), left: t('Gauche'), right: t('Droite') });

/**
 * Offered ahead of the installed families. Those can have any name, which is why the select below
 * works on plain strings.
 */
const FAMILIES = optionsOf({ helvetica: t('Helvetica'), times: t('Times'), courier: t('Courier') });

interface NewPagesDialogProps {
  mode: 'insert' | 'document';
  /** The installed families. */
  fonts: readonly string[];
  onApply(choice: NewPagesChoice): void;
  onClose(): void;
}

export default function NewPagesDialog({ mode, fonts, onApply, onClose }: NewPagesDialogProps) {
  // Decides the title, the button, the formats on offer and which half of the fields is shown.
  const inserts = mode === 'insert';
  // Read from storage once, on mounting. A choice saved while inserting may say 'current', which a
  // new document can't use, so it starts from A4 instead; applying then saves A4 in its place.
  const [choice, setChoice] = useState((): NewPagesChoice => {
    const stored = loadNewPagesChoice();
    return !inserts && stored.format === 'current' ? { ...stored, format: 'A4' } : stored;
  });
  // Needed for the heading over the margins only, whose inputs have no suffix of their own. The
  // values stay in millimetres whatever the unit.
  const unit = useMeasureUnit();
  // Merges into the choice of this render, so one event should change everything it has to in a
  // single call; a second call would undo the first. The page count is rounded on its way here,
  // 2.6 becoming 3.
  const change = (fields: Partial<NewPagesChoice>) => setChoice({ ...choice, ...fields });
  const { count, format, orientation, customMm, placement, margins, family, size, write } = choice;
  // Width and height are stored as a pair, so the input of one side has to put the other back
  // unchanged.
  const [width, height] = customMm;
  // Limits shared by both sides of a custom format. `as const` keeps the base a literal type
  // instead of any string.
  const side = { base: 'mm', min: LEAST_SIDE_MM, max: MOST_SIDE_MM } as const;

  // Fields that the current mode or format hides are saved and passed on too, with the values they
  // had. Inserting pages therefore doesn't lose the margins or the font chosen for new documents.
  // The dialog is closed before the choice is applied, so it is already dismissed when the work on
  // the pages begins.
  function apply() {
    saveNewPagesChoice(choice);
    onClose();
    onApply(choice);
  }
  return (
    <Dialog
      title={inserts ? t('Insérer des pages blanches') : t('Nouveau document')}
      size={inserts ? 'small' : undefined}
      answer={{ label: inserts ? t('Insérer') : t('Créer'), give: apply }}
      onClose={onClose}
    >
      <Field label={inserts ? t('Nombre de pages') : t('Pages')}>
        <NumberField value={count} min={1} max={MOST_PAGES} onChange={count => change({ count: Math.round(count) })} />
      </Field>
      <Row>
        <Field label={t('Format')}>
          <Select value={format} options={FORMATS.slice(inserts ? 0 : 1)} onChange={format => change({ format })} />
        </Field>
        {format !== 'current' && (
          <Field label={t('Orientation')}>
            <Select value={orientation} options={ORIENTATIONS} onChange={orientation => change({ orientation })} />
          </Field>
        )}
      </Row>
      {format === 'custom' && (
        <Row>
          <LengthInput
            {...side}
            suffix={false}
            aria-label={t('Largeur')}
            value={width}
            onChange={width => change({ customMm: [width, height] })}
          />
          ×
          <LengthInput
            {...side}
            aria-label={t('Hauteur')}
            value={height}
            onChange={height => change({ customMm: [width, height] })}
          />
        </Row>
      )}
      {inserts ? (
        <Field label={t('Emplacement')}>
          <Select value={placement} options={PLACEMENTS} onChange={placement => change({ placement })} />
        </Field>
      ) : (
        <>
          <Heading icon="layout">{t('Marges ({unit})', { unit: UNIT_SHORT[unit] })}</Heading>
          <Row>
            {SIDES.map(({ value: key, label }) => (
              <Field key={key} label={label}>
                <LengthInput
                  base="mm"
                  suffix={false}
                  value={margins[key]}
                  min={0}
                  max={MOST_MARGIN_MM}
                  onChange={margin => change({ margins: { ...margins, [key]: margin } })}
                />
              </Field>
            ))}
          </Row>
          <p className="hint">
            {t('Les marges sont montrées par des repères (Affichage › Repères) : le texte saisi s’y aligne.')}
          </p>
          <Heading icon="text">{t('Texte')}</Heading>
          <Row>
            <Field label={t('Police')}>
              <Select<string>
                value={family}
                options={[...FAMILIES, ...fonts.map(value => ({ value, label: value }))]}
                onChange={family => change({ family })}
              />
            </Field>
            <Field label={t('Taille')}>
              <NumberField value={size} {...TEXT_SIZES} onChange={size => change({ size })} />
            </Field>
          </Row>
          <Checkbox
            label={t('Commencer à écrire (outil Ajouter du texte)')}
            checked={write}
            onChange={write => change({ write })}
          />
        </>
      )}
    </Dialog>
  );
}
