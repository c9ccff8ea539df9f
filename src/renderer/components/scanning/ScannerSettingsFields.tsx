/*
 * Edits the settings of a scanner that works without its own dialog. The form is controlled: it
 * holds no state, and each field hands a complete ScannerSettings to onChange, made of the current
 * value and the one change. The button for the defaults replaces all fields at once, not just the
 * sliders it stands beside.
 */
import {
  DEFAULT_SCANNER_SETTINGS,
  SCAN_RESOLUTIONS,
  type ScannerSettings,
} from '../../../core/scanning/scannerSettings';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Field, optionsOf, Row, Select } from '../kit/controls/fields';
import { resolutionLabel, SCAN_COLOR_LABELS, SCAN_PAPER_LABELS, SCAN_SOURCE_LABELS } from './scannerLabels';

interface ScannerSettingsFieldsProps {
  value: ScannerSettings;
  onChange(value: ScannerSettings): void;
}

/** How a scanner works when it shows no dialog of its own. */
export function ScannerSettingsFields({ value, onChange }: ScannerSettingsFieldsProps) {
  // Builds on the value of this render, so the parent has to pass the new value back before the
  // next edit, or the earlier one is lost.
  const change = (changed: Partial<ScannerSettings>) => onChange({ ...value, ...changed });
  // The current resolution is added in case it isn't a standard one, as the list would otherwise
  // have no entry for it; the Set drops it when it is. The sort compares numbers, because the
  // default one compares text and would put 1200 before 300.
  const resolutions = [...new Set([...SCAN_RESOLUTIONS, value.dpi])].sort((a, b) => a - b);
  // The label carries the value with its sign: 15 reads "+15 %", 0 reads "0 %" and -20 reads "-20
  // %". A range input gives text, hence the Number before it goes into the settings.
  const slider = (label: string, key: 'brightness' | 'contrast') => (
    <Field label={`${label} : ${value[key] > 0 ? '+' : ''}${value[key]} %`}>
      <input
        type="range"
        aria-label={label}
        min={-100}
        max={100}
        step={5}
        value={value[key]}
        onChange={({ target }) => change({ [key]: Number(target.value) })}
      />
    </Field>
  );

  return (
    <>
      <Row>
        <Field label={t('Résolution')}>
          <Select
            value={value.dpi}
            options={resolutions.map(dpi => ({ value: dpi, label: resolutionLabel(dpi) }))}
            onChange={dpi => change({ dpi })}
          />
        </Field>
        <Field label={t('Couleur')}>
          <Select value={value.color} options={optionsOf(SCAN_COLOR_LABELS)} onChange={color => change({ color })} />
        </Field>
        <Field label={t('Format')}>
          <Select value={value.paper} options={optionsOf(SCAN_PAPER_LABELS)} onChange={paper => change({ paper })} />
        </Field>
      </Row>
      <Field label={t('Source')}>
        <Select value={value.source} options={optionsOf(SCAN_SOURCE_LABELS)} onChange={source => change({ source })} />
      </Field>
      <Row>
        {slider(t('Luminosité'), 'brightness')}
        {slider(t('Contraste'), 'contrast')}
        <Button onClick={() => onChange(DEFAULT_SCANNER_SETTINGS)}>{t('Réglages par défaut')}</Button>
      </Row>
      <p className="hint">
        {t(
          'Chaque valeur est ramenée à la plus proche que le scanner accepte ; 0 % : réglage du pilote. Recto verso : si le chargeur le permet, sinon recto seul (signalé).',
        )}
      </p>
    </>
  );
}
