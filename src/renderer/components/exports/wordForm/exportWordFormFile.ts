/*
 * Turns the built PDF into a .docx and saves it through saveOutput. The write step can first
 * recognise fields in the PDF bytes, then hands the result to the Word exporter; the number of
 * fields added travels with the output to the closing message. Exporter and recognition are
 * imported inside the functions that use them, so they load only when an export needs them.
 */
import { t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import type { WordFormSettings } from '../../../state/exports/wordForm';
import { loadFormSettings } from '../../../state/forms/formSettings';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import type { Target } from '../../files/saving/target';
import { watching } from '../buildExported';
import { FILE_TYPES } from '../fileTypes';
import { saveOutput } from '../saveOutput';

interface Output {
  /** From 1; all without them. */
  pages?: readonly number[];
  target?: Target | undefined;
  /** In its own program. */
  open?: boolean;
}

/** Saves pages as a Word file at their exact layout. */
export const exportWordFormFile = (
  app: AppWindow,
  settings: WordFormSettings,
  { pages, target, open = false }: Output = {},
) =>
  app.run(t('export Formulaire Word'), app => {
    const { fields, dpi } = settings;
    return saveOutput(app, {
      types: [FILE_TYPES.docx],
      target,
      choice: { pages, keepFields: fields },
      isPictured: true,
      open,
      async write(app, built) {
        // Both must be on: with fields false and detect true, the built bytes pass through
        // unchanged and added stays undefined.
        const detects = fields && settings.detect;
        const { bytes, added } = detects
          ? await detectFields(app, built.bytes, settings)
          : { ...built, added: undefined };
        const { exportWordForm } = await import('../../../pdf/exporting/exportWordForm');
        const { title } = built;
        return { ...(await exportWordForm(bytes, { title, fields, dpi }, watching(app, t('Formulaire Word')))), added };
      },
      // Undefined means that no recognition ran. A count of 0 is a result and is still told.
      says: ({ added }, saved) =>
        added === undefined
          ? t('Exporté : {saved}', { saved })
          : t('Exporté : {saved} — {added} champ(s) reconnu(s)', { saved, added }),
    });
  });

/**
 * Only the language comes from the export's settings; tooltips and label placement come from the
 * stored form settings.
 */
async function detectFields(app: ActionWindow, bytes: Uint8Array, { language }: WordFormSettings) {
  const { withDetectedFields } = await import('../../../pdf/formDetection/withDetectedFields');
  const { detectTooltips: tooltips, detectLabelsAround: labelsAround } = loadFormSettings();
  const onProgress = app.track(t('Reconnaissance des champs'));
  return withDetectedFields(bytes, app.get(baseName), { tooltips, labelsAround }, language, onProgress);
}
