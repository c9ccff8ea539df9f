// How a table of contents looks: what its dialog edits, what a format of the user's holds, and what its pages carry.
import { between, type Check, isRecord, oneOf, readFields } from '../../../shared/json';
import { isHexColor } from '../../geometry/color';
import { convertLength, UNITS, type Unit } from '../../geometry/lengths';
import { PAGE_FORMAT_SIZES } from '../../geometry/pageFormats';
import { t } from '../../i18n';

export const TOC_FONTS = ['Helvetica', 'Times', 'Courier'] as const;
export const TEXT_SIZES = [6, 48] as const;
export const MOST_INDENT = 72;
export const MOST_TITLE = 500;
/** A tree of bookmarks may be deeper, but a line has no room for more. */
export const MOST_LEVELS = 32;

/** Of the title, or of the lines of one level. */
export interface TocStyle {
  font: (typeof TOC_FONTS)[number];
  size: number;
  /** "#rrggbb" */
  color: string;
  bold: boolean;
  italic: boolean;
}

export interface CustomPaper {
  unit: Unit;
  width: number;
  height: number;
}

/** It is stored as it is: a member that may be absent is absent at its usual value. */
export interface TocOptions {
  /** Empty for none. */
  title: string;
  titleStyle: TocStyle;
  /** The deepest that is listed, from 1. */
  levels: number;
  /** The last stands for all levels below. */
  levelStyles: readonly TocStyle[];
  /** Something joins a title and its number, where that is aligned. */
  leader: boolean;
  /** Absent for dots. */
  leaderStyle?: 'dashes' | 'line';
  /** In points, for each level below the first. */
  indent: number;
  paper: keyof typeof PAGE_FORMAT_SIZES | 'Custom';
  customPaper?: CustomPaper;
  landscape: boolean;
  pageNumbers?: false;
  /** The number follows its title. */
  alignRight?: false;
}

export const DEFAULT_CUSTOM_PAPER: CustomPaper = { unit: 'mm', width: 210, height: 297 };

const style = (font: TocStyle['font'], size: number, color: string, look: 'bold' | 'italic' | '' = ''): TocStyle => ({
  font,
  size,
  color,
  bold: look === 'bold',
  italic: look === 'italic',
});

const A4 = { paper: 'A4', landscape: false } as const;

/** Texts of the page that asks: the dialog's module calls it once. */
export const tocPresets = (): { name: string; options: TocOptions }[] => [
  { name: t('Classique'), options: defaultTocOptions() },
  {
    name: t('Sobre'),
    options: {
      ...A4,
      title: t('Sommaire'),
      titleStyle: style('Times', 22, '#000000', 'bold'),
      levels: 2,
      levelStyles: [style('Times', 13, '#000000'), style('Times', 12, '#333333', 'italic')],
      leader: false,
      indent: 24,
    },
  },
  {
    name: t('Compact'),
    options: {
      ...A4,
      title: t('Table des matières'),
      titleStyle: style('Helvetica', 16, '#a4262c', 'bold'),
      levels: 4,
      levelStyles: [
        style('Helvetica', 10, '#000000', 'bold'),
        style('Helvetica', 9, '#000000'),
        style('Helvetica', 9, '#404040'),
      ],
      leader: true,
      indent: 12,
    },
  },
];

const USUAL_LEVELS = [
  style('Helvetica', 12, '#000000', 'bold'),
  style('Helvetica', 11, '#000000'),
  style('Helvetica', 10, '#404040', 'italic'),
] as const;

export const defaultTocOptions = (): TocOptions => ({
  ...A4,
  title: t('Table des matières'),
  titleStyle: style('Helvetica', 20, '#1f3864', 'bold'),
  levels: 3,
  levelStyles: USUAL_LEVELS,
  leader: true,
  indent: 18,
});

export const levelStyle = ({ levelStyles }: Pick<TocOptions, 'levelStyles'>, level: number): TocStyle =>
  levelStyles[Math.min(level, levelStyles.length) - 1] ?? USUAL_LEVELS[0];

const isSide: Check = between(0, 100_000);

const readStyle = (stored: unknown, usual: TocStyle) =>
  readFields(stored, usual, { font: oneOf(TOC_FONTS), size: between(...TEXT_SIZES), color: isHexColor });

/** Of a file or of the user's formats: whatever is missing there, or is not what it should be, is as usual. */
export function readTocOptions(stored: unknown): TocOptions {
  const usual = defaultTocOptions();
  const record = isRecord(stored) ? stored : {};
  const { titleStyle, levelStyles, leaderStyle, customPaper } = record;
  return {
    ...usual,
    ...readFields<Pick<TocOptions, 'title' | 'levels' | 'leader' | 'indent' | 'paper' | 'landscape'>>(record, usual, {
      title: title => (title as string).length <= MOST_TITLE,
      levels: levels => Number.isInteger(levels) && between(1, MOST_LEVELS)(levels),
      indent: between(0, MOST_INDENT),
      paper: oneOf([...Object.keys(PAGE_FORMAT_SIZES), 'Custom']),
    }),
    titleStyle: readStyle(titleStyle, usual.titleStyle),
    levelStyles: Array.isArray(levelStyles)
      ? levelStyles.slice(0, MOST_LEVELS).map((each, index) => readStyle(each, levelStyle(usual, index + 1)))
      : usual.levelStyles,
    ...((leaderStyle === 'dashes' || leaderStyle === 'line') && { leaderStyle }),
    ...(isRecord(customPaper) && {
      customPaper: readFields(customPaper, DEFAULT_CUSTOM_PAPER, {
        unit: oneOf(Object.keys(UNITS)),
        width: isSide,
        height: isSide,
      }),
    }),
    ...(record.pageNumbers === false && { pageNumbers: false }),
    ...(record.alignRight === false && { alignRight: false }),
  };
}

/** From 1 to 200 inches, as far as every reader goes. */
const sideOf = (length: number) => Math.min(Math.max(length, 72), 14_400);

/** In points. */
export function paperSize({ paper, customPaper = DEFAULT_CUSTOM_PAPER, landscape }: TocOptions) {
  const { unit, width, height } = customPaper;
  const sides =
    paper === 'Custom'
      ? [width, height].map(side => sideOf(convertLength(side, unit, 'pt')))
      : PAGE_FORMAT_SIZES[paper];
  const [across = 0, down = 0] = sides;
  return landscape ? { width: down, height: across } : { width: across, height: down };
}
