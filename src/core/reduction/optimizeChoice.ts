import { clamp } from '../../shared/clamp';
import { isRecord, oneOf, readFields } from '../../shared/json';
import { type CleanOptions, NO_CLEAN } from '../cleaning/cleanOptions';
import { french } from '../i18n';
import { BILEVEL_METHODS } from './blackWhite/bilevelMethods';
import {
  type CustomImages,
  downsampleFor,
  type ImageTypeSettings,
  imageStripFor,
  OPTIMIZE_LEVELS,
  type OptimizeLevel,
} from './levels';
import type { Reduction } from './reduction';

export const METHODS = {
  bicubic: french('Bicubique (meilleure qualité)'),
  average: french('Moyenne'),
  subsample: french('Sous-échantillonnage (le plus rapide)'),
} as const;

export const COMPRESSIONS = {
  auto: french('Automatique (JPEG pour une photo, ZIP pour un schéma)'),
  jpeg: french('JPEG'),
  jpx: french('JPEG 2000 sans perte'),
  jpxlossy: french('JPEG 2000 avec perte'),
  zip: french('ZIP (sans perte)'),
} as const;

/** All that the user chooses for a reduced copy. */
export interface OptimizeChoice {
  level: OptimizeLevel;
  custom: CustomImages;
  clean: CleanOptions;
  /** Optimised for the Web. */
  web: boolean;
  bilevel: keyof typeof BILEVEL_METHODS;
  fonts: FontChoice;
}

interface FontChoice {
  /** Which of the fonts that the file lacks. */
  embed: 'keep' | 'all' | 'list';
  /** The names for "list", as they were typed. */
  always: string;
  /** The fonts that leave the file. */
  never: string;
}

/** Such a choice, kept under a name. */
export interface OptimizeModel {
  name: string;
  choice: OptimizeChoice;
}

export const LONGEST_FONT_LIST = 500;
const LONGEST_NAME = 60;

export const DEFAULT_TYPE: ImageTypeSettings = {
  on: true,
  dpi: 150,
  above: 188,
  method: 'bicubic',
  compression: 'auto',
  quality: 0.75,
};

const DEFAULT_FONTS: FontChoice = { embed: 'keep', always: '', never: '' };

const DEFAULT_CHOICE: OptimizeChoice = {
  level: 'balanced',
  custom: { color: DEFAULT_TYPE, gray: DEFAULT_TYPE },
  clean: NO_CLEAN,
  web: false,
  bilevel: 'keep',
  fonts: DEFAULT_FONTS,
};

/** From the storage, from a model or from a field: what it doesn't say, or says badly, has its usual value. */
export function parseOptimizeChoice(value: unknown): OptimizeChoice {
  const stored = isRecord(value) ? value : {};
  const custom = isRecord(stored.custom) ? stored.custom : {};
  // Once both kinds had the same settings.
  const common = 'dpi' in custom ? { dpi: custom.dpi, quality: custom.quality } : {};
  const fonts = readFields(stored.fonts, DEFAULT_FONTS, { embed: oneOf(['keep', 'all', 'list']) });
  return {
    ...readFields(stored, DEFAULT_CHOICE, {
      level: oneOf(OPTIMIZE_LEVELS.map(({ id }) => id)),
      bilevel: oneOf(Object.keys(BILEVEL_METHODS)),
    }),
    custom: { color: readType(custom.color, common), gray: readType(custom.gray, common) },
    clean: readFields(stored.clean, NO_CLEAN),
    fonts: {
      ...fonts,
      always: fonts.always.slice(0, LONGEST_FONT_LIST),
      never: fonts.never.slice(0, LONGEST_FONT_LIST),
    },
  };
}

/** What `raw` lacks comes from `legacy`. */
export function readType(raw: unknown, legacy: object = {}): ImageTypeSettings {
  const stored: Record<string, unknown> = { ...legacy, ...(isRecord(raw) && raw) };
  const dpi = readNumber(stored.dpi, 50, 600, DEFAULT_TYPE.dpi);
  return {
    ...readFields(stored, DEFAULT_TYPE, {
      method: oneOf(Object.keys(METHODS)),
      compression: oneOf(Object.keys(COMPRESSIONS)),
    }),
    dpi,
    above: Math.max(dpi, readNumber(stored.above, 50, 2400, Math.round(dpi * 1.25))),
    quality: readNumber(stored.quality, 0.1, 1, DEFAULT_TYPE.quality),
  };
}

function readNumber(value: unknown, least: number, most: number, usual: number) {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? clamp(number, least, most) : usual;
}

/** Undefined for what is no model. */
export function readModel(stored: unknown): OptimizeModel | undefined {
  if (!isRecord(stored) || typeof stored.name !== 'string' || !stored.name.trim()) return undefined;
  return { name: stored.name.trim().slice(0, LONGEST_NAME), choice: parseOptimizeChoice(stored.choice) };
}

/** As it stands in the list. */
export const modelName = (typed: string) => typed.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME).trim();

/** In the place of one whose name differs in its capitals at most. */
export function saveModel(models: readonly OptimizeModel[], typed: string, choice: OptimizeChoice): OptimizeModel[] {
  const name = modelName(typed);
  if (!name) return [...models];
  const others = models.filter(model => model.name.toLowerCase() !== name.toLowerCase());
  return [...others, { name, choice }].sort((a, b) => a.name.localeCompare(b.name, 'fr'));
}

/** What the build of the copy is asked for. */
export const reductionOf = ({ level, custom, clean, bilevel, fonts }: OptimizeChoice): Reduction => ({
  downsample: downsampleFor(level, custom),
  clean: { ...clean, neverEmbed: fonts.never },
  images: imageStripFor(level),
  bilevel: bilevel === 'keep' ? null : bilevel,
  embed: { keep: null, all: 'all' as const, list: { list: fonts.always } }[fonts.embed],
});
