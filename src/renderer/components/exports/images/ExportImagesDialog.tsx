import { useRef, useState } from 'react';
import { clamp } from '../../../../shared/clamp';
import { t, ts } from '../../../i18n';
import {
  type ImageExportSettings,
  loadImageExportSettings,
  saveImageExportSettings,
} from '../../../state/exports/imageExport';
import { resolutionOf } from '../../../state/exports/resolution';
import { Checkbox, Field, FieldGroup, optionsOf, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Proposals } from '../../kit/controls/Proposals';
import { Dialog } from '../../kit/dialogs/Dialog';
import { PROPOSING, selectOnEntry } from '../../kit/keys/focus';
import { COLOR_OPTIONS } from '../colorOptions';
import { exportAnswer } from '../exportAnswer';

export interface ExportImagesDialogProps {
  pageCount: number;
  selectedCount: number;
  onExport(settings: ImageExportSettings, onlySelected: boolean): void;
  onClose(): void;
  /** The dialog stores the settings, and exports nothing. */
  settingsOnly: boolean;
  /** Why the pages can't become such pictures. */
  refusalFor(settings: ImageExportSettings, onlySelected: boolean): string;
}

export function ExportImagesDialog(props: ExportImagesDialogProps) {
  const { pageCount, selectedCount, onExport, onClose, settingsOnly, refusalFor } = props;
  const [settings, setSettings] = useState(loadImageExportSettings);
  const [onlySelected, setOnlySelected] = useState(selectedCount > 0);
  const change = (changed: Partial<ImageExportSettings>) => setSettings({ ...settings, ...changed });
  const { format, dpi, colors, multipage } = settings;
  const label = format === 'tiff' && multipage ? t('Enregistrer le TIFF…') : t('Choisir le dossier…');

  function give() {
    saveImageExportSettings(settings);
    if (!settingsOnly) onExport(settings, onlySelected);
    onClose();
  }

  return (
    <Dialog
      title={t('Exporter les pages en images')}
      onClose={onClose}
      answer={exportAnswer(settingsOnly, { label, give, refusal: refusalFor(settings, onlySelected) })}
    >
      <FieldGroup label={ts('Format', 'Format (du fichier)')}>
        <RadioGroup
          label={ts('Format', 'Format (du fichier)')}
          value={format}
          options={FORMATS}
          onChange={format => change({ format })}
        />
      </FieldGroup>
      <Row>
        <Resolution dpi={dpi} onChange={dpi => change({ dpi })} />
        <Field label={t('Couleurs')}>
          <Select value={colors} options={COLOR_OPTIONS} onChange={colors => change({ colors })} />
        </Field>
        {format === 'jpg' && (
          <Field label={t('Qualité')}>
            <span className="control-row">
              <NumberField
                value={Math.round(100 * settings.quality)}
                onChange={percent => change({ quality: clamp(percent || 90, 30, 100) / 100 })}
              />
              %
            </span>
          </Field>
        )}
      </Row>
      {format === 'png' && <PngFields settings={settings} onChange={change} />}
      {format === 'tiff' && <TiffFields settings={settings} onChange={change} />}
      <FieldGroup label={t('Pages')}>
        <RadioGroup
          label={t('Pages')}
          value={onlySelected}
          options={[
            { value: false, label: t('Toutes les pages ({x})', { x: pageCount }) },
            {
              value: true,
              label: t('Pages sélectionnées ({x})', { x: selectedCount }),
              disabled: selectedCount === 0,
            },
          ]}
          onChange={setOnlySelected}
        />
      </FieldGroup>
    </Dialog>
  );
}

const FORMATS = optionsOf<ImageExportSettings['format']>({
  png: t('PNG (sans perte)'),
  jpg: t('JPEG (plus léger)'),
  tiff: t('TIFF (archivage, télécopie)'),
  jp2: t('JPEG 2000 (sans perte)'),
});

const RESOLUTIONS = ['72', '96', '150', '200', '300', '600'];

function Resolution({ dpi, onChange }: { dpi: number; onChange(dpi: number): void }) {
  const field = useRef<HTMLInputElement>(null);
  /** What is typed stays until the field is left: "30" may become "300". */
  const [draft, setDraft] = useState<string | null>(null);
  const text = draft ?? String(dpi);
  function write(text: string) {
    setDraft(text);
    onChange(resolutionOf(Number.parseInt(text, 10)));
  }
  return (
    <Field label={t('Résolution')}>
      <span className="control-row">
        <input
          {...PROPOSING}
          ref={field}
          type="text"
          size={8}
          inputMode="numeric"
          value={text}
          onFocus={selectOnEntry}
          onChange={event => write(event.target.value)}
          onBlur={() => setDraft(null)}
        />
        <Proposals field={field} text={text} write={write} entries={RESOLUTIONS} byClick />
        {t('ppp')}
      </span>
    </Field>
  );
}

interface FieldsProps {
  settings: ImageExportSettings;
  onChange(change: Partial<ImageExportSettings>): void;
}

const PNG_LEVELS = [
  { value: 1, label: t('Rapide') },
  { value: 6, label: t('Normale') },
  { value: 9, label: t('Maximale') },
  { value: 0, label: t('Aucune') },
];

const PNG_FILTERS = optionsOf<ImageExportSettings['pngFilter']>({
  adaptive: t('Automatique'),
  none: t('Aucun'),
  sub: 'Sub',
  up: 'Up',
  average: 'Average',
  paeth: 'Paeth',
});

const PngFields = ({ settings: { pngLevel, pngFilter, pngInterlace }, onChange }: FieldsProps) => (
  <>
    <Row>
      <Field label={t('Compression')}>
        <Select
          title={t(
            'Plus la compression est forte, plus le fichier est petit et long à écrire (sans perte dans tous les cas).',
          )}
          value={pngLevel}
          options={PNG_LEVELS}
          onChange={pngLevel => onChange({ pngLevel })}
        />
      </Field>
      <Field label={t('Filtre')}>
        <Select
          title={t(
            'Préparation des lignes avant la compression : « automatique » choisit la meilleure ligne par ligne.',
          )}
          value={pngFilter}
          options={PNG_FILTERS}
          onChange={pngFilter => onChange({ pngFilter })}
        />
      </Field>
    </Row>
    <Checkbox
      label={t('Entrelacé')}
      title={t('Affichage progressif dans les navigateurs (Adam7) ; fichier un peu plus gros.')}
      checked={pngInterlace}
      onChange={pngInterlace => onChange({ pngInterlace })}
    />
  </>
);

type Compression = ImageExportSettings['compression'];

const FOR_FAX: { value: Compression; label: string }[] = [
  { value: 'g4', label: t('CCITT groupe 4 (archives, très compact)') },
  { value: 'g3', label: t('CCITT groupe 3 (télécopie)') },
];

function TiffFields({ settings: { colors, multipage, compression }, onChange }: FieldsProps) {
  const isForFax = FOR_FAX.some(({ value }) => value === compression);
  return (
    <>
      <Checkbox
        label={t('Un seul fichier multipage')}
        checked={multipage}
        onChange={multipage => onChange({ multipage })}
      />
      <Field label={t('Compression')}>
        <Select<Compression>
          // The choice comes back with black and white.
          value={isForFax && colors !== 'bw' ? 'lzw' : compression}
          options={[
            { value: 'lzw', label: t('LZW (sans perte)') },
            { value: 'packbits', label: t('PackBits (sans perte)') },
            ...(colors === 'bw' ? FOR_FAX : []),
            { value: 'none', label: t('Aucune') },
          ]}
          onChange={compression => onChange({ compression })}
        />
      </Field>
    </>
  );
}
