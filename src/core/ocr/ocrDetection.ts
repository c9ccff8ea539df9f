import { oneOf, readFields } from '../../shared/json';
import { french } from '../i18n';

/** How a scanned page is laid out, for whoever reads it. */
export interface OcrDetection {
  layout: 'block' | 'auto' | 'column' | 'sparse';
  /** Ruled tables are looked for: their lines are taken out first, and their text comes cell by cell. */
  tables: boolean;
}

/** Without the search for tables, whole rows of theirs are missing from the text. */
export const DEFAULT_DETECTION: OcrDetection = { layout: 'block', tables: true };

/** In the order in which they are offered. */
export const OCR_LAYOUTS: readonly { id: OcrDetection['layout']; label: string; hint: string }[] = [
  {
    id: 'block',
    label: french('Page lue d’un seul bloc (réglage d’origine)'),
    hint: french('Toute la page est lue comme un seul bloc de texte, ligne après ligne.'),
  },
  {
    id: 'auto',
    label: french('Zones détectées : colonnes et blocs, images écartées'),
    hint: french(
      'Le moteur repère les zones de texte (colonnes, blocs, légendes) et les lit l’une après l’autre ; les zones d’image (photos, illustrations) ne sont pas lues.',
    ),
  },
  {
    id: 'column',
    label: french('Une seule colonne de texte'),
    hint: french('La page est lue comme une seule colonne de lignes de tailles variées.'),
  },
  {
    id: 'sparse',
    label: french('Texte épars (formulaires, plans, étiquettes)'),
    hint: french('Le moteur cherche tout le texte, même isolé, sans ordre de lecture particulier.'),
  },
];

/** As read back from a storage. */
export const normalizeDetection = (stored: unknown): OcrDetection =>
  readFields(stored, DEFAULT_DETECTION, { layout: oneOf(OCR_LAYOUTS.map(({ id }) => id)) });
