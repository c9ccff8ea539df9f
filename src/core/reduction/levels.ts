import { french } from '../i18n';
import { DOWNSAMPLE_PRESETS } from './images/presets';
import type { DownsampleOptions, DownsampleSettings, OptimizeOptions } from './reduction';

/** How far a copy is reduced, from which the user chooses in this order. */
export const OPTIMIZE_LEVELS = [
  {
    id: 'lossless',
    label: french('Sans perte'),
    explanation: french('Aucune image modifiée : doublons fusionnés, objets inutiles supprimés, flux compressés.'),
  },
  {
    id: 'balanced',
    label: french('Équilibré (150 ppp)'),
    explanation: french(
      'Images plus fines que 190 ppp réduites à 150 ppp, JPEG qualité 80 % : bonne lecture et impression courante.',
    ),
  },
  {
    id: 'screen',
    label: french('Écran et e-mail (100 ppp)'),
    explanation: french('Images réduites à 100 ppp, JPEG qualité 70 % : le plus léger, pour lire à l’écran.'),
  },
  {
    id: 'print',
    label: french('Impression (300 ppp)'),
    explanation: french('Seules les images au-delà de 375 ppp sont réduites à 300 ppp, JPEG qualité 90 %.'),
  },
  {
    id: 'custom',
    label: french('Personnalisé'),
    explanation: french('Couleur et gris réglés séparément ci-dessous : résolution, seuil, méthode, compression.'),
  },
  {
    id: 'placeholders',
    label: french('Espaces pour images'),
    explanation: french(
      'Chaque image remplacée par un cadre gris à sa place : copie très légère pour relire le texte.',
    ),
  },
  {
    id: 'noimages',
    label: french('Pas d’image'),
    explanation: french(
      'Toutes les images retirées, le texte et les dessins restent. À ne pas utiliser sur un document scanné (la page serait vide).',
    ),
  },
] as const;

export type OptimizeLevel = (typeof OPTIMIZE_LEVELS)[number]['id'];

/** What the user has set for one kind of pictures. */
export interface ImageTypeSettings extends Required<Omit<DownsampleSettings, 'packs'>> {
  /** Without it they stay as they are. */
  on: boolean;
}

/** What the level « Personnalisé » does. */
export interface CustomImages {
  color: ImageTypeSettings;
  gray: ImageTypeSettings;
}

/** Null where the pixels of pictures stay. */
export function downsampleFor(level: OptimizeLevel, { color, gray }: CustomImages): DownsampleOptions | null {
  if (level === 'screen' || level === 'balanced' || level === 'print') return DOWNSAMPLE_PRESETS[level];
  if (level !== 'custom' || !(color.on || gray.on)) return null;
  return { ...settingsOf(color), color: color.on, gray: gray.on ? settingsOf(gray) : null };
}

const settingsOf = ({ on: _, ...settings }: ImageTypeSettings): DownsampleSettings => settings;

/** What comes in the place of pictures. */
export function imageStripFor(level: OptimizeLevel): OptimizeOptions['images'] {
  if (level === 'placeholders') return 'placeholders';
  return level === 'noimages' ? 'remove' : null;
}
