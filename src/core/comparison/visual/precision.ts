import { french } from '../../i18n';

/** How two pictures of a page are compared. */
export interface DiffRules {
  /** Pixels per point. */
  scale: number;
  /** How much a colour may differ, from 0 to 255. */
  tolerance: number;
  /** In pixels, of the squares in which the differences are counted. */
  cell: number;
  /** A square differs from so many pixels on; without it, when its average colour does. */
  leastPixels?: number;
}

interface PrecisionRules extends DiffRules {
  /** In the dialog, and in the report. */
  label: string;
  name: string;
}

export const PRECISIONS = {
  fine: {
    scale: 2,
    tolerance: 24,
    cell: 6,
    leastPixels: 1,
    label: french('Minutieuse : le moindre écart de pixel'),
    name: french('minutieuse'),
  },
  normal: {
    scale: 1.5,
    tolerance: 56,
    cell: 10,
    leastPixels: 4,
    label: french('Normale : petits écarts de lissage ignorés'),
    name: french('normale'),
  },
  global: {
    scale: 1,
    tolerance: 14,
    cell: 24,
    label: french('Globale : changements visibles d’un coup d’œil'),
    name: french('globale'),
  },
} satisfies Record<string, PrecisionRules>;

/** Finds a lost number of one digit or a grown shape, and passes over smoother edges and slightly other colours. */
export const AT_A_GLANCE: DiffRules = { scale: 1, tolerance: 18, cell: 6 };

export type Precision = keyof typeof PRECISIONS;
export const rulesOf = (precision: Precision): PrecisionRules => PRECISIONS[precision];

export interface VisualOptions {
  precision: Precision;
  /** Of the frames around what differs, as "#rrggbb". */
  color: string;
  /** Identical pages are in the report too. */
  showIdentical: boolean;
  /** Of the files. Answers in forms are compared all the same. */
  ignoreComments: boolean;
}

export const DEFAULT_VISUAL: VisualOptions = {
  precision: 'normal',
  color: '#d92626',
  showIdentical: false,
  ignoreComments: false,
};
