import { french, t } from '../i18n';

interface Output {
  label: string;
  extension: string;
}

/** What the files of a batch become, in the order of its list. */
export const BATCH_OUTPUTS = {
  pdf: { label: french('PDF'), extension: 'pdf' },
  pdfimage: { label: french('PDF image (pages en image, 200 ppp)'), extension: 'pdf' },
  mrc: { label: french('PDF MRC (pages numérisées compressées)'), extension: 'pdf' },
  pdfcopy: { label: french('PDF inchangé (copie, ou conversion seule)'), extension: 'pdf' },
  wordform: { label: french('Formulaire Word (mise en page exacte, .docx)'), extension: 'docx' },
  docx: { label: french('Word (.docx)'), extension: 'docx' },
  doc: { label: french('Word 97-2003 (.doc)'), extension: 'doc' },
  xlsx: { label: french('Excel (.xlsx)'), extension: 'xlsx' },
  xls: { label: french('Excel 97-2003 (.xls)'), extension: 'xls' },
  pptx: { label: french('PowerPoint (.pptx)'), extension: 'pptx' },
  rtf: { label: french('WordPerfect / RTF (.rtf)'), extension: 'rtf' },
  wpd: { label: french('WordPerfect 5.1 (.wpd)'), extension: 'wpd' },
  xps: { label: french('XPS (.xps)'), extension: 'xps' },
  oxps: { label: french('OpenXPS (.oxps)'), extension: 'oxps' },
  tif: { label: french('TIFF multipage (.tif)'), extension: 'tif' },
  tif1: { label: french('TIFF une page par fichier (.tif)'), extension: 'tif' },
  txt: { label: french('Texte (.txt)'), extension: 'txt' },
} as const satisfies Record<string, Output>;

export type BatchOutput = keyof typeof BATCH_OUTPUTS;

/** All operations apply to these. */
export type PdfOutput = 'pdf' | 'pdfimage' | 'mrc';
export const isPdfOutput = (output: BatchOutput): output is PdfOutput =>
  output === 'pdf' || output === 'pdfimage' || output === 'mrc';

/** Another format: of the operations, only recognition comes before it. */
export type Conversion = Exclude<BatchOutput, PdfOutput | 'pdfcopy'>;
export const isConversion = (output: BatchOutput): output is Conversion => !isPdfOutput(output) && output !== 'pdfcopy';

/** No name may have these on Windows. */
const FORBIDDEN = /[\\/:*?"<>|]/g;
export const allowedInNames = (text: string) => text.replace(FORBIDDEN, '');

export const stemOf = (name: string) => name.replace(/\.[^.]*$/, '').trim();

/** Of what a file becomes. */
export const outputName = (name: string, output: BatchOutput, prefix = '', suffix = '') =>
  `${allowedInNames(prefix)}${stemOf(name) || 'Document'}${allowedInNames(suffix)}.${BATCH_OUTPUTS[output].extension}`;

/** Of one of so many files that one file became. */
export function pageFileName(name: string, page: number, count: number) {
  if (count <= 1) return name;
  const extension = /\.[^.]*$/.exec(name)?.[0] ?? '';
  const n = String(page).padStart(String(count).length, '0');
  return `${name.slice(0, name.length - extension.length)} - ${t('page {n}', { n })}${extension}`;
}
