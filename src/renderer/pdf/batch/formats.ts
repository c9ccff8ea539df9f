import type { BatchOutput, Conversion } from '../../../core/document/outputs';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { loadImageExportSettings } from '../../state/exports/imageExport';
import { loadOfficeSettings } from '../../state/exports/officeExport';
import { loadWordExportSettings } from '../../state/exports/wordExport';
import { loadWordFormSettings } from '../../state/exports/wordForm';
import { loadWordPerfectSettings } from '../../state/exports/wordPerfect';
import { loadFormSettings } from '../../state/forms/formSettings';
import { exportExcel } from '../exporting/exportExcel';
import { exportPlainText } from '../exporting/exportPlainText';
import { exportPowerPoint } from '../exporting/exportPowerPoint';
import { exportRichText } from '../exporting/exportRichText';
import { exportWord } from '../exporting/exportWord';
import { exportWordForm } from '../exporting/exportWordForm';
import { exportXps } from '../exporting/exportXps';
import { describeLostText, type LostText } from '../exporting/lostText';
import { renderPageImages } from '../exporting/renderPageImages';
import { withDetectedFields } from '../formDetection/withDetectedFields';
import { progressWatch } from './progressWatch';

/** A finished PDF on its way into another format. */
export interface ConvertedPdf {
  platform: Pick<Platform, 'office'>;
  bytes: Uint8Array;
  title: string;
  /** Which of its text comes from recognition. */
  recognised: 'all' | 'pictures' | 'none';
  signal: AbortSignal;
  onStep(text: string): void;
  /** For the user. */
  notes: string[];
  /** What the result lacks, for the user too. */
  missing: string[];
}

/** Gives one file, or one for each page. */
type Convert = (pdf: ConvertedPdf) => Promise<Uint8Array | Uint8Array[]>;

/** By the settings that the user has last chosen for each. */
export const CONVERT: Readonly<Record<Conversion, Convert>> = {
  wordform: toWordForm,
  docx: toWord,
  doc: pdf => asLegacy(pdf, 'doc', toWord),
  xlsx: toExcel,
  xls: pdf => asLegacy(pdf, 'xls', toExcel),
  async pptx({ recognised, ...pdf }) {
    const { editable, dpi, colors } = loadOfficeSettings('powerpoint');
    const options = { editable, dpi, colors, ocrText: recognised === 'all' && editable };
    return whole({ ...pdf, recognised }, await exportPowerPoint(pdf.bytes, options, converting(pdf)), true);
  },
  rtf: pdf => toRichText(pdf, 'rtf'),
  wpd: pdf => toRichText(pdf, 'wpd'),
  xps: pdf => toXps(pdf, false),
  oxps: pdf => toXps(pdf, true),
  async tif(pdf) {
    const [file = new Uint8Array()] = await toTiff(pdf, true);
    return file;
  },
  async tif1(pdf) {
    const files = await toTiff(pdf, false);
    pdf.notes.push(t('{n} fichier(s) TIFF', { n: files.length }));
    return files;
  },
  async txt(pdf) {
    const { stripEdges, encoding } = loadWordExportSettings();
    pdf.onStep(t('Extraction du texte…'));
    const made = await exportPlainText(pdf.bytes, { stripEdges, encoding }, { signal: pdf.signal });
    const { lost } = made;
    if (lost) pdf.missing.push(t('{lost} caractère(s) hors du jeu Windows-1252 remplacé(s) par « ? »', { lost }));
    return whole(pdf, made);
  },
};

const isExact = (output: BatchOutput) =>
  output === 'wordform' || ((output === 'docx' || output === 'doc') && loadWordExportSettings().layout === 'exact');

/** Of a form: they can be filled in with Word. */
export const keepsFields = (output: BatchOutput) => isExact(output) && loadWordFormSettings().fields;

/**
 * Whether the output has texts. Otherwise it shows pictures of the pages alone, for which none has to be recognised.
 */
export function formatHasText(output: BatchOutput) {
  if (output === 'pptx') return loadOfficeSettings('powerpoint').editable;
  if (output === 'xps' || output === 'oxps') return loadOfficeSettings('xps').xpsText;
  return output !== 'tif' && output !== 'tif1';
}

