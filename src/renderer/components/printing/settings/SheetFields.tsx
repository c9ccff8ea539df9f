import { useSyncExternalStore } from 'react';
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import {
  formatInForce,
  formatName,
  type NamedFormats,
  type Sides,
} from '../../../../core/printing/settings/namedFormats';
import { SHEET_LABELS } from '../../../../core/printing/sheetFormats';
import { t } from '../../../i18n';
import { formatMeasure, measureUnit, onMeasureUnit } from '../../../state/viewer/viewAids';
import { Button } from '../../kit/Button';
import { Field, optionsOf, Row } from '../../kit/fields';
import { LengthInput } from '../../kit/LengthInput';
import { onEnter } from '../../kit/onEnter';
import { type SettingsProps, settingFields } from './settingFields';
import type { EditMap } from './useStoredMap';

export interface SheetFieldsProps extends SettingsProps {
  formats: NamedFormats;
  /** Stores them at once. */
  editFormats: EditMap<Sides>;
}

const STANDARD = optionsOf(SHEET_LABELS).filter(({ value }) => value !== 'custom');

interface Entry {
  label: string;
  sets: Partial<PrintLayoutSettings>;
}

/** A plain list, since the kit's has no groups. */
export function SheetList({ settings, change, formats }: SheetFieldsProps) {
  const unit = useSyncExternalStore(onMeasureUnit, measureUnit);
  const standard = STANDARD.map(({ value: sheet, label }): Entry => ({ label: t(label), sets: { sheet } }));
  const named = Array.from(formats, ([customName, [customW, customH]]): Entry => {
    const [width, height] = [formatMeasure(customW, 'mm', unit), formatMeasure(customH, 'mm', unit)];
    return { label: `${customName} (${width} × ${height})`, sets: { sheet: 'custom', customName, customW, customH } };
  });
  const own: Entry = { label: t(SHEET_LABELS.custom), sets: { sheet: 'custom' } };
  const entries = [...standard, ...named, own];

  const chosenName = formatInForce(settings, formats);
  const chosen = entries.findIndex(({ sets }) => sets.sheet === settings.sheet && sets.customName === chosenName);
  const option = (entry: Entry) => (
    <option key={entries.indexOf(entry)} value={entries.indexOf(entry)}>
      {entry.label}
    </option>
  );
  return (
    <Field label={t('Feuille')}>
      <select
        value={chosen}
        onChange={({ target }) => change({ customName: '', ...entries[Number(target.value)]?.sets })}
      >
        {standard.map(option)}
        {named.length > 0 && <optgroup label={t('Formats enregistrés')}>{named.map(option)}</optgroup>}
        {option(own)}
      </select>
    </Field>
  );
}

/** The size of a sheet of the user's own, which can be kept under a name. */
export function CustomSheet({ settings, change, formats, editFormats }: SheetFieldsProps) {
  if (settings.sheet !== 'custom') return null;
  const { length } = settingFields({ settings, change });
  const name = formatName(settings.customName);
  const isKnown = formats.has(name);
  const canSave = name !== '' && formatInForce(settings, formats) === undefined;

  function save() {
    if (!canSave) return;
    editFormats(stored => [...stored, [name, [settings.customW, settings.customH]]]);
    change({ customName: name });
  }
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
        {isKnown && (
          <Button
            onClick={() => {
              editFormats(stored => [...stored].filter(([other]) => other !== name));
              change({ customName: '' });
            }}
          >
            {t('Supprimer le format')}
          </Button>
        )}
      </Row>
    </>
  );
}
