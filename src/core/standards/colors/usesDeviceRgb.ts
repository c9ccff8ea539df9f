import { colorsOf } from '../inspection/colors';
import type { Inspection } from '../inspection/inspection';

/** Whether something is painted in colours of light that no profile describes. */
export const usesDeviceRgb = (seen: Inspection): boolean =>
  seen.once(colorsOf).devices.some(({ device }) => device === 'DeviceRGB');
