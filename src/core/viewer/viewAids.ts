import { between, isRecord, readFields } from '../../shared/json';
import { isHexColor } from '../geometry/color';
import { readUnit, UNITS, type Unit } from '../geometry/lengths';

/** What helps to measure and to place things on the pages. None of it is printed or saved in the document. */
export interface ViewAids {
  rulers: boolean;
  grid: boolean;
  guides: boolean;
  snap: boolean;
  unit: Unit;
  /** Between main lines, in points. */
  gridStep: number;
  gridDivisions: number;
  gridColor: string;
  guideColor: string;
}

export interface Guide {
  id: string;
  axis: 'h' | 'v';
  /** In points, from the top or left edge of the page as it is shown. */
  pos: number;
}

export const DEFAULT_VIEW_AIDS: Readonly<ViewAids> = {
  rulers: false,
  grid: false,
  guides: true,
  snap: false,
  unit: 'cm',
  gridStep: UNITS.cm.points,
  gridDivisions: 4,
  gridColor: '#4a90d9',
  guideColor: '#00a5d6',
};

/** Each field that makes no sense takes its default. */
export function readViewAids(stored: unknown): ViewAids {
  const { rulers, grid, snap } = isRecord(stored) ? stored : DEFAULT_VIEW_AIDS;
  const aids = readFields(stored, DEFAULT_VIEW_AIDS, {
    unit: value => !!readUnit(value),
    gridStep: between(2, 1000),
    gridDivisions: value => between(1, 20)(value) && Number.isInteger(value),
    gridColor: isHexColor,
    guideColor: isHexColor,
  });
  return { ...aids, rulers: !!rulers, grid: !!grid, snap: !!snap };
}

/** From one line of the grid to the next, the fine ones included, in points. */
export const gridLineStep = ({ gridStep, gridDivisions }: Pick<ViewAids, 'gridStep' | 'gridDivisions'>) =>
  gridStep / gridDivisions;

/** To the nearest guide within the tolerance; else to the grid, however far. */
export function snapValue(value: number, guides: readonly number[], gridStep: number | null, tolerance: number) {
  let nearest: number | undefined;
  for (const guide of guides) {
    if (Math.abs(guide - value) <= (nearest === undefined ? tolerance : Math.abs(nearest - value))) nearest = guide;
  }
  return nearest ?? (gridStep ? Math.round(value / gridStep) * gridStep : value);
}

const GUIDE_REACH_PX = 8;

/** In pixels from the top left corner of a page shown at `scale`. Only what is shown attracts. */
export function snapPoint(x: number, y: number, scale: number, aids: ViewAids, guides: readonly Guide[]) {
  if (!aids.snap) return { x, y };
  const step = aids.grid ? gridLineStep(aids) * scale : null;
  const lines = (axis: Guide['axis']) =>
    guides.filter(guide => aids.guides && guide.axis === axis).map(({ pos }) => pos * scale);
  return { x: snapValue(x, lines('v'), step, GUIDE_REACH_PX), y: snapValue(y, lines('h'), step, GUIDE_REACH_PX) };
}
