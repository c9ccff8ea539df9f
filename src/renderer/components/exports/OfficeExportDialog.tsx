/*
 * Asks how a document becomes an Excel, PowerPoint or XPS file, or only for the settings of such
 * an export. The fields for each format are given the same settings object and report parts of it,
 * which change merges. Confirming leads to give, which stores the settings, closes the dialog and
 * then hands over the request with the pages and further PDFs.
 */
import { useState } from 'react';
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import {
  loadOfficeSettings,
  loadOpensOffice,
  type OfficeExportSettings,
  type OfficeFormat,
  readsText,
  saveOfficeSettings,
  saveOpensOffice,
} from '../../state/exports/officeExport';
import { MOST_DPI, resolutionOf } from '../../state/exports/resolution';
import { Checkbox, Field, RadioGroup, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { Dialog } from '../kit/dialogs/Dialog';
import { COLOR_OPTIONS } from './colorOptions';
import { ExcelFields } from './ExcelFields';
import { exportAnswer, refuseNone } from './exportAnswer';
import type { OfficeExportRequest } from './exportOffice';
import { PageChoice } from './PageChoice';
import { ScannedChoice } from './ScannedChoice';

interface OfficeExportDialogProps {
  format: OfficeFormat;
  pageCount: number;
  /** Pages count from 1 here. */
  selected: readonly number[];
  pickPdfs(): Promise<readonly DocumentFile[]>;
  /**
   * Called after onClose, so the caller can't count on the dialog being open; not called at all
   * with settingsOnly.
   */
  onExport(request: OfficeExportRequest): void;
  onClose(): void;
  /**
   * Leaves out the choice of pages and the adding of PDFs; confirming then only stores.
   */
  settingsOnly: boolean;
}

/**
 * The Record demands a title for each OfficeFormat, so a new format doesn't compile without one.
 */
const TITLES: Readonly<Record<OfficeFormat, string>> = {
  excel: t('Convertir en classeur Excel'),
  powerpoint: t('Convertir en présentation PowerPoint'),
  xps: t('Convertir en document XPS'),
};

export function OfficeExportDialog(props: OfficeExportDialogProps) {
  const { format, pageCount, selected, pickPdfs, onExport, onClose, settingsOnly } = props;
  // Read at the first render only. Another format in the props later wouldn't load its settings;
  // the dialog has to be mounted anew for that.
  const [settings, setSettings] = useState(() => loadOfficeSettings(format));
  const [opens, setOpens] = useState(loadOpensOffice);
  const [others, setOthers] = useState<readonly DocumentFile[]>([]);
  // Empty until PageChoice reports its pages. With settingsOnly that component isn't drawn, and
  // the list stays empty.
  const [pages, setPages] = useState<readonly number[]>([]);
  // Later keys win: { dpi: 300 } replaces the resolution and leaves the other settings as they
  // are.
  const change = (changed: Partial<OfficeExportSettings>) => setSettings({ ...settings, ...changed });
  const fields = { settings, onChange: change };

  function give() {
    // Only here is the typed resolution put through resolutionOf; its result, not the number in
    // the field, is both stored and exported.
    const chosen = { ...settings, dpi: resolutionOf(settings.dpi) };
    saveOfficeSettings(format, chosen);
    // Unlike the settings, this is stored without the format, so Excel and PowerPoint share one
    // tick. XPS shows no box for it and writes back what was loaded.
    saveOpensOffice(opens);
    onClose();
    // For XPS, open is false even if the shared tick is set, because the user couldn't see it
    // there. The pages and the further PDFs go into the request but not into the stored settings.
    if (!settingsOnly) onExport({ ...chosen, pages, open: opens && format !== 'xps', others });
  }

  // readsText is given the settings besides the format, so the choice for scanned pages can come
  // and go while other fields change.
  return (
    <Dialog
      title={TITLES[format]}
      onClose={onClose}
      answer={exportAnswer(settingsOnly, { give, refusal: refuseNone(pages) })}
    >
      {format === 'excel' && (
        <ExcelFields
          {...fields}
          pageCount={settingsOnly ? undefined : pageCount}
          others={others}
          onOthers={setOthers}
          pickPdfs={pickPdfs}
        />
      )}
      {format === 'powerpoint' && <SlideFields {...fields} />}
      {format === 'xps' && <XpsFields {...fields} />}
      {format !== 'excel' && <PictureFields {...fields} />}
      {!settingsOnly && <PageChoice pageCount={pageCount} selected={selected} onChange={setPages} />}
      {readsText(format, settings) && (
        <ScannedChoice value={settings} onChange={change} keepLabel={t('Les convertir telles quelles (sans texte)')} />
      )}
      {format !== 'xps' && (
        <Checkbox
          label={
            format === 'excel'
              ? t('Ouvrir le fichier produit dans Excel')
              : t('Ouvrir le fichier produit dans PowerPoint')
          }
          checked={opens}
          onChange={setOpens}
        />
      )}
    </Dialog>
  );
}

/**
 * Shared by the three groups of fields below; each takes from the settings what it draws and sends
 * back only the key that changed.
 */
interface OfficeFieldsProps {
  settings: OfficeExportSettings;
  onChange(change: Partial<OfficeExportSettings>): void;
}

/**
 * The radio values are the booleans of the setting itself, so nothing has to be translated back;
 * the hint follows the same value.
 */
const SlideFields = ({ settings: { editable }, onChange }: OfficeFieldsProps) => (
  <>
    <RadioGroup
      label={t('Diapositives')}
      value={editable}
      options={[
        { value: false, label: t('Image fidèle de chaque page') },
        { value: true, label: t('Texte modifiable') },
      ]}
      onChange={editable => onChange({ editable })}
    />
    <p className="hint">
      {editable
        ? t(
            'Chaque bloc de texte devient une zone de texte PowerPoint posée sur la page sans son texte (images, traits et couleurs gardés). Les polices du PDF doivent être installées pour un rendu identique ; les pages tournées restent en image.',
          )
        : t('Une diapositive par page, identique au PDF ; le texte n’est pas modifiable dans PowerPoint.')}
    </p>
  </>
);

/**
 * File type and text are independent: switching between XPS and OpenXPS leaves xpsText as it is.
 */
const XpsFields = ({ settings: { openXps, xpsText }, onChange }: OfficeFieldsProps) => (
  <>
    <p>{t('Une page XPS par page du PDF, sous forme d’image ; s’ouvre avec la Visionneuse XPS de Windows.')}</p>
    <RadioGroup
      label={t('Type de fichier')}
      value={openXps}
      options={[
        { value: false, label: t('XPS (.xps)') },
        {
          value: true,
          label: t('OpenXPS (.oxps)'),
          title: t('Format normalisé (ECMA-388) de Windows 8 et suivants.'),
        },
      ]}
      onChange={openXps => onChange({ openXps })}
    />
    <Checkbox
      label={t('Garder le texte (sélectionnable et cherchable)')}
      title={t(
        'Le texte de chaque page est posé, invisible, sur son image : on peut le sélectionner, le copier et le chercher dans la visionneuse.',
      )}
      checked={xpsText}
      onChange={xpsText => onChange({ xpsText })}
    />
  </>
);

/**
 * Drawn for PowerPoint and XPS. The lower bound is 0 although the hint starts at 72, so that 1 and
 * 15 can stand in the field while 150 is being typed.
 */
const PictureFields = ({ settings: { dpi, colors }, onChange }: OfficeFieldsProps) => (
  <Row>
    <Field label={t('Résolution')} hint={t('72 à 600 : 96 léger, 150 standard, 220 haute qualité, 300 impression')}>
      <NumberField
        aria-label={t('Résolution des images')}
        min={0}
        max={MOST_DPI}
        value={dpi}
        onChange={dpi => onChange({ dpi })}
      />
    </Field>
    <Field label={t('Couleurs')}>
      <Select value={colors} options={COLOR_OPTIONS} onChange={colors => onChange({ colors })} />
    </Field>
  </Row>
);
