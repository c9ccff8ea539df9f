/*
 * Offers a list of formats and a button that opens the settings of the chosen one through
 * askExportSettings. The choice lives in the component and starts with Word each time it is
 * mounted; nothing is stored here.
 */
import { useState } from 'react';
import { t, ts } from '../../i18n';
import { askExportSettings, type ExportFormat } from '../../state/exports/exportDialog';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { optionsOf, Row, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';

/**
 * The type leaves 'rtf' out, so neither the list nor the state below can hold it; .rtf appears in
 * the label of the WordPerfect entry. The labels are translated once, when the module is loaded.
 */
const CONVERSION_FORMATS = optionsOf<Exclude<ExportFormat, 'rtf'>>({
  word: t('Word (.docx, .doc)'),
  wordForm: t('Formulaire Word (mise en page exacte)'),
  excel: t('Excel (.xlsx, .xls)'),
  powerpoint: t('PowerPoint (.pptx)'),
  xps: t('XPS (.xps)'),
  wordPerfect: t('WordPerfect et RTF (.rtf, .wpd)'),
  text: t('Texte (.txt)'),
  images: t('Images (PNG, JPEG, TIFF) et TIFF des lots'),
});

/** Leads from the options to what each format asks before an export. */
export function ConversionSettings() {
  const app = useAppWindow();
  const [format, setFormat] = useState<Exclude<ExportFormat, 'rtf'>>('word');
  return (
    <Section icon="save" title={t('Enregistrer sous un autre format')}>
      <p className="hint">
        {t('Réglages repris par Fichier › Enregistrer sous (Word, Excel…) et par le traitement par lots.')}
      </p>
      <Row>
        <Select
          label={ts('Format', 'Format (du fichier)')}
          value={format}
          options={CONVERSION_FORMATS}
          onChange={setFormat}
        />
        <Button onClick={() => askExportSettings(app, format)}>{t('Paramètres…')}</Button>
      </Row>
    </Section>
  );
}
