/*
 * Gives the two controls that decide the sheet: a list of standard sizes, named formats and a free
 * size, and the fields for that free size. Both work from the settings passed in and the shared
 * sheetFormats store, and report through change. A named format is the 'custom' sheet with a name
 * and a size, so formatInForce tells both controls whether the current settings stand for a kept
 * one.
 */
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { formatInForce, formatName } from '../../../../core/printing/settings/namedFormats';
import { SHEET_LABELS } from '../../../../core/printing/sheetFormats';
import { t } from '../../../i18n';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { Button } from '../../kit/controls/Button';
import { Field, optionsOf, Row, Select, Trouble } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { onEnter } from '../../kit/keys/onEnter';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import { sheetFormats } from './printSettings';
import { type SettingsProps, settingFields } from './settingFields';

/**
 * The free size is taken out here because SheetList puts it back itself, after the named formats.
 */
const STANDARD = optionsOf(SHEET_LABELS).filter(({ value }) => value !== 'custom');

/**
 * One line of the list. Its sets are the fields written when it is chosen, and also what the
 * current settings are compared with to find the selected line.
 */
interface Entry {
  label: string;
  group?: string;
  sets: Partial<PrintLayoutSettings>;
}

export function SheetList({ settings, change }: SettingsProps) {
  const formats = sheetFormats.useValue();
  const unit = useMeasureUnit();
  const standard = STANDARD.map(({ value: sheet, label }): Entry => ({ label: t(label), sets: { sheet } }));
  const named = Array.from(formats, ([customName, [customW, customH]]): Entry => {
    // Only the label is converted to the unit in use; sets keeps the stored millimetres. A width
    // of 85 reads "8,5 cm" when the unit is centimetres.
    const [width, height] = [formatMeasure(customW, 'mm', unit), formatMeasure(customH, 'mm', unit)];
    return {
      label: `${customName} (${width} × ${height})`,
      group: t('Formats enregistrés'),
      sets: { sheet: 'custom', customName, customW, customH },
    };
  });
  // Without a customName, this entry matches a custom sheet for which formatInForce gives
  // undefined.
  const own: Entry = { label: t(SHEET_LABELS.custom), sets: { sheet: 'custom' } };
  // An entry's index here is its option value, so the selected line and the one chosen are looked
  // up in this same array. Choosing first empties customName, then lays the entry's sets over it:
  // going to A3 leaves no format name behind.
  const entries = [...standard, ...named, own];

  const chosenName = formatInForce(settings, formats);
  // The sheet alone would not do, since all the named formats share 'custom'; the name tells them
  // apart.
  const chosen = entries.findIndex(({ sets }) => sets.sheet === settings.sheet && sets.customName === chosenName);
  return (
    <Field label={t('Feuille')}>
      <Select
        value={chosen}
        options={entries.map(({ label, group }, value) => ({ value, label, group }))}
        onChange={index => change({ customName: '', ...entries[index]?.sets })}
      />
    </Field>
  );
}

/** The size of a sheet of the user's own, which can be kept under a name. */
export function CustomSheet({ settings, change }: SettingsProps) {
  const formats = sheetFormats.useValue();
  const { trouble, attempt } = useAttempt();
  // Comes after the hooks, which React needs in the same order on each render.
  if (settings.sheet !== 'custom') return null;
  const { length } = settingFields({ settings, change });
  // The field shows the text as typed, while the store is asked for the name that formatName makes
  // of it: " Carte  de visite" becomes "Carte de visite".
  const name = formatName(settings.customName);
  const isKnown = formats.has(name);
  const canSave = name !== '' && formatInForce(settings, formats) === undefined;

  const save = () =>
    attempt(() => {
      // Enter in the name field calls save too, so the condition of the button is tested again.
      if (!canSave) return;
      sheetFormats.keep([name, [settings.customW, settings.customH]]);
      // Runs after keep, so a failed save leaves the typed text alone. It puts the cleaned name in
      // the settings, the one under which the format was stored.
      change({ customName: name });
    });
  const remove = () =>
    attempt(() => {
      sheetFormats.remove(name);
      // Only the name goes: the sheet stays 'custom' and keeps its width and height.
      change({ customName: '' });
    });
  return (
    <>
      <Row>
        <LengthInput {...length('customW')} suffix={false} aria-label={t('Largeur')} />
        ×
        <LengthInput {...length('customH')} aria-label={t('Hauteur')} />
        <input
          className="format-name"
          aria-label={t('Nom du format')}
          placeholder={t('Nom du format (ex. Carte 85 × 55)')}
          value={settings.customName}
          onChange={({ target }) => change({ customName: target.value })}
          onKeyDown={onEnter(save)}
        />
      </Row>
      <Row>
        <Button
          title={t('Garder ce format sous ce nom, dans la liste des feuilles')}
          disabled={!canSave}
          onClick={save}
        >
          {isKnown ? t('Mettre à jour le format') : t('Enregistrer le format')}
        </Button>
        {isKnown && <Button onClick={remove}>{t('Supprimer le format')}</Button>}
      </Row>
      <Trouble>{trouble}</Trouble>
    </>
  );
}
