import { between, oneOf, parseJson, readFields } from '../../shared/json';
import { isHexColor } from '../geometry/color';

export const PRESENTATION_KEY = 'ostrel.pleinEcran';

export const CORNERS = ['bottom-right', 'bottom-left', 'top-right', 'top-left', 'none'] as const;

/** How pages are shown in full screen. */
export interface Presentation {
  /** Until the next page comes by itself; 0 for never. */
  seconds: number;
  loop: boolean;
  /** A left click goes to the next page, a right click to the one before. */
  clickNav: boolean;
  cursorVisible: boolean;
  background: string;
  /** Where the small navigation bar lies. */
  bar: (typeof CORNERS)[number];
  barOpacity: number;
}

export const DEFAULT_PRESENTATION: Readonly<Presentation> = {
  seconds: 0,
  loop: false,
  clickNav: true,
  cursorVisible: false,
  background: '#000000',
  bar: 'bottom-right',
  barOpacity: 0.7,
};

export function parsePresentation(stored?: string): Presentation {
  const settings = readFields(parseJson(stored), DEFAULT_PRESENTATION, {
    seconds: between(0, 3600),
    background: isHexColor,
    bar: oneOf(CORNERS),
    barOpacity: between(0.2, 1),
  });
  return { ...settings, seconds: Math.round(settings.seconds) };
}

/** Null where the automatic advance stops. */
export const nextAutoPage = (current: number, pageCount: number, loop: boolean) =>
  current + 1 < pageCount ? current + 1 : loop && pageCount > 0 ? 0 : null;
