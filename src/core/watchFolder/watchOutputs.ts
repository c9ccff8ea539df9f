import type { BatchOutput } from '../document/outputs';
import { french } from '../i18n';

/** What becomes of the files of a watched folder, in the order of its list. */
export const WATCH_OUTPUTS = {
  pdf: { label: french('PDF (avec le profil de création)'), output: 'pdf' },
  pdfa: { label: french('PDF/A (archivage)'), output: 'pdf' },
  pdfx: { label: french('PDF/X (impression)'), output: 'pdf' },
  pdfe: { label: french('PDF/E-1 (plans, ingénierie)'), output: 'pdf' },
  pdfua: { label: french('PDF/UA (accessible)'), output: 'pdf' },
  mrc: { label: french('PDF MRC (pages numérisées compressées)'), output: 'mrc' },
  pdfcopy: { label: french('PDF inchangé (conversion seule, PDF copiés tels quels)'), output: 'pdfcopy' },
  tif: { label: french('TIFF multipage'), output: 'tif' },
  tif1: { label: french('TIFF une page par fichier'), output: 'tif1' },
  txt: { label: french('Texte Unicode (.txt)'), output: 'txt' },
} as const satisfies Record<string, { label: string; output: BatchOutput }>;

export type WatchOutput = keyof typeof WATCH_OUTPUTS;

/** Whether the format takes a creation profile, a colour profile and the other options of a PDF. */
export const watchPdfOutput = (format: WatchOutput = 'pdf') =>
  WATCH_OUTPUTS[format].output === 'pdf' || format === 'mrc';
