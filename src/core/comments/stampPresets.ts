// Apart from what measures text, which no page's start may load.
import type { NamedColor, Rgb } from '../geometry/color';
import { french } from '../i18n';
import type { StampDesign } from './stamps';

const GREEN: Rgb = [0.1, 0.5, 0.2];
const RED: Rgb = [0.75, 0.13, 0.1];
const BLUE: Rgb = [0.16, 0.33, 0.7];
const GREY: Rgb = [0.35, 0.35, 0.4];

/** Of the user's own ones too; any other colour can be had as well. */
export const STAMP_COLORS = [
  { name: french('Vert'), color: GREEN },
  { name: french('Rouge'), color: RED },
  { name: french('Bleu'), color: BLUE },
  { name: french('Gris'), color: GREY },
] as const satisfies readonly NamedColor[];

/** The stamps that come with the program. */
export const STAMP_PRESETS = [
  { id: 'approuve', label: french('APPROUVÉ'), color: GREEN, dynamic: true },
  { id: 'rejete', label: french('REJETÉ'), color: RED, dynamic: true },
  { id: 'vu', label: french('VU'), color: BLUE, dynamic: true },
  { id: 'recu', label: french('REÇU LE'), color: BLUE, dynamic: true },
  { id: 'paye', label: french('PAYÉ'), color: GREEN, dynamic: true },
  { id: 'brouillon', label: french('BROUILLON'), color: BLUE, dynamic: false },
  { id: 'confidentiel', label: french('CONFIDENTIEL'), color: RED, dynamic: false },
  { id: 'urgent', label: french('URGENT'), color: RED, dynamic: false },
  { id: 'copie', label: french('COPIE'), color: GREY, dynamic: false },
] as const satisfies readonly StampDesign[];