const PICTURES: readonly BatchOutput[] = ['pptx', 'xps', 'oxps', 'tif', 'tif1'];
/** Of whole pages. */
export const takesPictures = (output: BatchOutput) => PICTURES.includes(output) || isExact(output);

const converting = (pdf: Pick<ConvertedPdf, 'signal' | 'onStep'>) =>
  progressWatch(pdf, (done, total) => t('Conversion : page {done}/{total}…', { done, total }));

interface Made {
  bytes: Uint8Array;
  isEmpty?: boolean;
  lostText: LostText;
}

/** Notes what text is missing. `isPictured` says that the file has pictures of the pages. */
function whole(
  { recognised, missing }: Pick<ConvertedPdf, 'recognised' | 'missing'>,
  { bytes, isEmpty, lostText }: Made,
  isPictured = false,
) {
  const isRecognised = recognised !== 'none';
  const lost = describeLostText(lostText, { isRecognised, isPictured });
  if (isEmpty)
    missing.push(isRecognised ? t('aucun texte trouvé') : t('aucun texte trouvé : cochez « Reconnaître le texte »'));
  else if (lost) missing.push(lost);
  return bytes;
}

async function toWordForm({ title, ...pdf }: ConvertedPdf) {
  const { fields, dpi, detect, language } = loadWordFormSettings();
  let { bytes } = pdf;
  if (fields && detect) {
    const { detectTooltips: tooltips, detectLabelsAround: labelsAround } = loadFormSettings();
    const { signal, onProgress } = progressWatch(pdf, (x, length) =>
      t('Reconnaissance des champs : page {x}/{length}…', { x, length }),
    );
    const found = await withDetectedFields(bytes, title, { tooltips, labelsAround }, language, (done, total) => {
      signal.throwIfAborted();
      onProgress(done, total);
    });
    pdf.notes.push(t('{n} champ(s) reconnu(s)', { n: found.added }));
    bytes = found.bytes;
  }
  return whole(pdf, await exportWordForm(bytes, { title, fields, dpi }, converting(pdf)), true);
}

async function toWord(pdf: ConvertedPdf) {
  const { layout, images, colors, legal, legalNumbers } = loadWordExportSettings();
  if (layout === 'exact') return toWordForm(pdf);
  const options = { title: pdf.title, images, colors, ...(legal && { legal: legalNumbers }) };
  return whole(pdf, await exportWord(pdf.bytes, options, converting(pdf)));
}

async function toExcel(pdf: ConvertedPdf) {
  const { sheetPerPage, sheetPerTable, tablesOnly, images, graphics, fills } = loadOfficeSettings('excel');
  const options = { sheetPerPage, sheetPerTable, tablesOnly, images, graphics, fills, name: `${pdf.title}.pdf` };
  return whole(pdf, await exportExcel(pdf.bytes, options, converting(pdf)));
}

async function toRichText(pdf: ConvertedPdf, format: 'rtf' | 'wpd') {
  const { rich, images } = loadWordPerfectSettings();
  if (!rich) pdf.onStep(t('Extraction du texte…'));
  const watch = rich ? converting(pdf) : { signal: pdf.signal };
  return whole(pdf, await exportRichText(pdf.bytes, { title: pdf.title, format, rich, images }, watch));
}

async function toXps({ title, ...pdf }: ConvertedPdf, openXps: boolean) {
  const { dpi, colors, xpsText: text } = loadOfficeSettings('xps');
  return whole(pdf, await exportXps(pdf.bytes, { title, dpi, colors, text, openXps }, converting(pdf)), true);
}

async function toTiff(pdf: ConvertedPdf, multipage: boolean) {
  const options = { ...loadImageExportSettings(), format: 'tiff', multipage } as const;
  const files: Uint8Array[] = [];
  for await (const file of renderPageImages(pdf.bytes, options, converting(pdf))) files.push(file);
  return files;
}

/** In the formats of Office 97, which only an office suite writes. */
async function asLegacy(pdf: ConvertedPdf, target: 'doc' | 'xls', convert: (pdf: ConvertedPdf) => Promise<Uint8Array>) {
  const { office } = pdf.platform;
  if (!(await office.converter()))
    throw new Error(t('format 97-2003 : ni Microsoft Office ni LibreOffice ne sont installés'));
  const modern = await convert(pdf);
  pdf.onStep(t('Enregistrement au format .{target}…', { target }));
  return office.toLegacy(modern, target, pdf.signal);
}
