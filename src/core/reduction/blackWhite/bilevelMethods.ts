import { french } from '../../i18n';

/** How pictures in black and white are compressed, with the French names. */
export const BILEVEL_METHODS = {
  keep: french('Inchangées'),
  g4: french('CCITT groupe 4 (le plus courant)'),
  jbig2: french('JBIG2 sans perte'),
  zip: french('ZIP'),
  rle: french('RLE'),
} as const;

export type BilevelMethod = Exclude<keyof typeof BILEVEL_METHODS, 'keep'>;
